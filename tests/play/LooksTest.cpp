// A look from the card of its contest or career to its prize, over several days. The game and its servers are started
// anew on the way.

#include "character/CharacterManager.h"
#include "data/Product.h"
#include "engine/file/Json.h"
#include "play/KnownPlayer.h"
#include "services/AppDataService.h"
#include "services/WornLook.h"

using namespace engine;

namespace {

constexpr const char* DyingServer = "Dying server";

enum class Day { Entry, Votes, Result, Career };
struct Request {
    Day day;
    const char* action;
    int number = 1;  // of its kind on that day
    friend void PrintTo(const Request& request, std::ostream* to) { *to << request.action; }
};

struct Looks : KnownPlayer {
    ~Looks() override { Loop::Remove(DyingServer); }
    void OnNewServer() override {
        Loop::Remove(DyingServer);
        if (fatal) DieAfter(*std::exchange(fatal, nullptr));
    }
    // The server does what it is asked, but ends before it can say so. Some seconds later there is another one.
    void DieAfter(const Request& request) {
        std::string path = R"({"Path": "/)" + std::string(request.action) + R"(", "Times": )";
        server->Control(R"({"Faults": [)" + path + std::to_string(request.number - 1) + "}, " + path +
                        R"(1, "SentBytes": 0}]})");
        Loop::Add(Phase::Deliver, DyingServer, [this] {
            if (server && !server->AwaitsFault()) {
                server.reset();
                backAt = Time::Game() + 5;
            } else if (!server && Time::Game() > backAt) {
                StartServer();
                Loop::Remove(DyingServer);
            }
        });
    }
    // Taps what the look lacks, and puts on a piece that is shown for it.
    void PutOn(int requirement, const std::string& piece) {
        Play(Format("tap ReviewBtn\nwait 1\ntap SelectRequirementBtn[{0}]\nwait 2", requirement));
        Wear(piece);
    }
    void DressForContest() {
        Play("tap ReviewBtn\nwait 1");
        EXPECT_TRUE(Sees("IncompleteBtn") && !Sees("BuyItemContainer") && !Sees("SubmitBtn"));
        Play("tap IncompleteBtn\nwait 1");
        PutOn(1, "Cropped Cloud Sweater");
        Play("tap ReviewBtn\nwait 1\ntap BuyItemContainer/BuyBtn\nwait 2");
    }
    void Vote() {
        Play("tap EnterChallengeToggle\ntap VoteToggle\ntap VoteBtn\nuntil VoteSelectionView");
        for (int looks = 0; looks < 20 && Sees("VoteSelectionView"); ++looks) {
            Listen();
            if (Sees("VoteSelectionView") && !Sees("LoadingView")) Play("tap VoteSelectionView/Btn1\nwait 5");
        }
        Listen();
    }
    void ReadResult() {
        Play("tap InboxToggle\nwait 1");
        // Another letter may have come after it.
        std::string letter = Find("InboxView", "InBoxElementView/Title", "Challenge Result");
        Play("tap " + letter + "/Btn\nuntil ContestResultView\nwait 20");
        // Each piece of the look can be looked at.
        Play(
            "tap ContestResultView/ProductToggle\nwait 1\ntap ContestResultView/Cell/WearBtn\nuntil "
            "ProductPreviewView");
        Play("wait 2\ntap HUDView/BackBtn");
        PlayUntilGone("ProductPreviewView");
        Play("wait 1\ntap HUDView/BackBtn\nwait 2");
        EXPECT_FALSE(Sees("ContestResultView"));
        Listen();
    }

    void PlayCareer() {
        Play(
            "tap EnterChallengeToggle\ntap CareerToggle\nwait 2\ntap CareerElementView/Btn\n"
            "tap CareerInfoPanelView/StyleLookBtn\nuntil DressupView");
        Listen();
        PutOn(1, "Sunday Jeans");
        EXPECT_EQ(Purse(), "5000 coins 50 gems 10 tickets");
        PutOn(2, "Rosewater Tee");
        Play("tap ReviewBtn\nwait 1\ntap BuyItemContainer/BuyBtn\nwait 2");
        EXPECT_EQ(Purse(), "4530 coins 50 gems 10 tickets");
        SendIn();
        EXPECT_EQ(Purse(), "4880 coins 60 gems 13 tickets");  // for taking part, and a letter with a gift
        ComeBack(1);
        for (int opened = 0; opened < 2; ++opened) {
            ReadResult();
            EXPECT_EQ(Purse(), "5280 coins 65 gems 13 tickets");
        }
        EXPECT_EQ(Player().CompletedCareer(), 3);
    }

    const Request* fatal = nullptr;  // of the next day
    double backAt = 0;
};

}  // namespace

