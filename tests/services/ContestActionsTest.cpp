// What the contest server may answer, and what reaches the screens: one answer to each question, and nothing from it
// that is no contest.

#include "services/ContestService.h"
#include "services/ServicesTesting.h"

using namespace engine;

namespace {

struct ContestActions : ServicesTest {
    using Contests = ContestService::List<ContestService::Contest>;
    std::string reply;
    std::shared_ptr<ContestService> contests = std::make_shared<ContestService>();

    bool Answer(const ScriptedServer::Connection& to, const std::string&) override {
        to.Answer("200 OK", "", reply);
        return true;
    }
    // The ids of the contests that each list gets, and how often it is told.
    std::string Lists() {
        std::string told;
        int answers = 0;
        auto take = [&](const char* name) {
            return [&, name](const Contests& list) {
                ++answers;
                for (auto& one : list) told += name + std::to_string(one->ContestId) + " ";
            };
        };
        contests->GetActiveContest(take("active"));
        contests->GetActionGetUpcomingContest(take("upcoming"));
        contests->ActionGetSubmittedContests({1, 2}, take("sent"));
        contests->ActionGetContestListByStatus(ContestStatus::FINISHED, {1}, take("status"));
        contests->ActionGetFinishedContestList(0, 5, take("finished"));
        contests->ActionGetRecord(7, [&](auto entry) {
            ++answers;
            if (entry && entry->record_id) told += "record" + std::to_string(entry->record_id) + " ";
        });
        contests->ActionGetContest(7, [&](auto contest) {
            ++answers;
            if (contest->ContestId) told += "one" + std::to_string(contest->ContestId) + " ";
        });
        EXPECT_TRUE(RunUntil([&] { return answers == 7; })) << reply;
        for (int i = 0; i < 20; ++i) Loop::Step(0.01);
        EXPECT_EQ(answers, 7) << reply;
        std::vector<std::string> sorted = Split(told, " ", true);
        std::sort(sorted.begin(), sorted.end());
        return Join(sorted, " ");
    }
};

TEST_F(ContestActions, OnlyContestsReachTheScreens) {
    const struct {
        const char *reply, *told;
    } cases[] = {
        {R"({"active_list": [{"ContestId": 3}, null, 5], "upcoming_list": "[{\"contestid\": \"4\"}]", "submitted_list": {}})",
         "upcoming4"},
        {R"({"active_list": [{"ContestId": 3}, null], "finished_list": [{"ContestId": 8}, {"ContestId": 9}]})",
         "active3 finished8 finished9"},
        {R"([{"ContestId": 6, "Title": null}])", "status6"},
        {R"({"ContestId": 7, "recordId": 12})", "one7 record12"},
        {"null", ""},
        {"<html>502</html>", ""},
        {R"({"active_list": [[[[)", ""},
        {R"({"ContestId": 99999999999999999999, "recordId": "../../x"})", ""}};
    for (auto& one : cases) {
        reply = one.reply;
        EXPECT_EQ(Lists(), one.told) << one.reply;
    }
}

}  // namespace
