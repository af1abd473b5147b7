// The shop and everything that sells.
#include "core/util/ToggleExtensions.h"
#include "data/Category.h"
#include "data/Product.h"
#include "game/GameManager.h"
#include "screens/store/BuyProductCompletePopupView.h"
#include "screens/store/DealDetailPopupView.h"
#include "screens/store/DealInfoPopupView.h"
#include "screens/store/IAPView.h"
#include "screens/store/NewDealPopupView.h"
#include "screens/store/NotEnoughCurrencyPopupView.h"
#include "screens/store/ProductPreviewView.h"
#include "screens/store/ProductStoreView.h"
#include "screens/store/PurchaseSheetView.h"
#include "screens/store/ReducePricePopupView.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Samples.h"

using Kovrel::KVS::Ask::Catalogue;
using enum CurrencyType;

// The first deals have opened for her.
static DealService::ThemeList OpenDeals() {
    auto deals = ServiceManager::Instance()->DealService;
    // The size is read again before each step, so a list that already holds three themes is left
    // alone, and one that holds two stops as soon as an added theme makes it three. The bound on
    // theme ends the loop after three tries even if the list does not grow.
    for (int theme = 1; deals->ActiveDealThemeList.size() < 3 && theme <= 3; ++theme) deals->AddNewDealTheme(theme);
    return deals->ActiveDealThemeList;
}
// Counts from zero in the order the catalogue gives the dresses, so Piece(2) needs at least three
// of them.
static std::shared_ptr<DB::Product> Piece(size_t index) {
    return Catalogue()->GetProdcutByCategoryId(DB::Category::DressesId).at(index);
}

// Only stores the lambdas under their names. The services and the catalogue are first touched when
// a sample is run, so they must be ready by then, not at registration.
void AddStoreSamples(ViewSampleMap& samples) {
    samples["NotEnoughCurrencyPopupView"] = [] {
        Open<NotEnoughCurrencyPopupView>([](auto& popup) { popup.Init(CURRENCY_GEM, 120); });
    };
    samples["NotEnoughCurrencyPopupView.two"] = [] {
        Open<NotEnoughCurrencyPopupView>([](auto& popup) { popup.Init({{CURRENCY_GEM, 97}, {CURRENCY_COIN, 99999}}); });
    };
    samples["BuyProductCompletePopupView"] = [] {
        Open<BuyProductCompletePopupView>([](auto& popup) { popup.Init(Piece(0), false); });
    };
    samples["ReducePricePopupView"] = [] { Open<ReducePricePopupView>([](auto& popup) { popup.Init(Piece(1)); }); };
    samples["DealInfoPopupView"] = [] { Open<DealInfoPopupView>([](auto& popup) { popup.Init(OpenDeals(), 0); }); };
    samples["DealDetailPopupView"] = [] {
        Open<DealDetailPopupView>([](auto& popup) { popup.Init(OpenDeals(), 1, 1); });
    };
    samples["NewDealPopupView"] = [] { Open<NewDealPopupView>([](auto& popup) { popup.Init(OpenDeals().front()); }); };
    samples["IAPView"] = [] {
        // The returned list is dropped: the call is made for the themes it adds to the deal
        // service, before the view opens.
        OpenDeals();
        Open<IAPView>();
    };
    samples["ProductStoreView"] = [] {
        OpenDeals();
        Open<ProductStoreView>([](auto& store) { store.Init(); });
    };
    // The pointer to member lets one helper serve both the brand and the category toggle. It
    // captures nothing, so the samples below can hold their own copies of it.
    auto openTab = [](engine::Ref<engine::Toggle> ProductStoreView::*tab, bool choose) {
        Open<ProductStoreView>([](auto& store) { store.Init(); });
        // Runs after openTab has returned, so tab and choose are captured by value, and the store
        // is looked up afresh.
        GameManager::Instance->DelayFrame(3, [tab, choose] {
            auto& store = *UIViewController::Instance()->GetView<ProductStoreView>();
            CoreExtensions::ToggleExtensions::Set(*(store.*tab), true, true);
            auto model = store.ViewModel();
            // Takes the third brand, so the list must hold at least three by this frame. The tab
            // is switched first.
            if (choose) model->OnBrandSelected(*model->BrandVMList.at(2));
        });
    };
    samples["ProductStoreView.brands"] = [=] { openTab(&ProductStoreView::BrandToggle, false); };
    samples["ProductStoreView.brand"] = [=] { openTab(&ProductStoreView::BrandToggle, true); };
    samples["ProductStoreView.categories"] = [=] { openTab(&ProductStoreView::CategoryToggle, false); };
    samples["PurchaseSheetView"] = [] {
        Open<PurchaseSheetView>([](auto& sheet) { sheet.Init({"velmora.gems.115", "$4.99", ""}, nullptr); });
    };
    samples["ProductPreviewView"] = [] {
        Open<ProductPreviewView>([](auto& preview) { preview.Init(Piece(2), true); });
    };
    samples["ProductPreviewView.look"] = [] {
        // Read when the sample runs, so it shows what is equipped at that moment; the lambda below
        // keeps its own copy.
        auto look = ServiceManager::Instance()->UserDataService->GetEquippedProductList();
        Open<ProductPreviewView>([=](auto& preview) { preview.Init(look, true); });
    };
}
