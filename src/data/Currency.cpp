/*
 * Turns the catalogue's wording of a currency into a CurrencyType, and that type into icons, names
 * and amounts to show. The type is the link between the two halves: GetCurrencyType() reads free
 * text, and the other CurrencyTool methods start from its result. Prices in real money are parsed
 * apart from this.
 */
#include "data/Currency.h"

#include "data/DataServices.h"
#include "data/LocalizationService.h"
#include "data/MainUIAtlas.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"

CurrencyType CurrencyTool::GetCurrencyType(std::string_view name) {
    // Looks for a word anywhere in the name, so "5 gems" gives gems. The first match wins: a text
    // with both "coin" and "gem" counts as coins.
    auto has = [name](std::string_view word) { return engine::ContainsIgnoreCase(name, word); };
    if (has("coin") || has("cash")) return CurrencyType::CURRENCY_COIN;
    if (has("gem")) return CurrencyType::CURRENCY_GEM;
    if (has("ticke")) return CurrencyType::CURRENCY_TICKET;
    if (has("key")) return CurrencyType::CURRENCY_KEY;
    return CurrencyType::CURRENCY_NONE;
}

std::string CurrencyTool::GetCurrencyIcon(CurrencyType type) {
    switch (type) {
        case CurrencyType::CURRENCY_COIN:
            return MainUIAtlas::Coins;
        case CurrencyType::CURRENCY_GEM:
            return MainUIAtlas::Gems;
        case CurrencyType::CURRENCY_TICKET:
            return MainUIAtlas::Tickets;
        case CurrencyType::CURRENCY_KEY:
            return MainUIAtlas::BtnCross;
        default:
            return "";
    }
}

std::string CurrencyTool::GetCurrencyIconDetail(CurrencyType type) {
    std::string icon = GetCurrencyIcon(type);
    // Keys have a single icon, and an empty name has to stay empty rather than become "_detail".
    return icon.empty() || type == CurrencyType::CURRENCY_KEY ? icon : icon + "_detail";
}

std::string CurrencyTool::GetCurrencyName(CurrencyType type, Kovrel::KVS::Localization::LocalizationService* language) {
    switch (type) {
        case CurrencyType::CURRENCY_COIN:
            return language ? language->GlobalNamingText.Coins() : "Coins";
        case CurrencyType::CURRENCY_GEM:
            return language ? language->GlobalNamingText.Gems() : "Gems";
        case CurrencyType::CURRENCY_TICKET:
            return language ? language->GlobalNamingText.Tickets() : "Tickets";
        case CurrencyType::CURRENCY_KEY:
            // Keys have no translated name here, so the language makes no difference.
            return "Keys";
        default:
            return "";
    }
}

std::string CurrencyTool::AmountText(const std::string& amount, CurrencyType type) {
    auto texts = Kovrel::KVS::Ask::Texts();
    // Compares text, not a number: "1" takes the singular, "1.0" doesn't. Only gems and tickets
    // have a singular form; other currencies keep the name from GetCurrencyName().
    const bool one = amount == "1";
    std::string name = one && type == CurrencyType::CURRENCY_GEM      ? texts->GlobalNamingText.Gem()
                       : one && type == CurrencyType::CURRENCY_TICKET ? texts->GlobalNamingText.Ticket()
                                                                      : GetCurrencyName(type, texts.get());
    return amount + " " + name;
}

float ParsePrice(std::string_view text) {
    auto price = engine::ReadFloat(engine::Replace(text, "$", ""));
    // An unreadable price is an error rather than 0, which would pass for a free product.
    if (!price) throw engine::FormatError("No price: " + std::string(text));
    return float(*price);
}
