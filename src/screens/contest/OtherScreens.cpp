/*
 * Small bridges from contest code to other screens and services. Most open a popup and fill its
 * view model in the callback handed to Open, while the rest turn to the HUD, the deal banner or
 * the deal service. GiveProduct is the one that changes what the player owns, and it ends in
 * ShowReceived.
 */
#include "screens/contest/OtherScreens.h"

#include "data/Product.h"
#include "screens/shell/BasicRewardPopupView.h"
#include "screens/shell/HUDView.h"
#include "screens/store/BuyProductCompletePopupView.h"
#include "screens/store/DealBannerView.h"
#include "screens/store/ProductPreviewView.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

void ShowEarned(CurrencyType type, int amount, engine::Action<> onClosed) {
    Open<BasicRewardPopupView>([=](BasicRewardPopupViewModel& popup) {
        popup.Init(type, amount);
        popup.OnClosed += onClosed;
    });
}

void ShowReceived(const std::shared_ptr<Kovrel::KVS::DB::Product>& product) {
    Open<BuyProductCompletePopupView>(
        [product](BuyProductCompletePopupViewModel& popup) { popup.Init(product, true); });
}

bool GiveProduct(const std::shared_ptr<Kovrel::KVS::DB::Product>& product) {
    // An owned product leaves here, before AddToOwnedItem, so it is neither added nor announced a
    // second time.
    if (!product || product->IsOwned()) return false;
    ServiceManager::Instance()->UserDataService->AddToOwnedItem({product->ProductId});
    ShowReceived(product);
    return true;
}

void PreviewLook(int zoomLevel, const std::string& background,
                 const Kovrel::KVS::DB::List<Kovrel::KVS::DB::Product>& products, engine::Action<> onClosed) {
    Open<ProductPreviewView>([=](ProductPreviewViewModel& preview) {
        preview.Init(zoomLevel, background, products, true);
        // Handlers subscribed up to this point are dropped, so that closing the preview runs
        // onClosed in their place.
        preview.OnClosed.Clear();
        preview.OnClosed += onClosed;
    });
}

void CheckInboxTutorial() {
    if (auto hud = UIViewController::Instance()->GetView<HUDView>()) hud->ViewModel()->CheckInboxTutorial();
}

bool IsDealShown() {
    return bool(UIViewController::Instance()->GetView<DealBannerView>());
}

void StartDeals() {
    ServiceManager::Instance()->DealService->Init();
}
