// Skirts: cloth that goes around both legs in place of each. It hangs where the legs let it, in one even line, and
// follows them without parting.
#pragma once

#include "make-wardrobe/Woman.h"

namespace wardrobe {

class Drape {
public:
    explicit Drape(const Woman& her);

    // `distance` is how far the cloth stays off her, `over` how thick other skirts are that it covers.
    void Hang(Shape& shape, float distance, float over) const;

private:
    static constexpr int Around = 72;  // directions
    static constexpr float Slice = .1f;

    void Unline(Shape& shape) const;
    static void Smooth(Shape& shape, std::map<int, float>& moved);
    void Even(Shape& shape) const;
    static void Cut(Shape& shape, const std::function<float(Vec3)>& above);
    void Follow(Shape& shape) const;
    void Widen(Shape& shape) const;
    static void Finish(Shape& shape);
    // From the middle of the legs to the cloth, at a height and in a direction.
    float Reach(float y, float angle) const;
    Vec2 Middle(float y) const;

    const Woman& her_;
    float hip_, knee_;
    std::vector<Vec2> middles_;  // from the ground up
    std::vector<std::array<float, Around>> reaches_;
    struct Step {
        Woman::Bent bent;
        Points legs;
    };
    std::vector<Step> steps_;
};

}  // namespace wardrobe
