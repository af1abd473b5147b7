#include "core/UserPreferenceService.h"
#include "data/Career.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/gpu/PictureFiles.h"
#include "io/ResourcesManager.h"
#include "screens/contest/ContestInfoPanelView.h"
#include "screens/contest/ContestScreen.h"
#include "screens/contest/submit/AskForSubmitPopupView.h"
#include "screens/contest/submit/ContestDetailPanelView.h"
#include "screens/contest/submit/ThanksForSubmitPopupView.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/TimeManager.h"

using namespace engine;

namespace {

struct Submission : ContestScreen {
    using Question = std::shared_ptr<AskForSubmitPopupViewModel>;
    template <class Challenge>
    Question Ask(Challenge challenge) {
        auto picture = std::make_shared<Texture2D>(64, 80, TextureFormat::RGB24);
        std::vector<uint8_t> pattern(64 * 80 * 3);
        for (size_t i = 0; i < pattern.size(); ++i) pattern[i] = uint8_t(i * i / 97);
        picture->LoadRawTextureData(std::move(pattern));
        Open<AskForSubmitPopupView>([&](AskForSubmitPopupViewModel& question) {
            question.Init(challenge, picture);
            question.DoneSubmit = [this] { ++done; };
        });
        Frames(1);
        return UIViewController::Instance()->GetView<AskForSubmitPopupView>()->ViewModel();
    }
    void Accept(int count) {
        Say("actionSubmitContest", Format(R"({{"success": "1", "data": {{"server_record_id": "77",)"
                                          R"("submitted_count": "{0}", "submitted_path": "u/1.jpg"}}}})",
                                          count));
    }
    std::string Sent(const char* name) {
        std::lock_guard hold(lock);
        auto body = TryParseJson(lastRequest.substr(lastRequest.find("\r\n\r\n") + 4));
        const Value* value = body && body->Map() ? body->Map()->Find(name) : nullptr;
        return value ? value->ToText() : "";
    }
    int done = 0;
};

}  // namespace

TEST_F(Submission, AnEntryIsCountedOnceAndReplacedLater) {
    auto& profile = *Player()->UserData;
    Accept(1);
    auto question = Ask(contest);
    question->OnYesBtnClicked();
    question->OnYesBtnClicked();
    ASSERT_TRUE(Until([&] { return done == 1; }));
    EXPECT_EQ(Calls("actionSubmitContest"), 1);
    EXPECT_EQ(Sent("record_id"), "0");
    auto jpeg = FromBase64(FromBase64(Sent("image_data")).value_or("")).value_or("");
    EXPECT_TRUE(ReadPicture(std::vector<uint8_t>(jpeg.begin(), jpeg.end())));
    EXPECT_EQ(Player()->GetContestEntityInfo(200)->record_id, 77);
    EXPECT_EQ(profile.JoinedFashionChallengeCount, 1);
    EXPECT_EQ(profile.WaitingResultChallengeCount, 1);
    EXPECT_EQ(ServiceManager::Instance()->ContestService->GetContestWaitingResultList(), std::vector<int>{200});
    EXPECT_TRUE(UIViewController::Instance()->GetView<ThanksForSubmitPopupView>());
    ASSERT_TRUE(Until([&] { return !UIViewController::Instance()->GetView<AskForSubmitPopupView>(); }));

    Accept(2);
    Files::Write(ResourcesManager::Instance->GetLocalPath("u/1.jpg"), std::string_view("the first photo"));
    Ask(contest)->OnYesBtnClicked();
    ASSERT_TRUE(Until([&] { return done == 2; }));
    EXPECT_FALSE(ResourcesManager::Instance->Exists("u/1.jpg"));
    EXPECT_EQ(Sent("record_id"), "77");
    EXPECT_EQ(profile.JoinedFashionChallengeCount, 1);

    contest->ContestId = 201;
    contest->ContestType = "Daily";
    Ask(contest)->OnYesBtnClicked();
    ASSERT_TRUE(Until([&] { return done == 3; }));
    EXPECT_EQ(profile.FashionLookCount(), 2);
}

