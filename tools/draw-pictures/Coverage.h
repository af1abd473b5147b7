// Which pixels a shape covers, and by how much: smooth edges at every size.
#pragma once

#include <ft2build.h>
#include FT_STROKER_H

#include "Path.h"

// Within its own part of the picture; each pixel from 0 to 255, the top row first.
struct Coverage {
    int x = 0, y = 0, width = 0, height = 0;
    std::vector<uint8_t> shares;
};
struct Pen {
    float width = 1;
    FT_Stroker_LineCap cap = FT_STROKER_LINECAP_BUTT;
    FT_Stroker_LineJoin join = FT_STROKER_LINEJOIN_MITER_FIXED;
};

// Of a path in pixels, in a picture of this size.
Coverage CoverFilled(const Path& path, bool evenOdd, int width, int height);
Coverage CoverStroked(const Path& path, const Pen& pen, int width, int height);
