// Most players never close the game: they put the phone away and pick it up again, hours or days later.

#include "character/CharacterManager.h"
#include "core/UserPreferenceService.h"
#include "data/Career.h"
#include "data/Category.h"
#include "data/Product.h"
#include "engine/file/Json.h"
#include "game/GameManager.h"
#include "platform/CloudMessaging.h"
#include "platform/local/LocalCloud.h"
#include "play/KnownPlayer.h"
#include "screens/contest/result/ContestResultView.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/HomeView.h"
#include "screens/shell/PollPopupView.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/DealService.h"
#include "support/Pictures.h"

using namespace engine;
using namespace Kovrel::KVS;

namespace {

struct Return : KnownPlayer {
    using Letter = std::shared_ptr<InBoxObject>;

    static UserData& Profile() { return *Player().UserData; }
    void PickUp() {
        Loop::Pause(false);
        Listen();
    }
    std::shared_ptr<DB::Contest> NextContest() {
        std::shared_ptr<DB::Contest> next;
        ServiceManager::Instance()->ContestService->GetActiveContest([&](auto open) {
            for (auto& contest : open) {
                if (!next && !Player().GetContestEntityInfo(contest->ContestId)) next = contest;
            }
        });
        Play("wait 2");
        return next;
    }
    void EnterNextContest() {
        if (auto next = NextContest()) SendIn(next);
    }

    static std::vector<Letter> LettersOf(int contest, int career) {
        std::vector<Letter> letters;
        for (auto& one : Profile().InBoxObjectList) {
            if (one->InBoxObjectType != InBoxObjectType::CHALLENGE_RESULT) continue;
            if (career ? one->CareerId == career : one->Contest && one->Contest->ContestId == contest)
                letters.push_back(one);
        }
        return letters;
    }
    struct Entry {
        std::string name;
        DateTime result;
        std::vector<Letter> letters;
    };
    static std::vector<Entry> Entries() {
        std::vector<Entry> all;
        for (auto& one : Profile().ContestEntityInfoList) {
            if (one->submitted_count > 0)
                all.push_back({one->contest_name, one->vote_ends_date, LettersOf(one->contest_id, 0)});
        }
        for (auto& one : Profile().CareerInfoList) {
            if (one->Status == CareerStatus::SUBMITED)
                all.push_back(
                    {Ask::Careers()->GetCareer(one->CareerId)->Title(), one->ResultDate, LettersOf(0, one->CareerId)});
        }
        return all;
    }
    static int Notes(const std::string& name) {
        std::string notes = Files::ReadText(LocalCloud("notifications.json"));
        int count = 0;
        for (size_t at = notes.find(name); at != notes.npos; at = notes.find(name, at + 1)) ++count;
        return count;
    }
    static std::vector<int> NewPieces() { return Ask::Catalogue()->DailyNewProductIds(); }
    int Collect(const Letter& letter) {
        int before = Profile().Coin;
        Open<ContestResultView>([=](auto& result) {
            result.Init(letter);
            result.OnCollectBtnClicked();
            result.OnCloseBtnClicked();
        });
        Listen();
        return Profile().Coin - before;
    }
};

}  // namespace

