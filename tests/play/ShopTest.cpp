// A round through the shop as a player makes it. Each way of paying is taken back once, refused once, and broken off
// between the payment and the goods; after every restart the books balance.

#include "character/CharacterManager.h"
#include "data/Product.h"
#include "data/UserData.h"
#include "engine/file/Json.h"
#include "engine/ui/Button.h"
#include "platform/local/LocalCloud.h"
#include "play/PlayedGame.h"
#include "screens/store/ProductStoreElementView.h"
#include "services/AppDataService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/StatisticsService.h"

using namespace engine;

namespace {

struct Shop : PlayedGame {
    static std::string PurseOf(const UserData& profile) {
        return Format("{0} coins {1} gems {2} pieces", profile.Coin, profile.Gem, profile.OwenedProducts.size());
    }
    static std::string Purse() { return PurseOf(*Player().UserData); }
    // What the next start would find if the phone ended the game now.
    static std::string StoredPurse() {
        UserData stored(Player().UserData->UserId);
        std::string path = *FirebaseDatabaseService().GetUserRef(stored.UserId);
        FromJson(Files::ReadText(LocalCloud("Database/" + path + ".json")), stored);
        return PurseOf(stored);
    }
    // What is new today is drawn by chance and stands first, so a piece is found by its number.
    static std::string CellOf(int productId) {
        auto cells = ScriptPlayer::FindAll("ProductStoreElementView");
        size_t at = 0;
        while (at < cells.size() && cells[at]->GetComponent<ProductStoreElementView>()->ProductId != productId) ++at;
        return Format("ProductStoreElementView[{0}]", at + 1);
    }
    // Somebody who has been in some contests and had her first career's reward comes back with 600 coins.
    void ComeIn() {
        Begin();
        Play("until HUDView");
        UserData& profile = *Player().UserData;
        profile.Session = profile.JoinedFashionChallengeCount = 5;
        profile.Coin = 600, profile.Gem = 0;
        Player().LogFirstStat(StatisticsService::FirstStat::FIRST_CAREER_RESULT_REWARD);
        Player().LogFirstStat(StatisticsService::FirstStat::CollectedDailyReward);  // the store begins with its packs
        Player().Save();
        Restart();
        Play("until NewsletterPopupView\nwait 1\ntap NewsletterPopupView/Btn\nwait 12");
    }
    void Restart() {
        End();
        Begin();
        Play("until HUDView\nwait 8");
    }
    // Whenever the phone ends the game, all of what the button does is stored or nothing.
    static void TapWhole(const std::string& button, const std::string& then) {
        std::string before = Purse();
        ScriptPlayer::FindAll(button).at(0)->GetComponent<Button>()->Click();
        for (int frame = 0; frame < 20; ++frame) {
            std::string stored = StoredPurse();
            EXPECT_TRUE(stored == before || stored == then) << stored;
            Loop::Step(0.01);
        }
        EXPECT_EQ(Purse(), then);
    }
    // The ways in which a payment doesn't come through, then one of which the game hears only after its next start.
    void PayBadly(const std::string& buy) {
        std::string before = Purse();
        Play(buy + "until PurchaseSheetView\nwait 1\ntap NoBtn\nwait 1");
        Files::Write(LocalCloud("shop-declines"), std::string_view());
        Play(buy + "until PurchaseSheetView\nwait 1\ntap YesBtn\nwait 1");
        Files::Delete(LocalCloud("shop-declines"));
        EXPECT_EQ(Purse(), before);
        Files::Write(LocalCloud("shop-late"), std::string_view());
        Play(buy + "until PurchaseSheetView\nwait 1\ntap YesBtn\nwait 1");
        Files::Delete(LocalCloud("shop-late"));
        EXPECT_EQ(Purse(), before);
        Restart();
    }
};

}  // namespace

// A piece found by its brand, a second one that is too dear, and the way over the gems back to it.
TEST_F(Shop, CoinsBuyOncePaid) {
    ComeIn();
    EXPECT_EQ(Purse(), "900 coins 10 gems 9 pieces");
    constexpr int Waistcoat = 84, Dress = 15;
    Play("tap ShopToggle\nuntil ProductStoreView\nwait 1\ntap TabBrand\nwait 1");
    Play("tap BrandListContainer/Brand[4]/Btn\nwait 1");
    Play("tap " + CellOf(Waistcoat) + "/ProductBtn\nuntil ProductPreviewView\nwait 1\ntap HUDView/BackBtn\nwait 1");
    EXPECT_EQ(Purse(), "900 coins 10 gems 9 pieces");
    EXPECT_TRUE(ScriptPlayer::CanTap("ProfileToggle"));
    EXPECT_FALSE(std::ranges::count(CharacterManager::Instance->GetEquippedItemIds(), Waistcoat));
    Play("tap " + CellOf(Waistcoat) + "/ProductBtn\nuntil ProductPreviewView\nwait 1");
    TapWhole("BuyBtn", "120 coins 10 gems 10 pieces");
    Play("until LevelUpView\nwait 3\ntap LevelUpView/Btn\nuntil LevelUpProductView\nwait 1\ntap ContinueBtn\nwait 1");
    EXPECT_EQ(Purse(), "270 coins 12 gems 10 pieces");

    Play("tap " + CellOf(Dress) + "/ProductBtn\nuntil ProductPreviewView\nwait 1\ntap BuyBtn");
    Play("until NotEnoughCurrencyPopupView\nwait 1\ntap ElementView\nuntil IAPView\nwait 1");
    Play("tap CoinIAPListAdapter/IAPElementView[2]/Btn\nuntil NotEnoughCurrencyPopupView\nwait 1\ntap Cross\nwait 1");
    EXPECT_EQ(Purse(), "270 coins 12 gems 10 pieces");
    Play("tap GemIAPListAdapter/IAPElementView[3]/Btn\nuntil PurchaseSheetView\nwait 1\ntap YesBtn\nwait 6");
    EXPECT_EQ(Purse(), "270 coins 127 gems 10 pieces");
    TapWhole("CoinIAPListAdapter/IAPElementView/Btn", "770 coins 117 gems 10 pieces");
    Play("wait 6\ntap HUDView/BackBtn\nwait 2");  // the preview stays open
    Play("tap BuyBtn\nuntil LevelUpView");
    Restart();
    EXPECT_EQ(Purse(), "385 coins 119 gems 11 pieces");
}

TEST_F(Shop, MoneyBuysOncePaid) {
    ComeIn();
    Play("tap AddBtn\nuntil IAPView\nwait 1");
    PayBadly("tap GemIAPListAdapter/IAPElementView[3]/Btn\n");
    EXPECT_EQ(Purse(), "900 coins 125 gems 9 pieces");
    PayBadly("tap DealBtn\nuntil DealInfoPopupView\nwait 1\ntap DealBuyBtn\n");
    EXPECT_EQ(Purse(), "1400 coins 145 gems 14 pieces");
    Restart();
    EXPECT_EQ(Purse(), "1400 coins 145 gems 14 pieces");

    auto& owned = Player().UserData->OwenedProducts;
    auto deal =
        Kovrel::KVS::Ask::Catalogue()->GetProductsByProductId(false, std::vector<int>(owned.end() - 5, owned.end()));
    Await([&](auto done) { CharacterManager::Instance->WearProduct(deal, done); });
    for (auto& piece : deal) EXPECT_TRUE(CharacterManager::Instance->IsEquipped(piece)) << piece->Name;
}
