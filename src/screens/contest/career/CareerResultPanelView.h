// Ends a career on the spot and shows the result: stars, score, and the coins for new stars, which closing it pays. The
// game itself gives careers their results through the inbox.
#pragma once

#include "data/Career.h"
#include "data/DataServices.h"
#include "engine/run/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroups.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "ui/view/UIView.h"

class DressupElementListAdapter;
class DressupElementViewModel;

class CareerResultPanelViewModel : public BaseViewModel {
public:
    std::shared_ptr<DB::Career> Career;
    std::shared_ptr<engine::Texture> Tex;  // the snapshot
    PROPERTY(Star, float)
    int AddedStar = 0;
    int CoinReward() const { return AddedStar * (Career->DoubleReward ? 2 : 1) * 100; }
    bool AdWatched() const { return Career->DoubleReward; }
    PROPERTY(AdLoaded, bool)
    bool ShowTutorial = false;  // it is the player's first career
    PROPERTY(CanStartAnimation, bool)
    std::vector<std::shared_ptr<DressupElementViewModel>> ProductVMList;  // what was worn
    PROPERTY(MaxProductsCount, int)
    engine::Action<> OnDoneButtonClickedAction;

    void Init(std::shared_ptr<DB::Career> career, std::shared_ptr<engine::Texture> tex);
    void OnWatcdAdBtnClicked();
    void OnAdWatched();
    void OnDoneButtonClicked();
    void OnMainToggled(int /*tag*/, bool /*isOn*/) {}
    void Close() override;  // pays

private:
    void ListWorn();
    void AskToStart();
    bool paid_ = false;
};

class CareerResultPanelView : public UIView<CareerResultPanelViewModel> {
    DESCRIBED(CareerResultPanelView)
public:
    engine::Ref<engine::Text> Title, RewardMsg, ResultSmallTitle, RewardCurrencyText, WatchAdBtnText;
    engine::Ref<engine::RawImage> Image;
    engine::Ref<engine::AspectRatioFitter> Arf;
    engine::Ref<engine::Slider> HoriStarSlider;
    engine::Ref<engine::Image> RewardCurrencyIcon;
    engine::Ref<engine::Button> DoneBtn, WatchAdBtn;
    engine::Ref<engine::RectTransform> DoneBtnRT;
    engine::Ref<engine::CanvasGroup> BottomCanvasGroup;
    engine::Ref<engine::Toggle> ProductToggle, ResultToggle;
    engine::Ref<engine::SceneObject> ProductPage, ResultPage;
    engine::Ref<::DressupElementListAdapter> DressupElementListAdapter;
    std::string sound;  // of the verdict

    void FinishInit() override;
    void OnDestroyed() override;

private:
    void InitButtons();
    void InitTabs();
    void ShowPicture();
    void PlayResult(bool canStart);
    void ShowWayOut();
    void ShowVerdict();
};
