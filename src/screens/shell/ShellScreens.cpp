/*
 * Makes the shell's classes known to the engine in a single call, grouped by the screens they
 * belong to. Views are registered together with the list adapters and row elements they work with.
 * Classes such as SettingView name their base and their fields in their own Describe, so only the
 * class itself is passed here. RegisterTypes takes the classes as template arguments, which is why
 * the header of each screen is included above.
 */
#include "screens/shell/ShellScreens.h"

#include "screens/shell/AdRewardsView.h"
#include "screens/shell/AskForSubmitProfileIconView.h"
#include "screens/shell/BasicRewardPopupView.h"
#include "screens/shell/DailyBonusView.h"
#include "screens/shell/DailyRewardsView.h"
#include "screens/shell/DebugView.h"
#include "screens/shell/ExampleView.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/HomeElementListAdapter.h"
#include "screens/shell/HomeView.h"
#include "screens/shell/InboxView.h"
#include "screens/shell/LevelInfoPopupView.h"
#include "screens/shell/LevelUpProductView.h"
#include "screens/shell/LevelUpView.h"
#include "screens/shell/NewsletterPopupView.h"
#include "screens/shell/PollPopupView.h"
#include "screens/shell/ProfileView.h"
#include "screens/shell/RewardPopupView.h"
#include "screens/shell/SettingView.h"
#include "screens/shell/StartView.h"
#include "screens/shell/TestManager.h"
#include "screens/shell/TutorialPopupView.h"
#include "screens/shell/treasure/TreasureChestTestScript.h"
#include "screens/shell/treasure/TreasureChestView.h"

void RegisterShellScreens() {
    using engine::RegisterTypes;
    RegisterTypes<StartView, TutorialPopupView, TutorialListAdapter, TutorialElementView>();
    RegisterTypes<HomeView, HomeListAdapter, HomeElementView, HomeElementListAdapter>();
    RegisterTypes<InboxView, InBoxElementView, NewsletterPopupView, PollPopupView>();
    // The reward popup is made of three classes: the view, the adapter of its list and the row.
    RegisterTypes<BasicRewardPopupView, RewardPopupView, RewardElementListAdapter, RewardElementView>();
    RegisterTypes<LevelUpView, LevelUpElementListAdapter, LevelUpElementView, LevelUpProductView, LevelInfoPopupView,
                  LevelUpProductElementListAdapter, LevelUpProductElementView>();
    RegisterTypes<DailyRewardsView, DailyBonusView, AdRewardsView>();
    // The settings bring a view and a row but no adapter class: their list is driven by a
    // ListViewHandler that the view holds as a member.
    RegisterTypes<HUDView, SettingView, SettingElementView, ExampleView>();
    // Registered in every mode alike; no condition stands around the call.
    RegisterTypes<DebugView, DebugButton, LogElementView, DebugElementListAdapter, TestManager>();
    RegisterTypes<ProfileView, ProfileInfoElementView, ProfileResultElementView, AskForSubmitProfileIconView>();
    RegisterTypes<TreasureChest::TreasureChestController, TreasureChest::TreasureChestView,
                  TreasureChest::TreasureChestTestScript>();
}
