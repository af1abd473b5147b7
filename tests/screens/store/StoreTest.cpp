// A round through the shop: a dress found by its brand and bought, one that is too dear, the way over the gem packs and
// the exchange back to it, and a deal.

#include <set>

#include "core/util/ToggleExtensions.h"
#include "data/MainUIAtlas.h"
#include "data/Product.h"
#include "data/UserData.h"
#include "engine/gpu/Graphics.h"
#include "engine/run/Tween.h"
#include "platform/local/LocalCloud.h"
#include "screens/steps/DealThemeLink.h"
#include "screens/steps/WornProducts.h"
#include "screens/store/BuyProductCompletePopupView.h"
#include "screens/store/DealDetailPopupView.h"
#include "screens/store/DealInfoPopupView.h"
#include "screens/store/IAPView.h"
#include "screens/store/NotEnoughCurrencyPopupView.h"
#include "screens/store/ProductPreviewView.h"
#include "screens/store/ProductStoreView.h"
#include "screens/store/PurchaseSheetView.h"
#include "services/AdMobService.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/IAPManager.h"
#include "services/IAPService.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"
#include "ui/widget/AtlasManager.h"
#include "view-shot/Samples.h"

using namespace engine;
using enum CurrencyType;

namespace {

struct Store : GameScene {
    std::shared_ptr<UserDataService> player = ServiceManager::Instance()->UserDataService;
    std::shared_ptr<DealService> deals = ServiceManager::Instance()->DealService;

    Store() {
        Graphics::Resize(108, 192);
        TimeManager::Instance->PrimaryTimeProvider = PrimaryTimeProvider::LOCAL_TIME_ONLY;
        TimeManager::Instance->Init([](auto&&...) {});
        ServiceManager::Instance()->IAPService->Init(player);
        IAPManager::Instance->Init();
        Frames(3);
    }
    template <class T>
    static T& Open() {
        auto view = Find<T>();
        for (int i = 0; i < 60 && !view; ++i) {
            Frames(1);
            view = Find<T>();
        }
        if (!view) throw InvalidOperationError("not open: " + TypeOf<T>().name);
        return *view;
    }
    template <class T>
    static Ref<T> Find() {
        return UIViewController::Instance()->GetView<T>();
    }
    // Pays, or doesn't, what the phone's own sheet asks for.
    static void Pay(bool pays) {
        auto& sheet = Open<PurchaseSheetView>();
        (pays ? sheet.YesBtn : sheet.NoBtn)->Click();
        Frames(6);
    }
    // Popups that congratulate go one after the other; the next one opens when the last has gone.
    static int CloseThanks() {
        int count = 0;
        for (int quiet = 0; quiet < 15; ++quiet) {
            auto popups = UIViewController::Instance()->GetViewList<IPopupView>();
            if (!popups.empty()) {
                quiet = 0;
                ++count;
                UIViewController::Instance()->CloseView(dynamic_cast<BaseView&>(*popups.front()).ViewModel(), true);
            }
            Frames(1);
        }
        return count;
    }
    int Coins() const { return player->GetBalance(CURRENCY_COIN); }
    int Gems() const { return player->GetBalance(CURRENCY_GEM); }
};

}  // namespace

