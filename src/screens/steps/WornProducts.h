// Buys what a look still needs: everything that she wears and the player doesn't own, in one go.
#pragma once

#include "data/DataServices.h"
#include "data/Product.h"

struct WornProducts {
    using Product = DB::Product;
    using List = DB::List<Product>;
    struct Price {
        int Coin = 0, Gem = 0;
    };

    static List NotOwned();  // with her pose and her expression
    // Beginners may send a career's look in with what they don't own.
    static bool CareersNeedOwned();
    // Nothing as long as a deal stands before it.
    static Price PriceOf(const List& products);
    // The first one that only comes with a deal; none when all can be bought one by one.
    static std::shared_ptr<Product> DealProduct(const List& products);
    // All or nothing; nothing of what only comes with a deal. When the player is short, nothing is taken and a popup
    // tells what is missing.
    static bool Buy(const List& products);
};