TEST_F(Return, AWeekWithoutARestart) {
    Know(5);
    Player().SetSetting("NOTIFICATION_RESULT_CHALLENGE", true);
    Player().LogFirstStat(Stat::FIRST_CAREER_RESULT_REWARD);
    SendIn(Ask::Careers()->GetCareer(6));
    Play("tap ChallengeResultToggle\nuntil HomeView\nwait 2\ntap EnterChallengeToggle\nwait 2");  // the feed of today
    auto hud = UIViewController::Instance()->GetView<HUDView>();
    auto& deals = *ServiceManager::Instance()->DealService;
    size_t results = 0;
    int unread = 0;
    std::set<int> themes;
    for (double hours : {0.5, 2., 9., 14., 25., 30., 48., 40.}) {
        EnterNextContest();
        auto pieces = NewPieces();
        DateTime left = Now();
        PutAway(hours);
        std::map<std::string, int> awaited;  // some contests are held again and again
        for (auto& entry : Entries()) awaited[entry.name] += entry.result > left;
        for (auto& [name, notes] : awaited) EXPECT_EQ(Notes(name), notes) << name;
        PickUp();
        EXPECT_EQ(NewPieces() != pieces, Now().Date() != left.Date());
        EXPECT_FALSE(ContestLists::ActiveContestList.empty());
        for (auto& open : ContestLists::ActiveContestList) EXPECT_TRUE(open->TakesEntries()) << open->Title;
        for (auto& awaited : ContestLists::SubmittedContestList) EXPECT_GT(awaited->ResultDate(), Now());
        results = 0;
        for (auto& entry : Entries()) {
            EXPECT_EQ(entry.letters.size(), entry.result < Now()) << entry.name << " after " << hours;
            results += entry.letters.size();
        }
        auto& letters = Profile().InBoxObjectList;
        EXPECT_EQ(hud->InBoxIndicator->Count, std::ranges::count_if(letters, [](auto& one) { return one->HasNews(); }));
        unread += hud->EnterChallengeIndicator->Count;
        for (auto& theme : deals.ActiveDealThemeList) {
            EXPECT_FALSE(theme->DealThemeObject()->IsOutdated());
            themes.insert(theme->DealThemeId);
        }
        EXPECT_EQ(hud->DealBtn->Owner().ActiveSelf(), !deals.ActiveDealThemeList.empty());
    }
    // Another look doesn't put off a result that has been out for days.
    SendIn(Ask::Careers()->GetCareer(6));
    EXPECT_LT(Ask::Careers()->GetCareer(6)->CareerInfo()->ResultDate, Now());
    // The feed has what finished last, and nothing twice.
    Play("tap ChallengeResultToggle\nuntil HomeView\nwait 2");
    for (int i = 0; i < 10; ++i) Play("drag HomeView 0 1566\nwait 0.3");
    std::set<int> shown;
    for (auto& one : HomeViewModel::HomeList) EXPECT_TRUE(shown.insert(one->Contest->ContestId).second);
    EXPECT_GT(shown.size(), 10u);
    int latest = 0;
    ServiceManager::Instance()->ContestService->ActionGetFinishedContestList(
        0, 1, [&](auto list) { latest = list.front()->ContestId; });
    Play("wait 2");
    EXPECT_EQ(HomeViewModel::HomeList.front()->Contest->ContestId, latest);

    EXPECT_GT(unread, 0);
    EXPECT_GE(results, 4u);
    EXPECT_GE(themes.size(), 2u);
    for (auto& entry : Entries()) {
        for (auto& letter : entry.letters) {
            EXPECT_GT(Collect(letter), 0) << entry.name;
            EXPECT_EQ(Collect(letter), 0) << entry.name;
        }
    }
}

// Her fee is paid and the judges have her look, but the game ended before that was stored, or never heard of it.
TEST_F(Return, ALookThatTheJudgesHaveTakesPart) {
    Know(5);
    const int coins = Profile().Coin, forTakingPart = 50;
    auto joinedForGoals = [this] {
        int count = 0;
        for (auto& goal : Profile().ContestGoalInfoList) count += goal->ContestCount;
        return count;
    };
    const int joinedBefore = joinedForGoals();
    enum Way { Unstored, Unheard, Unsent };
    std::map<Way, int> contests;
    for (Way way : {Unstored, Unheard, Unsent}) {
        auto contest = NextContest();
        contests[way] = contest->ContestId;
        contest->ContestEntityInfo()->FeePaid = true;
        Player().Save();
        if (way == Unstored) {
            ServiceManager::Instance()->FirebaseDatabaseService->Flush();
            TakeNewPhone();
            SendIn(contest);
            ComeBack(0);
            EXPECT_EQ(Player().GetContestEntityInfo(contest->ContestId)->submitted_count, 1);
        } else if (way == Unheard) {
            Fail("/actionSubmitContest");
            auto photo = std::make_shared<Texture2D>(64, 80, TextureFormat::RGB24);
            Open<AskForSubmitPopupView>([=](auto& question) { question.Init(contest, photo); });
            Play("tap AskForSubmitPopupView/YesBtn\nwait 90\ntap PopupView/NoBtn\ntap AskForSubmitPopupView/NoBtn");
            EXPECT_EQ(Player().GetContestEntityInfo(contest->ContestId)->submitted_count, 0);
            Recover();
        }
    }
    PutAway(80);
    PickUp();
    EXPECT_EQ(Player().SubmittedChallengeCount(), 5 + 2);
    EXPECT_EQ(Profile().Coin, coins + 2 * forTakingPart);
    EXPECT_EQ(joinedForGoals(), joinedBefore + 1);  // the first goal begins with the first of them
    EXPECT_TRUE(LettersOf(contests[Unsent], 0).empty());
    for (Way way : {Unstored, Unheard}) {
        auto letters = LettersOf(contests[way], 0);
        ASSERT_EQ(letters.size(), 1u) << way;
        EXPECT_GT(Collect(letters[0]), 0);
        EXPECT_EQ(Collect(letters[0]), 0);
    }
}

