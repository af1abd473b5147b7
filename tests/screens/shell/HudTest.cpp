#include "data/Product.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"
#include "engine/gpu/Graphics.h"
#include "screens/contest/result/ContestResultView.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/LevelInfoPopupView.h"
#include "screens/shell/LevelUpView.h"
#include "screens/store/DealInfoPopupView.h"
#include "services/CareerService.h"
#include "services/DealService.h"
#include "services/IAPManager.h"
#include "services/LevelService.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"
#include "view-shot/Samples.h"

using namespace engine;

namespace {

struct HudTest : GameScene {
    std::shared_ptr<UserDataService> service = ServiceManager::Instance()->UserDataService;
    UserData& player = *service->UserData;

    HudTest() { Graphics::Resize(108, 192); }  // nobody looks
    HUDView& Open(int entries) {
        player.JoinedFashionChallengeCount = entries;
        ::Open<HUDView>();
        Frames(3);
        return *UIViewController::Instance()->GetView<HUDView>();
    }
};

}  // namespace

TEST_F(HudTest, TheWalletFollowsEveryPurchase) {
    auto& hud = Open(5);
    service->SpendCurrency(CurrencyType::CURRENCY_COIN, 480, TransactionPlace::ProductPreview, "");
    EXPECT_EQ(hud.Coin->GetText(), "12000");
    for (auto type : {CurrencyType::CURRENCY_GEM, CurrencyType::CURRENCY_TICKET}) {
        service->EarnCurrency(type, 3, TransactionPlace::Vote, "");
    }
    EXPECT_EQ(hud.Gem->GetText() + " " + hud.Ticket->GetText(), Format("{0} {1}", player.Gem, player.Ticket));
    EXPECT_TRUE(hud.EnterChallengeToggle->IsOn());  // who comes back lands at the contests
}

// The first careers are left by their photo.
TEST_F(HudTest, NewcomersCanLeaveWhatTheyOnlyTryOn) {
    auto& hud = Open(0);
    for (bool career : {true, false}) {
        ::Open<DressupView>([career](DressupViewModel& dressup) {
            career ? dressup.InitCareer(ServiceManager::Instance()->CareerService->GetCareer(1)) : dressup.Init();
        });
        Frames(3);
        EXPECT_EQ(hud.BackBtn->Owner().ActiveSelf(), !career);
        auto dressup = UIViewController::Instance()->GetView<DressupView>();
        UIViewController::Instance()->CloseView(dressup->ViewModel(), true);
        if (career) Frames(20);
    }
    ::Open<DressupView>([](DressupViewModel& dressup) { dressup.Init(); });  // again, in a hurry
    Frames(20);
    EXPECT_TRUE(hud.BackBtn->Owner().ActiveSelf());
}

// A player who buys all that she wears gets experience for each piece, faster than the bar moves; the last one is worth
// two levels.
TEST_F(HudTest, EveryLevelHasItsReward) {
    Open(5);
    auto levels = ServiceManager::Instance()->LevelService;
    int before = player.UserLevel;
    for (int further : {1, 2}) {
        levels->AddXP(levels->GetLevel(player.UserLevel + further)->TotalXp - player.UserXP);
        Frames(2);
    }
    EXPECT_EQ(player.UserLevel, before + 2);
    EXPECT_FALSE(UIViewController::Instance()->GetView<LevelUpView>());
    Frames(30);
    EXPECT_EQ(player.UserLevel, before + 3);
    int rewards = 0;
    for (int popups = 0; popups < 18; ++popups) {  // what a level opens is shown in one of its own
        auto open = UIViewController::Instance()->GetViewList<BaseView>();
        auto popup = std::ranges::find_if(open, [](auto& view) { return dynamic_cast<IPopupView*>(view.Get()); });
        if (popup == open.end()) break;
        rewards += dynamic_cast<LevelUpView*>(popup->Get()) != nullptr;
        UIViewController::Instance()->CloseView((*popup)->ViewModel(), false);
        Frames(12);
    }
    EXPECT_EQ(rewards, 3);
}

// The game may end before the bar is full or the popup opens.
TEST_F(HudTest, ALevelsRewardIsOwedUntilItIsPaid) {
    service->LogFirstStat(InboxMsgTag::InboxMsgWelcome);  // or the letter opens first
    auto levels = ServiceManager::Instance()->LevelService;
    int before = player.UserLevel;
    levels->AddXP(levels->GetLevel(before + 2)->TotalXp - player.UserXP);
    auto stored = std::make_shared<UserData>();
    ASSERT_TRUE(FromJson(player.ToJson(), *stored));
    EXPECT_EQ(stored->UserLevel, player.UserLevel);
    ASSERT_EQ(stored->UnpaidLevels, std::vector<int>{player.UserLevel});
    auto screens = UIViewController::Instance();
    for (bool first : {true, false}) {
        int coins = player.Coin;
        auto& hud = Open(5);
        Frames(20);
        EXPECT_EQ(player.UserLevel, before + 2);
        EXPECT_EQ(bool(screens->GetView<LevelUpView>()), first);
        EXPECT_EQ(player.Coin > coins, first);
        screens->CloseView(hud.ViewModel(), true);
        for (int popups = 0; popups < 12 && screens->GetView<IPopupView>(); ++popups) {
            screens->CloseAllView<IPopupView>();
            Frames(12);
        }
        EXPECT_TRUE(player.UnpaidLevels.empty());
    }
}

