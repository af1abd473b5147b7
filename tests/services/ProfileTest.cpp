// The player's profile: what it is worth after earning, spending and a restart, and what its document looks like.

#include "engine/base/Log.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "services/FirebaseAuthService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/StatisticsService.h"
#include "support/FullDisk.h"
#include "support/SmallGame.h"

using namespace engine;
using enum CurrencyType;

namespace {

struct Profile : testing::Test, SmallGame {
    UserDataService& player = *ServiceManager::Instance()->UserDataService;
    FirebaseDatabaseService& database = *ServiceManager::Instance()->FirebaseDatabaseService;
    std::string file = folder.File("save/Cloud/Database/users/abc/abcdefgh.json");

    // The stored profile, as the next start reads it.
    std::shared_ptr<UserData> Stored(const std::string& id = "abcdefgh") {
        std::shared_ptr<UserData> stored;
        std::optional<NetworkStatus> ended;
        database.Flush();
        database.GetUserData(id, [&](NetworkStatus status, std::shared_ptr<UserData> data) {
            EXPECT_FALSE(ended);
            ended = status;
            stored = data;
        });
        while (!ended) Loop::Step(0.01);
        EXPECT_EQ(stored != nullptr, *ended == NetworkStatus::SUCCESS);
        return stored;
    }
};

}  // namespace

TEST_F(Profile, ADocumentKeepsEverythingAndToleratesWhatItDoesNotKnow) {
    auto contest = std::make_shared<DB::Contest>();
    contest->ContestId = 12;
    contest->ShowDescription = "A /new\\ look";
    contest->SubmitEndTime = DateTime(9999, 12, 31);
    auto entry = contest->ContestEntityInfo();
    EXPECT_EQ(entry, contest->ContestEntityInfo());
    entry->equipment_meta.EquippedProducts = {5, 7};
    auto message = std::make_shared<InBoxObject>();
    message->Id = "m";
    message->Contest = contest;
    player.UpdateInBoxObject(message, true);
    player.UpdateIAPObject(player.GetIAPObject(IAPType::GEM, 12, 4.99f, "gems12"), true);
    player.LogFirstStat("TUTORIAL_DONE");
    EXPECT_EQ(profile->ToJson(), ToJson(*profile));
    const Value document = ParseJson(profile->ToJson());
    const ValueMap& members = *document.Map();
    EXPECT_EQ(members.begin()->first, "UserLevel");
    EXPECT_TRUE(members.At("Icon").IsNone());
    EXPECT_EQ(members.At("FirstLogInDate").ToText(), "0001-01-01T00:00:00");
    EXPECT_EQ((*members.At("IAPObjectList").List())[0].Map()->At("IdString").ToText(), "GEM_12");
    const Value& kept = (*members.At("InBoxObjectList").List())[0].Map()->At("Contest");
    EXPECT_EQ(kept.Map()->At("RichShowDescription").ToText(), "A <b>new</b> look");
    EXPECT_EQ((*members.At("ContestEntityInfoList").List())[0].Map()->At("contestId").ToInt(), 12);

    EXPECT_EQ(Stored()->ToJson(), profile->ToJson());
    Files::Write(file,
                 std::string_view(
                     R"({"Coin": "30", "New": {}, "UserId": "x", "CareerInfoList": [null, {"CareerId": 2, "Mood": 3},
        {"CareerId": 2, "Score": 70}]})"));
    auto old = Stored();
    EXPECT_EQ(old->Coin + old->UserLevel, 31);
    EXPECT_EQ(old->UserId, "abcdefgh");
    EXPECT_FALSE(old->Settings);
    // A newer program on her other phone finds its own again.
    for (const char* other : {R"("New":{})", R"("Mood":3)"}) EXPECT_NE(old->ToJson().find(other), std::string::npos);
    EXPECT_EQ(UserDataService(old).CareerInfoDic.size(), 1u);
    EXPECT_EQ(old->CareerInfoList.size(), 1u);
    // A name that was read in another case is known, and doesn't come back with its old value.
    Files::Write(file, std::string_view(R"({"coin": 30})"));
    old = Stored();
    old->Coin = 40;
    Files::Write(file, old->ToJson());
    EXPECT_EQ(Stored()->Coin, 40);
}

