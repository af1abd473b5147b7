// A player's first weeks with all outside services on this machine: she enters a contest, judges others, reads her
// mail, answers a poll, and finds everything again after a new start.

#include "core/BuildInfo.h"
#include "core/Settings.h"
#include "core/UserPreferenceService.h"
#include "data/LocalizationService.h"
#include "data/builder/DatabaseManager.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/gpu/Texture.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "local-server/LocalServer.h"
#include "services/FirebaseDatabaseService.h"
#include "services/InBoxService.h"
#include "services/MobileNotificationService.h"
#include "services/NetworkManager.h"
#include "services/PolljoyService.h"
#include "services/TimeManager.h"
#include "support/SmallGame.h"

using namespace engine;
using Kovrel::KVS::Localization::LocalizationService;

namespace {

struct PlayerLife : testing::Test, SmallGame {
    localserver::LocalServer server{{.state = folder.File("server"), .userName = "game", .password = "314159"}};
    ServiceManager& services = *ServiceManager::Instance();

    PlayerLife() {
        DatabaseManager(ProjectFile("content/sheets"))
            .CreateLocalizationDb(folder.File("language.db"), LocalizationService::SupportLanguages()[0]);
        services.LocalizationService = std::make_shared<LocalizationService>(folder.File("language.db"));
        Files::Write(folder.File("settings.json"), Replace(R"({
            "Build": {"PolljoyAppId": "test"},
            "Servers": {"Contest": {"QRV": "HOST"}, "Storage": {"QRV": "HOST"}},
            "Poll": {"Url": "HOST2.2/poll/"},
            "Network": {"TimeUrl": "HOSTtime", "UserName": "game", "Password": "314159"}
        })",
                                                           "HOST", server.Address()));
        Settings::Open(folder.File("settings.json"));
        Scene::Building scene;
        SceneObject::Create("Build").AddComponent<BuildManager>();
        SceneObject::Create("Network").AddComponent<NetworkManager>();
        SceneObject::Create("Time").AddComponent<TimeManager>().PrimaryTimeProvider = PrimaryTimeProvider::NETWORK_ONLY;
    }

    template <class F>
    void Wait(F&& done) {
        for (int i = 0; i < 5000 && !done(); ++i) {
            Loop::Step(0.01);
            usleep(1000);
        }
        ASSERT_TRUE(done());
    }
    void SetClock() {
        bool set = false;
        TimeManager::Instance->Init([&](TimeProvider, DateTime) { set = true; });
        Wait([&] { return set; });
    }
    std::shared_ptr<InBoxObject> Letter(auto&& matches) {
        for (auto& one : profile->InBoxObjectList) {
            if (matches(*one)) return one;
        }
        return nullptr;
    }
};

}  // namespace