TEST_F(Submission, AnEntryWithoutAnAnswerIsSentAgainFiveTimesAndThenThePlayerIsAsked) {
    Say("actionSubmitContest", "<html>502</html>");
    auto question = Ask(contest);
    question->OnYesBtnClicked();
    std::vector<size_t> sizes;
    for (int sent = 1; sent <= 6; ++sent) {
        ASSERT_TRUE(Until([&] { return Calls("actionSubmitContest") == sent; }));
        sizes.push_back(Sent("image_data").size());
        EXPECT_FALSE(UIViewController::Instance()->GetView<PopupView>());
        for (int tick = 0; tick < 13; ++tick) question->OnViewUpdate();
    }
    EXPECT_LT(sizes[1], sizes[0] * 3 / 4);  // the line may be weak
    auto popup = UIViewController::Instance()->GetView<PopupView>();
    ASSERT_TRUE(popup);
    EXPECT_EQ(done, 0);
    EXPECT_EQ(Player()->UserData->JoinedFashionChallengeCount, 0);
    Frames(2);
    popup->YesBtn->Button->Click();
    ASSERT_TRUE(Until([&] { return !popup; }));
    Accept(1);
    for (int tick = 0; tick < 13; ++tick) question->OnViewUpdate();  // and again by itself
    EXPECT_TRUE(Until([&] { return done == 1; }));
}

TEST_F(Submission, ARefusalIsToldAtOnce) {
    Say("actionSubmitContest", R"({"success": 1})");  // only a text counts
    auto question = Ask(contest);
    question->OnYesBtnClicked();
    ASSERT_TRUE(Until([] { return bool(UIViewController::Instance()->GetView<PopupView>()); }));
    EXPECT_FALSE(question->IsLoading());
    EXPECT_EQ(done, 0);
    Accept(1);
    question->OnYesBtnClicked();
    EXPECT_TRUE(Until([&] { return done == 1; }));
}

// Whatever she was about to do when the time ran out: nothing is paid or sent, and she hears why.
TEST_F(Submission, AContestThatClosesTakesNothing) {
    TimeManager::Instance->LastUpdateTime = DateTime(2029, 1, 1);
    contest->ReqTicket = 1;
    Player()->UserData->Ticket = 5;
    auto closes = [this](auto step) {
        contest->SubmitEndTime = TimeManager::Instance->CurrentTime().AddSeconds(-1);
        step();
        ASSERT_TRUE(Until([] { return bool(UIViewController::Instance()->GetView<PopupView>()); }));
        auto popup = UIViewController::Instance()->GetView<PopupView>();
        EXPECT_EQ(popup->ViewModel()->Title, "Garden Party");
        UIViewController::Instance()->CloseView(popup->ViewModel(), true);
        Frames(10);
        contest->SubmitEndTime = DateTime(2200, 1, 1);
    };
    Open<ContestInfoPanelView>([this](auto& panel) { panel.Init(contest, false); });
    Frames(3);
    auto panel = UIViewController::Instance()->GetView<ContestInfoPanelView>();
    closes([&] { panel->ViewModel()->OnStyleLookClicked(); });
    EXPECT_FALSE(panel);
    EXPECT_EQ(Player()->UserData->Ticket, 5);
    Open<ContestDetailPanelView>([this](auto& review) { review.Init(contest, DetailState::PreSubmit, nullptr); });
    Frames(3);
    auto review = UIViewController::Instance()->GetView<ContestDetailPanelView>();
    closes([&] { review->ViewModel()->OnSubmitBtnClicked(); });
    EXPECT_TRUE(review);  // no photo is taken
    auto question = Ask(contest);
    closes([&] { question->OnYesBtnClicked(); });
    contest->SubmitEndTime = {};  // without an end
    EXPECT_TRUE(contest->TakesEntries());
    EXPECT_EQ(Calls("actionSubmitContest"), 0);
}

