// What the player has won flies into her purse: a handful of coins, one after the other, from a picture to another
// place of the screen.
#pragma once

#include "engine/ui/Image.h"

// They fly above all that `view` shows and go with it. `to` gives a little under each.
void FlyCoins(engine::RectTransform& view, const engine::Image& coin, engine::RectTransform& to, int count);
