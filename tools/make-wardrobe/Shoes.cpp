#include "make-wardrobe/Shoes.h"

#include "make-wardrobe/FrontView.h"

using namespace engine;

namespace wardrobe {

namespace {

constexpr float Turn = 6.2831853f;
constexpr int Around = 52;

Vec2 Flat(Vec3 p) {
    return {p.x, p.z};
}
float Cross(Vec2 a, Vec2 b) {
    return a.x * b.y - a.y * b.x;
}

class Cobbler {
public:
    Cobbler(const Woman& her, bool high) : her_(her), high_(high), ground_(her.Ground()) {
        // The tights have no single toes.
        auto& body = her.Data().Body();
        for (auto& face : body.faces) {
            if (face.group != 1) continue;
            auto at = [&](size_t c) { return her.Body()[size_t(face.points[c])]; };
            if (at(0).x < 0 || std::min({at(0).y, at(1).y, at(2).y, at(3).y}) > ground_ + 1.2f) continue;
            last_.push_back({at(0), at(1), at(2)});
            last_.push_back({at(0), at(2), at(3)});
        }
        for (auto& face : last_) {
            for (Vec3 p : face) {
                if (p.y < ground_ + .5f) heel_ = std::min(heel_, p.z), toe_ = std::max(toe_, p.z);
            }
        }
        Vec2 wide(1e9f, -1e9f);
        const float ball = heel_ + .70f * (toe_ - heel_);
        for (auto& face : last_) {
            for (Vec3 p : face) {
                if (p.y < ground_ + .5f && std::abs(p.z - ball) < .15f)
                    wide = {std::min(wide.x, p.x), std::max(wide.y, p.x)};
            }
        }
        inner_ = {wide.x, ball}, outer_ = {wide.y, ball};
        tip_ = {glm::mix(wide.x, wide.y, .40f), toe_ + (high ? .52f : .12f)};
        middle_ = {glm::mix(wide.x, wide.y, .45f), heel_ + .36f * (toe_ - heel_)};
    }

    Shape Make() {
        const auto ways = Ways();
        std::vector<Points> upper, sole;
        for (Vec2 way : ways) upper.push_back(Profile(way));
        for (int round = 0; round < 3; ++round) {
            const auto before = upper;
            for (size_t c = 0; c < upper.size(); ++c) {
                for (size_t r = 0; r < upper[c].size(); ++r)
                    upper[c][r] = before[c][r] * .5f +
                                  (before[(c + 1) % Around][r] + before[(c + Around - 1) % Around][r]) * .25f;
            }
        }
        for (size_t c = 0; c < upper.size(); ++c) {
            Points& line = upper[c];
            const Vec3 middle(middle_.x, line[0].y, middle_.y), edge = line.back();
            Points& below = sole.emplace_back();
            for (float t : {0.f, .35f, .7f, 1.f}) below.push_back(glm::mix(middle, line[0], t));
            // The edge of the opening is folded in.
            const Vec2 in = glm::normalize(middle_ - Flat(edge));
            line.push_back(edge + Vec3(in.x * .022f, .004f, in.y * .022f));
            line.push_back(edge + Vec3(in.x * .034f, -.09f, in.y * .034f));
        }
        Add(upper, {.01f, .02f}, {.48f, .66f});
        Add(sole, {.01f, .72f}, {.48f, .12f});
        if (high_) Add(Heel(), {.01f, .87f}, {.48f, .11f});
        // The other one.
        const int count = int(shape_.points.size());
        const size_t corners = shape_.triangles.size();
        for (int i = 0; i < count; ++i) {
            const auto at = size_t(i);
            shape_.points.push_back(shape_.points[at] * Vec3(-1, 1, 1));
            shape_.normals.push_back(shape_.normals[at] * Vec3(-1, 1, 1));
            shape_.uvs.push_back(shape_.uvs[at] + Vec2(.5f, 0));
            shape_.weights.push_back({{Bone("Bip01 R Foot"), 0, 0, 0}, {1, 0, 0, 0}});
            shape_.source.push_back(count + i);
        }
        for (size_t t = 0; t < corners; t += 3) {
            for (size_t c : {t, t + 2, t + 1}) shape_.triangles.push_back(shape_.triangles[c] + count);
        }
        return std::move(shape_);
    }

private:
    int Bone(const char* name) const {
        auto& bones = her_.Bones();
        return int(std::find_if(bones.begin(), bones.end(), [&](auto& one) { return one.name == name; }) -
                   bones.begin());
    }

