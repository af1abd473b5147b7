// The way to the phone's shop: tells it what the game sells, and hands each purchase to whoever asked for it. Stands in
// the first scene. Screens buy through IAPService.
#pragma once

#include "engine/scene/Component.h"
#include "platform/AppStore.h"

class IAPManager : public engine::Component, public AppStore::Listener {
    DESCRIBED(IAPManager)
public:
    using Succeeded = std::function<void(const StoreProduct&)>;
    using Failed = std::function<void(const StoreProduct&, PurchaseFailureReason)>;

    inline static engine::Ref<IAPManager> Instance;

    bool IsInited = false;
    std::function<void(const std::string&)> OnIAPFailed;

    void Init();  // once the game has loaded
    bool IsInitialized() const;
    // Now, or as soon as the shop is open; then the last action that was set runs.
    void SetOnInitAction(std::function<void()> action);
    // One of the two is called; neither when the shop isn't open.
    void Purchase(const std::string& productId, Succeeded onSucceed, Failed onFailed);
    void Purchase(const StoreProduct& product, Succeeded onSucceed, Failed onFailed) {
        Purchase(product.Id, std::move(onSucceed), std::move(onFailed));
    }
    std::vector<StoreProduct> GetIAPProductList() const;  // empty until the shop is open
    // The price as the shop writes it, or else the one given.
    static std::string PriceText(const std::string& sku, const std::string& otherwise);
    void RestoreTransactions();

    void OnInitialized(std::shared_ptr<AppStore> store) override;
    void OnInitializeFailed(InitializationFailureReason reason) override;
    PurchaseProcessingResult ProcessPurchase(const StoreProduct& product) override;
    void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) override;
    void OnDeferred(const StoreProduct& product);

    void OnCreated() override;

private:
    std::shared_ptr<AppStore> store_;  // once it is open
    std::string asked_;                // the product of the purchase in progress
    Succeeded onSucceed_;
    Failed onFailed_;
    std::function<void()> onInitialized_;
};
