// What the contest server may answer, and what reaches the screens: one answer to each question, and nothing from it
// that is no contest.

#include "core/UserPreferenceService.h"
#include "data/UserData.h"
#include "engine/gpu/Texture.h"
#include "io/ResourcesManager.h"
#include "services/ContestService.h"
#include "services/ServicesTesting.h"
#include "services/UserDataService.h"
#include "support/FullDisk.h"

using namespace engine;

namespace {

// A test sets reply and status, calls the service and compares what the callbacks wrote into told.
// The scripted server gives this one reply to whatever is asked, so reply has to be set before the
// question goes out.
struct ContestActions : ServicesTest {
    using Contests = ContestService::List<ContestService::Contest>;
    std::string reply, status = "200 OK";
    std::shared_ptr<ContestService> contests;
    // The profile has the same id as the preference set in the constructor, and the expected
    // requests below carry that id as the device's.
    std::shared_ptr<UserDataService> player = std::make_shared<UserDataService>(std::make_shared<UserData>("abcdefgh"));
    Texture2D photo{64, 80, TextureFormat::RGB24};
    std::string told;

    // The services go into the shared ServiceManager before a test asks anything. contests and
    // player are held by the fixture as well, so that tests can call them directly.
    ContestActions() {
        auto services = ServiceManager::Instance();
        services->UserPreferenceService->SetString(UserPreferenceTag::UserId, "abcdefgh");
        services->UserDataService = player;
        services->ContestService = contests = std::make_shared<ContestService>();
    }