TEST_F(PlayerLife, AContestFromTheEntryToItsResult) {
    auto& player = *services.UserDataService;
    services.UserPreferenceService->SetString("UserId", profile->UserId);
    services.ContestService = std::make_shared<ContestService>();
    std::string token;
    NetworkManager::Instance->GetToken([&](NetworkStatus, const std::string& text) { token = text; });
    Wait([&] { return !token.empty(); });
    SetClock();

    std::vector<std::shared_ptr<DB::Contest>> active, forVote;
    services.ContestService->GetActiveContest([&](auto list) { active = list; });
    Wait([&] { return !active.empty(); });
    auto contest = active.front();
    std::shared_ptr<ContestEntityInfo> entry;
    Texture2D photo(64, 80, TextureFormat::RGB24);
    services.ContestService->ActionSubmitContest("Mila", contest, 0, photo, R"({"EquippedProducts":[5,7]})",
                                                 [&](auto sent) { entry = sent; });
    Wait([&] { return entry != nullptr; });
    EXPECT_GT(entry->record_id, 0);
    EXPECT_EQ(entry->submitted_count, 1);
    EXPECT_EQ(entry->GetWearIdList(), (std::vector<int>{5, 7}));
    player.UpdateContestEntityInfo(entry);

    services.ContestService->GetContestListForVote([&](auto list) { forVote = list; });
    Wait([&] { return !forVote.empty(); });
    std::shared_ptr<VoteRecord> left, right;
    services.ContestService->GetVoteOptions(
        *forVote.front(), [&](auto a, auto b) { left = a, right = b; }, nullptr);
    Wait([&] { return left && right; });
    std::string votes;
    services.ContestService->ActionVote(
        forVote.front()->ContestId, left->recordId, right->recordId, [&](auto& reply) { votes = reply; }, false);
    Wait([&] { return !votes.empty(); });
    EXPECT_TRUE(ParseJson(votes).Map()->At("winner").Map()->At("ratio").Text());

    // Three weeks later her results lie in the inbox, each once, with the polls of the week.
    DB::Career career;
    career.CareerId = 3;
    Add(career);
    services.CareerService->CreateCareerInfo(career, CareerStatus::SUBMITED, false)->ResultDate = DateTime(2020, 1, 1);
    server.Control(R"({"HoursAhead": 500})");
    SetClock();
    services.PolljoyService->Init(*BuildManager::Instance->BuildInfo, player);
    auto result = [&](auto& one) { return one.Contest && one.Contest->ContestId == contest->ContestId; };
    auto poll = [](auto& one) { return one.Poll != nullptr; };
    entry->vote_ends_date = TimeManager::Instance->CurrentTime().AddMinutes(-5);
    services.InBoxService->TellDueResults();  // while she plays
    Wait([&] { return Letter(result) != nullptr; });
    for (int look = 0; look < 2; ++look) {
        services.InBoxService->GetInBoxList();
        Wait([&] { return Letter(result) && Letter(poll) && !BackgroundWork::Any(); });
        for (int frame = 0; frame < 3; ++frame) Loop::Step(0.01);
        EXPECT_EQ(Letter(poll)->IsRead, look == 1);
        Letter(poll)->IsRead = true;
        EXPECT_EQ(std::count_if(profile->InBoxObjectList.begin(), profile->InBoxObjectList.end(),
                                [](auto& one) { return one->InBoxObjectType == InBoxObjectType::CHALLENGE_RESULT; }),
                  2);
    }
    EXPECT_NE(player.GetContestEntityInfo(contest->ContestId)->GetRank(), 999);
    EXPECT_GT(player.GetContestEntityInfo(contest->ContestId)->total_user_count,
              1);  // her score is her place among them
    // The answer is lost on its way: the question doesn't come again, and the next start sends the answer.
    std::string answered = Letter(poll)->Poll->PollId;
    auto question = [&](auto& one) { return one.Poll && one.Poll->PollId == answered; };
    server.Control(R"({"Faults": [{"Path": "/2.2/poll/response", "Status": 503, "Times": 1}]})");
    player.SetPollDone(answered);
    services.PolljoyService->SendPollResponse(Letter(poll)->Poll->PollToken, "The shoes");
    services.InBoxService->GetInBoxList();
    Wait([&] { return !Letter(question); });
    EXPECT_TRUE(Letter(poll));
    player.KeepPollAnswer("of a question that is gone", "The hat");
    services.PolljoyService->Init(*BuildManager::Instance->BuildInfo, player);
    Wait([&] { return profile->UnsentPollAnswers.empty(); });
    EXPECT_NE(Files::ReadText(folder.File("server/polls.json")).find(answered), std::string::npos);

    // What she did is there after a new start, and her mail isn't written twice.
    services.FirebaseDatabaseService->Flush();
    auto stored = std::make_shared<UserData>(profile->UserId);
    FromJson(Files::ReadText(folder.File("save/Cloud/Database/users/abc/abcdefgh.json")), *stored);
    Play(stored);
    EXPECT_EQ(services.UserDataService->GetContestEntityInfo(contest->ContestId)->record_id, entry->record_id);
    EXPECT_TRUE(Letter(result));
}

