// A shop that takes no money. What was paid for and not yet confirmed is kept in purchases.json in the player's cloud
// folder, as a real shop keeps it, and every payment in payments.log. Several phones of hers may share the folder. A
// file "shop-declines" there makes every payment fail; with a file "shop-late" the game hears of its payments only
// after its next start.
#include "platform/AppStore.h"

#include "engine/base/Log.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/file/HeldFile.h"
#include "engine/file/Json.h"
#include "engine/run/Threads.h"
#include "platform/local/LocalAppStore.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

namespace {

class LocalStore : public AppStore, public std::enable_shared_from_this<LocalStore> {
public:
    Shop CurrentShop() const override { return Shop::Other; }
    void Initialize(Ref<Listener> listener, std::vector<ProductDefinition> products) override {
        listener_ = listener;
        products_.clear();
        for (auto& one : products)
            products_.push_back({one.Id, LocalAppStore::Price ? LocalAppStore::Price(one.Id) : "", ""});
        PostToMain([this] { Open(); });
    }
    std::vector<StoreProduct> Products() const override { return products_; }

    void InitiatePurchase(const std::string& productId) override {
        auto known = std::find_if(products_.begin(), products_.end(), [&](auto& one) { return one.Id == productId; });
        StoreProduct product = known == products_.end() ? StoreProduct{productId} : *known;
        auto answer = [this, product](std::optional<PurchaseFailureReason> failure) {
            PostToMain([this, product, failure] {
                if (failure) return Fail(product, *failure);
                if (Files::Exists(LocalCloud("shop-declines")))
                    return Fail(product, PurchaseFailureReason::PaymentDeclined);
                // The game may have found no room for the last one, and have some now.
                ReportOpen(product.Id);
                Pay(product);
            });
        };
        if (known == products_.end()) return answer(PurchaseFailureReason::ProductUnavailable);
        LocalAppStore::AskPlayer ? LocalAppStore::AskPlayer(product, answer) : answer(std::nullopt);
    }
    void RestoreTransactions(std::function<void(bool)> completed) override {
        PostToMain([completed] { completed(true); });
    }
    std::string LastErrorCode() const override { return errorCode_; }
    std::string LastFailureDescription() const override { return ""; }

private:
    using Receipts = OrderedMap<std::string, std::string>;  // by product

    static Receipts Unconfirmed() {
        Receipts receipts;
        std::string file = LocalCloud("purchases.json");
        if (Files::Exists(file))
            Convert<Receipts>::From(receipts, TryParseJson(Files::ReadText(file)).value_or(Value()));
        return receipts;
    }
    // Her phones take turns. `change` says whether there is anything to be kept.
    template <class F>
    static bool Change(F&& change) {
        HeldFile turn(LocalCloud("purchases.lock"), true);
        Receipts receipts = Unconfirmed();
        return change(receipts) && Guarded([&] { Files::Write(LocalCloud("purchases.json"), ToJson(receipts)); });
    }

    void Open() {
        if (!listener_) return;
        if (products_.empty()) return listener_->OnInitializeFailed(InitializationFailureReason::NoProductsAvailable);
        listener_->OnInitialized(shared_from_this());
        ReportOpen();
    }
    void ReportOpen(const std::string& productId = "") {
        if (Files::Exists(LocalCloud("shop-late"))) return;
        for (auto& [id, receipt] : Unconfirmed()) {
            if (productId.empty() || id == productId) Report({id, "", receipt});
        }
    }
    void Pay(StoreProduct product) {
        product.Receipt = NewGuid();
        bool pending = false;
        bool paid = Change([&](Receipts& receipts) { return !(pending = !receipts.Add(product.Id, product.Receipt)); });
        using enum PurchaseFailureReason;
        if (!paid) return Fail(product, pending ? ExistingPurchasePending : Unknown);
        AddLineToLocalCloud("payments.log", product.Id + " " + product.Receipt);
        if (!Files::Exists(LocalCloud("shop-late"))) Report(product);
    }
    void Report(const StoreProduct& product) {
        if (!listener_ || listener_->ProcessPurchase(product) == PurchaseProcessingResult::Pending) return;
        // Where that fails it is reported once more.
        Change([&](Receipts& receipts) {
            auto* open = receipts.Find(product.Id);
            return open && *open == product.Receipt && receipts.Remove(product.Id);
        });
    }
    void Fail(const StoreProduct& product, PurchaseFailureReason reason) {
        errorCode_ = EnumText(reason);
        if (listener_) listener_->OnPurchaseFailed(product, reason);
    }

    Ref<Listener> listener_;
    std::vector<StoreProduct> products_;
    std::string errorCode_;
};

}  // namespace

std::shared_ptr<AppStore> AppStore::Default() {
    static auto store = std::make_shared<LocalStore>();
    return store;
}
