// The review of a look that is made for a contest: which requirements it meets, what of it is still to be bought, and
// the way to the snapshot. The dress-up screen opens it at its side.
#pragma once

#include "data/Contest.h"
#include "data/DataServices.h"
#include "engine/ui/ListView.h"
#include "screens/contest/ContestRequirementElementView.h"
#include "screens/contest/submit/LookReviewViewModel.h"
#include "ui/animation/AnimationProfile.h"
#include "ui/list/ListViewHandler.h"

class ContestDetailPanelViewModel : public LookReviewViewModel {
public:
    std::string DisplayTime;  // left to send an entry in
    std::vector<std::shared_ptr<ContestRequirementElementViewModel>> ContestRequirementList;
    std::shared_ptr<DB::Contest> Contest;

    // The rows come at once when the contest was asked for before, and else when the server answers.
    void Init(std::shared_ptr<DB::Contest> contest, ::DetailState state,
              engine::Ref<::DressupViewModel> dressupViewModel);
    void Review() override;
    void OnSubmitBtnClicked() override;
    void OnBuyBtnClicked() override;
    void OnRequirementSeleted(ContestRequirementElementViewModel& row);
    void OnDealButtonClicked();

    // The server has told what the contest asks for.
    using Requirements = DB::List<DB::ContestRequirement>;
    void OnRequirements(const Requirements& list);
    bool IsLookComplete() const;  // it meets everything

private:
    void ListRequirements();
};

class ContestDetailPanelView : public UIView<ContestDetailPanelViewModel> {
    DESCRIBED(ContestDetailPanelView)
public:
    engine::Ref<engine::RectTransform> Positioner;
    engine::Ref<engine::Text> Timer, Title, Description, DealButtonText, StyleLookText, SubmitText, IncompleteTitleText,
        IncompleteDescriptionText, BuyTitle, BuyMsg, BuyBtnText, NoBtnText, CoinText, GemText;
    engine::Ref<engine::Button> SubmitBtn, IncompleteBtn, BuyBtn, NoBtn, DealButton, StyleLookBtn;
    engine::Ref<engine::Button> Outside;  // all beside the panel: nothing there reacts before it has closed
    engine::Ref<engine::SceneObject> TimerContainer, DealButtonLayout, BuyItemContainer, CoinContainer, GemContainer;
    engine::Ref<engine::LayoutElement> ListViewLayout;
    engine::Ref<engine::ListView> ContestRequirementListView;
    engine::Ref<Common::AnimationProfile> ClosePanelAnimation;

    void FinishInit() override;

private:
    void InitButtons();
    void Refresh();
    void SlideOut();

    ListViewHandler<ContestRequirementElementView, ContestRequirementElementViewModel> requirements_;
};
