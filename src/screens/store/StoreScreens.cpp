#include "screens/store/StoreScreens.h"

#include "screens/store/BuyProductCompletePopupView.h"
#include "screens/store/DealBannerView.h"
#include "screens/store/DealDetailPopupView.h"
#include "screens/store/DealInfoPopupView.h"
#include "screens/store/IAPView.h"
#include "screens/store/NewDealPopupView.h"
#include "screens/store/NotEnoughCurrencyPopupView.h"
#include "screens/store/ProductPreviewView.h"
#include "screens/store/ProductStoreView.h"
#include "screens/store/PurchaseSheetView.h"
#include "screens/store/PurchaseThanks.h"
#include "screens/store/ReducePricePopupView.h"
#include "services/AppDataService.h"
#include "services/GameScreens.h"
#include "ui/view/UIViewController.h"

void RegisterStoreScreens() {
    engine::RegisterTypes<NotEnoughCurrencyPopupView, BuyProductCompletePopupView, ReducePricePopupView, DealBannerView,
                          NewDealPopupView, DealInfoPopupView, DealInfoElementView, DealInfoElementListAdapter,
                          DealDetailPopupView, DealProductElementView, DealProductElementViewListAdapter, IAPView,
                          IAPElementView, IAPElementListAdapter, ProductStoreView, ProductStoreElementView,
                          ProductStoreProductListAdapter, ProductPreviewView, PurchaseSheetView>();
    auto& screens = GameScreens::Get();
    screens.OpenNotEnoughCurrency = [](CurrencyType type, int cost) {
        Open<NotEnoughCurrencyPopupView>([=](NotEnoughCurrencyPopupViewModel& popup) { popup.Init(type, cost); });
    };
    auto banner = [] { return UIViewController::Instance()->GetView<DealBannerView>(); };
    screens.OpenDealBanner = [banner](engine::Transform& showPlace, auto theme, auto state, int index) {
        if (auto open = banner()) return open->ViewModel()->Init(theme, state, index);
        UIViewController::Instance()->LoadView<DealBannerView, DealBannerViewModel>(
            [=](DealBannerView&, DealBannerViewModel& banner) { banner.Init(theme, state, index); }, nullptr,
            &showPlace);
    };
    screens.CloseDealBanner = [banner] {
        if (auto open = banner()) UIViewController::Instance()->CloseView(open->ViewModel(), true);
    };
    LocalAppStore::AskPlayer = [](const StoreProduct& product, LocalAppStore::Answer answer) {
        Open<PurchaseSheetView>([=](PurchaseSheetViewModel& sheet) { sheet.Init(product, answer); });
    };
    LocalAppStore::Price = [](const std::string& productId) {
        for (auto& row : Kovrel::KVS::Ask::Catalogue()->GetIAPList())
            if (row->Sku == productId) return row->Cost;
        return std::string();
    };
    screens.ShowPurchase = [](std::shared_ptr<IAPObject> iap) { ShowPurchase(*iap); };
}
