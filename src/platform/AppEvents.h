// Tells the advertising network that brought the player here what came of it: that the game was started, and
// what was bought.
#pragma once

#include <string>

struct AppEvents {
    static void Init();
    static void LogPurchase(double price, const std::string& currency);
};
