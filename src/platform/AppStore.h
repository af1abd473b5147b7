// The phone's own shop, where packs and deals are paid for. A purchase that the game hasn't confirmed is reported again
// after the next start, so that nothing that was paid for is ever lost.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Ref.h"

enum class PurchaseFailureReason {
    PurchasingUnavailable = 0,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown
};
enum class InitializationFailureReason { PurchasingUnavailable = 0, NoProductsAvailable, AppNotKnown };
enum class PurchaseProcessingResult { Complete = 0, Pending };

struct StoreProduct {
    std::string Id;
    std::string LocalizedPrice;  // "4,99 €"
    std::string Receipt;         // of the purchase that is reported; each has its own
};

class AppStore {
public:
    enum class Shop { Other, GooglePlay, Apple };

    // Called on the main thread, never inside a call of the store.
    class Listener {
    public:
        virtual ~Listener() = default;
        virtual void OnInitialized(std::shared_ptr<AppStore> store) = 0;
        virtual void OnInitializeFailed(InitializationFailureReason reason) = 0;
        virtual PurchaseProcessingResult ProcessPurchase(const StoreProduct& product) = 0;
        virtual void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) = 0;
    };
    struct ProductDefinition {
        std::string Id;
        bool Consumable = true;
        std::vector<std::string> Shops;  // that know it under the same id
    };

    static std::shared_ptr<AppStore> Default();

    virtual ~AppStore() = default;
    virtual Shop CurrentShop() const = 0;
    // The listener is called as long as it lives.
    virtual void Initialize(engine::Ref<Listener> listener, std::vector<ProductDefinition> products) = 0;
    virtual std::vector<StoreProduct> Products() const = 0;
    virtual void InitiatePurchase(const std::string& productId) = 0;
    virtual void RestoreTransactions(std::function<void(bool success)> completed) = 0;

    // Of the last purchase that failed; "" when the shop says nothing.
    virtual std::string LastErrorCode() const = 0;
    virtual std::string LastFailureDescription() const = 0;
};
