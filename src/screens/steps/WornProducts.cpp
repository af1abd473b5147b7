/*
 * Finds what the player lacks of a worn look, adds up its price and buys it in one go. `NotOwned`
 * makes the list that the other steps take. A single deal product in it makes the price 0 and
 * stops `Buy`, so a price of 0 means free only when `DealProduct` finds none.
 */
#include "screens/steps/WornProducts.h"

#include "engine/base/Types.h"
#include "screens/steps/OtherScreens.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"

WornProducts::List WornProducts::NotOwned() {
    List look = WornLook::Products(true);
    std::erase_if(look, [](auto& product) { return product->IsOwned(); });
    return look;
}

bool WornProducts::CareersNeedOwned() {
    // With 0 or 1 submitted challenges the player still counts as a beginner; from the second on
    // this is true.
    return ServiceManager::Instance()->UserDataService->SubmittedChallengeCount() >= 2;
}

WornProducts::Price WornProducts::PriceOf(const List& products) {
    Price price;
    if (DealProduct(products)) return price;
    for (auto& product : products) {
        (product->CurrencyType() == CurrencyType::CURRENCY_GEM ? price.Gem : price.Coin) += product->Price();
    }
    return price;
}

std::shared_ptr<WornProducts::Product> WornProducts::DealProduct(const List& products) {
    auto found = std::find_if(products.begin(), products.end(), [](auto& one) { return one->IsUsageDealProduct(); });
    return found != products.end() ? *found : nullptr;
}

bool WornProducts::Buy(const List& products) {
    if (DealProduct(products)) return false;
    Price price = PriceOf(products);
    const Costs costs = {{CurrencyType::CURRENCY_COIN, price.Coin}, {CurrencyType::CURRENCY_GEM, price.Gem}};
    if (!PayAll(costs, TransactionPlace::ChallangeDressup)) {
        // Turned round, so that the popup names gems before coins.
        return ShowMissingCurrencies({costs[1], costs[0]}), false;
    }
    auto services = ServiceManager::Instance();
    auto player = services->UserDataService;
    std::vector<int> ids;
    std::map<int, int> paid;  // what is hers has no discount any more
    for (auto& product : products) {
        ids.push_back(product->ProductId);
        paid[product->ProductId] = product->Price();
    }
    player->AddToOwnedItem(ids);
    // A loop of its own, after everything is paid and handed over: each entry logs its own price
    // but the balance after the whole purchase. With 100 coins and products for 30 and 20, both
    // entries say 50.
    for (auto& product : products) {
        services->StatisticsService->LogItemAcquired(product->Name, StatisticsService::AcquisitionType::Soft,
                                                     "ProductPreview", float(paid[product->ProductId]), "Product",
                                                     float(player->GetBalance(product->CurrencyType())),
                                                     engine::EnumText(product->CurrencyType()), "0");
    }
    return true;
}
