// The outfits of the players that come with the server, put together from the catalogue that it hands out: for each
// theme something that fits, for each player something else.
#pragma once

#include <string>
#include <vector>

#include "data/Product.h"
#include "local-server/Contests.h"
#include "local-server/Dice.h"

namespace localserver {

struct Piece {
    std::shared_ptr<DB::Product> Product;
    std::vector<int> Layers, Displaced;  // of the body: those that it takes, and those that must be free for it

    bool GoesWith(const Piece& other) const;
};

class Wardrobe {
public:
    // The path of an app.db; without one every outfit is empty.
    explicit Wardrobe(const std::string& catalogue);

    // Product numbers: `born` is what she always has, her skin and her eyes. What is missing for a whole look, she has
    // on from the first day.
    std::vector<int> Dress(const Theme& theme, const std::vector<int>& born, Dice dice) const;
    // What a look deserves, from 20 to 81: for doing as told, for more that fits the theme, and for beautiful pieces.
    int Judge(const Theme& theme, const std::vector<int>& worn) const;
    const Piece* Find(int productId) const;

private:
    std::vector<Piece> pieces_;  // in the order of their numbers
    std::vector<int> starters_;  // what everybody begins with
};

}  // namespace localserver
