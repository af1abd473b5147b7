// The review of a look that is made for a contest: which requirements it meets, what of it is still to be bought, and
// the way to the snapshot. The dress-up screen opens it at its side.
#pragma once

#include "data/Contest.h"
#include "data/Product.h"
#include "engine/ui/ListView.h"
#include "screens/contest/ContestRequirementElementView.h"
#include "screens/contest/DetailState.h"
#include "ui/animation/AnimationProfile.h"
#include "ui/list/ListViewHandler.h"

class DressupViewModel;

class ContestDetailPanelViewModel : public BaseViewModel {
public:
    using Product = Kovrel::KVS::DB::Product;

    std::string DisplayTime;  // left to send an entry in
    std::vector<std::shared_ptr<ContestRequirementElementViewModel>> ContestRequirementList;
    std::shared_ptr<Kovrel::KVS::DB::Contest> Contest;
    ::DetailState DetailState = ::DetailState::PreDressup;
    engine::Ref<::DressupViewModel> DressupViewModel;
    Kovrel::KVS::DB::List<Product> NotOwnedItem;          // worn, but not the player's
    bool RefreshRequirements = false, PlayClose = false;  // announced

    // The rows come at once when the contest was asked for before, and else when the server answers.
    void Init(std::shared_ptr<Kovrel::KVS::DB::Contest> contest, ::DetailState state,
              engine::Ref<::DressupViewModel> dressupViewModel);
    void OnSubmitBtnClicked();
    void OnBuyBtnClicked();
    void OnNoBtnClicked();  // shows what she wears
    void OnRequirementSeleted(ContestRequirementElementViewModel& row);
    void OnDealButtonClicked();
    void AnimClose() { OnPropertyChanged(MEMBER(*this, PlayClose)); }
    bool ContainsDealProduct() const;
    void ShowDealUI(const Product& product);

    // The server has told what the contest asks for.
    using Requirements = Kovrel::KVS::DB::List<Kovrel::KVS::DB::ContestRequirement>;
    void OnRequirements(const Requirements& list);
    bool IsLookComplete() const;  // it meets everything

private:
    std::shared_ptr<ContestDetailPanelViewModel> Shared() {
        return std::static_pointer_cast<ContestDetailPanelViewModel>(shared_from_this());
    }
};

class ContestDetailPanelView : public UIView<ContestDetailPanelViewModel> {
    DESCRIBED(ContestDetailPanelView)
public:
    engine::Ref<engine::RectTransform> Positioner;
    engine::Ref<engine::Text> Timer, Title, Description, DealButtonText, StyleLookText, SubmitText, IncompleteTitleText,
        IncompleteDescriptionText, BuyTitle, BuyMsg, BuyBtnText, NoBtnText, CoinText, GemText;
    engine::Ref<engine::Button> SubmitBtn, IncompleteBtn, BuyBtn, NoBtn, DealButton, StyleLookBtn;
    engine::Ref<engine::SceneObject> DealButtonLayout, BuyItemContainer, CoinContainer, GemContainer;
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
