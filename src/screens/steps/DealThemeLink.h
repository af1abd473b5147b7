// The way from a contest to the deals that fit it, as long as the player can still buy one.
#pragma once

#include "data/DataServices.h"
#include "data/Deal.h"

class DealThemeLink {
public:
    using Theme = std::shared_ptr<DB::DealTheme>;

    // With the player's state of it brought up to date. None without a theme, or once a deal of it was bought.
    static Theme Open(int dealThemeId);
    // A theme that the catalogue doesn't know isn't bought either: its button does nothing.
    static bool IsShown(int dealThemeId);
    // "View Garden Party"; "" for a theme that the catalogue doesn't know.
    static std::string ButtonText(int dealThemeId);
};