    // From the middle of the opening to the skin, level.
    float Foot(Vec2 way, float y) const {
        float far = .05f;
        for (auto& face : last_) {
            Vec2 cut[2];
            int cuts = 0;
            for (size_t c = 0; c < 3 && cuts < 2; ++c) {
                const Vec3 a = face[c], b = face[(c + 1) % 3];
                if ((a.y > y) != (b.y > y)) cut[cuts++] = Flat(glm::mix(a, b, (y - a.y) / (b.y - a.y)));
            }
            if (cuts == 2) far = std::max(far, Hit(way, cut[0], cut[1]));
        }
        return far;
    }
    float Hit(Vec2 way, Vec2 from, Vec2 to) const {
        const Vec2 side = to - from, off = from - middle_;
        const float size = Cross(way, side);
        if (std::abs(size) < 1e-9f) return 0;
        const float on = Cross(off, way) / size;
        return on < 0 || on > 1 ? 0 : Cross(off, side) / size;
    }
    // How far the toe of the shoe is drawn out before her own.
    float Drawn(Vec2 way) const {
        const float out = std::max(Hit(way, inner_, tip_), Hit(way, tip_, outer_));
        return std::max(0.f, out - Foot(way, ground_ + Wall));
    }

    // Directions that divide the edge of the sole evenly.
    std::vector<Vec2> Ways() const {
        constexpr int Fine = 360;
        std::vector<Vec2> edge;
        std::vector<float> along{0};
        auto way = [](int i) { return Vec2(std::cos(Turn * float(i) / Fine), std::sin(Turn * float(i) / Fine)); };
        for (int i = 0; i <= Fine; ++i) {
            edge.push_back(way(i) * (Foot(way(i), ground_ + Wall) + Drawn(way(i))));
            if (i > 0) along.push_back(along.back() + glm::length(edge[size_t(i)] - edge[size_t(i) - 1]));
        }
        std::vector<Vec2> ways;
        for (size_t i = 0; ways.size() < Around; ++i) {
            if (along[i] >= along.back() * float(ways.size()) / Around) ways.push_back(way(int(i)));
        }
        return ways;
    }

    // Up the side of the foot, over the toes and to the opening, in even steps.
    Points Profile(Vec2 way) const {
        static const auto opening =
            Line({{0, .47f}, {.10f, .45f}, {.36f, .27f}, {.56f, .28f}, {.66f, .42f}, {.78f, .95f}, {1, 1.2f}});
        const float drawn = Drawn(way), half = (outer_.x - inner_.x) / 2;
        Points line;
        constexpr float Step = .008f;
        for (int k = 0; k < 120; ++k) {
            const float up = float(k) * Step;
            const float out = Foot(way, ground_ + std::max(up, Wall)) + drawn * std::pow(Clamp01(1 - up / .40f), 1.25f);
            const Vec2 at = middle_ + way * out;
            line.emplace_back(at.x, ground_ + up, at.y);
            const float side = (at.x - middle_.x) / half;
            if (up > opening((at.y - heel_) / (toe_ - heel_) + .07f * side * side)) break;
        }
        // Off the skin, upwards where it lies flat.
        Points off = line;
        for (size_t i = 0; i < line.size(); ++i) {
            const Vec3 run = line[std::min(i + 2, line.size() - 1)] - line[i < 2 ? 0 : i - 2];
            const Vec2 lean = Normalize(Vec3(run.y, -glm::dot(Flat(run), way), 0) * 100.f);
            off[i] += Vec3(way.x * lean.x, std::max(0.f, lean.y), way.y * lean.x) * .04f;
        }
        off.insert(off.begin(), off[0] - Vec3(way.x * .055f, Sole, way.y * .055f));
        std::vector<float> along{0};
        for (size_t i = 1; i < off.size(); ++i) along.push_back(along.back() + glm::length(off[i] - off[i - 1]));
        Points even;
        for (int r = 0; r < Rows; ++r) {
            const float want = along.back() * float(r) / (Rows - 1);
            size_t i = 1;
            while (i + 1 < off.size() && along[i] < want) ++i;
            even.push_back(
                glm::mix(off[i - 1], off[i], (want - along[i - 1]) / std::max(1e-5f, along[i] - along[i - 1])));
        }
        return even;
    }

