// The heart of a product, red when the player likes it.
#pragma once

#include "engine/ui/Image.h"

namespace BookmarkIcon {
void Show(engine::Image& heart, bool liked);
}
