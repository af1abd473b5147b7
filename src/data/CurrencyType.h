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