    // It carries the back of the foot and is slim from there on.
    std::vector<Points> Heel() const {
        std::vector<Points> heel;
        for (int c = 0; c < 20; ++c) {
            const float a = Turn * float(c) / 20;
            Points& line = heel.emplace_back();
            for (int r = 8; r >= 0; --r) {
                const float t = float(r) / 8, slim = std::pow(t, .5f);
                const float wide = glm::mix(.27f, .05f, slim), deep = glm::mix(.29f, .055f, slim);
                const float back = heel_ + .01f + .14f * Soft(0, .7f, t) - .03f * t;
                line.emplace_back(Seat() + wide * std::cos(a), ground_ - Sole + .05f - .60f * t,
                                  back + deep * (1 + std::sin(a)));
            }
            line.insert(line.begin(), Vec3(Seat(), line[0].y, heel_ + .12f + .055f));
        }
        return heel;
    }
    // Where the heel bone stands.
    float Seat() const {
        float low = 1e9f, high = -1e9f;
        for (auto& face : last_) {
            for (Vec3 p : face) {
                if (p.y < ground_ + .4f && p.z < heel_ + .4f) low = std::min(low, p.x), high = std::max(high, p.x);
            }
        }
        return (low + high) / 2;
    }

    // Lines side by side all around, each from the inside of the sole upwards.
    void Add(const std::vector<Points>& lines, Vec2 corner, Vec2 size) {
        const int columns = int(lines.size()), rows = int(lines[0].size()), first = int(shape_.points.size());
        auto at = [&](int c, int r) {
            return lines[size_t((c + columns) % columns)][size_t(std::clamp(r, 0, rows - 1))];
        };
        for (int c = 0; c <= columns; ++c) {
            for (int r = 0; r < rows; ++r) {
                shape_.points.push_back(at(c, r));
                const Vec3 up = at(c, r + 1) - at(c, r - 1), round = at(c + 1, r) - at(c - 1, r);
                Vec3 normal = Normalize(glm::cross(up, round) * 1e4f);
                if (normal == Vec3(0)) normal = {0, -1, 0};
                shape_.normals.push_back(normal);
                shape_.uvs.push_back(corner + size * Vec2(float(c) / float(columns), float(r) / float(rows - 1)));
                shape_.weights.push_back({{Bone("Bip01 L Foot"), 0, 0, 0}, {1, 0, 0, 0}});
                shape_.source.push_back(int(shape_.source.size()));
                if (c == columns || r + 1 == rows) continue;
                const int a = first + c * rows + r, b = a + rows;
                shape_.triangles.insert(shape_.triangles.end(), {a, a + 1, b + 1, a, b + 1, b});
            }
        }
    }

    static constexpr float Wall = .14f;  // so far up the sides are straight
    static constexpr float Sole = .05f;
    static constexpr int Rows = 10;

    const Woman& her_;
    const bool high_;
    const float ground_;
    float heel_ = 1e9f, toe_ = -1e9f;
    std::vector<std::array<Vec3, 3>> last_;
    Vec2 inner_{0}, outer_{0}, tip_{0}, middle_{0};  // seen from above
    Shape shape_;
};

}  // namespace

Shape MakeShoes(const Woman& her, bool high) {
    return Cobbler(her, high).Make();
}

}  // namespace wardrobe
