/*
 * Shows the terms of a contest in a popup, takes the entry fee and sends the player on to dress
 * up, to her earlier entry or to the deals. Init fills the model: the prizes are there when it
 * returns, while the requirements arrive through a callback and reach the list by the
 * RefreshRequirements signal. FinishInit then draws everything from the model, so Init has to come
 * first. The ways out that lead back carry a Reopen action, which holds the contest and the
 * submitted flag instead of the panel, because the panel closes meanwhile.
 */
#include "screens/contest/ContestInfoPanelView.h"

#include "data/ContestEntityInfo.h"
#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/contest/ContestElementView.h"
#include "screens/contest/result/ContestImagePpopupView.h"
#include "screens/contest/result/ContestResultElementView.h"
#include "screens/contest/submit/ClosedContest.h"
#include "screens/steps/DealThemeLink.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RemoteMultiplier.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

// --- What the panel knows

void ContestInfoPanelViewModel::Init(std::shared_ptr<DB::Contest> contest, bool isSubmitted) {
    Contest = std::move(contest);
    IsSubmitted = isSubmitted;
    // Joined means here that the fee is paid. A sent entry is known by IsSubmitted, so the code
    // that asks for the fee checks both.
    IsJoined = Contest->ContestEntityInfo()->FeePaid;
    ReadEntryRewards(IsSubmitted);
    // Without an answer there is no row: "any look" would be a promise, and she pays a fee for it.
    ServiceManager::Instance()->ContestService->GetContestRequirements(
        *Contest, WhileAlive(this, [this](auto& list) { OnRequirements(list); }), [] {});
    AddPrizes();
}

void ContestInfoPanelViewModel::AddPrizes() {
    using Tag = FirebaseRemoteConfigService::Tag;
    // Premium contests have their own pair of remote multipliers. addMoney applies the coin one to
    // coins and the gem one to any other currency.
    bool premium = Contest->Premium;
    ContestCoinMultiplier =
        RemoteMultiplier(premium ? Tag::PREMIUM_CONTEST_REWARD_COINS_MULTIPLE : Tag::CONTEST_REWARD_COINS_MULTIPLE);
    ContestGemMultiplier =
        RemoteMultiplier(premium ? Tag::PREMIUM_CONTEST_REWARD_GEMS_MULTIPLE : Tag::CONTEST_REWARD_GEMS_MULTIPLE);
    using Prize = ContestResultElementViewModel;
    auto addMoney = [&](const std::string& title, CurrencyType type, int amount) {
        float times = type == CurrencyType::CURRENCY_COIN ? ContestCoinMultiplier : ContestGemMultiplier;
        CRVM.push_back(Prize::OfMoney(title, type, std::to_string(Multiplied(times, amount))));
    };
    // The order of these calls is the order of the list: participant prize, good prize, then the
    // product if the contest has one.
    addMoney(Contest->ParticipantPrizeScore, Contest->ParticipantCurrencyType(), Contest->ParticipantPrize);
    addMoney(Contest->GoodPrizeScore, Contest->GoodCurrencyType(), Contest->GoodPrize);
    if (auto reward = Contest->RewardProduct()) CRVM.push_back(Prize::OfProduct(Contest->RewardItemScore, *reward));
}

void ContestInfoPanelViewModel::OnRequirements(const Requirements& list) {
    // An answer that finds the model without a view is dropped, and the list stays as it was.
    if (!View) return;
    Contest->ContestRequirementList = list;
    auto selected = [this](ContestRequirementElementViewModel& row) { OnRequirementSeleted(row); };
    ContestRequirementList = ContestRequirementElementViewModel::RowsOf(list, [&](auto& requirement) {
        return std::make_shared<ContestRequirementElementViewModel>(requirement, WhileAlive(this, selected), false);
    });
    // Sent after the rows are in place, because ShowRequirements reads them when it gets this
    // signal.
    OnPropertyChanged(MEMBER(*this, RefreshRequirements));
}

// --- Entering

void ContestInfoPanelViewModel::OnStyleLookClicked() {
    // Set from here until the transition calls back, so a second tap in between neither pays nor
    // starts another dress-up.
    if (entering_) return;
    // Comes before the fee, so nobody pays for a contest that takes no more entries.
    if (TellIfClosed(*Contest)) return ClosePanel();
    auto entry = Contest->ContestEntityInfo();
    // Logged before the fee is taken, so the tap counts even if the player turns out to be short.
    UserDataService()->LogFirstStat(StatisticsService::FirstStat::CHALLENGE_SPEC_DRESSUP,
                                    {{"challengeName", entry->contest_name},
                                     {"challengeID", entry->contest_id},
                                     {"challengeType", entry->ContestType}});
    if (!IsSubmitted && !IsJoined && !PayFee()) return;
    entering_ = true;
    // The closures own the model: it lives through the transition and until DressUpFor calls back,
    // and only then does the panel close.
    UIEffectManager::Instance->Transition(false, false, [self = Shared()] {
        self->entering_ = false;
        DressUpFor(self->Contest, [self] { self->ClosePanel(); });
    });
}

