// Folds that light shows. A garment's picture is half as high again as it is wide: colours below, and above them, on
// the left, which way the cloth leans: aside in the opacity, up in the grey.
#pragma once

#include "make-wardrobe/Fabric.h"

namespace wardrobe {

class Folds {
public:
    Folds(const Woman& her, const Fabric& fabric, bool coat, bool skirt, bool sewn);
    // How far the cloth stands out; `at` is the place in the print.
    float operator()(Vec3 point, Vec2 at) const;
    // Where a point of a sleeve lies on its cloth; the seam is at the armhole.
    std::optional<Vec2> Sleeve(Vec3 point) const;

private:
    struct Limb {
        Vec3 from, elbow, to, way, side, front;
        float length;
    };
    // How far along an arm a point is, and where around it.
    Vec3 OnArm(const Limb& limb, Vec3 point) const;
    const Fabric& fabric_;
    float strength_, hanging_;
    bool skirt_;
    std::array<Limb, 2> arms_;
    Vec3 shoulder_, tip_;
    float bust_, waist_, hip_, knee_, ankle_, elbow_, leg_;
};

// The colours with the relief above them. The shape's places in the picture go along.
Picture WithRelief(const Picture& colours, Shape& shape, const std::function<float(const Texel&)>& height);

}  // namespace wardrobe
