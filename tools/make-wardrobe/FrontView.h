// Her face as one sees it from the front, for everything that is painted on it or grows at its eyes: where the lids
// open, how far a place is from their edge, and where lips and brows run. Lengths from the middle between the eyes, in
// decimetres.
#pragma once

#include "make-wardrobe/Woman.h"

namespace wardrobe {

class FrontView {
public:
    explicit FrontView(const Woman& her);

    Vec2 Eye() const { return eye_; }  // her left one; x from the middle, y is its height on her
    // From the edge of the lids, below 0 on the eyeball. Both eyes are alike.
    float FromLids(Vec2 at) const;
    // 0 outside of the lips, 1 inside.
    float Lips(Vec2 at, float softness) const;
    // Above 0 over the line where the lips meet.
    float LipLine(Vec2 at) const { return at.y - between_(std::abs(at.x)); }
    Vec2 MouthCorner() const { return corner_; }

    // The edge of a lid from the inner corner to the outer one, on the skin.
    const Points& UpperLid() const { return upper_; }
    const Points& LowerLid() const { return lower_; }

private:
    static constexpr int Side = 400;
    static constexpr float Reach = .5f;  // half the side of the looked-at square around the eye

    void LookAtEye(const Woman& her);

    Vec2 eye_, corner_;
    std::vector<float> fromLids_;
    Points upper_, lower_;
    std::function<float(float)> top_, bottom_, between_;
};

// A smooth line through points that go to the right.
std::function<float(float)> Line(std::vector<Vec2> points);

}  // namespace wardrobe