TEST_F(Store, ADressIsFoundAndBoughtOnce) {
    ::Open<ProductStoreView>([](ProductStoreViewModel& store) { store.Init(); });
    Frames(3);
    auto& store = Open<ProductStoreView>();
    auto model = store.ViewModel();
    EXPECT_TRUE(store.ProductListContainer->Active());
    size_t all = model->ProductVMList.size();
    EXPECT_GE(all, 48u);
    auto page = [&] {
        std::vector<int> ids;
        for (size_t i = 0; i < 25; ++i) ids.push_back(model->ProductVMList.at(i)->Product()->ProductId);
        return ids;
    };
    auto before = page();
    for (auto& toggle : {store.CategoryToggle, store.NewToggle, store.CategoryToggle, store.NewToggle})
        CoreExtensions::ToggleExtensions::Set(*toggle, true, true);
    EXPECT_EQ(model->CategoryVMList.size(), Kovrel::KVS::Ask::Catalogue()->GetCategory(0).size());
    EXPECT_EQ(page(), before);  // the tab begins at its first page again
    auto& grid = *store.ProductStoreProductListAdapter;
    for (int i : {0, 1}) {
        model->OnCategorySelected(*model->CategoryVMList.at(size_t(i)));
        Frames(2);
        EXPECT_EQ(grid.GetVisibleCell(0)->View->ProductId, model->ProductVMList.at(0)->Product()->ProductId);
    }
    EXPECT_FALSE(model->CategoryVMList[0]->Selected);
    CoreExtensions::ToggleExtensions::Set(*store.BrandToggle, true, true);
    EXPECT_TRUE(store.BrandListContainer->Active());
    EXPECT_FALSE(store.ProductListContainer->Active());
    model->OnBrandSelected(*model->BrandVMList.at(2));
    EXPECT_TRUE(store.ProductListContainer->Active());
    EXPECT_LT(model->ProductVMList.size(), all);
    EXPECT_TRUE(model->IsMax);

    auto cell = *std::find_if(model->ProductVMList.begin(), model->ProductVMList.end(),
                              [](auto& one) { return !one->IsOwned(); });
    auto product = cell->Product();
    EXPECT_EQ(product->BrandId, model->BrandVMList.at(2)->Id);
    player->UserData->Coin = 2 * product->Amount + 5;
    cell->OnProductBtnClicked();
    Frames(3);
    cell->OnProductBtnClicked();  // a second tap
    ASSERT_EQ(store.ChildViewList.size(), 1u);
    auto& preview = dynamic_cast<ProductPreviewView&>(*store.ChildViewList[0]);
    preview.BookmarkBtn->Click();
    preview.BuyBtn->Click();
    preview.BuyBtn->Click();  // a second tap while the popup opens
    Frames(3);
    EXPECT_TRUE(product->IsOwned());
    EXPECT_EQ(Coins(), product->Amount + 5);
    EXPECT_FALSE(preview.BuyBtn->Interactable());
    EXPECT_TRUE(Find<BuyProductCompletePopupView>());
    Frames(80);  // it goes by itself, and the preview with it
    EXPECT_TRUE(store.ChildViewList.empty());
    auto& heart = dynamic_cast<ProductStoreElementView&>(*cell->View).ProductBookmark;
    EXPECT_EQ(heart->GetColor(), AtlasManager::Instance->LikeOnColor);
    EXPECT_TRUE(Find<ProductStoreView>());
    store.BrandHeaderBackBtn->Click();
    EXPECT_TRUE(store.BrandListContainer->Active());
}

// The pages of the shop follow each other, whatever she likes meanwhile.
TEST_F(Store, LikesLeaveNoGapInTheList) {
    player->UserData->UserLevel = 40;
    ServiceManager::Instance()->AppDataService->SetDailyNewProductIds({36, 114});
    player->ToggleBookmark(36);
    size_t calm = 0;
    for (int likes : {0, 9}) {
        ProductStoreViewModel store;
        store.Init();
        store.OnMainToggled(ProductStoreTab::NEW, true);
        for (int i = 0; i < likes; ++i) store.ProductVMList.at(size_t(i))->OnBookmarkBtnClicked();
        while (!store.IsMax) store.FetchProductList();
        std::set<int> listed;
        for (auto& cell : store.ProductVMList) listed.insert(cell->Product()->ProductId);
        EXPECT_EQ(listed.size(), store.ProductVMList.size());
        if (likes == 0) calm = listed.size();
        EXPECT_EQ(listed.size(), calm);
    }
}

