#include "screens/shell/DailyRewardsView.h"

#include "core/SoundManager.h"
#include "data/Currency.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/store/IAPView.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using enum CurrencyType;

void DailyRewardsViewModel::Init() {
    auto fill = [this](CurrencyType type, bool& show, std::string& text) {
        int amount = DailyAmount(type);
        if (amount >= 1) show = true;
        text = CurrencyTool::AmountText(std::to_string(amount), type);
    };
    fill(CURRENCY_COIN, ShowCoinReward, CoinText);
    fill(CURRENCY_GEM, ShowGemReward, GemText);
    fill(CURRENCY_TICKET, ShowTicketReward, TicketText);
    for (const Member& changed :
         std::initializer_list<Member>{MEMBER(*this, ShowCoinReward), MEMBER(*this, ShowGemReward),
                                       MEMBER(*this, ShowTicketReward), MEMBER(*this, CoinText), MEMBER(*this, GemText),
                                       MEMBER(*this, TicketText), MEMBER(*this, CoinImagePath)}) {
        OnPropertyChanged(changed);
    }
}

void DailyRewardsViewModel::OnCollectBtnClicked() {
    if (!IsFulfilled()) return;
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    MarkCollected();
    if (auto store = UIViewController::Instance()->GetView<IAPView>()) store->DisableHighlightDailyRewards();
    GiveReward();
}

void DailyRewardsView::Describe(TypeBuilder<DailyRewardsView>& type) {
    type.Base<UIView<DailyRewardsViewModel>>();
    FIELDS(DailyRewardsBtn, DailyRewardsButtonImage, DailyRewardsButtonText, DailyRewardsAvailableColor,
           DailyRewardsUnavailableColor, DailyRewardsRemainingTimeContainer, DailyRewardTimeRemainingDesc,
           DailyRewardTimeRemaining, DailyRewardsCoinContainer, DailyRewardsGemContainer, DailyRewardsTicketContainer,
           DailyRewardsCoinRawImage, DailyRewardsCoinText, DailyRewardsGemText, DailyRewardsTicketText);
}

void DailyRewardsView::FinishInit() {
    GameManager::Instance->RemoveOnGameTick({this, &DailyRewardsView::OnTick});
    UIView::FinishInit();
    auto gift = ViewModel();
    Follow(MEMBER(*gift, CoinImagePath), MEMBER(*this, DailyRewardsCoinRawImage), true);
    Follow(MEMBER(*gift, CoinText), MEMBER(*this, DailyRewardsCoinText), true);
    Follow(MEMBER(*gift, GemText), MEMBER(*this, DailyRewardsGemText), true);
    Follow(MEMBER(*gift, TicketText), MEMBER(*this, DailyRewardsTicketText), true);
    auto bindRow = [&](const MemberOf<bool>& shown, Ref<SceneObject> row) {
        Follow(
            shown, [row](bool show) { row->SetActive(show); }, true);
    };
    bindRow(MEMBER(*gift, ShowCoinReward), DailyRewardsCoinContainer);
    bindRow(MEMBER(*gift, ShowGemReward), DailyRewardsGemContainer);
    bindRow(MEMBER(*gift, ShowTicketReward), DailyRewardsTicketContainer);
    OnTap(MEMBER(*this, DailyRewardsBtn), &Model::OnCollectBtnClicked);
    DailyRewardTimeRemainingDesc->SetText(Format(GlobalNamingText().DailyRewardTime(), ""));
    OnTick();
    GameManager::Instance->AddOnGameTick({this, &DailyRewardsView::OnTick});
}

void DailyRewardsView::OnTick() {
    auto gift = ViewModel();
    if (!gift) return;
    bool available = gift->IsFulfilled();
    DailyRewardsRemainingTimeContainer->SetActive(!available);
    if (!available) DailyRewardTimeRemaining->SetText(gift->NextDate());
    DailyRewardsButtonImage->SetColor(available ? DailyRewardsAvailableColor : DailyRewardsUnavailableColor);
    DailyRewardsButtonText->SetText(available ? GlobalNamingText().Free() : GlobalNamingText().Collected());
}

void DailyRewardsView::OnDestroyed() {
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &DailyRewardsView::OnTick});
    UIView::OnDestroyed();
}
