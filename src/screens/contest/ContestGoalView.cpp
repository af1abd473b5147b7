/*
 * Counts entries towards the current contest goal, shows the progress as a card that grows into
 * the hub, and pays the reward when the fulfilled goal is tapped. AdvanceContestGoal writes the
 * count into the goal's info, and the card reads it from there whenever SubmittedChallengeCount
 * changes. After the payment the card shrinks, closes and has the hub look for the next goal.
 */
#include "screens/contest/ContestGoalView.h"

#include "core/SoundManager.h"
#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "engine/run/Tween.h"
#include "screens/contest/ContestView.h"
#include "screens/shell/RewardPopupView.h"
#include "screens/steps/OtherScreens.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr float CardHeight = 100, CardSeconds = 0.3f, CardDelay = 0.5f;

ContestGoalStep AdvanceContestGoal() {
    auto services = ServiceManager::Instance();
    auto& goals = services->AppDataService->GetContestGoal();
    auto current = std::find_if(goals.begin(), goals.end(), [](auto& goal) { return goal->IsCurrentGoal(); });
    // Without a current goal the step is empty: Goal is null and IsNew is false.
    if (current == goals.end()) return {};
    auto info = (*current)->ContestGoalInfo();
    // Reads the flag and clears it in one go, so a goal is reported as new once. For goal 1 that
    // call leaves ContestCount alone and the next one raises it; for goal 2 the first call already
    // counts.
    bool isNew = std::exchange(info->IsNewInfo, false);
    // The first goal begins with this entry; the others hang in the hub before.
    if (!isNew || info->ContestGoalId > 1) ++info->ContestCount;
    if (info->ContestCount >= (*current)->ChallengeToComplete) info->IsFulfilled = true;
    services->UserDataService->UpdateContestGoalInfo(info);
    return {*current, isNew};
}

static std::vector<std::pair<CurrencyType, int>> MoneyOf(const DB::ContestGoal& goal) {
    std::vector<std::pair<CurrencyType, int>> all = {{CurrencyType::CURRENCY_COIN, goal.RewardCoin},
                                                     {CurrencyType::CURRENCY_GEM, goal.RewardGem},
                                                     {CurrencyType::CURRENCY_TICKET, goal.RewardTicket}};
    // Drops what isn't paid: 100 coins, 0 gems and 2 tickets leave the coin and ticket pairs, in
    // that order.
    std::erase_if(all, [](auto& one) { return one.second <= 0; });
    return all;
}

void ContestGoalViewModel::OnCollectBtnClicked() {
    auto info = ContestGoal->ContestGoalInfo();
    if (!info->IsFulfilled || info->IsRewarded) return;
    auto player = UserDataService();
    auto money = MoneyOf(*ContestGoal);
    auto product = ContestGoal->RewardProduct > 0 ? ContestGoal->RewardProductt() : nullptr;
    // Marked before anything is paid, so a second call stops at the check above.
    info->IsRewarded = true;
    for (auto [currency, amount] : money) player->EarnCurrency(currency, amount, TransactionPlace::NONE, "");
    // The item is granted by its id. The looked-up product serves the popup, the log and the
    // received display, which do without it if it is null.
    if (ContestGoal->RewardProduct > 0) player->AddToOwnedItem({ContestGoal->RewardProduct});
    player->UpdateContestGoalInfo(info);

    Open<RewardPopupView>([goal = ContestGoal, money, product](RewardPopupViewModel& popup) {
        auto& texts = ServiceManager::Instance()->LocalizationService->GlobalNamingText;
        popup.Init(goal->Title(), goal->RewardText(), goal->WellDoneImagePath(), texts.Collect());
        for (auto [currency, amount] : money) popup.AddReward(currency, amount);
        if (product) popup.AddReward(product);
        SoundManager::Instance()->Play(SoundTag::LevelUpReward);
    });
    for (auto [currency, amount] : money) ShowEarned(currency, amount);
    if (!product) return;
    ServiceManager::Instance()->StatisticsService->LogItemAcquired(
        product->Name, StatisticsService::AcquisitionType::Soft, "ContestGoal", 0, "Product",
        float(player->GetBalance(product->CurrencyType())), EnumText(product->CurrencyType()), "0");
    ShowReceived(product);
}

void ContestGoalView::Describe(TypeBuilder<ContestGoalView>& type) {
    type.Base<UIView<ContestGoalViewModel>>();
    FIELDS(Btn, LayoutElement, Title, Description, Progress, Bar, Background, BoxImage);
}

void ContestGoalView::FinishInit() {
    UIView::FinishInit();
    OnTap(MEMBER(*this, Btn), &ContestGoalView::OnClicked);
    auto player = ServiceManager::Instance()->UserDataService;
    Follow(
        MEMBER(*player, SubmittedChallengeCount), [this](int) { UpdateUI(); }, true);
    TakePlace();
    // The card takes its place first and grows to 100 after half a second.
    GrowTo(CardHeight).Delay(CardDelay);
}

Tween ContestGoalView::GrowTo(float height) {
    // Starts from whatever height the layout element has now, so the same tween opens the card
    // and, with a height of 0, shuts it.
    return Tween::To([this] { return LayoutElement->PreferredHeight(); },
                     [this](float now) { LayoutElement->SetPreferredHeight(now); }, height, CardSeconds)
        .Target(this);
}

// Below the deal of the day, where there is one.
void ContestGoalView::TakePlace() {
    if (!IsDealShown()) return GetTransform().SetAsFirstSibling();
    auto hub = UIViewController::Instance()->GetView<ContestView>();
    // Takes over the index of the hub's separating line, or 1 if the hub view isn't found.
    GetTransform().SetSiblingIndex(hub ? hub->SeparateLine->GetTransform().SiblingIndex() : 1);
}

void ContestGoalView::UpdateUI() {
    auto& goal = *ViewModel()->ContestGoal;
    // The maximum is set before the value, and the text is read back from the bar, so both show
    // the same numbers: 2 entries of 5 read "2 / 5".
    Bar->SetMaxValue(float(goal.ChallengeToComplete));
    Bar->SetValue(float(goal.ContestGoalInfo()->ContestCount));
    Progress->SetText(Format("{0} / {1}", int(Bar->GetValue()), int(Bar->MaxValue())));
    bool fulfilled = goal.IsFulfilled();
    Title->SetText(goal.Title());
    Description->SetText(fulfilled ? GlobalNamingText().TapToCollect() : goal.Description());
    if (!fulfilled) return;
    // The fulfilled look goes one way: nothing in this method brings the bar or the old colours
    // back.
    Bar->Owner().SetActive(false);
    Title->SetColor(Color::White);
    Description->SetColor(Color::White);
    Progress->SetColor(Color::White);
    Background->Owner().SetActive(true);
}

void ContestGoalView::OnClicked() {
    auto model = ViewModel();
    if (!model->ContestGoal->IsFulfilled()) return;
    model->OnCollectBtnClicked();
    // The closure holds the model, which CloseView still needs when the shrinking ends. The hub is
    // asked only after the close, so the finished card has been dismissed before a new goal is
    // looked for.
    GrowTo(0).OnComplete([model] {
        auto controller = UIViewController::Instance();
        controller->CloseView(model, true);
        if (auto hub = controller->GetView<ContestView>()) hub->CheckNewContestGoal();
    });
}