TEST_F(Store, WhoIsShortOfCoinsFindsTheWay) {
    auto product = Kovrel::KVS::Ask::Catalogue()->GetProdcutByCategoryId(1).at(0);
    player->UserData->Coin = product->Amount - 1;
    player->UserData->Gem = 0;
    auto ads = ServiceManager::Instance()->AdMobService;
    ads->Init("game", {"", "video"});
    ::Open<ProductPreviewView>([&](ProductPreviewViewModel& preview) { preview.Init(product, false); });
    Frames(3);
    Open<ProductPreviewView>().BuyBtn->Click();
    Frames(3);
    auto shortage = Open<NotEnoughCurrencyPopupView>().ViewModel();
    EXPECT_EQ(shortage->CurrencyList.at(0).CurrencyAmount, 1);
    shortage->EntityList.at(0)->OnButtonClicked();
    Frames(10);
    auto offers = Open<IAPView>().ViewModel();
    EXPECT_EQ(Open<IAPView>().GemIAPListAdapter->VisibleCellsCount(), int(offers->GemIAPElementList.size()));

    auto& scroll = *Open<IAPView>().Scroll;
    scroll.SetVerticalPosition(0);
    shortage->GotoIAPCenter();  // from below: the gems come into sight
    Frames(10);
    EXPECT_EQ(scroll.VerticalPosition(), 1);

    auto pack = offers->GemIAPElementList.at(0);
    pack->OnBtnClicked();
    Frames(3);
    Pay(false);
    EXPECT_EQ(Gems(), 0);
    pack->OnBtnClicked();
    Frames(3);
    Pay(true);
    EXPECT_EQ(Gems(), pack->IAP->Gain);
    EXPECT_EQ(CloseThanks(), 1);
    auto exchange = offers->CoinIAPElementList.at(0);
    auto& offer = dynamic_cast<IAPElementView&>(*exchange->View);
    EXPECT_EQ(offer.BtnText->GetText(), std::to_string(exchange->Convertion->SourceAmount));
    EXPECT_EQ(offer.BtnIcon->GetSprite()->name, MainUIAtlas::Gems);
    exchange->OnBtnClicked();
    EXPECT_EQ(Gems(), pack->IAP->Gain - exchange->Convertion->SourceAmount);
    EXPECT_EQ(Coins(), product->Amount - 1 + exchange->Convertion->TargetAmount);
    CloseThanks();
    UIViewController::Instance()->CloseView(offers, true);
    Frames(10);
    auto& preview = Open<ProductPreviewView>();  // still there
    ASSERT_TRUE(Until([&] { return preview.WatcdAdBtn->Owner().Active(); }));
    preview.WatcdAdBtn->Click();
    ASSERT_TRUE(Until([&] { return preview.ViewModel()->HasDiscount(); }));
    UserData stored;
    stored.TakeJson(player->UserData->ToJson());
    EXPECT_EQ(stored.DiscountedProducts, std::vector{product->ProductId});  // also after a new start
    CloseThanks();
    auto other = Kovrel::KVS::Ask::Catalogue()->GetProdcutByCategoryId(1).at(1);
    std::swap(preview.ViewModel()->SelectedProduct, other);
    EXPECT_EQ(preview.ViewModel()->SelectedProduct->Price(),
              preview.ViewModel()->SelectedProduct->Amount);  // one video, one piece
    std::swap(preview.ViewModel()->SelectedProduct, other);
    EXPECT_EQ(WornProducts::PriceOf({product}).Coin, product->DiscountedCost);  // and wherever else it is sold
    EXPECT_EQ(product->PriceText(), std::to_string(product->DiscountedCost));
    int before = Coins();
    preview.BuyBtn->Click();
    EXPECT_TRUE(product->IsOwned());
    EXPECT_EQ(before - Coins(), product->DiscountedCost);
    EXPECT_LT(product->DiscountedCost, product->Amount);
}

