// The player's profile. For now only the balances, in memory.
#pragma once

#include <map>

#include "data/CurrencyType.h"

class UserDataService {
public:
    bool CanSpendCurrency(CurrencyType type, int amount) { return balances.count(type) && balances[type] >= amount; }
    void SpendCurrency(CurrencyType type, int amount, TransactionPlace, const std::string& /*meta*/) {
        balances[type] -= amount;
    }

    std::map<CurrencyType, int> balances{
        {CurrencyType::CURRENCY_COIN, 0}, {CurrencyType::CURRENCY_GEM, 0}, {CurrencyType::CURRENCY_TICKET, 0}};
};