// Whoever writes, and however late: what another phone has played since stays.
TEST_F(Profile, NothingIsWrittenOverANewerOne) {
    const std::function<void()> changes[] = {[&] { player.EarnCurrency(CURRENCY_COIN, 5, TransactionPlace::Vote, ""); },
                                             [&] { profile->Save(&UserData::Coin, 5); },
                                             [&] { database.CreateNewUser("abcdefgh"); }};
    for (auto& change : changes) {
        profile->PlayedElsewhere = false;
        Files::Delete(file);
        player.Save();
        EXPECT_TRUE(database.Flush());
        Files::Write(file, std::string_view(R"({"Session": 9, "Coin": 30})"));
        change();
        EXPECT_EQ(profile->PlayedElsewhere, !database.Flush());
        EXPECT_EQ(profile->PlayedElsewhere, &change != &changes[2]);
        EXPECT_EQ(Files::ReadText(file), R"({"Session": 9, "Coin": 30})");
    }
    Files::Write(file, std::string_view("{"));
    database.CreateNewUser("abcdefgh");
    EXPECT_EQ(Stored()->UserLevel, 1);
}

// What waits for a line was done before the other phone played, also when this one starts over in that moment.
TEST_F(Profile, WhatWaitedIsNotMixedIntoANewerOne) {
    const std::string noLine = folder.File("save/profiles-offline");
    player.Save();
    EXPECT_TRUE(database.Flush());
    Files::Write(noLine, std::string_view());
    player.EarnCurrency(CURRENCY_COIN, 5, TransactionPlace::Vote, "");
    EXPECT_FALSE(database.Flush());
    Files::Write(file, std::string_view(R"({"Session": 9, "Coin": 30})"));
    Files::Delete(noLine);
    std::shared_ptr<UserData> opened;
    database.OpenUserData("abcdefgh", [&](NetworkStatus, std::shared_ptr<UserData> data) { opened = data; });
    while (!opened) Loop::Step(0.01);
    EXPECT_EQ(opened->Coin, 30);
    EXPECT_EQ(opened->Session, 10);
}

// A phone without room can't count itself in, so her tablet plays on. What it stores then stays.
TEST_F(Profile, WhoeverHasNoRoomKeepsNobodyOut) {
    profile->Session = 5;
    player.Save();
    EXPECT_TRUE(database.Flush());
    std::shared_ptr<UserData> opened;
    {
        FullDisk disk;
        database.OpenUserData("abcdefgh", [&](NetworkStatus, std::shared_ptr<UserData> data) { opened = data; });
        while (!opened) Loop::Step(0.01);
        opened->Gem = 2;
        opened->Save();
        EXPECT_FALSE(database.Flush());
    }
    Files::Write(file, std::string_view(R"({"Session": 5, "Gem": 115})"));
    for (int gems = 3; gems < 5; ++gems) {
        opened->Gem = gems;
        opened->Save();
        EXPECT_FALSE(database.Flush());
    }
    EXPECT_TRUE(opened->PlayedElsewhere);
    EXPECT_EQ(Files::ReadText(file), R"({"Session": 5, "Gem": 115})");
}

// Her letters fill most of it, so it doesn't travel whole. What is stored is always the same as if it did.
TEST_F(Profile, OnlyWhatHasChangedTravels) {
    auto& letters = profile->InBoxObjectList;
    auto write = [&] {
        auto letter = std::make_shared<InBoxObject>();
        letter->Id = std::to_string(letters.size());
        letter->FullDescription = std::string(1000, '-');
        player.UpdateInBoxObject(letter, true);
    };
    const struct {
        std::function<void()> change;
        size_t most;  // bytes that travel
    } cases[] = {{[&] { player.EarnCurrency(CURRENCY_COIN, 5, TransactionPlace::Vote, ""); }, 20},
                 {[&] { letters[3]->IsRead = true, player.Save(); }, 1500},
                 {write, 1500},
                 {[&] { player.RemoveInBoxObject(letters[28], true); }, 4000},
                 {[&] { Files::Delete(file), player.Save(); }, 0},  // gone, and written whole
                 {[&] { letters.clear(), player.Save(); }, 1000},
                 {write, 1500}};
    for (int i = 0; i < 30; ++i) write();
    EXPECT_TRUE(database.Flush());
    for (auto& one : cases) {
        auto before = profile->ToParts();
        one.change();
        EXPECT_TRUE(database.Flush());
        EXPECT_EQ(Files::ReadText(file), profile->ToJson());
        size_t bytes = 0;
        for (auto& [name, part] : UserData::Changes(before, profile->ToParts())) bytes += name.size() + part.size();
        EXPECT_LE(bytes, one.most);
    }
}

