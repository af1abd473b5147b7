// The review of a look that is made for a career: requirements, hints, what is still to be bought, and the way to the
// snapshot. The dress-up screen opens it at its side.
#pragma once

#include "data/DataServices.h"
#include "engine/ui/ListView.h"
#include "screens/contest/career/CareerHintElementView.h"
#include "screens/contest/career/CareerRequirementElementView.h"
#include "screens/contest/submit/LookReviewViewModel.h"
#include "ui/animation/AnimationProfile.h"
#include "ui/list/ListViewHandler.h"

class CareerDetailPanelViewModel : public LookReviewViewModel {
public:
    std::shared_ptr<DB::Career> Career;
    bool ShowSubmitBtn = false;  // set by the dress-up screen
    PROPERTY(CareerRequirementList, std::vector<std::shared_ptr<CareerRequirementElementViewModel>>)
    std::vector<std::shared_ptr<CareerHintElementViewModel>> CareerHintList;

    void Init(std::shared_ptr<DB::Career> career, ::DetailState state,
              engine::Ref<::DressupViewModel> dressupViewModel);
    void Init(std::shared_ptr<DB::Career> career, ::DetailState state);
    void OnRequirementSeleted(CareerRequirementElementViewModel& row);
    void OnStyleLookClicked();
    void Review() override;
    void OnSubmitBtnClicked() override;
    void OnNoBtnClicked() override;
};

class CareerDetailPanelView : public UIView<CareerDetailPanelViewModel> {
    DESCRIBED(CareerDetailPanelView)
public:
    engine::Ref<engine::CanvasGroup> LeftCanvas;  // the player's balances beside the panel
    engine::Ref<engine::RectTransform> Positioner;
    engine::Ref<engine::Text> LeftCoinText, LeftGemText, Title, Description, SubmitText, StyleLookText,
        IncompleteTitleText, IncompleteDescriptionText, RequirementTitle, HintTitle, BuyTitle, BuyMsg, BuyBtnText,
        NoBtnText, CoinText, GemText;
    engine::Ref<engine::Button> StyleLookBtn, SubmitBtn, BuyBtn, NoBtn, IncompleteBtn;
    engine::Ref<engine::Button> Outside;  // all beside the panel: nothing there reacts before it has closed
    engine::Ref<engine::SceneObject> BuyItemContainer, CoinContainer, GemContainer;
    engine::Ref<engine::SceneObject> More;  // fades out the story where it goes on
    engine::Ref<engine::LayoutElement> CareerRequirementListViewLayout, DescriptionRoom;
    engine::Ref<engine::ListView> CareerRequirementListView, CareerHintListView;
    engine::Ref<Common::AnimationProfile> ClosePanelAnimation;

    void Init() override;
    void FinishInit() override;

private:
    void ShowTexts();
    void InitButtons();
    void Refresh();
    void FitParts();
    void ShowMore();
    void SlideOut();

    ListViewHandler<CareerRequirementElementView, CareerRequirementElementViewModel> requirements_;
    ListViewHandler<CareerHintElementView, CareerHintElementViewModel> hints_;
};
