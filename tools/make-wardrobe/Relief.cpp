#include "make-wardrobe/Relief.h"

using namespace engine;

namespace wardrobe {

namespace {

// Sharp crests between soft hollows.
float Ridge(Vec3 at) {
    const float wave = 2 * Noise(at, 2) - 1;
    return 1.1f - std::sqrt(wave * wave + .035f);
}

// The same all the way round: `way` points from the middle, a turn is as long as a circle of that radius.
float Ring(Vec2 way, float radius, float height, float around, float along) {
    const float far = std::max(1e-4f, glm::length(way));
    return Ridge(Vec3(way.x / far * radius * around, height * along, way.y / far * radius * around));
}

}  // namespace

Folds::Folds(const Woman& her, const Fabric& fabric, bool coat, bool skirt, bool sewn)
    : fabric_(fabric),
      strength_(fabric.Has({"satin"})                      ? 1.3f
                : fabric.Has({"knit", "wool"})             ? .7f
                : coat || fabric.Has({"denim", "leather"}) ? .7f
                                                           : 1.2f),
      hanging_(sewn ? .25f : 1),
      skirt_(skirt || sewn),
      shoulder_(her.Joint("upperarm01.L")),
      tip_(her.Bust()),
      bust_(her.Joint("spine02").y),
      waist_(her.Joint("spine05").y + .6f),
      hip_(her.Joint("upperleg01.L").y),
      knee_(her.Joint("lowerleg01.L").y),
      ankle_(her.Joint("foot.L").y),
      leg_(std::abs(her.Joint("lowerleg01.L").x)) {
    for (size_t i = 0; i < 2; ++i) {
        const std::string side = i == 0 ? ".L" : ".R";
        const Vec3 from = her.Joint("upperarm01" + side), elbow = her.Joint("lowerarm01" + side),
                   to = her.Joint("wrist" + side), way = glm::normalize(to - from);
        const Vec3 across = glm::normalize(glm::cross(way, Vec3(0, 0, 1)));
        arms_[i] = {from, elbow, to, way, across, glm::cross(across, way), glm::length(to - from)};
        elbow_ = glm::dot(elbow - from, way);
    }
}

Vec3 Folds::OnArm(const Limb& limb, Vec3 p) const {
    const float along = glm::dot(p - limb.from, limb.way);
    const Vec3 middle = along < elbow_ ? glm::mix(limb.from, limb.elbow, along / elbow_)
                                       : glm::mix(limb.elbow, limb.to, (along - elbow_) / (limb.length - elbow_));
    return {glm::dot(p - middle, limb.side), glm::dot(p - middle, limb.front), along};
}

float Folds::operator()(Vec3 p, Vec2 at) const {
    auto near = [](float x, float middle, float reach) { return std::exp(-std::pow((x - middle) / reach, 2.f)); };
    const Vec3 side(std::abs(p.x), p.y, p.z);
    const Limb& limb = arms_[p.x < 0];
    const Vec3 on = OnArm(limb, p);
    const float along = on.z;
    const float arm = Soft(.2f, .9f, along) * Soft(shoulder_.x - .5f, shoulder_.x + .3f, side.x) *
                      Soft(hip_ - 1, hip_, p.y + .6f * (side.x - shoulder_.x));
    float high = 0;
    if (arm < 1) {
        const float leg = skirt_ ? 0 : Soft(hip_ - .3f, hip_ - 1.3f, p.y);
        const Vec2 body(p.x, p.z), limbs(side.x - leg_, p.z);
        auto around = [&](float up, float lean, float across, float down) {
            auto turned = [&](Vec2 way, float radius) {
                const float a = std::atan2(way.x, way.y) + lean * up / radius;
                return Vec2(std::sin(a), std::cos(a));
            };
            float sum = leg < 1 ? (1 - leg) * Ring(turned(body, 1.25f), 1.25f, up, across, down) : 0;
            if (leg > 0) sum += leg * Ring(turned(limbs, .75f), .75f, up + (p.x < 0 ? 40 : 0), across, down);
            return sum;
        };
        const float hangs = glm::mix(.3f + .7f * Soft(bust_, waist_, p.y), .35f, leg) * hanging_;
        high += .055f * hangs * around(p.y, .17f, 1.5f, .22f) + .020f * hanging_ * around(p.y, -.16f, 3.1f, .6f);
        // Fans spread from the armpits and from between the legs.
        auto fan = [&](Vec2 from, float reach) {
            const Vec2 off = Vec2(side) - from;
            const float far = glm::length(off), share = Soft(reach, .3f * reach, far) * Soft(0, .25f, far);
            return share > 0 ? share * Ring(off, 1, far + (p.z > 0 ? 0 : 30) + (p.x > 0 ? 0 : 60), 3.2f, .8f) : 0;
        };
        high += .055f * fan({shoulder_.x, shoulder_.y - 1.1f}, 1.4f) *
                Soft(.1f, .4f, std::abs(p.z - shoulder_.z + .1f)) * Soft(.5f, 1, glm::length(side - tip_));
        if (!skirt_) {
            high += .045f * fan({0, hip_ - .9f}, 1.9f);
            high += (.035f * near(p.y, knee_, .7f) + .045f * near(p.y, ankle_ + .7f, .6f)) * around(p.y, 0, .9f, 3.2f);
        }
        high += .030f * hanging_ * near(p.y, waist_, .55f) * around(p.y, 0, .7f, 2.4f);
        high *= 1 - arm;
    }
    if (arm > 0) {
        const Vec2 way(on);
        const float twin = p.x < 0 ? 80.f : 120.f;
        high += arm * (.030f * Ring(way, .5f, along + twin, 1.2f, .8f) +
                       (.035f * near(along, elbow_, .7f) + .040f * near(along, limb.length - .35f, .5f)) *
                           Ring(way, .5f, along + twin, .9f, 3.2f));
    }
    return strength_ * high + Thickness(fabric_, at);
}

std::optional<Vec2> Folds::Sleeve(Vec3 p) const {
    const Limb& limb = arms_[p.x < 0];
    const Vec3 on = OnArm(limb, p);
    if (on.z < .25f || glm::length(Vec2(on)) > .85f + .3f * Soft(.7f, 1.5f, on.z)) return std::nullopt;
    return Vec2(.55f * std::atan2(on.y, on.x), shoulder_.y - on.z);
}

Picture WithRelief(const Picture& colours, Shape& shape, const std::function<float(const Texel&)>& height) {
    const int side = colours.width / 2;
    std::vector<Vec4> known(size_t(side * side), Vec4(0, 0, 0, -9));
    Paint(shape, side, side, [&](const Texel& at) {
        known[size_t(at.uv.y * float(side)) * size_t(side) + size_t(at.uv.x * float(side))] = {at.point, height(at)};
        return Vec4(1);
    });
    Picture picture{colours.width, colours.height + side, colours.rgba};
    picture.rgba.resize(size_t(picture.width * picture.height) * 4, 255);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            auto slope = [&](int dx, int dy) {
                auto at = [&](int sign) {
                    const int px = std::clamp(x + sign * dx, 0, side - 1), py = std::clamp(y + sign * dy, 0, side - 1);
                    return known[size_t(py * side + px)];
                };
                const Vec4 from = at(-1), to = at(1);
                const float far = glm::length(Vec3(to) - Vec3(from));
                if (from.w < -1 || to.w < -1 || far > .2f || far < 1e-5f) return 0.f;
                return std::clamp((to.w - from.w) / far, -.9f, .9f);
            };
            const Vec3 lean = x < side ? glm::normalize(Vec3(-slope(1, 0), -slope(0, 1), 1)) : Vec3(0, 0, 1);
            uint8_t* to = &picture.rgba[size_t((colours.height + y) * picture.width + x) * 4];
            // Packed, a picture keeps its opacity apart from its colours, and greys better than colours.
            to[0] = to[1] = to[2] = uint8_t(127.5f * (lean.y + 1) + .5f);
            to[3] = uint8_t(127.5f * (lean.x + 1) + .5f);
        }
    }
    for (Vec2& uv : shape.uvs) uv.y *= float(colours.height) / float(picture.height);
    return picture;
}

}  // namespace wardrobe