TEST_F(HudTest, TheLastLevelIsFullAndPromisesNothing) {
    service->LogFirstStat(InboxMsgTag::InboxMsgWelcome);
    auto promised = ServiceManager::Instance()->LevelService->GetLevel(2)->NextLevelProducts();
    EXPECT_FALSE(promised.empty());
    for (auto& product : promised) EXPECT_EQ(product->UnlockLevel, 3) << product->Name;
    player.OwenedProducts.push_back(promised[0]->ProductId);  // from somebody's look
    auto cards = LevelUpProductElementViewModel::CardsOf(promised);
    ASSERT_EQ(cards.size(), promised.size() - 1);
    EXPECT_EQ(cards[0]->Product, promised[1]);
    auto last = ServiceManager::Instance()->LevelService->GetLevelList().back();
    player.UserLevel = last->LevelId, player.UserXP = last->TotalXp + last->RequireXp + 77;
    Open(5).LevelBtn->Click();
    Frames(20);
    auto popup = UIViewController::Instance()->GetView<LevelInfoPopupView>();
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->XP->GetText(), Format("{0} / {0}", last->RequireXp));
    EXPECT_FALSE(popup->NextLevelUnlockText->Owner().Active());
}

TEST_F(HudTest, BeginnersSeeNoWalletAndTheSecondContestMakesThemLevelTwo) {
    player.UserLevel = 1, player.UserXP = 0, player.Session = 1;
    auto& hud = Open(0);
    EXPECT_FALSE(hud.CurrencyContainer->Active() || hud.DealBtn->Owner().Active());
    for (int entries : {1, 2}) {
        player.JoinedFashionChallengeCount = entries;
        service->OnPropertyChanged(MEMBER(*service, SubmittedChallengeCount));
        EXPECT_TRUE(hud.CurrencyContainer->Active());
        EXPECT_EQ(player.UserLevel, entries);
    }
    // Her first result calls her to the inbox, and then every letter counts.
    for (auto [type, count] : {std::pair(InBoxObjectType::GIVE_AWAY, 0), {InBoxObjectType::CHALLENGE_RESULT, 2}}) {
        auto letter = std::make_shared<InBoxObject>();
        letter->Id = std::to_string(int(type));
        letter->InBoxObjectType = type;
        service->UpdateInBoxObject(letter, true);
        EXPECT_EQ(hud.InBoxIndicator->Count, count);
    }
}

// Who leaves a result by the bar's button has time for an offer, once.
TEST_F(HudTest, TheFirstDealIsOfferedAfterAResult) {
    player.CompletedCareer = 1;
    service->LogFirstStat(InboxMsgTag::InboxMsgWelcome);  // or the letter opens by itself
    auto& hud = Open(6);
    ServiceManager::Instance()->DealService->AddNewDealTheme(1);
    IAPManager::Instance->IsInited = true;
    for (bool first : {true, false}) {
        ViewSamples().at("ContestResultView")();
        Frames(20);
        hud.BackBtn->Click();
        Frames(20);
        EXPECT_FALSE(UIViewController::Instance()->GetView<ContestResultView>());
        auto offer = UIViewController::Instance()->GetView<DealInfoPopupView>();
        EXPECT_EQ(bool(offer), first);
        if (offer) UIViewController::Instance()->CloseView(offer->ViewModel(), true);
        Frames(20);
    }
}

// Nobody is torn away from a career's look, and nobody loses what it earned her.
TEST_F(HudTest, ALevelReachedInACareerIsPaidAfterIt) {
    for (const char* popup : {"Popup_Tutorial", InboxMsgTag::InboxMsgWelcome}) service->LogFirstStat(popup);
    Open(5);
    auto levels = ServiceManager::Instance()->LevelService;
    auto screens = UIViewController::Instance();
    for (bool first : {true, false}) {
        ::Open<DressupView>([](DressupViewModel& dressup) {
            dressup.InitCareer(ServiceManager::Instance()->CareerService->GetCareer(1));
        });
        Frames(3);
        if (first) levels->AddXP(levels->CurrentLevel()->TotalXp + levels->CurrentLevel()->RequireXp - player.UserXP);
        Frames(40);
        EXPECT_FALSE(screens->GetView<LevelUpView>());
        screens->CloseView(screens->GetView<DressupView>()->ViewModel(), true);
        Frames(3);
        EXPECT_EQ(bool(screens->GetView<LevelUpView>()), first);
        for (int popups = 0; popups < 12 && screens->GetView<IPopupView>(); ++popups) {
            screens->CloseAllView<IPopupView>();
            Frames(12);
        }
    }
}
