// Where in the game currency was earned or spent; logged with every change.
#pragma once

#include "data/Currency.h"
#include "engine/base/Types.h"

// The values run on from 0, so Deal is 6 and ContestGoal 12. UserDataService logs the text of the
// value as "TransactionContext", so the spelling in the table below is what shows up in the
// statistics.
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
// Gives EnumText its names for this enum. The numbers are written by hand and must match the enum:
// a place inserted in the middle would shift those after it and give them their neighbours' names,
// so a new one goes at the end of both. The array takes its size from the list, and `inline` lets
// several source files include the definition.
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
