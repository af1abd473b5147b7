/*
 * Checks a worn look against a contest's requirements and offers the one step that fits: send it
 * in, buy what is missing, or go back. The model reviews the look, asks the contest service for
 * the requirements and turns the answer into rows. Each new set of rows is announced through
 * RefreshRequirements, on which the view redraws the list and picks its buttons. Taps go back to
 * the model, which tests for a closed contest before it lets the shared review logic submit or
 * buy.
 */
#include "screens/contest/submit/ContestDetailPanelView.h"

#include "engine/base/Text.h"
#include "engine/run/Tween.h"
#include "game/GameManager.h"
#include "screens/contest/submit/ClosedContest.h"
#include "screens/dressup/DressupViewModel.h"
#include "screens/steps/BuyBox.h"
#include "screens/steps/DealThemeLink.h"
#include "screens/steps/OtherScreens.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr float RowHeight = 90;

void ContestDetailPanelViewModel::Init(std::shared_ptr<DB::Contest> contest, ::DetailState state,
                                       Ref<::DressupViewModel> dressupViewModel) {
    DressupViewModel = std::move(dressupViewModel);
    DetailState = state;
    Contest = std::move(contest);
    auto contests = ServiceManager::Instance()->ContestService;
    DisplayTime = contests->GetEndSubmitTimeLeft(*Contest);
    // NotOwnedItem is filled before the requirements are asked for, because Refresh needs both to
    // choose between submitting and buying.
    LookReviewViewModel::Review();
    // Without an answer nothing can be sent in; the next review asks again.
    contests->GetContestRequirements(*Contest, WhileAlive(this, [this](auto& list) { OnRequirements(list); }), [] {});
}

void ContestDetailPanelViewModel::OnRequirements(const Requirements& list) {
    // An answer that finds no view is dropped: neither the contest nor the rows change.
    if (!View) return;
    Contest->ContestRequirementList = list;
    ListRequirements();
}

void ContestDetailPanelViewModel::Review() {
    LookReviewViewModel::Review();
    // Before the first answer there are no rows to rebuild, so nothing is announced;
    // OnRequirements makes them when it comes.
    if (!ContestRequirementList.empty()) ListRequirements();
}

void ContestDetailPanelViewModel::ListRequirements() {
    auto selected = WhileAlive(this, [this](ContestRequirementElementViewModel& row) { OnRequirementSeleted(row); });
    auto row = [&](auto& requirement) {
        return std::make_shared<ContestRequirementElementViewModel>(this, requirement, selected);
    };
    ContestRequirementList = ContestRequirementElementViewModel::RowsOf(Contest->ContestRequirementList, row);
    // RefreshRequirements works as a signal: its value isn't changed here, the announcement alone
    // makes the view run Refresh.
    OnPropertyChanged(MEMBER(*this, RefreshRequirements));
}

// Nothing can be sent in before it is known what the contest asks for: even one that asks for nothing has a row.
bool ContestDetailPanelViewModel::IsLookComplete() const {
    auto& rows = ContestRequirementList;
    // The test for empty rows is needed because all_of is true for an empty list. With three rows
    // of which one is unmet the look is incomplete, and in PreDressup it is incomplete whatever
    // the rows say.
    return DetailState == ::DetailState::PreSubmit && !rows.empty() &&
           std::all_of(rows.begin(), rows.end(), [](auto& row) { return row->IsMetRequirement; });
}

// The base's OnBuyBtnClicked ends in this override too, so after a purchase the contest is tested
// once more before the snapshot.
void ContestDetailPanelViewModel::OnSubmitBtnClicked() {
    GameManager::Instance->Log("OnSubmitBtnClicked");
    if (TellIfClosed(*Contest)) return;
    LookReviewViewModel::OnSubmitBtnClicked();
}

void ContestDetailPanelViewModel::OnBuyBtnClicked() {
    // Tested before the base buys anything, so that nobody pays for a look that the contest no
    // longer takes.
    if (!TellIfClosed(*Contest)) LookReviewViewModel::OnBuyBtnClicked();
}

void ContestDetailPanelViewModel::OnRequirementSeleted(ContestRequirementElementViewModel& row) {
    // Without a dress-up screen there is nowhere to lead to, so the tap does nothing and the panel
    // stays open.
    if (!DressupViewModel) return;
    DressupViewModel->OnRequirementClicked(row);
    AnimClose();
}

void ContestDetailPanelViewModel::OnDealButtonClicked() {
    auto theme = DealThemeLink::Open(Contest->TargetDealThemeId);
    if (!theme) return;
    OpenDeals(theme);
}

// --- The panel

