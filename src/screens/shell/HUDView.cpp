#include "screens/shell/HUDView.h"

using namespace engine;

void HUDView::Describe(TypeBuilder<HUDView>& type) {
    type.Base<UIView<HUDViewModel>>().Marker<IHUDView>();
    FIELDS(TopGroup, BottomGroup, Coin, Gem, Ticket, LevelText, CoinBtn, GemBtn, TicketBtn, AddBtn, LevelBtn, DealBtn,
           SettingBtn, BackBtn, LevelBar, LevelBubble, InboxBubble, DailyRewardsBubble, ChallengeResultToggle,
           EnterChallengeToggle, ProfileToggle, ShopToggle, InboxToggle, DealIndicator, ChallengeResultIndicator,
           EnterChallengeIndicator, InBoxIndicator, CurrencyContainer);
}

void HUDView::Init() {
    UIView::Init();
}
void HUDView::FinishInit() {
    UIView::FinishInit();
}
void HUDView::OnGameUpdate() {
    UIView::OnGameUpdate();
}
void HUDView::OnDestroyed() {
    UIView::OnDestroyed();
}
void HUDView::UpdateEnterChallengeIndicatorUI(int newCount) {
    EnterChallengeIndicator->SetCount(newCount);
}
void HUDView::UpdateChallengeResultIndicatorUI() {}
void HUDView::UpdateLevelUI() {}

void HUDViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
}
void HUDViewModel::CheckInboxTutorial() {}