TEST_F(Looks, AContestFromItsCardToItsPrize) {
    Know(5);
    OpenContest();
    EXPECT_EQ(Purse(), "5300 coins 60 gems 12 tickets");  // less the fee,
    ComeBack(1);
    OpenContest();
    EXPECT_EQ(Purse(), "5300 coins 60 gems 12 tickets");  // which is paid once
    DressForContest();
    EXPECT_EQ(Purse(), "4840 coins 60 gems 12 tickets");  // less the clothes
    SendIn();
    EXPECT_EQ(Purse(), "4890 coins 60 gems 12 tickets");  // for taking part
    ComeBack(26);                                         // nobody judges a daily one then, which pays a ticket too
    Vote();
    EXPECT_EQ(Purse(), "4900 coins 60 gems 12 tickets");  // for five votes
    ComeBack(36);
    for (int opened = 0; opened < 2; ++opened) {
        ReadResult();
        EXPECT_EQ(Purse(), "4950 coins 60 gems 12 tickets");
    }
    Play(
        "tap ChallengeResultToggle\nwait 2\ntap HomeContestResultElementView/Btn\nwait 1\ntap ViewProfileBtn\n"
        "until ContestWinnerProfileView\nwait 2");
    EXPECT_FALSE(Sees("ContestWinnerProfileView/PlayerDefaultIcon"));
}

TEST_F(Looks, ACareerFromItsCardToItsPrize) {
    Know(2);
    PlayCareer();
}

// She can't take off the trainers that everybody begins with.
TEST_F(Looks, ForForbiddenShoesSheIsShownOthers) {
    Know(6);
    Play(
        "tap EnterChallengeToggle\ntap CareerToggle\nwait 2\ntap CareerElementView/Btn\n"
        "tap CareerInfoPanelView/StyleLookBtn\nuntil DressupView");
    for (auto& piece : WornLook::Products(true)) {
        if (piece->ProductId == 3) piece->FeatureTags = "<3>";  // sporty in another season
    }
    Listen();
    PutOn(3, "Quiet Step Loafers");
}

TEST_F(Looks, AnUnfinishedCareerGoesWithHerToANewPhone) {
    const std::string enter =
        "tap EnterChallengeToggle\ntap CareerToggle\nwait 2\ntap CareerElementView/Btn\n"
        "tap CareerInfoPanelView/StyleLookBtn\nuntil DressupView\nwait 3";
    Know(2);
    Play(enter);
    Listen();
    PutOn(1, "Sunday Jeans");
    auto worn = CharacterManager::Instance->GetEquippedItemIds();
    Play("tap HUDView/BackBtn\nwait 3");
    ServiceManager::Instance()->FirebaseDatabaseService->Flush();
    TakeNewPhone();
    ComeBack(0);
    Play(enter);
    EXPECT_EQ(CharacterManager::Instance->GetEquippedItemIds(), worn);
}

// Each request that a contest or a career takes is once the last one of its server.
struct LastRequest : Looks, testing::WithParamInterface<Request> {};

TEST_P(LastRequest, IsPaidOnceAllTheSame) {
    const Request& request = GetParam();
    auto dies = [&](Day day) { fatal = request.day == day ? &request : nullptr; };
    if (request.day == Day::Career) {
        dies(Day::Career);
        Know(2);
        PlayCareer();
    } else if (request.day == Day::Votes) {
        Know(5);
        dies(Day::Votes);
        ComeBack(26);  // nobody judges a daily one then, which pays a ticket too
        Vote();
        EXPECT_EQ(Purse(), "5310 coins 60 gems 13 tickets");
    } else {
        dies(Day::Entry);
        Know(5);
        OpenContest();
        DressForContest();
        SendIn();
        EXPECT_EQ(Purse(), "4890 coins 60 gems 12 tickets");
        Value kept = ReadJsonFile(folder.File("server/entries.json"));
        const ValueList& entries = *kept.Map()->At("Entries").List();
        ASSERT_EQ(entries.size(), 1u);
        EXPECT_EQ(entries[0].Map()->At("Submitted").ToInt(), 1);
    }
    if (request.day == Day::Result) {
        dies(Day::Result);
        ComeBack(36);
        ComeBack(37);  // the result comes with the next start
        for (int opened = 0; opened < 2; ++opened) {
            ReadResult();
            EXPECT_EQ(Purse(), "4940 coins 60 gems 12 tickets");
        }
    }
    EXPECT_TRUE(server && !server->AwaitsFault());
}

INSTANTIATE_TEST_SUITE_P(
    Looks, LastRequest,
    testing::Values(Request{Day::Entry, "actionGetActiveContest"}, Request{Day::Entry, "actionGetUpcomingContest"},
                    Request{Day::Entry, "actionGetSubmittedContests"},
                    Request{Day::Entry, "actionGetContestRequirements"}, Request{Day::Entry, "actionSubmitContest"},
                    Request{Day::Votes, "actionGetVotingList"}, Request{Day::Votes, "actionGetVoteOptions"},
                    Request{Day::Votes, "actionVote"}, Request{Day::Votes, "actionVote", 5},
                    Request{Day::Result, "actionGetContestListByStatus"}, Request{Day::Result, "actionGetRecord"},
                    Request{Day::Career, "actionGetVotingList"}),
    [](auto& test) { return std::to_string(test.index) + test.param.action; });