void ContestDetailPanelView::Describe(TypeBuilder<ContestDetailPanelView>& type) {
    type.Base<UIView<ContestDetailPanelViewModel>>();
    FIELDS(Positioner, TimerContainer, Timer, Title, Description, DealButtonText, StyleLookText, SubmitText,
           IncompleteTitleText, IncompleteDescriptionText, BuyTitle, BuyMsg, BuyBtnText, NoBtnText, CoinText, GemText,
           SubmitBtn, IncompleteBtn, BuyBtn, NoBtn, DealButton, StyleLookBtn, Outside, DealButtonLayout,
           BuyItemContainer, CoinContainer, GemContainer, ListViewLayout, ContestRequirementListView);
    OPTIONAL_FIELDS(ClosePanelAnimation);
}

void ContestDetailPanelView::FinishInit() {
    UIView::FinishInit();
    StayBelowTopBar();
    auto panel = ViewModel();
    auto& contest = *panel->Contest;
    auto& texts = GlobalNamingText();
    TimerContainer->SetActive(!panel->DisplayTime.empty());
    Timer->SetText(panel->DisplayTime);
    Title->SetText(contest.Title);
    Description->SetText(contest.RichShowDescription());
    InitButtons();
    DealButtonLayout->SetActive(DealThemeLink::IsShown(contest.TargetDealThemeId));
    DealButtonText->SetText(DealThemeLink::ButtonText(contest.TargetDealThemeId));
    // Shown in PreDressup alone. The submit button, buy box and incomplete button that Refresh
    // switches all need PreSubmit, so they never stand beside this one.
    StyleLookBtn->Owner().SetActive(panel->DetailState == DetailState::PreDressup);
    // The list is set up before Refresh is bound below, since Refresh hands it new items.
    requirements_.InitListView(*ContestRequirementListView, "ContestRequirementElementView",
                               panel->ContestRequirementList);
    Follow(MEMBER(*panel, RefreshRequirements), &ContestDetailPanelView::Refresh, true);
    StyleLookText->SetText(texts.StyleLook());
    SubmitText->SetText(texts.Submit());
    IncompleteTitleText->SetText(texts.IncompleteLook());
    IncompleteDescriptionText->SetText(texts.IncompleteContestLook());
    SlideTo(Positioner, 1, Ease::InOutQuad);
}

void ContestDetailPanelView::InitButtons() {
    auto panel = ViewModel();
    OnTap(MEMBER(*this, SubmitBtn), &Model::OnSubmitBtnClicked);
    OnTap(MEMBER(*this, IncompleteBtn), &Model::AnimClose);
    OnTap(MEMBER(*this, Outside), &Model::AnimClose);
    OnTap(MEMBER(*this, BuyBtn), &Model::OnBuyBtnClicked);
    OnTap(MEMBER(*this, NoBtn), &Model::OnNoBtnClicked);
    OnTap(MEMBER(*this, DealButton), &Model::OnDealButtonClicked);
    // The base model's first Close after AnimClose only announces PlayClose; SlideOut answers it
    // with the animation, and the model closes for good on the next call.
    Follow(MEMBER(*panel, PlayClose), &ContestDetailPanelView::SlideOut);
}

void ContestDetailPanelView::Refresh() {
    auto panel = ViewModel();
    // The layout grows with the rows: three of them make 270.
    ListViewLayout->SetPreferredHeight(float(panel->ContestRequirementList.size()) * RowHeight);
    requirements_.SetNewItemList(panel->ContestRequirementList, false);
    requirements_.RefreshAllShownItem();
    // In PreSubmit exactly one of the three choices shows. All requirements met and everything
    // owned gives the submit button; all met with two items not owned gives the buy box; one
    // unmet, or no rows yet, gives the incomplete button.
    bool complete = panel->IsLookComplete(), canSubmit = complete && panel->NotOwnedItem.empty();
    SubmitBtn->Owner().SetActive(canSubmit);
    BuyItemContainer->SetActive(complete && !canSubmit);
    IncompleteBtn->Owner().SetActive(panel->DetailState == DetailState::PreSubmit && !complete);
    FillBuyBox(panel->NotOwnedItem,
               {BuyTitle, BuyMsg, BuyBtnText, NoBtnText, CoinText, GemText, CoinContainer, GemContainer});
    Description->Owner().SetActive(true);
    FitPanel(*Positioner, {&Description->Owner(), &IncompleteBtn->Owner()});
    if (canSubmit) UIEffectManager::Instance->Highlight(&RectOf(*SubmitBtn), false);
}

void ContestDetailPanelView::SlideOut() {
    // Switched off before the slide starts, so that it doesn't hold back taps beside a panel that
    // is already leaving.
    Outside->Owner().SetActive(false);
    SlideAway(*this, Positioner, Ease::InOutQuad);
    if (ClosePanelAnimation) ClosePanelAnimation->Play("Close");
}
