// The outfits of the players that come with the server, put together from the catalogue that it hands out: for each
// theme something that fits, for each player something else.
#pragma once

#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "local-server/Contests.h"
#include "local-server/Dice.h"

namespace localserver {

struct Piece {
    int ProductId = 0, CategoryId = 0;
    std::string Name;
    std::vector<engine::Color> Colors;
    std::vector<int> ColorIds, FeatureIds;
};

class Wardrobe {
public:
    // The path of an app.db; without one every outfit is empty.
    explicit Wardrobe(const std::string& catalogue);

    // Product numbers, the skin first.
    std::vector<int> Dress(const Theme& theme, int skin, Dice dice) const;
    const Piece* Find(int productId) const;

private:
    std::vector<Piece> pieces_;  // in the order of their numbers
};

}  // namespace localserver
