#include "services/IAPService.h"

#include "data/Deal.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "platform/AppEvents.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/GameScreens.h"
#include "services/IAPManager.h"
#include "services/PhoneRoom.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"

using namespace engine;
using Kovrel::KVS::Ask::Catalogue;

static ValueMap PackParameters(const IAPObject& iap) {
    return {{"iap_name", iap.IdString()}, {"iap_type", EnumText(iap.IAPType)}, {"iap_id", iap.Id}};
}

void IAPService::Purchase(std::shared_ptr<IAPObject> iap, std::function<void()> successAction,
                          std::function<void()> failAction) {
    auto services = ServiceManager::Instance();
    services->StatisticsService->LogIapClickedEvent(*iap);
    if (!IAPManager::Instance) return;
    auto succeeded = [services, iap, successAction](const StoreProduct& product) {
        services->IAPService->Record(iap, product);
        if (successAction) Guarded(successAction);
    };
    auto failed = [services, iap, failAction](const StoreProduct&, PurchaseFailureReason reason) {
        ValueMap parameters = PackParameters(*iap);
        parameters.Set("reason", EnumText(reason));
        services->StatisticsService->LogIapFailEvent(iap->Price, iap->Sku, "", "", "", parameters);
        bool refused =
            reason == PurchaseFailureReason::UserCancelled || reason == PurchaseFailureReason::PaymentDeclined;
        if (!refused && PhoneRoom::IsFull()) PhoneRoom::Tell();
        if (failAction) failAction();
    };
    IAPManager::Instance->Purchase(iap->Sku, succeeded, failed);
}

// Everything here happens within one frame, so the profile is stored with all of it or without.
void IAPService::Record(const std::shared_ptr<IAPObject>& iap, const StoreProduct& product) {
    auto services = ServiceManager::Instance();
    if (ContainsIgnoreCase(iap->Sku, "deal")) {
        Guarded([&] {
            services->StatisticsService->LogEvent(StatisticsService::DealFunnel::DealBuySuccess,
                                                  services->DealService->GetLatestDealParams(iap->Id));
        });
    }
    iap->IsPurchased = true;
    iap->IsReceived = false;
    ++iap->BuyCount;
    iap->PurchaseDate = Kovrel::KVS::Ask::CurrentTime();
    if (!product.Receipt.empty()) {
        std::string earlier = std::exchange(iap->Receipt, product.Receipt);
        if (!earlier.empty()) iap->EarlierReceipts.push_back(std::move(earlier));
    }
    UserDataService->UserData->IapSpent += iap->Price;
    UserDataService->UpdateIAPObject(iap, true);
    GiveGoods(iap);
    services->StatisticsService->LogIapSuccessEvent(iap->Price, iap->Sku, "", "", "", PackParameters(*iap));
    if (!product.Receipt.empty()) AppEvents::LogPurchase(double(iap->Price), "USD");
}

bool IAPService::GiveGoods(const std::shared_ptr<IAPObject>& iap) {
    auto earn = [&](CurrencyType type, int amount, TransactionPlace place) {
        if (amount > 0) UserDataService->EarnCurrency(type, amount, place, "");
    };
    std::shared_ptr<DB::DealTheme> theme;
    if (iap->IAPType == IAPType::DEAL) {
        auto deal = Catalogue()->GetDeal(iap->Id);
        theme = deal ? deal->DealTheme() : nullptr;
        if (!theme) return false;
        UserDataService->AddToOwnedItem(deal->DealProductIds());
        earn(CurrencyType::CURRENCY_COIN, theme->Cash, TransactionPlace::Deal);
        earn(CurrencyType::CURRENCY_GEM, theme->Gem, TransactionPlace::Deal);
        earn(CurrencyType::CURRENCY_TICKET, theme->Ticket, TransactionPlace::Deal);
    } else if (iap->IAPType != IAPType::COIN && iap->IAPType != IAPType::GEM) {
        return false;  // a newer program on her other phone sells it, and gives it
    } else {
        auto packs = Catalogue()->GetIAPList();
        auto pack = std::find_if(packs.begin(), packs.end(), [&](auto& one) { return one->IAPId == iap->Id; });
        if (pack == packs.end()) return false;
        earn((*pack)->CurrencyType(), (*pack)->Gain, TransactionPlace::NONE);
    }
    iap->IsReceived = true;
    iap->ReceiveDate = Kovrel::KVS::Ask::CurrentTime();
    UserDataService->UpdateIAPObject(iap, true);
    if (theme) ServiceManager::Instance()->DealService->SetDealThemePurchased(theme);
    return true;
}

void IAPService::GiveOpenGoods() {
    for (auto& iap : std::vector(UserDataService->UserData->IAPObjectList)) {
        if (iap->IsPurchased && !iap->IsReceived) GiveGoods(iap);
    }
}

bool IAPService::HasReceipt(const std::string& receipt) const {
    auto& known = UserDataService->UserData->IAPObjectList;
    return !receipt.empty() && std::any_of(known.begin(), known.end(), [&](auto& iap) {
        return iap->Receipt == receipt || std::ranges::count(iap->EarlierReceipts, receipt) > 0;
    });
}

std::shared_ptr<IAPObject> IAPService::OfferOf(const std::string& sku) const {
    using DB::Deal;
    if (auto deal = Catalogue()->Connection().QueryFirst<Deal>("Select * from deal where sku = ?", sku))
        return deal->IAPObject();
    for (auto& pack : Catalogue()->GetIAPList()) {
        if (pack->Sku == sku && pack->Gain > 0) return pack->IAPObject();  // the price tag of a deal has no gain
    }
    return nullptr;
}

bool IAPService::TakeLatePurchase(const StoreProduct& product) {
    if (!UserDataService) return false;
    if (HasReceipt(product.Receipt)) return true;  // stored just before the game ended
    auto iap = OfferOf(product.Id);
    if (!iap) return false;
    Record(iap, product);
    GameScreens::Call(GameScreens::Get().ShowPurchase, iap);
    return true;
}