// Somebody's look: a piece is chosen, bought, and the others are there again.
TEST_F(Store, ALookIsBoughtPieceByPiece) {
    auto dresses = Kovrel::KVS::Ask::Catalogue()->GetProdcutByCategoryId(1);
    dresses.resize(3);
    player->UserData->Coin = player->UserData->Gem = 9999;
    auto ads = ServiceManager::Instance()->AdMobService;
    ads->Init("game", {"", "video"});
    ASSERT_TRUE(Until([&] { return ads->IsRewardAdLoaded(); }));
    Files::Write(LocalCloud("ads-offline"), std::string_view());  // the only video
    ::Open<ProductPreviewView>([&](ProductPreviewViewModel& preview) { preview.Init(dresses, false); });
    Frames(3);
    auto& preview = Open<ProductPreviewView>();
    auto& cells = preview.ViewModel()->ProductVMList;
    for (auto& cell : cells) {
        EXPECT_TRUE(preview.MultiProductLayout->Active());
        cell->OnWearButtonClicked();
        EXPECT_EQ(preview.ProductName->GetText(), cell->Name());
        EXPECT_EQ(preview.ProductBookmark->GetColor(), AtlasManager::Instance->LikeOffColor);
        EXPECT_EQ(preview.WatcdAdBtn->Owner().Active(), cell == cells.front());
        if (cell == cells.back()) {  // another video comes, for another piece
            Files::Delete(LocalCloud("ads-offline"));
            ASSERT_TRUE(Until([&] { return preview.WatcdAdBtn->Owner().Active(); }));
            EXPECT_TRUE(preview.WatcdAdBtn->Interactable());
        }
        if (cell == cells.front()) {
            preview.BookmarkBtn->Click();
            preview.WatcdAdBtn->Click();
            ASSERT_TRUE(Until([&] { return preview.ViewModel()->HasDiscount(); }));
            CloseThanks();
        }
        preview.BuyBtn->Click();
        EXPECT_TRUE(cell->IsOwned());
        CloseThanks();
    }
    EXPECT_TRUE(preview.MultiProductLayout->Active());
}