    // The path is not looked at, so questions asked together all share the reply; which action was
    // asked shows in LastRequest. "cut" is no HTTP status: it makes the result false, where "200
    // OK" and "500 Broken" give true.
    bool Answer(const ScriptedServer::Connection& to, const std::string&) override {
        const bool stays = status != "cut";  // read before the game hears it and the next case begins
        to.Answer(status, "", reply);
        return stays;
    }
    // Everything that was said until nobody is at work any more.
    std::string Heard(const std::function<void()>& call) {
        // What an earlier call has left is dropped, so that the result belongs to this call alone.
        told = "";
        call();
        // Three frames follow the end of the work, so that callbacks can still run in them. They
        // may begin new work, and then the loop waits once more. Without the frames an answer
        // could be missed, and without the repetition whatever follows from it.
        do {
            EXPECT_TRUE(RunUntil([] { return !BackgroundWork::Any(); }));
            for (int i = 0; i < 3; ++i) Loop::Step(0.01);
        } while (BackgroundWork::Any());
        return told;
    }
    // The semicolon shows that the callback was called at all: an empty body gives ";", a callback
    // that stays silent gives "".
    auto Text() {
        return [this](const std::string& body) { told += body + ";"; };
    }
    // One listener for lists of contests and for lists of entries. A space follows each id and a
    // semicolon ends the list: 8 and 3 give "8 3 ;", an empty list gives ";", and a list told
    // twice would show two semicolons.
    auto List() {
        return [this](const auto& list) {
            for (auto& one : list) {
                // The list is an auto parameter, so the type of its elements is known only where
                // the lambda is used. The branch is compiled just for a type that has the field; a
                // plain if would not compile for the other one.
                if constexpr (requires { one->ContestId; }) told += std::to_string(one->ContestId) + " ";
                if constexpr (requires { one->record_id; }) told += std::to_string(one->record_id) + " ";
            }
            told += ";";
        };
    }
    // The ids of the contests that each list gets, and how often it is told.
    std::string Lists(int expected) {
        // This told hides the member of the same name, so what is gathered here does not mix with
        // what Heard returns.
        std::string told;
        int answers = 0;
        // Makes the callback for one list. A call is counted even if the list is empty, which
        // tells silence from an empty list. The name is copied, because the parameter is gone by
        // the time an answer comes, while told and answers live until Lists returns.
        auto take = [&](const char* name) {
            return [&, name](const Contests& list) {
                ++answers;
                for (auto& one : list) told += name + std::to_string(one->ContestId) + " ";
            };
        };
        // The seven questions are asked without waiting for one another, and the same reply goes
        // to all of them.
        contests->GetActiveContest(take("active"));
        contests->GetActionGetUpcomingContest(take("upcoming"));
        contests->ActionGetSubmittedContests({1, 2}, take("sent"));
        contests->ActionGetContestListByStatus(ContestStatus::FINISHED, {1}, take("status"));
        contests->ActionGetFinishedContestList(0, 5, take("finished"));
        // A null entry or one without an id counts as an answer but adds no word.
        contests->ActionGetRecord(7, [&](auto entry) {
            ++answers;
            if (entry && entry->record_id) told += "record" + std::to_string(entry->record_id) + " ";
        });
        // The contest is used without a check for null: a reply that makes no sense is expected to
        // give a contest whose id is 0, which is counted but not told.
        contests->ActionGetContest(7, [&](auto contest) {
            ++answers;
            if (contest->ContestId) told += "one" + std::to_string(contest->ContestId) + " ";
        });
        EXPECT_TRUE(RunUntil([&] { return answers == expected; })) << reply;
        // Reaching the number is not enough. Twenty more frames give a surplus answer time to
        // come, and the second comparison then catches it.
        for (int i = 0; i < 20; ++i) Loop::Step(0.01);
        EXPECT_EQ(answers, expected) << reply;
        // The answers may come in any order, so the words are sorted before they are compared:
        // "finished8 active3 " becomes "active3 finished8".
        std::vector<std::string> sorted = Split(told, " ", true);
        std::sort(sorted.begin(), sorted.end());
        return Join(sorted, " ");
    }
};

TEST_F(ContestActions, OnlyContestsReachTheScreens) {
    // Each question takes from the reply what is meant for it. In the first case a number among
    // the active contests spoils that list, so 3 is not told, whereas the null in the second case
    // is only left out. The upcoming list may be a text that holds JSON, with its key in small
    // letters and the id as a string. An id too large for the field, as in the last case, is not
    // told either.
    const struct {
        const char *reply, *told;
        // Seven is one answer for each question in Lists. Where it is 4, the active, upcoming and
        // submitted lists stay silent, while the status list, the finished list, the record and
        // the single contest still answer.
        int answers = 7;  // the hub hears nothing of what makes no sense
    } cases[] = {
        {R"({"active_list": [{"ContestId": 3}, null, 5], "upcoming_list": "[{\"contestid\": \"4\"}]", "submitted_list": {}})",
         "upcoming4"},
        {R"({"active_list": [{"ContestId": 3}, null], "finished_list": [{"ContestId": 8}, {"ContestId": 9}]})",
         "active3 finished8 finished9"},
        {R"([{"ContestId": 6, "Title": null}])", "status6", 4},
        {R"({"ContestId": 7, "recordId": 12})", "one7 record12"},
        {"null", "", 4},
        {"<html>502</html>", "", 4},
        {R"({"active_list": [[[[)", "", 4},
        {R"({"ContestId": 99999999999999999999, "recordId": "../../x"})", ""}};
    for (auto& one : cases) {
        reply = one.reply;
        EXPECT_EQ(Lists(one.answers), one.told) << one.reply;
    }
}

// What each action sends, and what is heard of a good answer, of one that makes no sense, and of a failure.
TEST_F(ContestActions, EachAsksInItsOwnWordsAndAnswersOnce) {
    DB::Contest contest;
    contest.ContestId = 7;
    // A missing entry is told as "none ", so that a pair with a gap would show in the text.
    auto record = [this](auto& one) { told += one ? std::to_string(one->recordId) + " " : "none "; };
    const struct {
        std::function<void()> call;
        // The arguments are the headers behind the locale, with "|" for a line end. The last three
        // columns are what must be heard after the proper reply, after "<html>" with status 200,
        // and after a broken or cut answer. In them "" means that no callback was called, and ";"
        // that it was called with an empty list or text.
        const char *action, *arguments, *reply, *good, *senseless, *failed;
    } cases[] = {
        {[&] { contests->GetActiveContest(List()); }, "actionGetActiveContest", "",
         R"({"active_list": [{"ContestId": 3}]})", "3 ;", "", ""},
        {[&] { contests->GetActionGetUpcomingContest(List()); }, "actionGetUpcomingContest", "",
         R"({"upcoming_list": "[{\"contestid\": \"4\"}]"})", "4 ;", "", ""},
        {[&] {
             // 3 and 8 are asked for, but the reply has 8 first; "8 3 ;" shows that the server's
             // order is kept.
             contests->ActionGetSubmittedContests({3, 8}, List());
         },
         "actionGetSubmittedContests", "contest_id: [3,8]|",
         R"({"submitted_list": [{"ContestId": 8}, {"ContestId": 3}]})", "8 3 ;", "", ""},
        {[&] { contests->ActionGetContestListByStatus(ContestStatus::FINISHED, {}, List()); },
         "actionGetContestListByStatus", "contest_id: []|status_code: 4|", R"([{"ContestId": 3}])", "3 ;", ";", ";"},
        {[&] { contests->ActionGetFinishedContestList(5, 10, List()); }, "actionGetFinishedContestList",
         "index: 5|count: 10|", R"({"finished_list": [{"ContestId": 3}]})", "3 ;", ";", ";"},
        {[&] { contests->ActionGetContest(7, [&](auto one) { Text()(std::to_string(one->ContestId)); }); },
         "actionGetContest", "contest_id: 7|", R"({"ContestId": 7})", "7;", "0;", "0;"},
        {[&] { contests->ActionGetRecord(7, [&](auto one) { Text()(one ? one->rank : "none"); }); }, "actionGetRecord",
         "contest_id: 7|device_unique_id: abcdefgh|", R"({"rank": 3})", "3;", "none;", "none;"},
        {[&] { contests->GetContestRequirements(contest, [&](auto& all) { Text()(std::to_string(all.size())); }); },
         "actionGetContestRequirements", "contest_id: 7|", "[]", "0;", "0;", "0;"},
        {[&] { contests->GetContestListForVote(List()); }, "actionGetVotingList", "",
         R"({"voting_list": [{"ContestId": 3}]})", "3 ;", "", ""},
        {[&] {
             // Three callbacks share one answer: the pair comes first, then the flag, which is
             // read from " True" in spite of its space and capital letter. A senseless or failed
             // answer calls the third alone, hence "failed;" with no ids before it.
             contests->GetVoteOptions(
                 contest, [&](auto a, auto b) { record(a), record(b); },
                 [&](bool last) { told += last ? "last;" : ";"; }, [&] { told += "failed;"; });
         },
         "actionGetVoteOptions", "contest_id: 7|",
         R"({"vote1": {"recordId": 5}, "vote2": {"recordId": 6}, "final_round_started": " True"})", "5 6 last;",
         "failed;", "failed;"},
        {[&] { contests->ActionVote(7, 12, 9, Text(), false); }, "actionVote",
         "contest_id: 7|device_unqiue_id: abcdefgh|winner: 12|loser: 9|is_cheat: false|", "{}", "{};", "<html>;", ";"},
        {[&] { contests->ActionGetTopTen(7, 0, List()); }, "actionGetTopTen",
         "contest_id: 7|record_id: 0|is_cheat: false|",
         R"({"top_ten": [{"recordId": 5, "userName": "nullable", "score": null}, null]})", "5 ;", "", ""},
        {[&] { contests->ActionSkipVote(7, 1, 12, 9, Text(), true); }, "actionSkipVote",
         "contest_id: 7|device_unqiue_id: abcdefgh|record_id: 1|winner: 12|loser: 9|is_cheat: true|", "{}", "{};",
         "<html>;", ";"},
        {[&] { contests->ActionGetVotingList(7, Text(), false); }, "actionGetVotingList", "", "{}", "{};", "<html>;",
         ";"},
        {[&] { contests->ActionCheckIsVotingTimeFinished(7, Text()); }, "actionCheckIsVotingTimeFinished",
         "contest_id: 7|", "{}", "{};", "<html>;", ";"},
        {[&] { contests->ActionUploadShareImage(1, "AAAA", Text()); }, "actionUploadShareImage",
         "device_unqiue_id: abcdefgh|record_id: 1|image_data: AAAA|", "{}", "{};", "<html>;", ";"},
        {[&] { contests->ActionGetReward(7, 1, Text()); }, "actionGetReward", "contest_id: 7|record_id: 1|", "{}",
         "{};", "<html>;", ";"},
        {[&] { contests->ActionUpdateContest(Text()); }, "actionUpdateContest", "", "{}", "{};", "<html>;", ";"},
        {[&] { contests->ActionCheatReloadAllLeaderboard(Text()); }, "actionCheatReloadAllLeaderboard", "", "{}", "{};",
         "<html>;", ";"},
        {[&] { contests->ActionCheatReloadLeaderboard(7, Text()); }, "actionCheatReloadLeaderboard", "contest_id: 7|",
         "{}", "{};", "<html>;", ";"},
        {[&] { contests->ActionCheatTryFinishContest(true, Text()); }, "actionCheatTryFinishContest",
         "force_reload: true|", "{}", "{};", "<html>;", ";"},
        {[&] { contests->ActionCheatResetVotingKey(7, Text()); }, "actionCheatResetVotingKey",
         "contest_id: 7|device_unqiue_id: abcdefgh|", "{}", "{};", "<html>;", ";"},
        {[&] { contests->ActionCheatCheckVotingFinish(7, Text()); }, "actionCheatCheckVotingFinish",
         "contest_id: 7|device_unqiue_id: abcdefgh|", "{}", "{};", "<html>;", ";"},
        {[&] { contests->ActionCheatDeductUserScore(7, 1, 5, Text()); }, "actionCheatDeductUserScore",
         "contest_id: 7|record_id: 1|value: 5|", "{}", "{};", "<html>;", ";"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.action);
        reply = one.reply;
        EXPECT_EQ(Heard(one.call), one.good);
        std::string request = LastRequest();
        // The space behind the name ends the path, so that actionGetContestRequirements cannot
        // pass for actionGetContest.
        EXPECT_TRUE(request.starts_with("GET /" + std::string(one.action) + " "));
        // "locale: en\r\n" is 12 characters long, so the text begins with the first argument. The
        // blank line that ends the headers becomes the last "|": "contest_id: 7\r\n\r\n" is
        // compared as "contest_id: 7||", and a request without arguments as "|".
        EXPECT_EQ(Replace(request.substr(request.find("locale: en\r\n") + 12), "\r\n", "|"),
                  std::string(one.arguments) + "|");
        // The status is still 200 here, so the body alone is wrong.
        reply = "<html>";
        EXPECT_EQ(Heard(one.call), one.senseless);
        for (auto failure : {"500 Broken", "cut"}) {
            status = failure;
            EXPECT_EQ(Heard(one.call), one.failed) << failure;
        }
        // The next case begins with a good answer and needs the good status again.
        status = "200 OK";
    }
}

// An entry is kept as the server has accepted it. Nothing that it says can touch another contest's.
TEST_F(ContestActions, AnEntryIsKeptAsItWasAccepted) {
    auto contest = std::make_shared<DB::Contest>();
    contest->ContestId = 7;
    // The cases build on one another, since the entry for contest 7 stays with the player. A field
    // that a reply leaves out keeps its value: the picture and the count 2 come from the first
    // reply. The fourth one names contest 99, yet only the record changes, from 88 to 89. Data
    // that is a list changes nothing but is still heard. An empty entry means that the callback
    // stays silent, as with a success that is the number 1 instead of a text.
    const struct {
        const char *reply, *entry;  // contest, record, picture, times sent, rewarded, pieces
    } cases[] = {
        {R"({"success": "1", "data": {"contest_id": 7, "server_record_id": 88, "submitted_path": "u/1.jpg",
             "submitted_count": 2, "rewarded": false, "meta": {"EquippedProducts": [5, 7]}}})",
         "7 88 u/1.jpg 2 False 2"},
        {R"({"success": "2", "rewarded": " T "})", "7 88 u/1.jpg 2 True 2"},
        {R"({"success": "1", "data": "{\"rewarded\": 0, \"meta\": \"{}\"}"})", "7 88 u/1.jpg 2 False 2"},
        {R"({"success": "1", "data": {"contest_id": 99, "server_record_id": "89"}})", "7 89 u/1.jpg 2 False 2"},
        {R"({"success": "1", "data": [1]})", "7 89 u/1.jpg 2 False 2"},
        {R"({"success": 1})", ""},
        {R"({"success": "0", "data": {"rewarded": true}})", ""},
        {"<html>", ""},
        {"", ""},
    };
    for (auto& one : cases) {
        reply = one.reply;
        EXPECT_EQ(Heard([&] {
                      contests->ActionSubmitContest("Mila", contest, 0, photo, "{}", [&](const auto& entry) {
                          // Written in the order of the expected text. The last number counts the
                          // pieces, 2 for the products 5 and 7.
                          told += Format("{0} {1} {2} {3} {4} {5}", entry->contest_id, entry->record_id,
                                         entry->image_path, entry->submitted_count, entry->rewarded ? "True" : "False",
                                         entry->GetWearIdList().size());
                      });
                  }),
                  one.entry)
            << one.reply;
    }
    // The reply that named contest 99 has not made a second entry.
    EXPECT_EQ(player->ContestEntityInfoDic.size(), 1u);
    // The body is cut out together with the blank line before it, which is mere white space to a
    // JSON parser.
    const Value sent = ParseJson(LastRequest().substr(LastRequest().find("\r\n\r\n")));
    std::string names;
    // The names are joined in the order in which the map gives them, so the expected text fixes
    // that order too.
    for (auto& [name, value] : *sent.Map()) names += name + " ";
    EXPECT_EQ(names, "contest_id device_id user_name record_id image_data meta ");
    EXPECT_TRUE(sent.Map()->At("image_data").ToText().starts_with("LzlqL"));  // a JPEG file, written as text twice
}

