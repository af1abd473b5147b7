// A career before the player dresses up for it: its story, requirements, hints and prizes.
#pragma once

#include "data/DataServices.h"
#include "engine/ui/ListView.h"
#include "screens/contest/career/CareerHintElementView.h"
#include "screens/contest/career/CareerRequirementElementView.h"
#include "screens/contest/submit/EntryRewards.h"
#include "ui/list/ListViewHandler.h"

class ContestResultElementListAdapter;
class ContestResultElementViewModel;
class DressupViewModel;

// Serves a career panel from one DB::Career. AdWatched isn't stored but read from
// Career->ExtraScore, so changing that flag announces nothing by itself, unlike a value declared
// with PROPERTY.
class CareerInfoPanelViewModel : public EntryRewardsViewModel {
public:
    // Has to be set before AdWatched is asked for, because that reads through the pointer without
    // a null check.
    std::shared_ptr<DB::Career> Career;
    std::vector<std::shared_ptr<CareerRequirementElementViewModel>> CareerRequirementList;
    std::vector<std::shared_ptr<CareerHintElementViewModel>> CareerHintList;
    PROPERTY(CRVM, std::vector<std::shared_ptr<ContestResultElementViewModel>>)  // the prizes
    engine::Event<> OnEnterCareer;                                               // the player goes to dress up
    PROPERTY(AdLoaded, bool)
    bool AdWatched() const { return Career->ExtraScore; }
    bool RefreshRequirements = false;  // announced
    // The leading :: is needed because the member has the same name as the class it refers to.
    engine::Ref<::DressupViewModel> DressupViewModel;

    void Init(std::shared_ptr<DB::Career> career);
    void OnStyleLookClicked();
    void OnWatcdAdBtnClicked();
    void OnAdWatched();
    // Takes the row by reference so that it fits the Selected callback of
    // CareerRequirementElementViewModel; a tap that ends here has no effect.
    void OnRequirementSeleted(CareerRequirementElementViewModel&) {}

private:
    void AddPrizes();
    bool entering_ = false;
};

class CareerInfoPanelView : public UIView<CareerInfoPanelViewModel> {
    DESCRIBED(CareerInfoPanelView)
public:
    engine::Ref<engine::Text> Title, Description, EntryRewardTitle, PrizeTitle, HintTitle, EntryRewardCoinText,
        EntryRewardGemText, StyleLookText, WatchAdBtnText;
    engine::Ref<engine::Image> CareerIcon;
    engine::Ref<engine::SceneObject> EntryRewardCoinContainer, EntryRewardGemContainer, EntryRewardsTitleContainer,
        EntryRewardsContainer, HintTitleGO;
    engine::Ref<engine::Button> StyleLookBtn, CloseBtn, CloseBtn2, WatchAdBtn;
    engine::Ref<engine::RectTransform> StyleLookBtnRT;
    engine::Ref<engine::ListView> ContestRequirementListView, CareerHintListView;
    engine::Ref<::ContestResultElementListAdapter> ContestResultElementListAdapter;

    void FinishInit() override;

private:
    void ShowTexts();
    void InitLists();
    void ShowPrizes();
    void OnCloseClicked();

    // Each handler pairs a row's view with its view model, and both are held by value, so they
    // live exactly as long as the panel.
    ListViewHandler<CareerRequirementElementView, CareerRequirementElementViewModel> requirements_;
    ListViewHandler<CareerHintElementView, CareerHintElementViewModel> hints_;
};
