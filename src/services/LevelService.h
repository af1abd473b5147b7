// Experience and levels. For now only the experience, in memory.
#pragma once

#include "data/CurrencyType.h"

class LevelService {
public:
    void AddXP(CurrencyType, int amount) { experience += amount; }

    int experience = 0;
};
