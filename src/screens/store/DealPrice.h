// The red button that buys a deal: its price, and below it how many of the pieces she would pay for a second time.
#pragma once

#include "data/Deal.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace DealPrice {
// `verb` stands after the price.
void Show(const Kovrel::KVS::DB::Deal& deal, engine::Button& button, engine::Text& cost, engine::Text& ownedNote,
          const std::string& verb = "");
}  // namespace DealPrice
