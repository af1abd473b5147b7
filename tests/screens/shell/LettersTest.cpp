// The inbox: what is in the letters, and that their gifts and polls pay once.

#include "screens/shell/InboxView.h"
#include "screens/shell/NewsletterPopupView.h"
#include "screens/shell/PollPopupView.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"

using namespace engine;

namespace {

struct Letters : GameScene {
    UserDataService& player = *ServiceManager::Instance()->UserDataService;
    UserData& profile = *player.UserData;
    UIViewController& screens = *UIViewController::Instance();

    std::shared_ptr<InBoxObject> Letter(const char* id, InBoxObjectType type = InBoxObjectType::NEWSLETTER) {
        auto letter = std::make_shared<InBoxObject>();
        letter->Id = letter->Title = id;
        letter->InBoxObjectType = type;
        player.UpdateInBoxObject(letter, true);
        return letter;
    }
    std::string Shown() {
        std::string titles;
        for (auto& row : screens.GetView<InboxView>()->ViewModel()->InBoxVMList) {
            titles += row->InBoxObject->Title + (row->InBoxObject->IsRead ? "- " : "+ ");
        }
        return titles;
    }
    InBoxElementView& Row(int index) {
        return dynamic_cast<InBoxElementView&>(*screens.GetView<InboxView>()->InBoxList->GetShown(index));
    }
};

}  // namespace

TEST_F(Letters, TheNewestComesFirstAndReadOnesCanBeThrownAway) {
    Letter("A", InBoxObjectType::DAILY_REWARD);
    Letter("B");
    Letter("C");
    Open<InboxView>([](InboxViewModel& inbox) { inbox.Init(); });
    Frames(3);
    EXPECT_EQ(Shown(), "C+ B+ A+ ");
    EXPECT_FALSE(Row(1).ScrollView->Enabled());
    Row(1).Btn->Click();
    Frames(3);
    EXPECT_EQ(Shown(), "C+ B- A+ ");
    EXPECT_TRUE(Row(1).ScrollView->Enabled());
    EXPECT_TRUE(screens.GetView<NewsletterPopupView>());
    screens.CloseAllView<NewsletterPopupView>();
    Frames(20);
    Row(2).Btn->Click();
    Frames(3);
    EXPECT_FALSE(screens.GetView<IPopupView>());
    profile.InBoxObjectList[1]->Poll = std::make_shared<InBoxPoll>();
    profile.InBoxObjectList[1]->Poll->PollId = "question";
    Row(1).DelBtn->Click();
    Frames(3);
    EXPECT_TRUE(player.IsPollDone("question"));  // or it comes back
    EXPECT_EQ(Shown(), "C+ A- ");
    EXPECT_EQ(profile.InBoxObjectList.size(), 2u);
}

TEST_F(Letters, AGiftIsTakenOutOnce) {
    auto letter = Letter("gift", InBoxObjectType::GIVE_AWAY);
    letter->RewardCoin = 100, letter->RewardGem = 5, letter->RewardProduct = 20;
    letter->ShortDescription = "For you";
    int coins = profile.Coin, gems = profile.Gem;
    ASSERT_FALSE(player.Owns(20));
    letter->IsRead = true;
    EXPECT_TRUE(letter->HasNews());  // she has only looked at it
    for (int i = 0; i < 2; ++i) {
        Open<NewsletterPopupView>([&](NewsletterPopupViewModel& popup) { popup.Init(letter); });
        Frames(3);
        auto popup = screens.GetView<NewsletterPopupView>();
        EXPECT_EQ(popup->Btn->Owner().ActiveSelf(), i == 0);
        EXPECT_FALSE(popup->TicketContainer->ActiveSelf());
        EXPECT_EQ(popup->Msg->GetText(), "For you");
        auto model = popup->ViewModel();
        model->OnBtnClicked();
        model->OnBtnClicked();
        for (int popups = 0; popups < 5; ++popups) screens.CloseAllView<IPopupView>(), Frames(20);
    }
    EXPECT_FALSE(letter->HasNews());
    EXPECT_EQ(profile.Coin, coins + 100);
    EXPECT_EQ(profile.Gem, gems + 5);
    EXPECT_TRUE(player.Owns(20));
}

TEST_F(Letters, APollTakesOneAnswer) {
    constexpr int Piece = 20;
    struct Case {
        const char* name;
        std::vector<std::string> pictures, words;
        PollType type;
        const char* currency;
        int gems;
    };
    for (const Case& c :
         {Case{"pictures", {"http://h/poll/a.png", "http://h/poll/b.png"}, {"x", "y"}, PollType::Image, " GEM ", 7},
          Case{"words", {"http://h/poll/a.png"}, {"x", "y"}, PollType::Text, "vip", 0},
          Case{"gift", {}, {"x"}, PollType::Reward, "gem", 7}, Case{"piece", {}, {"x"}, PollType::Reward, "prod", 0}}) {
        auto letter = Letter(c.name);
        letter->Poll = std::make_shared<InBoxPoll>();
        letter->Poll->PollId = c.name;
        letter->Poll->ChoiceImageUrl = c.pictures;
        letter->Poll->Choices = c.words;
        letter->Poll->VirtualAmount = c.gems ? c.gems : Piece;
        letter->Poll->VirtualCurrency = c.currency;
        int gems = profile.Gem;
        Open<PollPopupView>([&](PollPopupViewModel& popup) { popup.Init(letter); });
        Frames(3);
        auto popup = screens.GetView<PollPopupView>();
        auto model = popup->ViewModel();
        EXPECT_EQ(model->PollType, c.type) << c.name;
        letter->IsRead = true;
        EXPECT_EQ(letter->HasNews(), c.type == PollType::Reward) << c.name;
        // The picture isn't there yet; its answer counts all the same.
        for (size_t i : {0, 1}) popup->ImageTypeSelectButtonList[i]->Btn->Click();
        EXPECT_FALSE(popup->ImageTypeSelectButtonList[0]->IsSelected);
        model->OnBtnClicked();
        model->OnBtnClicked();
        // The poll service hasn't heard of the answer, and asks once more.
        auto again = std::make_shared<PollPopupViewModel>();
        again->Init(letter);
        again->OnBtnClicked();
        EXPECT_EQ(profile.Gem, gems + c.gems) << c.name;
        EXPECT_EQ(player.Owns(Piece), std::string(c.currency) == "prod") << c.name;
        EXPECT_TRUE(profile.InBoxObjectList.empty()) << c.name;
        for (int popups = 0; popups < 3; ++popups) screens.CloseAllView<IPopupView>(), Frames(20);
    }
}