TEST_F(Return, AResultIsToldWhenItIsOut) {
    Know(5);
    SendIn(Ask::Careers()->GetCareer(6));
    Ask::Careers()->GetCareer(6)->CareerInfo()->ResultDate = Now().AddSeconds(20);
    auto& deals = *ServiceManager::Instance()->DealService;
    deals.AddNewDealTheme(2);
    Player().GetDealThemeObject(2)->EndDate = Now().AddSeconds(20);
    Play("wait 90");
    EXPECT_EQ(LettersOf(0, 6).size(), 1u);
    for (auto& theme : deals.ActiveDealThemeList) EXPECT_NE(theme->DealThemeId, 2);
}

// What she does on one phone isn't undone by the other one, which still has the game open.
TEST_F(Return, TheOtherPhoneLosesNothing) {
    Know(2);
    std::string file = LocalCloud("Database/" + *FirebaseDatabaseService().GetUserRef(Profile().UserId) + ".json");
    PutAway(0.2);
    Value stored = ReadJsonFile(file);
    int session = Profile().Session;
    stored.Map()->Set("Session", session + 1);
    stored.Map()->Set("Coin", 7777);
    Files::Write(file, WriteJson(stored));
    Loop::Pause(false);
    Player().SetDisplayName("Old");
    Play("wait 1\nuntil HUDView\nwait 3");
    EXPECT_EQ(Profile().Session, session + 2);
    EXPECT_EQ(Profile().Coin, 7777);
    EXPECT_NE(Profile().DisplayName, "Old");
    Player().Save();
    ServiceManager::Instance()->FirebaseDatabaseService->Flush();
    EXPECT_EQ(ReadJsonFile(file).Map()->At("Coin").ToInt(), 7777);
}

// It starts over in any moment: also while the curtain falls before the next screen, or her vote is on its way.
TEST_F(Return, NoScreenOutlivesAStart) {
    Know(5);
    for (const char* steps :
         {"tap ContestElementView/Btn2\ntap ContestInfoPanelView/StyleLookBtn",
          "tap VoteToggle\ntap VoteBtn\nuntil VoteSelectionView\nwait 3\ntap VoteSelectionView/Btn1"}) {
        Play(std::string("tap EnterChallengeToggle\n") + steps);
        GameManager::Instance->Restart();
        Play("until StartView\nuntil HUDView\nwait 5");
        for (const char* old : {"DressupView", "LoadingView"}) EXPECT_FALSE(Sees(old)) << steps;
        Listen();
    }
}

// An answered question isn't asked again, so nobody may end the game between her answer and what it pays.
TEST_F(Return, AQuestionPaysAlsoWhenTheGameEndsAtOnce) {
    Know(5);
    auto question = [] {
        auto& letters = Profile().InBoxObjectList;
        auto found =
            std::ranges::find_if(letters, [](auto& one) { return one->Poll && one->Poll->PollId == "season-gift"; });
        return found == letters.end() ? nullptr : *found;
    };
    const int tickets = Profile().Ticket;
    Open<PollPopupView>([&](auto& popup) {
        popup.Init(question());
        popup.OnBtnClicked();
    });
    TakeNewPhone();
    Play("wait 1");
    ComeBack(0);
    EXPECT_FALSE(question());
    EXPECT_EQ(Profile().Ticket, tickets + 2);
}

