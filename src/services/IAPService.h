// Sells packs and deals for money: asks the shop, records the purchase in the profile and hands out the goods, all of
// it in one stored change and each purchase once, also when the game ends in the middle.
//
//   iap->Purchase(deal->IAPObject(), [this] { ShowGoods(); }, [this] { Close(); });
#pragma once

#include "data/ProfileRecords.h"

class UserDataService;
struct StoreProduct;

class IAPService {
public:
    std::shared_ptr<::UserDataService> UserDataService;  // set once the profile is there

    void Init(std::shared_ptr<::UserDataService> userDataService) { UserDataService = std::move(userDataService); }

    // Either action runs once; neither while the shop isn't open. On success the goods are the player's already.
    void Purchase(std::shared_ptr<IAPObject> iapobject, std::function<void()> successAction,
                  std::function<void()> failAction);

    // A purchase that the shop reports while nobody waits for it. False for goods that this catalogue doesn't know.
    bool TakeLatePurchase(const StoreProduct& product);
    bool HasReceipt(const std::string& receipt) const;  // of a purchase that is recorded
    // Whatever was paid for and not handed out.
    void GiveOpenGoods();

private:
    void Record(const std::shared_ptr<IAPObject>& iap, const StoreProduct& product);
    bool GiveGoods(const std::shared_ptr<IAPObject>& iap);
    std::shared_ptr<IAPObject> OfferOf(const std::string& sku) const;
};