// All of the fee or nothing. Whoever is short is told what is missing, and comes back here afterwards.
bool ContestInfoPanelViewModel::PayFee() {
    const Costs fees = {{CurrencyType::CURRENCY_COIN, Contest->ReqCoin},
                        {CurrencyType::CURRENCY_GEM, Contest->ReqGem},
                        {CurrencyType::CURRENCY_TICKET, Contest->ReqTicket}};
    if (!PayAll(fees, TransactionPlace::ChallangeFee)) {
        // Passed on as gems, coins, tickets, while the list above has coins first. Whoever changes
        // that list must adapt these indices.
        ShowMissingCurrencies({fees[1], fees[0], fees[2]}, Reopen());
        ClosePanel();
        return false;
    }
    auto entry = Contest->ContestEntityInfo();
    entry->FeePaid = IsJoined = true;
    // Stored before the card is told, because the card works out IsJoined from the stored entry
    // and relabels its buttons at once.
    UserDataService()->UpdateContestEntityInfo(entry);
    if (TargetContestElement) {
        TargetContestElement->OnPropertyChanged(MEMBER(*TargetContestElement, IsJoined));
    }
    return true;
}

// --- Other ways out, which lead back here

void ContestInfoPanelViewModel::ClosePanel() {
    UIViewController::Instance()->CloseView(Shared(), true);
}

std::function<void()> ContestInfoPanelViewModel::Reopen() const {
    // Copies what it needs and leaves out this, so it still works when the panel is gone. Init
    // reads the paid fee anew, so a reopened panel shows the current state.
    return [contest = Contest, submitted = IsSubmitted] {
        Open<ContestInfoPanelView>([=](ContestInfoPanelViewModel& panel) { panel.Init(contest, submitted); });
    };
}

void ContestInfoPanelViewModel::OnViewEntryBtnClicked() {
    auto entry = UserDataService()->GetContestEntityInfo(Contest->ContestId);
    // Without a record the panel simply stays open.
    if (!entry) return;
    GameManager::Instance->Log("CloseView");
    ClosePanel();
    GameManager::Instance->Log("LoadView");
    Open<ContestImagePpopupView>([entry, reopen = Reopen()](ContestImagePpopupViewModel& popup) {
        popup.Init(entry);
        // Earlier handlers are removed, so that closing the picture leads back to this panel and
        // nowhere else.
        popup.OnClosed.Clear();
        popup.OnClosed += reopen;
    });
}

void ContestInfoPanelViewModel::OnDealButtonClicked() {
    auto theme = DealThemeLink::Open(Contest->TargetDealThemeId);
    // No theme means nothing to open, and the panel stays.
    if (!theme) return;
    OpenDeals(theme, Reopen());
    ClosePanel();
}

// --- The panel

void ContestInfoPanelView::Describe(TypeBuilder<ContestInfoPanelView>& type) {
    type.Base<UIView<ContestInfoPanelViewModel>>().Marker<IPopupView>();
    FIELDS(Title, Description, RequirementTitle, EntryRewardTitle, PrizeTitle, CostTitle, EntryRewardCoinText,
           EntryRewardGemText, StyleLookText, ViewEntryText, DealButtonText, CoinFeeText, GemFeeText, TicketFeeText,
           EntryRewardCoinContainer, EntryRewardGemContainer, EntryRewardsTitleContainer, EntryRewardsContainer,
           DealButtonLayout, CoinFeeContainer, GemFeeContainer, TicketFeeContainer, ContestIcon, StyleLookBtn,
           ViewEntryBtn, CloseBtn, CrossBtn, DealButton, StyleLookBtnRT, Content, ListViewLayout,
           ContestRequirementListView, ContestRewardListView);
}

void ContestInfoPanelView::FinishInit() {
    UIView::FinishInit();
    ShowTexts();
    ShowEntryRewards(*this, *ViewModel(),
                     {EntryRewardCoinContainer, EntryRewardGemContainer, EntryRewardsTitleContainer,
                      EntryRewardsContainer, EntryRewardCoinText, EntryRewardGemText});
    InitButtons();
    ShowRequirements();
    ShowPrizes();
    ShowFee();
    // The button is highlighted until the player has sent her first entry. Close tests the same
    // count to take the highlight off.
    if (Kovrel::KVS::Ask::Player()->SubmittedChallengeCount() == 0) {
        UIEffectManager::Instance->Highlight(StyleLookBtnRT, false);
    }
}