TEST_F(Submission, ACareerWaitsForItsResult) {
    auto services = ServiceManager::Instance();
    services->UserPreferenceService->SetString(UserPreferenceTag::UserId, "abcdef");
    auto career = services->CareerService->GetCareer(1);
    career->ResultTime = 1.5f;
    DateTime now = TimeManager::Instance->CurrentTime();
    auto question = Ask(career);
    question->OnYesBtnClicked();
    question->OnYesBtnClicked();
    EXPECT_EQ(done, 1);
    auto info = Player()->GetCareerInfo(1);
    EXPECT_EQ(info->Status, CareerStatus::SUBMITED);
    EXPECT_NEAR((info->ResultDate - now).TotalMinutes(), 90, 0.1);
    EXPECT_EQ(info->ImagePath, "users/abc/abcdef/career/1.jpg");
    const std::string picture = ProjectPath::SAVE_PATH() + *info->ImagePath;
    ASSERT_TRUE(Until([&] { return Files::Exists(picture); }));
    EXPECT_TRUE(ReadPicture(Files::ReadBytes(picture)));
    EXPECT_EQ(Player()->UserData->SubmittedCareerCount, 1);
    EXPECT_EQ(Player()->UserData->JoinedFashionChallengeCount, 1);
}

// What the old phone remembered is gone with it; her profile came along.
TEST_F(Submission, ANewPhonePaysNoSecondTime) {
    Configure(R"("enable_contest_participate_rewards": "1", "contest_participate_reward_coins": "50")");
    auto services = ServiceManager::Instance();
    auto& profile = *Player()->UserData;
    int coins = profile.Coin;
    Accept(1);
    services->UserPreferenceService->SetList("career_1_temp_wearing", std::vector<int>{1});  // she has only tried it
    for (int phone = 1; phone <= 2; ++phone) {
        Ask(contest)->OnYesBtnClicked();
        ASSERT_TRUE(Until([&] { return done == 2 * phone - 1; }));
        Ask(services->CareerService->GetCareer(1))->OnYesBtnClicked();
        ASSERT_TRUE(Until([&] { return done == 2 * phone; }));
        EXPECT_EQ(profile.Coin, coins + 2 * 50);
        EXPECT_EQ(profile.JoinedFashionChallengeCount, 2);
        services->ContestService->RemoveContestInContestWaitingResultList(200);
    }
    EXPECT_EQ(profile.WaitingResultChallengeCount, 2);
    // The second challenge begins the first goal; what was sent again joins no other one.
    EXPECT_EQ(Player()->GetContestGoalInfo(1)->ContestCount, 0);
}

TEST_F(Submission, ItsPopupsComeOneAfterTheOther) {
    Configure(R"("enable_contest_participate_rewards": "1", "contest_participate_reward_coins": "50",
                 "contest_participate_reward_gems": "1")");
    Player()->UserData->JoinedFashionChallengeCount = 1;  // the second contest begins the first goal
    int coins = Player()->UserData->Coin, gems = Player()->UserData->Gem;
    auto panel = std::make_shared<ContestInfoPanelViewModel>();
    panel->Init(contest, false);
    EXPECT_EQ(panel->RewardEntryCoins + ", " + panel->RewardEntryGems, "50 Coins, 1 Gem");
    Accept(1);
    Ask(contest)->OnYesBtnClicked();
    ASSERT_TRUE(Until([&] { return done == 1; }));
    EXPECT_EQ(Player()->UserData->Coin, coins + 50);
    EXPECT_EQ(Player()->UserData->Gem, gems + 1);
    std::string seen;
    while (true) {
        auto popups = UIViewController::Instance()->GetViewList<IPopupView>();
        if (popups.empty()) break;
        ASSERT_EQ(popups.size(), 1);
        auto& popup = dynamic_cast<BaseView&>(*popups[0]);
        seen += popup.TypeName() + " ";
        UIViewController::Instance()->CloseView(popup.ViewModel(), true);
        Frames(20);
    }
    EXPECT_EQ(seen,
              "ThanksForSubmitPopupView AskForResultNotificationPopupView ContestGoalPopupView BasicRewardPopupView "
              "BasicRewardPopupView ");
}
