// How a grid of products grows while the player scrolls; set in its template or by its screen.
#pragma once

#include "engine/ui/GridAdapter.h"

struct FetchParams : engine::GridParams {
    DESCRIBED(FetchParams)
    int preFetchedItemsCount = 0;  // so many loaded elements shall lie behind the last one in sight
    int totalCapacity = 0;         // the grid never holds more; below 0: no limit

    // `lastInSight` is an index, or -1.
    bool WantsMore(int loaded, int lastInSight) const {
        return loaded - (lastInSight + 1) < preFetchedItemsCount && (totalCapacity < 0 || loaded < totalCapacity);
    }
};
