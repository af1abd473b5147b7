// Draws the players that come with the server in what they wear, from the parts in content/server/looks.svg.
#pragma once

#include <string>
#include <vector>

#include "local-server/Wardrobe.h"

namespace localserver {

struct Look {
    enum class Frame { Figure, Face, Icon };

    std::string SkinColor;  // "#F0C8B0"
    std::vector<const Piece*> Worn;
    Frame Shown = Frame::Figure;
    int Mood = 0;  // chooses the colour of the backdrop
};

// A JPEG.
std::vector<uint8_t> PaintLook(const std::string& drawing, const Look& look);

}  // namespace localserver