TEST_F(Profile, WhatCannotBeReadIsNoNewPlayer) {
    EXPECT_EQ(Stored("nobodyYet")->UserLevel, 1);
    Files::Write(file, std::string_view("{\"Coin\": 3"));
    EXPECT_EQ(Stored(), nullptr);
    const struct {
        const char* stored;
        std::vector<int> owned;
        size_t careers;
    } odd[] = {{R"({"OwenedProducts": [11, 12, null, 14, {}]})", {11, 12, 14}, 0},
               {R"({"CareerInfoList": [5, {"CareerId": 2}], "OwenedProducts": null})", {}, 1}};
    for (auto& one : odd) {
        Files::Write(file, std::string_view(one.stored));
        auto read = Stored();
        ASSERT_TRUE(read) << one.stored;
        EXPECT_EQ(read->OwenedProducts, one.owned);
        EXPECT_EQ(read->CareerInfoList.size(), one.careers);
    }
    WaitForPool();
    // What can't be read at all is neither a new player nor a poorer one: the last good document takes its place.
    Files::Write(file, std::string_view(R"({"Coin": 7})"));
    EXPECT_EQ(Stored()->Coin, 7);
    WaitForPool();
    for (const char* damaged : {"", "{\"Coin\": 3", R"({"Coin": 99999999999})", R"({"OwenedProducts": ["x"]})"}) {
        Files::Write(file, std::string_view(damaged));
        auto read = Stored();
        ASSERT_TRUE(read) << damaged;
        EXPECT_EQ(read->Coin, 7) << damaged;
    }
    database.DeleteUser("abcdefgh");
    EXPECT_EQ(Stored()->Coin, 0);
    for (const char* id : {"", "ab", "../secret", "abc/../def", "abc.json", "abc\\d", "abc\n"})
        EXPECT_EQ(Stored(id), nullptr) << id;
}

TEST_F(Profile, WhatFindsNoRoomIsStoredAsSoonAsThereIsSome) {
    int told = 0;
    Action<> tell = [&] { ++told; };
    ProfileDatabase::Default()->OutOfRoom.Add(tell);
    {
        FullDisk disk;
        for (int i = 0; i < 3; ++i) {
            player.EarnCurrency(CURRENCY_COIN, 5, TransactionPlace::Vote, "");
            EXPECT_FALSE(database.Flush());
            Loop::Step(0.01);
        }
    }
    EXPECT_EQ(told, 1);
    for (int i = 0; i < 100 && !Files::Exists(file); ++i) Loop::Step(0.1), WaitForPool();
    UserData stored;
    stored.TakeJson(Files::ReadText(file));
    EXPECT_EQ(stored.Coin, 15);
    ProfileDatabase::Default()->OutOfRoom.Remove(tell);

    player.EarnCurrency(CURRENCY_COIN, 5, TransactionPlace::Vote, "");
    database.DeleteUser("abcdefgh");  // drops what waits
    EXPECT_TRUE(database.Flush());
    EXPECT_FALSE(Files::Exists(file));
}