TEST_F(Store, ADealIsBoughtWithAllItsPieces) {
    for (int theme : {1, 2, 3}) deals->AddNewDealTheme(theme);
    ::Open<DealInfoPopupView>([&](DealInfoPopupViewModel& popup) { popup.Init(deals->ActiveDealThemeList, 0); });
    Frames(3);
    auto& popup = Open<DealInfoPopupView>();
    popup.RightBtn->Click();
    EXPECT_EQ(popup.ViewModel()->DealItemIcons.at(0),
              popup.ViewModel()->SelectedDeal->DealProducts().at(0)->Thumbnail());
    EXPECT_EQ(popup.ViewModel()->CurrentDealTheme()->DealThemeId, 3);
    popup.RightBtn->Click();
    popup.LeftBtn->Click();
    EXPECT_EQ(popup.ViewModel()->CurrentDealTheme()->DealThemeId, 3);
    popup.LeftBtn->Click();
    auto deal = popup.ViewModel()->SelectedDeal;
    EXPECT_EQ(deal->DealThemeId, 1);
    EXPECT_TRUE(player->GetDealThemeObject(1)->HasRead);
    int coins = Coins();
    player->AddToOwnedItem({deal->DealProductIds().front()});  // she has won one of them
    popup.RightBtn->Click();
    popup.LeftBtn->Click();
    EXPECT_TRUE(popup.OwnedMarks.at(0)->ActiveSelf());
    EXPECT_FALSE(popup.OwnedMarks.at(1)->ActiveSelf());
    EXPECT_TRUE(popup.OwnedNote->Owner().Active());  // it stands where she pays
    EXPECT_EQ(popup.OwnedNote->GetText(), "You already own 1 of the 5 pieces");
    popup.DealBuyBtn->Click();
    Frames(3);
    Pay(true);
    for (int id : deal->DealProductIds()) EXPECT_TRUE(player->Owns(id)) << id;
    EXPECT_EQ(Coins(), coins + deal->DealTheme()->Cash);
    EXPECT_FALSE(deals->ActiveDealThemeList.empty());
    for (auto& theme : deals->ActiveDealThemeList) EXPECT_NE(theme->DealThemeId, 1);
    CloseThanks();
    EXPECT_FALSE(Find<DealInfoPopupView>());

    // It isn't sold again, and its clothes stay in sight when its time is over.
    ::Open<DealInfoPopupView>([&](DealInfoPopupViewModel& again) { again.Init(deal->DealTheme()); });
    Frames(3);
    EXPECT_EQ(Open<DealInfoPopupView>().DealCost->GetText(), "Owned");
    Open<DealInfoPopupView>().ViewModel()->OnBuyBtnClicked();
    Frames(6);
    EXPECT_FALSE(Find<PurchaseSheetView>());
    Open<DealInfoPopupView>().CloseBtn->Click();
    Frames(10);
    for (int id : {1, 2}) player->GetDealThemeObject(id)->EndDate = DateTime(2020, 1, 1);
    ::Open<ProductStoreView>([](ProductStoreViewModel& store) { store.Init(); });
    Frames(3);
    auto shop = Open<ProductStoreView>().ViewModel();
    do {
        shop->FetchProductList();
    } while (!shop->IsMax);
    auto shown = shop->ProductVMList;
    auto piece = std::find_if(shown.begin(), shown.end(),
                              [&](auto& one) { return one->Product()->ProductId == deal->DealProductIds()[0]; });
    ASSERT_NE(piece, shown.end());
    (*piece)->OnProductBtnClicked();
    Frames(3);
    EXPECT_FALSE(Find<DealInfoPopupView>());
    std::multiset<int> seen, offered;
    for (auto& one : shown) seen.insert(one->Product()->ProductId);
    for (auto& one : Kovrel::KVS::Ask::Catalogue()->GetProducts(0, 0, {})) {
        bool prize = one->IsHidden, over = one->IsUsageDealProduct() && !deals->IsOnOffer(*one);
        bool sold = !prize && !over && one->UnlockLevel <= player->UserData->UserLevel;
        if (sold || one->IsOwned()) offered.insert(one->ProductId);
    }
    std::vector<int> wrong;
    std::ranges::set_symmetric_difference(seen, offered, std::back_inserter(wrong));
    EXPECT_EQ(wrong, std::vector<int>());
    CloseThanks();
    UIViewController::Instance()->CloseView(shop, true);
    Frames(10);

    // Back from the details to the theme; without any deal nothing stays open.
    for (int id : {2, 3}) deals->AddNewDealTheme(id);
    ::Open<DealDetailPopupView>(
        [&](DealDetailPopupViewModel& details) { details.Init(deals->ActiveDealThemeList, 0, 9); });
    Frames(3);
    EXPECT_EQ(Open<DealDetailPopupView>().ViewModel()->DealElementIndex, 2);
    Open<DealDetailPopupView>().CloseBtn->Click();
    Frames(10);
    Open<DealInfoPopupView>().RightBtn->Click();
    auto theme = Open<DealInfoPopupView>().ViewModel()->CurrentDealTheme();
    Open<DealInfoPopupView>().DealInfoBtn->Click();
    Frames(10);
    auto& details = Open<DealDetailPopupView>();
    EXPECT_EQ(details.ViewModel()->DealTheme, theme);
    CoreExtensions::ToggleExtensions::Set(*details.ToggleA, true, true);
    EXPECT_EQ(details.CostLabel->GetText(), deals->GetDealLocalizedPrice(*theme->DealList().at(0)));
    auto& owned = player->UserData->OwenedProducts;
    size_t before = owned.size();
    auto shownPieces = details.ViewModel()->DealProductVMList;
    details.BuyBtn->Click();
    Frames(3);
    Pay(true);
    for (auto& piece : shownPieces) EXPECT_TRUE(piece->IsOwned());
    EXPECT_EQ(owned.size(), before + shownPieces.size());
    CloseThanks();
    ::Open<DealInfoPopupView>([](DealInfoPopupViewModel& none) { none.Init({}, 0); });
    Frames(20);
    EXPECT_FALSE(Find<DealInfoPopupView>());
}

