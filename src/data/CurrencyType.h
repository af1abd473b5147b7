// What the player earns and spends, and where it happened.
#pragma once

#include "engine/base/Types.h"

enum class CurrencyType { CURRENCY_NONE = 0, CURRENCY_COIN, CURRENCY_GEM, CURRENCY_TICKET, CURRENCY_KEY };

enum class TransactionPlace {
    NONE = 0,
    ChallangeDressup,
    ChallangeFee,
    Convert,
    ProductPreview,
    CareerHint,
    Deal,
    POLL,
    IAP,
    Vote,
    LocalChallenge,
    LevelUp,
    ContestGoal
};

template <>
inline constexpr auto engine::EnumNames<CurrencyType> = std::to_array<engine::EnumName>(
    {{0, "CURRENCY_NONE"}, {1, "CURRENCY_COIN"}, {2, "CURRENCY_GEM"}, {3, "CURRENCY_TICKET"}, {4, "CURRENCY_KEY"}});

template <>
inline constexpr auto engine::EnumNames<TransactionPlace> = std::to_array<engine::EnumName>({{0, "NONE"},
                                                                                             {1, "ChallangeDressup"},
                                                                                             {2, "ChallangeFee"},
                                                                                             {3, "Convert"},
                                                                                             {4, "ProductPreview"},
                                                                                             {5, "CareerHint"},
                                                                                             {6, "Deal"},
                                                                                             {7, "POLL"},
                                                                                             {8, "IAP"},
                                                                                             {9, "Vote"},
                                                                                             {10, "LocalChallenge"},
                                                                                             {11, "LevelUp"},
                                                                                             {12, "ContestGoal"}});