void ContestInfoPanelView::ShowTexts() {
    auto panel = ViewModel();
    auto& contest = *panel->Contest;
    auto& texts = GlobalNamingText();
    Title->SetText(contest.Title);
    Description->SetText(contest.RichShowDescription());
    RequirementTitle->SetText(texts.Requirements());
    EntryRewardTitle->SetText(texts.RewardsOnEntry());
    PrizeTitle->SetText(texts.Prize());
    CostTitle->SetText(texts.Entry());
    ImageBindAction().OnValueChanged(*ContestIcon, contest.MoodboardIconPath());
    // A sent entry outranks a paid fee: Retry comes before Continue, and Join is left for those
    // with neither.
    StyleLookText->SetText(panel->IsSubmitted ? texts.Retry() : panel->IsJoined ? texts.Continue() : texts.Join());
    ViewEntryText->SetText(texts.View());
    DealButtonLayout->SetActive(DealThemeLink::IsShown(contest.TargetDealThemeId));
    DealButtonText->SetText(DealThemeLink::ButtonText(contest.TargetDealThemeId));
}

void ContestInfoPanelView::InitButtons() {
    auto panel = ViewModel();
    OnTap(MEMBER(*this, StyleLookBtn), &Model::OnStyleLookClicked);
    OnTap(MEMBER(*this, ViewEntryBtn), &Model::OnViewEntryBtnClicked);
    OnTap(MEMBER(*this, DealButton), &Model::OnDealButtonClicked);
    for (auto& button : {MEMBER(*this, CloseBtn), MEMBER(*this, CrossBtn)}) {
        OnTap(button, [this] { UIViewController::Instance()->CloseView(ViewModel(), true); });
    }
    ViewEntryBtn->Owner().SetActive(panel->IsSubmitted);
    StyleLookBtn->Owner().SetActive(panel->Contest->TakesEntries());
}

void ContestInfoPanelView::ShowRequirements() {
    auto panel = ViewModel();
    constexpr const char* Row = "ContestRequirementElementView";
    requirements_.InitListView(*ContestRequirementListView, Row, panel->ContestRequirementList);
    Follow(
        MEMBER(*panel, RefreshRequirements),
        [this] {
            auto& list = ViewModel()->ContestRequirementList;
            // Until the server has said what is asked for there is room for three rows, so that
            // nothing moves away under a finger.
            if (list.empty()) return;
            float row = ContestRequirementListView->FindTemplate(Row)->Height();
            // The height comes from the row template and the number of rows: two rows of 60 give
            // 60 * 2 + 10 = 130.
            ListViewLayout->SetPreferredHeight(row * float(list.size()) + 10);
            requirements_.SetNewItemList(list, false);
            requirements_.RefreshAllShownItem();
        },
        true);
}

// Three prizes stand side by side.
void ContestInfoPanelView::ShowPrizes() {
    constexpr const char* Row = "ContestResultElementView";
    prizes_ = std::make_shared<Prizes>();
    // Each prize gets a third of the width less 16: a content 648 wide gives 216 - 16 = 200.
    Prizes::SetElementWidth(*ContestRewardListView, Row, Content->Width() / 3 - 16);
    // The list is set up a little later, when the view may be gone or have lost its model, hence
    // both WhileAlive and the null check. It takes CRVM as it is at that moment, so earlier
    // changes are included, and follows reloads from then on.
    GameManager::Instance->Delay(0.1f, WhileAlive(this, [this] {
                                     auto panel = ViewModel();
                                     if (!panel) return;
                                     prizes_->InitListView(*ContestRewardListView, Row, panel->CRVM);
                                     Follow(MEMBER(*panel, ReloadCRVMList),
                                            [this] { prizes_->SetNewItemList(ViewModel()->CRVM, false); });
                                 }));
}

void ContestInfoPanelView::ShowFee() {
    auto panel = ViewModel();
    // A fee is due only from someone who has neither paid nor sent an entry, and only while
    // entries are taken.
    bool due = !panel->IsJoined && !panel->IsSubmitted && panel->Contest->TakesEntries();
    auto show = [due](auto& container, auto& text, int fee) {
        // A fee of 0 hides its container. With 500 coins, 0 gems and 0 tickets only the coins are
        // shown, and with three zeros the title below goes too.
        container->SetActive(due && fee >= 1);
        text->SetText(std::to_string(fee));
    };
    auto& contest = *panel->Contest;
    show(CoinFeeContainer, CoinFeeText, contest.ReqCoin);
    show(GemFeeContainer, GemFeeText, contest.ReqGem);
    show(TicketFeeContainer, TicketFeeText, contest.ReqTicket);
    CostTitle->Owner().SetActive(due && (contest.ReqCoin >= 1 || contest.ReqGem >= 1 || contest.ReqTicket >= 1));
}

void ContestInfoPanelView::Close(engine::Action<> onClosed, bool cache) {
    auto panel = ViewModel();
    // The highlight is held by the effect manager, not by this view, so it is taken off before the
    // base class closes the panel. The model may already be missing by then.
    if (panel && Kovrel::KVS::Ask::Player()->SubmittedChallengeCount() == 0) {
        UIEffectManager::Instance->DisableHighlight(StyleLookBtnRT);
    }
    UIView::Close(std::move(onClosed), cache);
}
