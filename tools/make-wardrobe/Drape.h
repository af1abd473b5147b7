// Skirts: cloth that goes around both legs in place of each. It hangs where the legs let it, in one even line, and
// follows them without parting.
#pragma once

#include "make-wardrobe/Woman.h"

namespace wardrobe {

// How far her legs and hips reach around their middle, from the ground up; hollows are bridged as by cloth.
class Outline {
public:
    static constexpr int Around = 72;  // directions
    static constexpr float Slice = .1f;

    Outline(const Woman& her, const Points& body);
    Vec2 Middle(float y) const;
    float Reach(float y, float angle) const;  // the angle counts from the front to her left
    size_t Slices() const { return middles_.size(); }

private:
    float from_;
    std::vector<Vec2> middles_;
    std::vector<std::array<float, Around>> reaches_;
};

// Between which points of the mesh triangles have their sides, and how many have each. Edges have one.
std::map<std::pair<int, int>, int> Sides(const Shape& shape, const std::vector<bool>& without = {});

class Drape {
public:
    explicit Drape(const Woman& her);

    // `distance` is how far the cloth stays off her, `over` how thick other skirts are that it covers.
    void Hang(Shape& shape, float distance, float over) const;

    // A top that ends at the waist lies over the waistband of a skirt.
    void Cover(Shape& shape, float distance) const;

    // The crease between sleeve and coat would gape when she raises an arm.
    void SmoothArmpits(Shape& shape) const;

    // A coat follows raised arms as the skin does, not through it; without sleeves it leaves them to the shirt.
    void LiftShoulders(Shape& shape, bool sleeves) const;

    // A skirt that is sewn as a ring of cloth: it falls in folds from the yoke on.
    struct Skirt {
        float top, hem, yoke;  // heights
        float flare, bell;     // how much wider it is at the hem, and how soon
        int folds;
        float deep, gathers;  // of the folds, and of small ones at the yoke
        float off;            // the least distance from her
        float cone;           // how much of a full circle the cloth is
        int rows;
        float fades;  // so far above the hip it starts to hang by itself
    };
    // `waist` is how wide it is at the top, by the angle; without it the skirt lies on her.
    Shape Sew(const Skirt& skirt, const std::function<float(float)>& waist) const;
    void Hang(Shape& shape, const Skirt& skirt) const;
    // Below a coat a full skirt lies on her legs.
    void Tuck(Shape& shape) const;
    // Where a point lies on the cloth before that is sewn.
    Vec2 Spread(const Skirt& skirt, Vec3 point) const;

    // The middle of a sewn skirt.
    Vec2 Axis(float y) const { return rest_.Middle(std::max(y, hip_)); }

    // Creases go where the points of the source were `moved` far.
    static void Smooth(Shape& shape, std::map<int, float>& moved);
    // Only what lies above 0 stays.
    static void Cut(Shape& shape, std::vector<float> heights);
    // Points up to this height follow the bones as those next to them do, whichever layer these are on.
    static void MoveAsOne(Shape& shape, float below = 1e9f);
    // Only what is left of the cloth, with normals of its own.
    static void Finish(Shape& shape);
    // Points that no triangle has go.
    static void DropUnused(Shape& shape);

private:
    static constexpr int Around = Outline::Around;
    static constexpr float Slice = Outline::Slice;

    void Unline(Shape& shape) const;
    void Even(Shape& shape) const;
    void Follow(Shape& shape) const;
    using Shares = std::array<float, 5>;  // of the pelvis and both legs
    // The cloth's points, however often its picture divides them, and their neighbours.
    struct Net {
        explicit Net(const Shape& shape);
        void Average(std::vector<Shares>& shares, int rounds, const std::function<bool(size_t)>& free) const;
        std::vector<size_t> first, knot;  // a point of the shape for each knot, and the knot of each point
        std::vector<std::vector<size_t>> near;
    };
    struct Wish {
        Vec3 to;
        float weight;
        std::array<Vec3, 5> by;  // where each bone alone takes it
    };
    static Shares Granted(const std::vector<Wish>& wishes, Shares own, const Shares& liked, float pull);
    // Above the knee wide cloth lies on the thigh: the calf of a raised leg would push it up and away.
    void Raise(Shares& shares, float y) const;
    // Those that bring each point nearest to where cloth would hang, in all poses.
    std::vector<Shares> Settled(const Shape& shape, bool wide) const;
    void Blend(Shape& shape, const std::vector<Shares>& shares, const std::function<float(Vec3)>& part) const;
    // `below` is how thick the skirts are that it covers.
    void Settle(Shape& shape, float below) const;
    void Yield(Shape& shape, bool wide, float below) const;
    struct Room {
        float most;
        int rounds;
        float kept;   // of it in the slice below
        float reach;  // what stands out further belongs to something else
        float from;   // so far above the hip it begins
        float below;  // how thick what it covers is
    };
    void Widen(Shape& shape, Room room) const;

    const Woman& her_;
    float hip_, knee_;
    using Limbs = std::array<int, 5>;
    Limbs bones_;  // pelvis, thighs, calves
    Outline rest_;
    struct Step {
        Woman::Bent bent;
        Points legs;
        Outline outline;
    };
    std::vector<Step> steps_;
    Wish Wished(const Step& step, Vec3 point, Vec3 to, float weight, const Limbs& bones) const;
    // Where a pose takes a point of the cloth, which way is out of it there, and how far a leg stands out.
    struct Leg {
        Vec3 cloth, out;
        float far;
    };
    Leg Through(const Step& step, Vec3 point, const engine::BoneWeight& weight, float reach, float below) const;
};

}  // namespace wardrobe
