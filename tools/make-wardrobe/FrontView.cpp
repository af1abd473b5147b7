#include "make-wardrobe/FrontView.h"

using namespace engine;

namespace wardrobe {

std::function<float(float)> Line(std::vector<Vec2> p) {
    std::sort(p.begin(), p.end(), [](Vec2 a, Vec2 b) { return a.x < b.x; });
    return [p = std::move(p)](float x) {
        if (x <= p.front().x) return p.front().y;
        if (x >= p.back().x) return p.back().y;
        size_t i = 1;
        while (p[i].x < x) ++i;
        auto slope = [&](size_t k) {
            if (k == 0 || k + 1 == p.size()) return k == 0 ? 0.f : (p[k].y - p[k - 1].y) / (p[k].x - p[k - 1].x);
            return (p[k + 1].y - p[k - 1].y) / (p[k + 1].x - p[k - 1].x);
        };
        const float width = p[i].x - p[i - 1].x, t = (x - p[i - 1].x) / width;
        const float a = p[i - 1].y, b = p[i].y, da = slope(i - 1) * width, db = slope(i) * width;
        return a + t * da + t * t * (3 * (b - a) - 2 * da - db) + t * t * t * (2 * (a - b) + da + db);
    };
}

FrontView::FrontView(const Woman& her) {
    const Vec3 eye = her.Eye();
    eye_ = {eye.x, eye.y};
    LookAtEye(her);

    // Points of the mesh that lie on the lips' outline.
    auto at = [&](size_t point) { return Vec2(std::abs(her.Body()[point].x), her.Body()[point].y); };
    corner_ = at(10405);
    Vec2 dip = at(362), below = at(7235);
    dip.x = below.x = 0;
    top_ = Line({dip, at(7117), at(11943), corner_});
    const float deep = below.y - .012f;
    bottom_ = [corner = corner_, deep](float x) {
        return corner.y + (deep - corner.y) * std::pow(1 - std::pow(Clamp01(x / corner.x), 2.2f), .95f);
    };
    const float middle = dip.y * .5f + below.y * .5f;
    between_ = Line({{0, middle}, {corner_.x * .5f, middle + .004f}, corner_});
}

float FrontView::Lips(Vec2 at, float softness) const {
    const float x = std::abs(at.x);
    if (x > corner_.x) return 0;
    return Soft(-softness, softness, std::min(top_(x) - at.y, at.y - bottom_(x)));
}

float FrontView::FromLids(Vec2 at) const {
    const Vec2 p = (Vec2(std::abs(at.x), at.y) - eye_) / Reach * .5f + .5f;
    const Vec2 place = glm::clamp(p, Vec2(0), Vec2(.999f)) * float(Side - 1);
    const int x = int(place.x), y = int(place.y);
    const Vec2 t = place - Vec2(x, y);
    auto value = [&](int dx, int dy) { return fromLids_[size_t((y + dy) * Side + x + dx)]; };
    return glm::mix(glm::mix(value(0, 0), value(1, 0), t.x), glm::mix(value(0, 1), value(1, 1), t.x), t.y);
}

void FrontView::LookAtEye(const Woman& her) {
    // What is nearest to the viewer: skin, or the ball behind it.
    std::vector<float> skin(size_t(Side * Side), -1e9f), ball = skin;
    auto draw = [&](std::vector<float>& depth, const SourceMesh& mesh, const Points& points, int group) {
        for (auto& face : mesh.faces) {
            if (group >= 0 && face.group != group) continue;
            for (auto [b, c] : {std::pair<size_t, size_t>(1, 2), {2, 3}}) {
                Vec3 p[3] = {points[size_t(face.points[0])], points[size_t(face.points[b])],
                             points[size_t(face.points[c])]};
                for (Vec3& q : p)
                    q = Vec3((Vec2(q.x, q.y) - eye_) / Reach * .5f * float(Side - 1) + .5f * float(Side - 1), q.z);
                const Vec3 u = p[1] - p[0], v = p[2] - p[0];
                const float area = u.x * v.y - u.y * v.x;
                if (area <= 1e-6f) continue;  // seen from behind
                const Vec3 low = glm::min(glm::min(p[0], p[1]), p[2]), high = glm::max(glm::max(p[0], p[1]), p[2]);
                for (int y = std::max(0, int(low.y)); y <= std::min(Side - 1, int(high.y) + 1); ++y) {
                    for (int x = std::max(0, int(low.x)); x <= std::min(Side - 1, int(high.x) + 1); ++x) {
                        const Vec2 q = Vec2(x, y) - Vec2(p[0]);
                        const float s = (q.x * v.y - q.y * v.x) / area, t = (u.x * q.y - u.y * q.x) / area;
                        if (s < -.001f || t < -.001f || s + t > 1.001f) continue;
                        float& known = depth[size_t(y * Side + x)];
                        known = std::max(known, p[0].z + s * u.z + t * v.z);
                    }
                }
            }
        }
    };
    draw(skin, her.Data().Body(), her.Body(), 0);
    auto eyes = her.Data().Piece("eyes/HighPolyEyes");
    draw(ball, *eyes, her.Fit(*eyes), -1);
    auto open = [&](int x, int y) { return ball[size_t(y * Side + x)] > skin[size_t(y * Side + x)]; };

    // The distance to the nearest place of the other kind, in two sweeps.
    const float step = 2 * Reach / float(Side - 1);
    std::vector<IVec2> nearest(size_t(Side * Side), IVec2(-9999));
    for (int kind = 0; kind < 2; ++kind) {
        std::vector<IVec2> from(size_t(Side * Side), IVec2(-9999));
        for (int y = 0; y < Side; ++y) {
            for (int x = 0; x < Side; ++x) {
                if (open(x, y) == (kind == 1)) from[size_t(y * Side + x)] = {x, y};
            }
        }
        auto look = [&](int x, int y, int dx, int dy) {
            if (x + dx < 0 || y + dy < 0 || x + dx >= Side || y + dy >= Side) return;
            auto far = [&](IVec2 p) { return (p.x - x) * (p.x - x) + (p.y - y) * (p.y - y); };
            IVec2& mine = from[size_t(y * Side + x)];
            const IVec2 other = from[size_t((y + dy) * Side + x + dx)];
            if (far(other) < far(mine)) mine = other;
        };
        for (int y = 0; y < Side; ++y) {
            for (int x = 0; x < Side; ++x) look(x, y, -1, 0), look(x, y, 0, -1), look(x, y, -1, -1), look(x, y, 1, -1);
            for (int x = Side; x-- > 0;) look(x, y, 1, 0);
        }
        for (int y = Side; y-- > 0;) {
            for (int x = Side; x-- > 0;) look(x, y, 1, 0), look(x, y, 0, 1), look(x, y, 1, 1), look(x, y, -1, 1);
            for (int x = 0; x < Side; ++x) look(x, y, -1, 0);
        }
        for (int y = 0; y < Side; ++y) {
            for (int x = 0; x < Side; ++x) {
                if (open(x, y) == (kind == 0)) nearest[size_t(y * Side + x)] = from[size_t(y * Side + x)];
            }
        }
    }
    for (int y = 0; y < Side; ++y) {
        for (int x = 0; x < Side; ++x) {
            const float far = glm::length(Vec2(nearest[size_t(y * Side + x)] - IVec2(x, y))) * step;
            fromLids_.push_back(open(x, y) ? -far : far);
        }
    }
    for (int x = 0; x < Side; ++x) {
        int low = Side, high = -1;
        for (int y = Side / 4; y < Side * 3 / 4; ++y) {
            if (open(x, y)) low = std::min(low, y), high = y;
        }
        if (high < 0) continue;
        auto place = [&](int y) {
            y = std::clamp(y, 0, Side - 1);
            return Vec3(eye_ + (Vec2(x, y) * step - Reach), skin[size_t(y * Side + x)]);
        };
        upper_.push_back(place(high + 1));
        lower_.push_back(place(low - 1));
    }
}

}  // namespace wardrobe