// The list below it stays open, and its clock goes on.
TEST_F(Store, TheBannerGoesOnToTheNextDeal) {
    for (int theme : {1, 2}) deals->AddNewDealTheme(theme);
    ::Open<ProductStoreView>([](ProductStoreViewModel& store) { store.Init(); });
    Frames(3);
    auto& banner = Open<DealBannerView>();
    EXPECT_EQ(banner.ViewModel()->DealTheme->DealThemeId, 1);
    ::Open<IAPView>();
    Frames(3);
    auto& packs = Open<IAPView>();
    deals->SetDealThemePurchased(banner.ViewModel()->DealTheme);
    Frames(3);
    int next = deals->FirstOnOffer()->DealThemeId;
    EXPECT_NE(next, 1);
    EXPECT_EQ(banner.ViewModel()->DealTheme->DealThemeId, next);
    EXPECT_EQ(packs.DealBannerView->ViewModel()->DealTheme->DealThemeId, next);
    std::string left = banner.RemainingTimeText->GetText();
    player->GetDealThemeObject(next)->EndDate = DateTime(2020, 1, 1);
    Frames(25);
    EXPECT_NE(banner.RemainingTimeText->GetText(), left);
    while (auto theme = deals->FirstOnOffer()) deals->SetDealThemePurchased(theme);
    Frames(3);
    EXPECT_FALSE(packs.DealBannerView->Owner().ActiveSelf());
}

// A contest may ask for its clothes.
TEST_F(Store, ADealThatIsOverBeginsAnewWhenAContestLeadsToIt) {
    deals->AddNewDealTheme(2);
    player->GetDealThemeObject(2)->EndDate = DateTime(2020, 1, 1);
    auto theme = DealThemeLink::Open(2);
    ASSERT_TRUE(theme);
    EXPECT_FALSE(player->GetDealThemeObject(2)->IsOutdated());
    deals->SetDealThemePurchased(theme);
    EXPECT_FALSE(DealThemeLink::Open(2));  // until she has it
    EXPECT_FALSE(DealThemeLink::IsShown(2));
}

TEST_F(Store, ADealRunsOnWhenThePhonesClockIsSetBack) {
    player->LogFirstStat(StatisticsService::FirstStat::FIRST_CAREER_RESULT_REWARD);
    auto theme = deals->AddNewDealTheme(2);  // a contest opened it, long before its own day
    auto state = theme->DealThemeObject();
    state->StartDate = state->StartDate.AddHours(5);
    state->EndDate = state->EndDate.AddHours(5);
    deals->Init();
    Frames(10);
    EXPECT_TRUE(std::ranges::count(deals->ActiveDealThemeList, 2, [](auto& one) { return one->DealThemeId; }));
    EXPECT_LE((theme->DealThemeObject()->EndDate - TimeManager::Instance->CurrentTime()).TotalHours(), theme->Duration);
}

// A player opens the shop a hundred times a week.
TEST_F(Store, ClosedScreensLeaveNothingBehind) {
    auto state = [] {
        return std::tuple(TimeManager::Instance->OnGameTimeTick.Count(), Tweens::Count(),
                          UIViewController::Instance()->GetViewList<BaseView>().size());
    };
    for (auto& [name, open] : ViewSamples()) {
        if (!name.starts_with("Deal") && !name.starts_with("IAP") && !name.starts_with("ProductStore")) continue;
        decltype(state()) after[3];
        for (auto& one : after) {
            open();
            Frames(10);
            for (auto& view : UIViewController::Instance()->GetViewList<BaseView>()) {
                if (view) UIViewController::Instance()->CloseView(view->ViewModel(), true);
            }
            Frames(40);
            one = state();
        }
        EXPECT_EQ(after[1], after[0]) << name;
        EXPECT_EQ(after[2], after[0]) << name;
    }
}
