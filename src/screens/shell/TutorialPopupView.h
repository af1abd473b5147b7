// Three short films that tell a new player what the game is about. She can leave once she has seen the last one.
#pragma once

#include "screens/shell/TutorialElementView.h"
#include "ui/view/ViewMarkers.h"

class TutorialPopupViewModel : public BaseViewModel {
public:
    std::vector<std::shared_ptr<TutorialElementViewModel>> TutorialItemList;
    int CurrentPage = 0;
    bool IsVideoPlaying = false;  // its change says that a film has begun
    int TotalPage() const { return int(TutorialItemList.size()); }

    void OnViewShowing() override;
    void OnNextClicked();
    void OnCloseBtnClicked();
    void OnVideoPlay();
};

class TutorialPopupView : public UIView<TutorialPopupViewModel>, public IPopupView {
    DESCRIBED(TutorialPopupView)
public:
    engine::Ref<engine::Button> Btn, NextBtn;
    engine::Ref<engine::Image> CloseImage, NextBtnImage;
    engine::Ref<engine::Text> NextBtnText;
    engine::Ref<::TutorialListAdapter> TutorialListAdapter;

    void FinishInit() override;
    void SetData();
    void OnPageChanged(int page);

private:
    void HideNextForAWhile();
    bool canClose_ = false;
};
