#include "services/IAPManager.h"

#include "data/UserData.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "services/AppDataService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/IAPService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"

using namespace engine;

void IAPManager::Describe(TypeBuilder<IAPManager>& type) {
    type.Base<Component>();
}
void IAPManager::OnCreated() {
    if (Instance) return Destroy(&Owner());
    Instance = this;
}

void IAPManager::Init() {
    std::vector<AppStore::ProductDefinition> products;
    for (auto& row : Kovrel::KVS::Ask::Catalogue()->GetIAPList())
        products.push_back({row->Sku, true, {"GooglePlay", "MacAppStore"}});
    AppStore::Default()->Initialize({static_cast<AppStore::Listener*>(this), *this}, std::move(products));
}

bool IAPManager::IsInitialized() const {
    if (!store_ && OnIAPFailed) OnIAPFailed("IAP Not Initialized");
    return store_ != nullptr;
}
void IAPManager::SetOnInitAction(std::function<void()> action) {
    if (IsInited) return action();
    onInitialized_ = std::move(action);
}

void IAPManager::OnInitialized(std::shared_ptr<AppStore> store) {
    store_ = std::move(store);
    Log::Line("IAP Initialized");
    IsInited = true;
    Guarded([] { ServiceManager::Instance()->IAPService->GiveOpenGoods(); });
    if (onInitialized_) onInitialized_();
}
void IAPManager::OnInitializeFailed(InitializationFailureReason reason) {
    using enum InitializationFailureReason;
    Log::Line("Billing failed to initialize!");
    if (reason == PurchasingUnavailable) Log::Line("Billing disabled!");
    if (reason == NoProductsAvailable) Log::Line("No products available for purchase!");
    if (reason == AppNotKnown) Log::Error("Is your App correctly uploaded on the relevant publisher console?");
}

void IAPManager::Purchase(const std::string& productId, Succeeded onSucceed, Failed onFailed) {
    if (!IsInitialized()) return;
    asked_ = productId;
    onSucceed_ = std::move(onSucceed);
    onFailed_ = std::move(onFailed);
    store_->InitiatePurchase(productId);
}

// A shop forgets a purchase as soon as it is confirmed. So the profile is stored first, and one that can't be leaves
// the purchase open. What was paid earlier, or in a run that ended too soon, is granted without anybody waiting for it.
PurchaseProcessingResult IAPManager::ProcessPurchase(const StoreProduct& product) {
    if (!IsInitialized()) return PurchaseProcessingResult::Pending;
    Log::Line("Purchase Complete.");
    auto services = ServiceManager::Instance();
    if (onSucceed_ && asked_ == product.Id && !services->IAPService->HasReceipt(product.Receipt)) {
        onFailed_ = nullptr;
        std::exchange(onSucceed_, nullptr)(product);
    } else if (!services->IAPService->TakeLatePurchase(product)) {
        return PurchaseProcessingResult::Pending;
    }
    // For a profile that another phone has overtaken the next start takes the purchase up.
    return services->FirebaseDatabaseService->Flush() ? PurchaseProcessingResult::Complete
                                                      : PurchaseProcessingResult::Pending;
}
void IAPManager::OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) {
    if (!IsInitialized()) return;
    if (onFailed_ && asked_ == product.Id) {
        onSucceed_ = nullptr;
        std::exchange(onFailed_, nullptr)(product, reason);
    }
    Log::Line("OnPurchaseFailed: " + EnumText(reason));
    Log::Line("Store specific error code: " + store_->LastErrorCode());
    if (std::string text = store_->LastFailureDescription(); !text.empty())
        Log::Line("Purchase failure description message: " + text);
}
void IAPManager::OnDeferred(const StoreProduct& product) {
    Log::Line("Purchase deferred: " + product.Id);
}

std::vector<StoreProduct> IAPManager::GetIAPProductList() const {
    return IsInitialized() ? store_->Products() : std::vector<StoreProduct>();
}
std::string IAPManager::PriceText(const std::string& sku, const std::string& otherwise) {
    if (!Instance) return otherwise;
    for (auto& product : Instance->GetIAPProductList()) {
        if (product.Id == sku) return product.LocalizedPrice;
    }
    return otherwise;
}
void IAPManager::RestoreTransactions() {
    if (!IsInitialized() || store_->CurrentShop() == AppStore::Shop::Other) return;
    store_->RestoreTransactions(
        [](bool success) { Log::Line(std::string("Transactions restored.") + (success ? "True" : "False")); });
}
