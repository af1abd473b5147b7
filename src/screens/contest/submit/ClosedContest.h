// A contest can close while the player looks at it, dresses for it or takes her photo.
#pragma once

#include "data/Contest.h"
#include "data/DataServices.h"

// True once it takes no more entries, and then she is told so.
bool TellIfClosed(const DB::Contest& contest);