TEST_F(Profile, MoneyIsCountedOnceAndStoredWithWhatItBought) {
    auto& statistics = *ServiceManager::Instance()->StatisticsService;
    player.EarnCurrency(CURRENCY_COIN, 100, TransactionPlace::Vote, "");
    EXPECT_EQ(statistics.EventName, "coinsIn");
    EXPECT_EQ(statistics.EventParameter.At("TransactionContext").ToText(), "Vote");
    player.EarnCurrency(CURRENCY_GEM, 0, TransactionPlace::NONE, "gift");
    EXPECT_EQ(profile->Gem, 0);
    auto entry = std::make_shared<ContestEntityInfo>();
    entry->contest_id = 3;
    ServiceManager::Instance()->ContestService->SetCurrenctContest(entry);
    player.SpendCurrency(CURRENCY_COIN, 130, TransactionPlace::ProductPreview, "");
    EXPECT_EQ(profile->Coin, -30);
    EXPECT_EQ(player.GetContestEntityInfo(3)->CoinSpent, 130);
    player.AddToOwnedItem({5, 5, 7});
    EXPECT_FALSE(Files::Exists(file));  // nothing of it, or all of it
    auto stored = Stored();
    EXPECT_EQ(stored->Coin, -30);
    EXPECT_EQ(stored->OwenedProducts, (std::vector<int>{5, 7}));
    player.EarnCurrency(CURRENCY_TICKET, std::numeric_limits<int>::max(), TransactionPlace::NONE, "");
    player.EarnCurrency(CURRENCY_TICKET, 5, TransactionPlace::NONE, "");
    EXPECT_EQ(profile->Ticket, std::numeric_limits<int>::max());
    EXPECT_EQ(Stored()->Ticket, profile->Ticket);
}

TEST_F(Profile, SettingsAndFirstTimes) {
    EXPECT_TRUE(player.ToggleBookmark(4));
    EXPECT_EQ(Stored()->BookmarkedProducts, std::vector{4});
    EXPECT_FALSE(player.ToggleBookmark(4));
    EXPECT_TRUE(player.GetSetting("SOUND_EFFECT"));
    EXPECT_FALSE(player.GetSetting("NOTIFICATION_VOTE_CHALLENGE"));
    auto& statistics = *ServiceManager::Instance()->StatisticsService;
    player.LogFirstStat("TUTORIAL_DONE");
    statistics.EventName = "";
    player.LogFirstStat("TUTORIAL_DONE");
    EXPECT_EQ(statistics.EventName, "");
    player.UpdateUnlockedCareerHintId(2, 9);
    EXPECT_TRUE(player.IsUnlockedCareerHint(2, 9));
    EXPECT_FALSE(player.IsUnlockedCareerHint(3, 9));
    EXPECT_EQ(UserData::GetMemberName(&UserData::AvergeChallengeScore), "AvergeChallengeScore");
}

// Each alone: nothing else that she does would bring it along.
TEST_F(Profile, WhatSheChangesIsThereAtTheNextStart) {
    auto letter = std::make_shared<InBoxObject>();
    letter->Id = "m";
    player.UpdateInBoxObject(letter, true);
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"name", [&] { player.SetDisplayName("Mila"); }},
        {"picture", [&] { player.SetIconPath("mila.jpg"); }},
        {"setting", [&] { player.SetSetting("SOUND_EFFECT", false); }},
        {"hint", [&] { player.UpdateUnlockedCareerHintId(2, 9); }},
        {"look", [&] { player.UpdateEquippedItems({5}); }},
        {"letter", [&] { player.RemoveInBoxObject(letter, true); }}};
    for (auto& [name, change] : changes) {
        const std::string before = Stored()->ToJson();
        change();
        EXPECT_NE(Stored()->ToJson(), before) << name;
    }
}

TEST_F(Profile, TheSameAccountComesBack) {
    std::string first;
    for (int start = 0; start < 2; ++start) {
        FirebaseAuthService service;
        std::shared_ptr<CloudUser> user;
        service.SignInAnonymouslyAsync([&](NetworkStatus, auto& signedIn) { user = signedIn; });
        EXPECT_FALSE(user);
        while (!user) Loop::Step(0.01);
        EXPECT_EQ(user->UserId.size(), 28u);
        EXPECT_TRUE(first.empty() || user->UserId == first);
        first = user->UserId;
    }
}

TEST_F(Profile, WhoeverLooksUpARivalFindsWhatSheHasDone) {
    auto rival = Stored("FDEEtfjgVvVqE1SkHbn88HxjSI6b");
    ASSERT_TRUE(rival);
    EXPECT_EQ(rival->DisplayName, "Freya");
    EXPECT_GT(rival->JoinedFashionChallengeCount, 0);
}
