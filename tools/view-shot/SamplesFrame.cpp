// The frame of the game and the player's own pages.
#include "game/GameManager.h"
#include "screens/shell/AskForSubmitProfileIconView.h"
#include "screens/shell/ExampleView.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/ProfileView.h"
#include "screens/shell/SettingView.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Samples.h"

using Stat = StatisticsService::FirstStat;

// With some weeks of contests behind her, or on her first day.
static UserData& Player(int entries) {
    // This is the live player, returned by reference, so what callers set on it outlasts the
    // sample. Both lists are cleared so that looks added by an earlier sample do not pile up.
    auto& player = *ServiceManager::Instance()->UserDataService->UserData;
    player.InBoxObjectList.clear();
    player.ContestEntityInfoList.clear();
    player.JoinedFashionChallengeCount = entries;
    // The first day returns early and leaves the remaining fields as they were. FirstTimeStats is
    // not filled here, so a caller that passes 0 cannot count on it. The rankings get -1 because 0
    // or more could be read as a real place.
    if (entries == 0) {
        player.UserLevel = 1;
        player.BestFashionChallengeRanking = player.BestMakeupChallengeRanking = -1;
        return player;
    }
    player.FirstLogInDate = engine::DateTime(2026, 3, 12);
    player.JoinedMakeupChallengeCount = 6;
    player.BestChallengeScore = player.BestFashionChallengeRanking = 4;
    player.BestMakeupChallengeRanking = 11;
    player.AvergeChallengeScore = 78;
    player.TopScore = 93;
    // The points are set relative to the current level, 62 above its TotalXp, so the sample keeps
    // working if the level table changes. With a TotalXp of 400 this gives 462.
    player.UserXP = ServiceManager::Instance()->LevelService->CurrentLevel()->TotalXp + 62;
    // emplace makes a fresh set of stats and drops those left by an earlier sample. It has to come
    // before Set, which needs the value to exist.
    player.FirstTimeStats.emplace();
    player.FirstTimeStats->Set(Stat::FinishedProfileSnapshotTutorial, true);
    return player;
}

// Adds one past contest to the player's list. `place` serves as both ids and as the age in days,
// so it should differ between calls: 1 is dated 19 May 2026 and 3 is dated 17 May.
static void AddLook(UserData& player, int place, const char* contest, const char* rank, const char* type) {
    auto look = std::make_shared<ContestEntityInfo>();
    look->contest_id = look->record_id = place;
    look->contest_name = contest;
    look->rank = rank;
    look->total_user_count = 204;
    look->ContestType = type;
    look->image_path = "Images/2x/Others/LevelUp.etc2.pvr";
    look->CompleteDate = engine::DateTime(2026, 5, 20).AddDays(-place);
    player.ContestEntityInfoList.push_back(look);
}

// Shows the player as last set up, so callers run Player and AddLook first.
static void ShowProfile() {
    Open<ProfileView>([](ProfileViewModel& profile) { profile.Init(); });
}

void AddFrameSamples(ViewSampleMap& samples) {
    samples["HUDView"] = [] {
        Player(18);
        Open<HUDView>();
    };
    samples["HUDView.firstDay"] = [] {
        Player(0).Session = 1;
        Open<HUDView>();
    };
    samples["HUDView.learning"] = [] {
        Player(18);
        Open<HUDView>([](HUDViewModel&) {
            // The points arrive three frames after setup, so the HUD is seen reacting to a change
            // instead of starting with the higher value.
            GameManager::Instance->DelayFrame(3, [] { ServiceManager::Instance()->LevelService->AddXP(15); });
        });
    };
    samples["HUDView.rich"] = [] {
        auto& player = Player(18);
        // Long amounts show whether the counters have room for seven, five and three digits.
        player.Coin = 1204500, player.Gem = 12345, player.Ticket = 321;
        Open<HUDView>();
    };
    samples["ProfileView"] = [] {
        Player(18);
        ShowProfile();
    };
    samples["ProfileView.results"] = [] {
        auto& player = Player(18);
        // This has to follow Player, which replaces the stats and would wipe the mark.
        player.FirstTimeStats->Set(Stat::FinishedProfileEditNameTutorial, true);
        player.DisplayName = "Margaux Delacroix";
        AddLook(player, 1, "One Night at the Opera", "4", "Fashion");
        AddLook(player, 2, "Lips First", "11", "Makeup");
        // A long title and a rank of "0" sit beside two ordinary entries, to show how the row
        // copes with them.
        AddLook(player, 3, "A Breakfast in the Garden of the Old Conservatory", "0", "Daily");
        ShowProfile();
    };
    samples["ProfileView.empty"] = [] {
        // The player has 18 entries to her count but no looks, because Player has emptied the list
        // and nothing is added here.
        Player(18).FirstTimeStats->Set(Stat::FinishedProfileEditNameTutorial, true);
        ShowProfile();
    };
    samples["ProfileView.firstDay"] = [] {
        Player(0);
        ShowProfile();
    };
    samples["AskForSubmitProfileIconView"] = [] {
        Open<AskForSubmitProfileIconView>([](AskForSubmitProfileIconViewModel& popup) {
            // A blank texture of 288 by 360 takes the place of a photo, and no object is passed as
            // the first argument.
            popup.Init(nullptr, std::make_shared<engine::Texture2D>(288, 360));
        });
    };
    samples["SettingView"] = [] { Open<SettingView>(); };
    samples["SettingView.notifications"] = [] {
        Open<SettingView>([](SettingViewModel& settings) { settings.CreateNotificationPage(); });
    };
    samples["SettingView.languages"] = [] {
        Open<SettingView>([](SettingViewModel& settings) { settings.CreateLanguagePage(); });
    };
    samples["ExampleView"] = [] { Open<ExampleView>(); };
}