// The makers push them whenever they like, and to both phones.
TEST_F(Return, GiftsComeAlsoWhileTheGameStartsOver) {
    Know(2);
    int sent = 0;
    auto push = [&](auto&& until) {
        while (!until()) {
            CloudMessaging::Default()->MessageReceived({{"TYPE", "GIVE_AWAY"}, {"TITLE", std::to_string(++sent)}});
            Play("wait 0.05");
        }
    };
    for (bool playedElsewhere : {false, true}) {
        if (playedElsewhere) {
            PutAway(0.2);
            std::string file =
                LocalCloud("Database/" + *FirebaseDatabaseService().GetUserRef(Profile().UserId) + ".json");
            Value stored = ReadJsonFile(file);
            stored.Map()->Set("Session", Profile().Session + 1);
            auto& letters = *stored.Map()->At("InBoxObjectList").List();
            letters.push_back(ValueMap{{"Id", "there"}, {"Title", std::to_string(sent + 1)}});
            Files::Write(file, WriteJson(stored));
            Loop::Pause(false);
        } else {
            GameManager::Instance->Restart();
        }
        push([] { return Sees("StartView"); });
        push([] { return Sees("HUDView") && !Sees("StartView"); });
        Play("wait 2");
        std::multiset<std::string> got;
        for (auto& letter : Profile().InBoxObjectList) got.insert(letter->Title);
        int wrong = 0;
        for (int gift = 1; gift <= sent; ++gift) wrong += got.count(std::to_string(gift)) != 1;
        EXPECT_EQ(wrong, 0) << "of " << sent;
    }
}

// Who never closes the game gets its updates all the same, and finishes her look before.
TEST_F(Return, AnUpdateWaitsForTheLook) {
    Know(5);
    OpenContest();
    Value settings = ReadJsonFile(ProjectFile("content/remote-settings.json"));
    settings.Map()->At("Values").Map()->Set("is_maintenance", "1");
    Files::Write(LocalCloud("remote-settings.json"), WriteJson(settings));
    PutAway(3);
    PickUp();
    EXPECT_TRUE(Sees("DressupView"));
    Play("tap HUDView/BackBtn\nuntil StartView\nuntil PopupView");
    EXPECT_FALSE(Sees("HUDView"));
}

// Phones that sleep long take the graphics away and give others. Sprites and photos are read from their files again,
// and make-up that was laid over her skin is still there.
TEST_F(Return, ToOtherGraphicsShowsTheSamePictures) {
    auto staysTheSame = [this] {
        Play("wait 3");
        const auto before = ReadScreen()->GetPixels32();
        Graphics::Init({nullptr, Graphics::Width(), Graphics::Height()});
        Loop::Step(0);
        return std::ranges::equal(before, ReadScreen()->GetPixels32(),
                                  [](int a, int b) { return std::abs(a - b) < 24; });
    };
    Know(5);
    Play("tap EnterChallengeToggle\ntap VoteToggle\ntap VoteBtn\nuntil VoteSelectionView");
    EXPECT_TRUE(staysTheSame());
    Play("tap ShopToggle");
    OpenContest();
    auto tattoo = Ask::Catalogue()->GetProdcutByCategoryId(DB::Category::Tattoo).front();
    Await([&](auto done) { CharacterManager::Instance->WearProduct(tattoo, done); });
    EXPECT_TRUE(staysTheSame());
}

// The dot and the feed ask for the same contests. The one who looks comes first.
TEST_F(Return, TheFeedComesAlsoOnASlowLine) {
    Know(5);
    HomeViewModel::Clear();
    Fail("/actionGetFinishedContestList", R"("Delay": 0.3)");
    Play("tap ChallengeResultToggle\nuntil HomeView");
    UIViewController::Instance()->GetView<HUDView>()->UpdateChallengeResultIndicatorUI();
    Play("until HomeView/ContestName");
}