// Letters that the makers push are written by hand; nothing in them may do harm.
TEST_F(PlayerLife, PushedLetters) {
    const struct {
        InBoxService::Data data;
        int coins;  // -1: no letter
    } cases[] = {{{{"TYPE", "NEWSLETTER"}, {"TITLE", "Hello"}, {"COIN", "12.7"}}, 12},
                 {{{"TYPE", "4"}, {"COIN", "abc"}}, 0},
                 {{{"TYPE", "GIVE_AWAY"}, {"COIN", "12.7"}}, 0},
                 {{{"TYPE", "GIVE_AWAY"}, {"COIN", "300"}, {"PRODUCT_ID", "7"}}, 300},
                 {{{"TYPE", "newsletter"}}, -1},
                 {{{"TYPE", "CHALLENGE_RESULT"}}, -1},
                 {{{"COIN", "5"}}, -1}};
    for (auto& one : cases) {
        profile->InBoxObjectList.clear();
        services.InBoxService->OnMessageReceived(one.data);
        ASSERT_EQ(profile->InBoxObjectList.size(), one.coins < 0 ? 0u : 1u);
        if (one.coins >= 0) {
            EXPECT_EQ(profile->InBoxObjectList[0]->RewardCoin, one.coins);
        }
    }
    // However often the game has begun to listen, a gift comes once.
    profile->InBoxObjectList.clear();
    auto earlier = std::make_shared<InBoxService>();
    for (auto& inbox : {earlier, services.InBoxService, services.InBoxService}) inbox->Init();
    CloudMessaging::Default()->MessageReceived({{"TYPE", "GIVE_AWAY"}, {"COIN", "5"}});
    EXPECT_EQ(profile->InBoxObjectList.size(), 1u);
}

// One for each of her entries whose result is still to come, in contests and careers.
TEST_F(PlayerLife, RemindersOfResults) {
    server.Control(R"({"HoursAhead": 5})");  // of this phone's clock, which rings
    SetClock();
    DateTime now = TimeManager::Instance->CurrentTime();
    const struct {
        const char* name;
        double hoursToResult;
        int submitted;
        bool rewarded;
    } entries[] = {{"Opera", 30, 1, false}, {"Over", -1, 1, false}, {"Only seen", 40, 0, false}, {"Paid", 5, 1, true}};
    for (auto& one : entries) {
        auto entry = std::make_shared<ContestEntityInfo>();
        entry->contest_id = int(profile->ContestEntityInfoList.size()) + 1;
        entry->contest_name = one.name;
        entry->submitted_count = one.submitted;
        entry->rewarded = one.rewarded;
        entry->vote_ends_date = now.AddHours(one.hoursToResult);
        services.UserDataService->UpdateContestEntityInfo(entry);
    }
    DB::Career career;
    career.CareerId = 3;
    Add(career);
    auto info = services.CareerService->CreateCareerInfo(career, CareerStatus::SUBMITED, false);
    info->ResultDate = now.AddHours(2);
    MobileNotificationService reminders(GameNotificationsManager::Default());
    auto scheduled = [&] {
        reminders.ReScheduleAllNotification();
        return ParseJson(Files::ReadText(folder.File("save/Cloud/notifications.json")));
    };
    EXPECT_TRUE(scheduled().List()->empty());
    services.UserDataService->SetSetting("NOTIFICATION_RESULT_CHALLENGE", true);
    Value notes = scheduled();
    ASSERT_EQ(notes.List()->size(), 2u);
    auto& first = *(*notes.List())[0].Map();
    EXPECT_NE(first.At("Body").ToText().find("Opera"), std::string::npos);
    auto at = DateTime::TryParse(first.At("DeliveryTime").ToText());
    EXPECT_NEAR((*at - DateTime::Now()).TotalHours(), 30 + 11 / 60., 0.02);
    EXPECT_NE((*notes.List())[1].Map()->At("Body").ToText().find(career.Title()), std::string::npos);
}
