// How a texture lies on a surface.
#pragma once

#include "engine/base/Math.h"

namespace Kovrel::Fob {

struct UVTransform {
    engine::Vec2 uvScale{1}, uvOffset{0};
    bool uTile = false, vTile = false, uMirror = false, vMirror = false;

    static const UVTransform Identity;
    // Whether it repeats doesn't matter for that.
    bool IsIdentity() const {
        return uvScale == engine::Vec2(1) && uvOffset == engine::Vec2(0) && !uMirror && !vMirror;
    }
};
inline const UVTransform UVTransform::Identity;

}  // namespace Kovrel::Fob
