/*
 * Keeps the frame's wallet numbers in step with the player's profile, opens the main screen that
 * belongs to a toggle, and decides where a new player is led next. Showing the view binds the
 * three currencies to the profile. OnToggle logs a stat for each screen it opens, and
 * CheckInboxTutorial later reads stats back to tell how far the player has come, so the logging
 * also steers the highlights.
 */
#include "screens/shell/HUDViewModel.h"

#include "screens/contest/ContestView.h"
#include "screens/shell/HomeView.h"
#include "screens/shell/InboxView.h"
#include "screens/shell/ProfileView.h"
#include "screens/store/ProductStoreView.h"
#include "services/InBoxService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using Stat = StatisticsService::FirstStat;

void HUDViewModel::SetCoin(int coin) {
    // std::exchange stores the new value and hands back the old one, so listeners already read the
    // new value when the notice comes. Setting 50 over 50 sends none.
    if (std::exchange(Coin, coin) != coin) OnPropertyChanged(MEMBER(*this, Coin));
}
void HUDViewModel::SetGem(int gem) {
    if (std::exchange(Gem, gem) != gem) OnPropertyChanged(MEMBER(*this, Gem));
}
void HUDViewModel::SetTicket(int ticket) {
    if (std::exchange(Ticket, ticket) != ticket) OnPropertyChanged(MEMBER(*this, Ticket));
}

void HUDViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
    auto& profile = *UserDataService()->UserData;
    RegisterBind(profile.Bind(this, MEMBER(profile, Coin), MEMBER(*this, Coin)), true);
    RegisterBind(profile.Bind(this, MEMBER(profile, Gem), MEMBER(*this, Gem)), true);
    RegisterBind(profile.Bind(this, MEMBER(profile, Ticket), MEMBER(*this, Ticket)), true);
}

void HUDViewModel::OnToggle(MainToggleTag tag, bool isOn) {
    if (!isOn) return;
    auto profile = UserDataService();
    switch (tag) {
        case MainToggleTag::ChallengeResultToggle:
            profile->LogFirstStat(Stat::MENU_RESULT_EVENT);
            return Open<HomeView>([](HomeViewModel& home) { home.Init(); });
        case MainToggleTag::EnterChallengeToggle:
            profile->LogFirstStat(Stat::MENU_CHALLENGE_EVENT);
            Open<ContestView>();
            if (HighlightContest) SetHighlightContest(false);
            return;
        case MainToggleTag::ProfileToggle:
            profile->LogFirstStat(Stat::MENU_PROFILE_EVENT);
            return Open<ProfileView>([](ProfileViewModel& screen) { screen.Init(); });
        case MainToggleTag::ShopToggle:
            profile->LogFirstStat(Stat::MENU_SHOP_EVENT);
            return Open<ProductStoreView>([](ProductStoreViewModel& store) { store.Init(); });
        case MainToggleTag::InboxToggle:
            // The highlight has done its work once the player follows it. The letters are asked
            // for before the screen opens.
            if (HighlightInbox) SetHighlightInbox(false);
            profile->LogFirstStat(Stat::MENU_INBOX_EVENT);
            ServiceManager::Instance()->InBoxService->GetInBoxList();
            return Open<InboxView>([](InboxViewModel& inbox) { inbox.Init(); });
    }
}

void HUDViewModel::CheckInboxTutorial() {
    auto profile = UserDataService();
    if (!profile->ContainFirstStat(Stat::ASK_FOR_RESULT_NOTIFICATION)) return;
    ServiceManager::Instance()->InBoxService->GetInBoxList();
    bool knowsInbox = profile->ContainFirstStat(Stat::FinishedInboxTutorial);
    // With three submitted looks and the inbox tutorial still open, the inbox is highlighted; with
    // two, nothing is. After a letter was tapped, the contests are highlighted instead, until
    // their toggle has logged MENU_CHALLENGE_EVENT.
    if (!knowsInbox && profile->SubmittedChallengeCount() >= 3) {
        SetHighlightInbox(true);
    } else if (knowsInbox && !profile->ContainFirstStat(Stat::MENU_CHALLENGE_EVENT)) {
        SetHighlightContest(true);
    }
}
