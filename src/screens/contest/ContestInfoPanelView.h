// A contest before it is entered: what it asks for, what it pays and what it costs. From here the player goes to dress
// up for it.
#pragma once

#include "data/Contest.h"
#include "data/DataServices.h"
#include "engine/ui/ListView.h"
#include "screens/contest/ContestRequirementElementView.h"
#include "screens/contest/submit/EntryRewards.h"
#include "ui/list/ListViewHandler.h"
#include "ui/view/ViewMarkers.h"

class ContestElementViewModel;
class ContestResultElementView;
class ContestResultElementViewModel;

class ContestInfoPanelViewModel : public EntryRewardsViewModel {
public:
    std::shared_ptr<DB::Contest> Contest;
    std::shared_ptr<ContestElementViewModel> TargetContestElement;  // the hub's card; none when the panel comes back
    bool IsSubmitted = false;
    bool IsJoined = false;  // the fee is paid
    std::vector<std::shared_ptr<ContestRequirementElementViewModel>> ContestRequirementList;
    std::vector<std::shared_ptr<ContestResultElementViewModel>> CRVM;  // the prizes
    float ContestCoinMultiplier = 1, ContestGemMultiplier = 1;
    bool RefreshRequirements = false, ReloadCRVMList = false;  // announced when the list is another one

    void Init(std::shared_ptr<DB::Contest> contest, bool isSubmitted);
    void OnStyleLookClicked();
    void OnViewEntryBtnClicked();
    void OnDealButtonClicked();
    void OnRequirementSeleted(ContestRequirementElementViewModel&) {}
    // The server has told what the contest asks for.
    using Requirements = DB::List<DB::ContestRequirement>;
    void OnRequirements(const Requirements& list);

private:
    std::shared_ptr<ContestInfoPanelViewModel> Shared() {
        return std::static_pointer_cast<ContestInfoPanelViewModel>(shared_from_this());
    }
    void AddPrizes();
    bool PayFee();
    void ClosePanel();
    std::function<void()> Reopen() const;
    bool entering_ = false;
};

class ContestInfoPanelView : public UIView<ContestInfoPanelViewModel>, public IPopupView {
    DESCRIBED(ContestInfoPanelView)
public:
    engine::Ref<engine::Text> Title, Description, RequirementTitle, EntryRewardTitle, PrizeTitle, CostTitle,
        EntryRewardCoinText, EntryRewardGemText, StyleLookText, ViewEntryText, DealButtonText, CoinFeeText, GemFeeText,
        TicketFeeText;
    engine::Ref<engine::SceneObject> EntryRewardCoinContainer, EntryRewardGemContainer, EntryRewardsTitleContainer,
        EntryRewardsContainer, DealButtonLayout, CoinFeeContainer, GemFeeContainer, TicketFeeContainer;
    engine::Ref<engine::Image> ContestIcon;
    engine::Ref<engine::Button> StyleLookBtn, ViewEntryBtn, CloseBtn, CrossBtn, DealButton;
    engine::Ref<engine::RectTransform> StyleLookBtnRT, Content;
    engine::Ref<engine::LayoutElement> ListViewLayout;
    engine::Ref<engine::ListView> ContestRequirementListView, ContestRewardListView;

    void FinishInit() override;
    using UIView::Close;
    void Close(engine::Action<> onClosed, bool cache) override;

private:
    void ShowTexts();
    void ShowRequirements();
    void ShowPrizes();
    void ShowFee();
    void InitButtons();

    ListViewHandler<ContestRequirementElementView, ContestRequirementElementViewModel> requirements_;
    using Prizes = ListViewHandler<ContestResultElementView, ContestResultElementViewModel>;
    std::shared_ptr<Prizes> prizes_;
};
