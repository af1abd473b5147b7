// How large the avatar's photos are, on a camera of so many pixels.
#pragma once

#include <algorithm>

#include "engine/base/Math.h"

struct PhotoFormat {
    engine::Rect captureArea;             // of the screen, in pixels
    engine::Rect cameraArea{0, 0, 1, 1};  // of the camera's picture
    engine::Rect textureSize;

    // An upright picture, as contests and careers show it.
    static PhotoFormat OfEntry(int width, int height) {
        float high = std::min(Even(height), 2048.f);
        return {{0, 0, Even(width), Even(height)}, {0, 0, 1, 1}, {0, 0, high * 9 / 16, high}};
    }
    // A square for the profile.
    static PhotoFormat OfProfile(int, int height) {
        float side = std::min(Even(height), 512.f);
        return {{0, 0, side, side}, {0, 0, 1, 1}, {0, 0, side, side}};
    }

private:
    static float Even(int pixels) { return float(pixels - pixels % 2); }
};
