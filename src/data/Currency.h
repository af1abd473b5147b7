// The game's currencies: how the catalogue names them in words, and their icons in the main atlas.
#pragma once

#include <string>
#include <string_view>

#include "data/CurrencyType.h"

namespace Kovrel::KVS::Localization {
class LocalizationService;
}

class CurrencyTool {
public:
    static CurrencyType GetCurrencyType(std::string_view name);  // "Coins", "cash", "5 gems"...
    static std::string GetCurrencyIcon(CurrencyType type);       // "" for none
    static std::string GetCurrencyIconDetail(CurrencyType type);
    // In English when there is no language yet.
    static std::string GetCurrencyName(CurrencyType type, Kovrel::KVS::Localization::LocalizationService* language);
    static std::string AmountText(const std::string& amount, CurrencyType type);  // "1 Gem", "20 Gems"
};

// "$4.99" -> 4.99; throws FormatError when there is no number.
float ParsePrice(std::string_view text);
