// A finished entry in short: picture, score, rank and prizes, which a video doubles.
#pragma once

#include "core/util/ImageExtensions.h"
#include "data/ProfileRecords.h"
#include "screens/contest/result/ContestResultElementView.h"
#include "ui/list/ListViewHandler.h"
#include "ui/view/ViewMarkers.h"

// Holds what the popup shows and pays its prizes. The view reads these fields in its FinishInit,
// so Init must have filled them by then.
class ContestResultPpopupViewModel : public BaseViewModel {
public:
    // The same object that InBoxObject_ holds, so marking it as rewarded here marks it there too.
    std::shared_ptr<::ContestEntityInfo> ContestEntityInfo;
    std::shared_ptr<InBoxObject> InBoxObject_;
    std::vector<std::shared_ptr<ContestResultElementViewModel>> CRVM;
    bool ReloadCRVMList = false;  // only announced
    bool AdWatched = false;       // the prizes are doubled
    // Decides whether the double button is seen, and outside the editor whether a tap on it starts
    // a video or opens a message.
    PROPERTY(AdLoadeded, bool)
    std::string Score, Rank;

    void Init(std::shared_ptr<InBoxObject> inBoxObject);
    void OnCollectBtnClicked();
    void OnWatcdAdBtnClicked();
    void OnDoubleBtnClicked() { OnWatcdAdBtnClicked(); }
    void OnAdWatched();
    void OnCloseBtnClicked();

private:
    void LookForVideo();
};

class ContestResultPpopupView : public UIView<ContestResultPpopupViewModel>, public IPopupView {
    DESCRIBED(ContestResultPpopupView)
public:
    engine::Ref<engine::Text> Title, ScoreText, RankText, PrizeText;
    engine::Ref<engine::Image> SubmitImage;
    engine::Ref<engine::Text> Score, Rank;
    engine::Ref<engine::Button> CollectBtn, DoubleBtn, CloseBtn;
    // The side by which the picture is fitted: HEIGHT measures the height, another value the
    // width.
    CoreExtensions::ImageAnchor ImageAnchor = CoreExtensions::ImageAnchor::HEIGHT;
    // Written anew by FitPicture for each loaded picture, so a value set beforehand does not last.
    float DefaultLength = 0;
    // May be none; the picture's own rect is measured then.
    engine::Ref<engine::RectTransform> DefaultLengthTarget;
    engine::Ref<engine::ListView> ListView;

    void FinishInit() override;

private:
    void FitPicture();

    ImageBindAction picture_;
    ListViewHandler<ContestResultElementView, ContestResultElementViewModel> rows_;
};