// The server names the place of her picture.
TEST_F(ContestActions, AProfilePictureIsKeptAmongPicturesOnly) {
    {
        // The block ends the building of the scene before the first picture is sent.
        Scene::Building scene;
        SceneObject::Create("Files").AddComponent<ResourcesManager>();
    }
    // This file lies in the same save folder as the pictures, and one of the replies names exactly
    // its path. It must still read "rows" at the end.
    std::string catalogue = ProjectPath::SAVE_PATH() + "appdb/1/app.db";
    Files::Write(catalogue, std::string_view("rows"));
    const struct {
        const char *reply, *heard, *icon;
    } cases[] = {{R"({"success": "1", "data": "http://host:80/kvs/abc/abcdefgh/user_icon.jpg"})", "kept",
                  "host:80/kvs/abc/abcdefgh/user_icon.jpg"},
                 {R"({"success": "1", "data": "http://host/../../x.jpg"})", "refused", nullptr},
                 {R"({"success": "1", "data": "appdb/1/app.db"})", "refused", nullptr},
                 {R"({"success": "1", "data": "/x.jpg"})", "refused", nullptr},
                 {R"({"success": "1"})", "kept", nullptr},
                 {R"({"success": "0", "data": "x/y.jpg"})", "refused", nullptr},
                 {"[]", "refused", nullptr}};
    auto send = [&] {
        player->ActionSubmitProfilePicture(photo, [&](bool kept) { told += kept ? "kept" : "refused"; });
    };
    std::string icon;
    for (auto& one : cases) {
        reply = one.reply;
        if (one.icon) icon = one.icon;
        EXPECT_EQ(Heard(send), one.heard) << one.reply;
        // Compared after refused replies as well, which must leave the icon alone.
        EXPECT_EQ(player->UserData->Icon, icon);
    }
    // A broken answer is told as refused, a cut one is not told at all.
    for (auto [failure, heard] : {std::pair("500 Broken", "refused"), std::pair("cut", "")}) {
        status = failure;
        EXPECT_EQ(Heard(send), heard) << failure;
    }
    status = "200 OK";
    // FF and D8 are the first two bytes of a JPEG file, so the picture itself lies under the name
    // that the server gave.
    EXPECT_TRUE(Files::ReadText(ProjectPath::SAVE_PATH() + icon).starts_with("\xFF\xD8"));
    EXPECT_EQ(Files::ReadText(catalogue), "rows");
    // The server has the new one; the old one must not hide it on a phone without room.
    reply = R"({"success": "1", "data": ")" + icon + "\"}";
    // It comes after the writing that the test itself needs. The picture of the first case still
    // lies under the same name here, and the last line expects it to be gone.
    FullDisk disk;
    EXPECT_EQ(Heard(send), "kept");
    EXPECT_FALSE(Files::Exists(ProjectPath::SAVE_PATH() + icon));
}

}  // namespace
