#include "make-wardrobe/Hair.h"

#include "make-wardrobe/FrontView.h"

using namespace engine;

namespace wardrobe {

namespace {

constexpr float Turn = 6.2831853f;
constexpr int Rows = 37, Guides = 8, Fine = 6;

// On her left, in millimetres: x and z are the model's, y counts from the eyes. At the parting, above the temple and at
// the temple; then x and z at fixed heights; then the tip.
struct Guide {
    Vec3 parting, above, temple;
    Vec2 at[5];
    Vec3 tip;
};
constexpr float Heights[5] = {5, -50, -115, -170, -240};
const Guide Left[Guides] = {
    {{16, 72, 143},
     {36, 65, 142},
     {55, 40, 133},
     {{62, 126}, {60, 118}, {64, 110}, {79, 104}, {79, 130}},
     {64, -325, 172}},
    {{16, 93, 122},
     {42, 91, 114},
     {73, 55, 104},
     {{87, 104}, {92, 102}, {96, 94}, {98, 94}, {98, 125}},
     {86, -348, 166}},
    {{16, 102, 100},
     {44, 102, 86},
     {79, 58, 72},
     {{96, 76}, {102, 78}, {110, 72}, {114, 78}, {114, 112}},
     {106, -338, 152}},
    {{16, 107, 80},
     {44, 106, 64},
     {80, 60, 46},
     {{97, 52}, {105, 54}, {116, 52}, {124, 62}, {126, 96}},
     {124, -312, 136}},
    {{16, 109, 66}, {43, 107, 48}, {79, 60, 26}, {{94, 22}, {98, 4}, {96, -40}, {96, -74}, {98, -96}}, {98, -330, -96}},
    {{16, 109, 44},
     {40, 104, 20},
     {69, 58, -8},
     {{80, -16}, {85, -22}, {90, -38}, {92, -70}, {92, -92}},
     {86, -350, -95}},
    {{10, 107, 22},
     {27, 96, -6},
     {43, 55, -40},
     {{49, -52}, {52, -54}, {54, -62}, {54, -80}, {52, -96}},
     {47, -365, -98}},
    {{0, 102, 4}, {0, 88, -24}, {0, 53, -54}, {{0, -66}, {0, -66}, {0, -70}, {0, -84}, {0, -98}}, {0, -370, -100}},
};

// Where hair begins, from the forehead past the ear to the nape.
const Vec3 Hairline[] = {{0, 74, 144}, {22, 73, 141}, {42, 66, 132}, {57, 47, 120},  {64, 25, 103},
                         {68, 11, 92}, {70, 2, 81},   {70, -1, 70},  {71, 5, 57},    {70, 13, 42},
                         {67, -1, 20}, {62, -36, 12}, {44, -62, -2}, {20, -70, -14}, {0, -72, -18}};
const Vec3 SkullMiddle(0, 18, 52);

// How the picture is divided: what lies below, five locks, and a ribbon.
constexpr float SheetEnd = .17f, LockWidth = .15f, RibbonAt = .94f;

Vec3 Spline(const Points& p, float at) {
    const int last = int(p.size()) - 1, i = std::clamp(int(at), 0, last - 1);
    const float t = at - float(i);
    auto point = [&](int k) { return p[size_t(std::clamp(k, 0, last))]; };
    const Vec3 a = point(i - 1), b = point(i), c = point(i + 1), d = point(i + 2);
    return b + .5f * t * (c - a + t * (2.f * a - 5.f * b + 4.f * c - d + t * (3.f * (b - c) + d - a)));
}

// A surface of hair: columns side by side, rows from the roots to the tips.
struct Grid {
    int Columns() const { return int(places.size()); }
    int Length() const { return int(places[0].size()); }
    Vec3 At(int c, int r) const {
        return places[size_t(std::clamp(c, 0, Columns() - 1))][size_t(std::clamp(r, 0, Length() - 1))];
    }
    std::vector<Points> places, normals;
    std::vector<std::vector<float>> lengths;  // from the root, in millimetres
};

struct Layer {
    float count, width;  // for each 100 mm, in millimetres
    float height, shade;
};

class Grower {
public:
    Grower(const Woman& her, const HairStyle& style) : her_(her), style_(style) {
        std::set<int> used;
        for (auto& face : her.Data().Body().faces) {
            if (face.group != 0) continue;
            for (int point : face.points) {
                const Vec3 p = her.Body()[size_t(point)];
                // Neither the inside of the mouth nor what is out of reach.
                if (p.y > her.Eye().y - 4.6f && std::abs(p.x) < 1.6f &&
                    glm::dot(her.Normals()[size_t(point)], p - Vec3(0, p.y, .35f)) > 0)
                    used.insert(point);
            }
        }
        skin_.assign(used.begin(), used.end());
        MeasureSkull();
    }

    Shape Grow() {
        switch (style_.kind) {
            case HairStyle::Loose:
                Loose();
                break;
            case HairStyle::Tail:
                Tied({0, 78, -46}), Tail();
                break;
            case HairStyle::Plait:
                Tied({6, -44, -42}), Plait();
                break;
            case HairStyle::Updo:
                Tied({0, 74, -50}), Bun();
                break;
            case HairStyle::Crop:
                Cap(2.5f), Cropped();
                break;
            case HairStyle::Afro:
                Cap(30), Cloud();
                break;
        }
        const bool dense = style_.kind == HairStyle::Crop || style_.kind == HairStyle::Afro;
        if (!dense && style_.fringe != HairStyle::Full) Down();
        if (style_.ribbon) Ribbon(11);
        // What lies on top is made last; drawn first, it hides the rest before that costs anything.
        std::vector<int> turned;
        for (size_t t = shape_.triangles.size(); t >= 3; t -= 3)
            turned.insert(turned.end(), &shape_.triangles[t - 3], &shape_.triangles[t - 3] + 3);
        shape_.triangles = std::move(turned);
        return std::move(shape_);
    }

private:
    Vec3 Place(Vec3 mm) const { return Vec3(mm.x, mm.y + her_.Eye().y * 100, mm.z) * .01f; }
    float Y(float y) const { return (y - her_.Eye().y) * 100; }

    // Her skin near a point, as a soft mean: single faces of the mesh don't show.
    struct Skin {
        Vec3 place{0}, normal{0};
    };
    Skin Below(Vec3 point) const {
        float nearest = 1e9f;
        for (int i : skin_) {
            const Vec3 off = her_.Body()[size_t(i)] - point;
            nearest = std::min(nearest, glm::dot(off, off));
        }
        const float close = std::sqrt(nearest);
        Skin skin;
        float sum = 0;
        for (int i : skin_) {
            const Vec3 off = her_.Body()[size_t(i)] - point;
            const float far = glm::dot(off, off);
            if (far > (close + .34f) * (close + .34f)) continue;
            const float weight = std::exp(-(far - nearest) / (.12f * (.05f + .6f * close)));
            sum += weight;
            skin.place += weight * her_.Body()[size_t(i)];
            skin.normal += weight * her_.Normals()[size_t(i)];
        }
        skin.place /= sum;
        skin.normal = Normalize(skin.normal * 1e3f);
        return skin;
    }

    // The way from the middle of the skull, to her left and up.
    static Vec3 Direction(float around, float up) {
        return {std::sin(around) * std::cos(up), std::sin(up), std::cos(around) * std::cos(up)};
    }
    void MeasureSkull() {
        const Vec3 middle = Place(SkullMiddle);
        for (int u = 0; u < Ups; ++u) {
            for (int a = 0; a < Arounds; ++a) {
                const Vec3 way = Direction(Turn * float(a) / Arounds, -1.2f + 2.77f * float(u) / (Ups - 1));
                float sum = 0, far = 0;
                for (int i : skin_) {
                    const Vec3 off = her_.Body()[size_t(i)] - middle;
                    const bool ear = std::abs(off.x) > .76f && off.y < .2f;
                    const float r = glm::length(off), facing = glm::dot(off, way) / r;
                    if (facing < .97f || r > 1.6f || ear) continue;
                    const float weight =
                        std::exp((facing - 1) * 260) * std::max(.02f, glm::dot(her_.Normals()[size_t(i)], way));
                    sum += weight, far += weight * r;
                }
                skull_[size_t(u)][size_t(a)] = sum > 1e-6f ? far / sum : 0;
            }
        }
        for (size_t a = 0; a < size_t(Arounds); ++a) {
            for (size_t u = 1; u < size_t(Ups); ++u) {
                if (skull_[u][a] == 0) skull_[u][a] = skull_[u - 1][a];
            }
            for (size_t u = Ups - 1; u-- > 0;) {
                if (skull_[u][a] == 0) skull_[u][a] = skull_[u + 1][a];
            }
        }
    }
    // On her skull in that direction, so many millimetres off.
    Vec3 OnSkull(Vec3 way, float off) const {
        way = glm::normalize(way);
        const float u = std::clamp((std::asin(std::clamp(way.y, -1.f, 1.f)) + 1.2f) / 2.77f, 0.f, .9999f) * (Ups - 1);
        const float a = (std::atan2(way.x, way.z) / Turn + 1) * Arounds;
        const size_t low = size_t(u), left = size_t(a) % Arounds, right = (left + 1) % Arounds;
        const float ta = a - std::floor(a);
        const float r = glm::mix(glm::mix(skull_[low][left], skull_[low][right], ta),
                                 glm::mix(skull_[low + 1][left], skull_[low + 1][right], ta), u - std::floor(u));
        return Place(SkullMiddle) + way * (r + off * .01f);
    }
    // How far a direction lies over the hairline, as an angle.
    static float Inside(Vec3 way) {
        static const auto line = [] {
            std::vector<Vec2> points;
            for (Vec3 p : Hairline) {
                const Vec3 off = glm::normalize(p - SkullMiddle);
                points.emplace_back(std::atan2(off.x, off.z), std::asin(off.y));
            }
            return Line(points);
        }();
        way = glm::normalize(way);
        return std::asin(std::clamp(way.y, -1.f, 1.f)) - line(std::abs(std::atan2(way.x, way.z)));
    }

    // What hangs goes over from her head to her chest. The neck has no say: locks would break where it ends.
    BoneWeight Weight(Vec3 p) const {
        const float hanging = Soft(-70, -178, Y(p.y));
        return Strongest({{Woman::Head, 1 - hanging}, {chest_, hanging}});
    }

    int Point(Vec3 place, Vec3 normal, Vec2 uv, Vec2 tone) {
        shape_.points.push_back(place);
        shape_.normals.push_back(normal);
        shape_.uvs.push_back(uv);
        shape_.tones.push_back(tone);
        shape_.source.push_back(0);
        shape_.weights.push_back(Weight(place));
        return int(shape_.points.size()) - 1;
    }
    // Seen from outside: down the left side, up the right one.
    void Quad(int a, int b, int c, int d) { shape_.triangles.insert(shape_.triangles.end(), {a, b, c, a, c, d}); }

    // A lock on a way of its own.
    struct Spot {
        Vec3 place, normal;
        float shade = 1;
        std::optional<Vec3> lit = {};  // as if it looked there
    };
    struct Look {
        float width;
        int lock;
        float shade, tone;
        bool flip = false;
        float from = 0, to = 1;  // of the picture's length
        float edge = .004f;      // that is left out of its width
    };
    void Strip(const std::vector<Spot>& way, const Look& look) {
        const float u = SheetEnd + LockWidth * float(look.lock % 5) + look.edge, wide = LockWidth - 2 * look.edge;
        const int last = int(way.size()) - 1;
        int before = -1;
        for (int r = 0; r <= last; ++r) {
            const Spot& spot = way[size_t(r)];
            const Vec3 along = way[size_t(std::min(r + 1, last))].place - way[size_t(std::max(r - 1, 0))].place;
            const Vec3 across = Normalize(glm::cross(spot.normal, along) * 1e3f);
            const float t = float(r) / float(last), v = 1 - glm::mix(look.from, look.to, t);
            const Vec3 half = across * (look.width * .005f * (1 - .3f * Soft(.6f, 1, t)));
            const Vec2 tone(look.shade * spot.shade * (.8f + .2f * Soft(0, .1f, t)), look.tone);
            const float u0 = look.flip ? u + wide : u, u1 = look.flip ? u : u + wide;
            const int a =
                Point(spot.place - half, spot.lit.value_or(Normalize(spot.normal - across * .35f)), {u0, v}, tone);
            const int b =
                Point(spot.place + half, spot.lit.value_or(Normalize(spot.normal + across * .35f)), {u1, v}, tone);
            if (before >= 0) Quad(before, a, b, before + 1);
            before = a;
        }
    }

    // Above the eyes the hair lies on the skull; below it keeps its distance from neck, shoulders and clothes.
    void Lay(Vec3& point, float length, float full) const {
        const Skin skin = Below(point);
        const float off = glm::dot(point - skin.place, skin.normal), up = Y(point.y), t = length / 520;
        const float lift = .04f + full * (.11f * Soft(0, .12f, t) + .08f * Soft(.10f, .36f, t));
        if (up > 0) point += skin.normal * (lift - off) * Soft(0, 25, up);
        // On her chest there is room for a coat.
        const float least = up > -90           ? .10f
                            : style_.front > 0 ? .16f
                            : point.z > .3f    ? .36f + .06f * Soft(-120, -170, up)
                                               : .135f;
        if (up <= 25 && off < least) point += skin.normal * (least - off);
    }

    // The surface between lines that run side by side. `cut` says where a line ends.
    Grid Span(const std::vector<Points>& lines, int rows, float first, float last,
              const std::function<bool(float line, Vec3 at)>& cut = {}) const {
        std::vector<Points> guides;
        for (size_t g = 0; g < lines.size(); ++g) {
            const Points& line = lines[g];
            Points fine;
            for (int i = 0; i <= 320; ++i) {
                fine.push_back(Spline(line, float(i) / 320 * float(line.size() - 1)));
                if (cut && i > 60 && cut(float(g) / float(lines.size() - 1), fine.back())) break;
            }
            std::vector<float> way{0};
            for (size_t i = 1; i < fine.size(); ++i) way.push_back(way.back() + glm::length(fine[i] - fine[i - 1]));
            Points even;
            size_t i = 1;
            for (int r = 0; r < rows; ++r) {
                const float t = float(r) / float(rows - 1), want = way.back() * (.45f * t + .55f * std::pow(t, 1.35f));
                while (i + 1 < way.size() && way[i] < want) ++i;
                even.push_back(glm::mix(fine[i - 1], fine[i],
                                        Clamp01((want - way[i - 1]) / std::max(1e-5f, way[i] - way[i - 1]))));
            }
            guides.push_back(even);
        }
        Grid grid;
        const int columns = int(std::lround((last - first) * Fine)) + 1;
        for (int c = 0; c < columns; ++c) {
            Points& column = grid.places.emplace_back();
            for (int r = 0; r < rows; ++r) {
                Points across;
                for (auto& guide : guides) across.push_back(guide[size_t(r)]);
                column.push_back(Spline(across, first + float(c) / Fine));
            }
        }
        return grid;
    }

    static void Measure(Grid& grid) {
        grid.lengths.assign(grid.places.size(), {0});
        for (size_t c = 0; c < grid.places.size(); ++c) {
            for (size_t r = 1; r < grid.places[c].size(); ++r)
                grid.lengths[c].push_back(grid.lengths[c].back() +
                                          100 * glm::length(grid.places[c][r] - grid.places[c][r - 1]));
        }
    }

    // They look away from `inside`.
    void SetNormals(Grid& grid, const std::function<Vec3(Vec3)>& inside) const {
        grid.normals.clear();
        for (int c = 0; c < grid.Columns(); ++c) {
            Points& column = grid.normals.emplace_back();
            for (int r = 0; r < grid.Length(); ++r) {
                const Vec3 p = grid.At(c, r), out = Normalize(p - inside(p));
                Vec3 normal = Normalize(
                    glm::cross(grid.At(c + 1, r) - grid.At(c - 1, r), grid.At(c, r + 1) - grid.At(c, r - 1)) * 1e3f);
                if (glm::dot(normal, out) < 0) normal = -normal;
                column.push_back(Normalize(normal + out * .6f));
            }
        }
    }
    std::function<Vec3(Vec3)> Neck() const {
        return [this](Vec3 p) { return Vec3(0, std::min(p.y, her_.Eye().y + .3f), .35f); };
    }

    // What was cut short reaches down to her shoulders, not into them: pushed out again it would fold.
    void EndOnShoulders(Grid& grid) const {
        constexpr float Slope = .6f;  // in rows for each column
        const int last = grid.Length() - 1;
        std::vector<float> ends;
        for (const Points& column : grid.places) {
            int row = 0;
            auto free = [&](Vec3 p) {
                const Skin skin = Below(p);
                return Y(p.y) > -90 || glm::dot(p - skin.place, skin.normal) > .2f;
            };
            while (row < last && free(column[size_t(row + 1)])) ++row;
            ends.push_back(float(row));
        }
        // In one soft curve.
        for (size_t c = 1; c < ends.size(); ++c) ends[c] = std::min(ends[c], ends[c - 1] + Slope);
        for (size_t c = ends.size() - 1; c-- > 0;) ends[c] = std::min(ends[c], ends[c + 1] + Slope);
        for (size_t c = 0; c < ends.size(); ++c) {
            const Points whole = grid.places[c];
            for (int r = 0; r <= last; ++r) grid.places[c][size_t(r)] = Spline(whole, ends[c] * float(r) / float(last));
        }
    }

    // Between two guides; `end` is how far below the eyes it may reach.
    Grid Surface(float side, float first, float last, float end) const {
        std::vector<Points> guides;
        for (int g = 0; g < Guides; ++g) {
            const Guide& guide = Left[g];
            Points line;
            auto add = [&](Vec3 p, bool mirrored) {
                // Behind, one side goes under the other.
                const float under = line.size() > 2 && g == Guides - 1 ? -6 * side : 0;
                line.push_back(Place(p * Vec3(mirrored ? side : 1, 1, 1) + Vec3(under, 0, 0)));
            };
            // Both sides reach over the parting a little.
            add(guide.parting - Vec3(side * 3.5f * (g < Guides - 2 ? 1.f : 0), 0, 0), false);
            add(guide.above, true);
            add(guide.temple, true);
            for (int k = 0; k < 5; ++k) add({guide.at[k].x, Heights[k], guide.at[k].y}, true);
            add(guide.tip, true);
            guides.push_back(line);
        }
        Grid grid = Span(guides, Rows, first, last, [&](float share, Vec3 at) {
            const float cut = style_.front == 0 ? end
                              : share < .45f    ? glm::mix(style_.front, style_.side, share / .45f)
                                                : glm::mix(style_.side, style_.nape, (share - .45f) / .55f);
            return Y(at.y) < -cut;
        });
        if (style_.front > 0) EndOnShoulders(grid);
        const int columns = grid.Columns();
        for (int round = 0; round < 4; ++round) {
            Measure(grid);
            for (int c = 0; c < columns; ++c) {
                const float full = glm::mix(.35f, 1.f, Clamp01((first + float(c) / Fine) / 1.3f));
                for (int r = 0; r < Rows; ++r)
                    Lay(grid.places[size_t(c)][size_t(r)], grid.lengths[size_t(c)][size_t(r)], full);
            }
            if (round == 3) break;
            const Grid before = grid;
            for (int c = 0; c < columns; ++c) {
                for (int r = 1; r + 1 < Rows; ++r) {
                    const bool edge = c == 0 || c == columns - 1;
                    Vec3& p = grid.places[size_t(c)][size_t(r)];
                    p = p * .4f + (before.At(c, r - 1) + before.At(c, r + 1)) * (edge ? .3f : .15f) +
                        (edge ? Vec3(0) : (before.At(c - 1, r) + before.At(c + 1, r)) * .15f);
                }
            }
        }
        Measure(grid);
        SetNormals(grid, Neck());
        // Waves are a function of the place round the head, so neighbours swing together.
        for (int c = 0; c < columns; ++c) {
            const float a = -Turn * .5f * (first + float(c) / Fine) / (Guides - 1);
            for (int r = 1; r < Rows; ++r) {
                const float length = grid.lengths[size_t(c)][size_t(r)], t = float(r) / (Rows - 1);
                // Behind, both sides lie close together.
                const float behind = Soft(5.3f, 7, first + float(c) / Fine);
                const float swing = style_.wave * .01f * Soft(90, 240, length) * (1 - .85f * behind);
                const float q = Turn * length / 150 + 1.6f * a +
                                .32f * (std::sin(2 * a + 1.3f) + .5f * std::sin(5 * a + .4f)) + (side > 0 ? .6f : 0);
                const Vec3 out = grid.normals[size_t(c)][size_t(r)];
                const Vec3 across = Normalize(glm::cross(out, Vec3(0, -1, 0))) * side;
                Vec3& p = grid.places[size_t(c)][size_t(r)];
                p += swing * (across * std::sin(q) + out * (.55f * std::cos(q) + .5f));
                p -= out * style_.turnIn * .01f * Soft(.80f, 1, t);
            }
        }
        SetNormals(grid, Neck());
        if (last == Guides - 1) {  // both sides meet behind
            for (Vec3& normal : grid.normals.back()) normal = Normalize(Vec3(0, normal.y, normal.z));
        }
        return grid;
    }

    // Dark and closed, below all locks.
    void Sheet(const Grid& grid, float deep, float shade) {
        const int columns = grid.Columns(), step = columns > 20 ? 3 : 2, rows = (grid.Length() + 1) / 2;
        const int first = int(shape_.points.size());
        int made = 0;
        for (int c = 0; c < columns; c += step, ++made) {
            if (c + step >= columns) c = columns - 1;
            for (int r = 0; r < grid.Length(); r += 2) {
                const Vec3 normal = grid.normals[size_t(c)][size_t(r)];
                Point(grid.At(c, r) - normal * .01f * (r < 3 ? .5f : deep), normal,
                      {.003f + (SheetEnd - .008f) * float(c) / float(columns - 1),
                       1 - float(r) / float(grid.Length() - 1)},
                      {shade, .5f});
            }
        }
        Join(first, made, rows);
    }
    // Columns of points, one after the other.
    void Join(int first, int columns, int rows) {
        for (int c = 0; c + 1 < columns; ++c) {
            for (int r = 0; r + 1 < rows; ++r) {
                const int a = first + c * rows + r, b = a + rows;
                Outwards(a, a + 1, b + 1, b);
            }
        }
    }
    void Outwards(int a, int b, int c, int d) {
        const Vec3 from = shape_.points[size_t(a)];
        const Vec3 normal = glm::cross(shape_.points[size_t(b)] - from, shape_.points[size_t(c)] - from) +
                            glm::cross(shape_.points[size_t(c)] - from, shape_.points[size_t(d)] - from);
        glm::dot(normal, shape_.normals[size_t(a)] + shape_.normals[size_t(c)]) > 0 ? Quad(a, b, c, d)
                                                                                    : Quad(a, d, c, b);
    }

    struct Way {
        Vec3 place, normal;
    };
    static Way On(const Grid& grid, float column, float row, float height) {
        const int c = std::clamp(int(column), 0, grid.Columns() - 2), r = std::clamp(int(row), 0, grid.Length() - 2);
        const float s = column - float(c), t = row - float(r);
        auto blend = [&](const std::vector<Points>& of) {
            auto line = [&](int k) { return glm::mix(of[size_t(k)][size_t(r)], of[size_t(k)][size_t(r + 1)], t); };
            return glm::mix(line(c), line(c + 1), s);
        };
        const Vec3 normal = Normalize(blend(grid.normals));
        return {blend(grid.places) + normal * height * .01f, normal};
    }

    // How far each column is from the first one, in millimetres: round the head at two fifths of the length.
    static std::vector<float> Widths(const Grid& grid) {
        const int row = grid.Length() * 2 / 5;
        std::vector<float> around{0};
        for (int c = 1; c < grid.Columns(); ++c)
            around.push_back(around.back() + 100 * glm::length(grid.At(c, row) - grid.At(c - 1, row)));
        return around;
    }

    // Strips of the surface that run together to locks.
    void Cards(const Grid& grid, std::initializer_list<Layer> layers, int seed, float locks = 32, float uneven = .16f) {
        const int rows = grid.Length();
        const std::vector<float> around = Widths(grid);
        auto columnAt = [&](float way) {
            way = std::clamp(way, 0.f, around.back());
            size_t i = 1;
            while (i + 1 < around.size() && around[i] < way) ++i;
            return float(i - 1) + (way - around[i - 1]) / std::max(.001f, around[i] - around[i - 1]);
        };
        int l = 0;
        for (const Layer& layer : layers) {
            ++l;
            const int count = std::max(1, int(layer.count * around.back() / 100));
            for (int i = 0; i < count; ++i) {
                const float middle = around.back() * (float(i) + .5f + .5f * (Chance(i, l, seed) - .5f)) / float(count);
                const int lock = int(middle / locks);
                const float heart =
                    std::min(around.back(), (float(lock) + .5f + .3f * (Chance(lock, seed) - .5f)) * locks);
                const float aside = std::abs(middle - heart) / locks * 2;
                // No two locks are equally long.
                const bool free = style_.kind != HairStyle::Loose || style_.front == 0;
                const float reach = free ? 1 - uneven * Chance(lock, seed, 3) - .3f * uneven * Chance(i, l, 13) : 1;
                const float height = layer.height + .42f * float(i % 3);
                const float shade = layer.shade * (1 - .24f * Clamp01(aside)),
                            tone = .5f + .46f * (Chance(i, l, 8) - .5f);
                const float u = SheetEnd + LockWidth * float(int(Chance(i, l, 7) * 5) % 5) + .004f,
                            wide = LockWidth - .008f;
                const bool flip = Chance(i, l, 9) > .5f;
                const int across = layer.width > 12 ? 2 : 1;
                int last = -1;
                for (int r = 0; r < rows; ++r) {
                    const float t = float(r) / float(rows - 1), together = (free ? .45f : .2f) * Soft(.45f, 1, t);
                    const float from = glm::mix(middle - layer.width / 2, heart, together),
                                to = glm::mix(middle + layer.width / 2, heart, together);
                    const float v = 1 - t, root = (.8f + .2f * Soft(0, .1f, t)) * (1 - .2f * Soft(.7f, 1, t));
                    int first = -1;
                    for (int k = 0; k <= across; ++k) {
                        const float s = float(k) / float(across);
                        const float column = columnAt(glm::mix(from, to, s));
                        const Way at = On(grid, column, t * reach * float(rows - 1), height);
                        const Vec3 side = Normalize((On(grid, column + .5f, t * reach * float(rows - 1), 0).place -
                                                     On(grid, column - .5f, t * reach * float(rows - 1), 0).place) *
                                                    1e3f);
                        const int point = Point(at.place, Normalize(at.normal + side * .56f * (s - .5f)),
                                                {u + wide * (flip ? 1 - s : s), v}, {shade * root, tone});
                        if (k == 0) first = point;
                    }
                    for (int k = 0; k < across && last >= 0; ++k)
                        Outwards(last + k, first + k, first + k + 1, last + k + 1);
                    last = first;
                }
            }
        }
    }

    // Locks that wind round their way down the surface.
    void Ringlets(const Grid& grid, std::initializer_list<Layer> layers, int seed) {
        int l = 0;
        const float wide = Widths(grid).back();
        for (const Layer& layer : layers) {
            ++l;
            const int count = std::max(1, int(layer.count * wide / 100));
            for (int i = 0; i < count; ++i) {
                const float column =
                    (float(i) + .5f + .7f * (Chance(i, l, seed) - .5f)) / float(count) * float(grid.Columns() - 1);
                const float reach = 1 - .30f * Chance(i, l, 3) * Chance(i, l, 4), turn = 56 + 32 * Chance(i, l, 5),
                            begin = Turn * Chance(i, l, 6), sense = Chance(i, l, 10) > .5f ? 1.f : -1.f;
                const float curl = style_.curl * (.8f + .4f * Chance(i, l, 12)) * .01f;
                std::vector<Spot> way;
                constexpr int Steps = 38;
                float length = 0;
                Vec3 before(0);
                for (int k = 0; k <= Steps; ++k) {
                    const float t = float(k) / Steps;
                    const Way at = On(grid, column, t * reach * float(Rows - 1), layer.height);
                    if (k > 0) length += 100 * glm::length(at.place - before);
                    before = at.place;
                    const float w = curl * Soft(0, 45, length) * (1 - .35f * Soft(.8f, 1, t)),
                                q = begin + Turn * length / turn;
                    const Vec3 down = Normalize((On(grid, column, t * reach * float(Rows - 1) + .5f, 0).place -
                                                 On(grid, column, t * reach * float(Rows - 1) - .5f, 0).place) *
                                                1e3f);
                    const Vec3 across = Normalize(glm::cross(at.normal, down) * 1e3f) * sense;
                    const Vec3 out = across * std::sin(q) + at.normal * std::cos(q);
                    const float bent = Soft(0, 45, length);
                    way.push_back({at.place + w * (across * .85f * std::sin(q) + at.normal * (1 + std::cos(q))),
                                   Normalize(at.normal + out * .9f * bent), 1 - .30f * bent * (1 - std::cos(q)) / 2});
                }
                Strip(way, {layer.width, int(Chance(i, l, 7) * 5), layer.shade, .5f + .46f * (Chance(i, l, 8) - .5f),
                            Chance(i, l, 9) > .5f});
            }
        }
    }

    void Loose() {
        const bool curls = style_.curl > 0;
        for (int side : {1, -1}) {
            constexpr float Over = 1.f / Fine;  // no gap between them
            // Long hair falls before the shoulder and behind it; what would lie on top ends above. The front is made
            // last.
            const std::vector<Vec3> parts =
                style_.front == 0
                    ? std::vector<Vec3>{{4 - Over, 7, 1e9f}, {3 - Over, 4 + Over, 185}, {0, 3 + Over, 1e9f}}
                    : std::vector<Vec3>{{0, 7, 1e9f}};
            int seed = side + 3;
            for (Vec3 part : parts) {
                const Grid grid = Surface(float(side), part.x, part.y, part.z);
                Sheet(grid, 2.5f, .60f);
                seed += 10;
                if (curls) {
                    Ringlets(grid, {{11, 14, 0, .74f}, {11, 11, 5, .90f}, {9, 8, 10, 1}}, seed);
                } else {
                    Cards(grid, {{8, 26, .3f, .78f}, {12, 16, 1.8f, .90f}, {11, 10, 3.2f, 1}}, seed, 32,
                          part.z < 1e9f ? .30f : .16f);
                }
            }
            if (style_.fringe == HairStyle::Curtain) Curtain(float(side));
            if (style_.fringe == HairStyle::None)
                Strands(float(side), {{14, 92, 118},
                                      {20, 78, 138},
                                      {38, 68, 140},
                                      {58, 40, 135},
                                      {69, 0, 125},
                                      {71, -45, 117},
                                      {68, -96, 117},
                                      {60, -128, 119}});
        }
        if (style_.fringe == HairStyle::Full) Fringe();
    }

    // Parted in the middle, it sweeps past the eyes to the cheek bones.
    void Curtain(float side) {
        auto line = [&](std::initializer_list<Vec3> points) { return Places(points, side); };
        Grid grid =
            Span({line({{1, 97, 118}, {0, 88, 143}, {0, 70, 157}, {22, 46, 161}, {44, 18, 153}, {59, -8, 142}}),
                  line({{1, 102, 108}, {14, 94, 136}, {32, 72, 150}, {50, 42, 149}, {63, 8, 140}, {72, -30, 129}}),
                  line({{1, 106, 94}, {24, 98, 122}, {46, 76, 137}, {63, 42, 135}, {76, 0, 125}, {81, -52, 118}}),
                  line({{1, 108, 82}, {34, 104, 105}, {60, 75, 121}, {77, 36, 118}, {88, -8, 111}, {92, -70, 108}})},
                 16, 0, 3);
        SetNormals(grid, Neck());
        Sheet(grid, 1.5f, .66f);
        Cards(grid, {{13, 20, .6f, .70f}, {17, 12, 1.8f, .79f}, {13, 7, 3, .86f}}, side > 0 ? 71 : 72, 22);
    }

    // Over the forehead, down to the brows.
    void Fringe() {
        std::vector<Points> lines;
        for (float x : {-62.f, -50.f, -34.f, -17.f, 0.f, 17.f, 34.f, 50.f, 62.f}) {
            const float s = x / 62, back = 30 * s * s * std::abs(s), end = 21 - 16 * s * s;
            lines.push_back({Place({x * .35f, 112 - 3 * std::abs(s), 88}),
                             Place({x * .62f, 104 - 8 * s * s, 122 - back * .4f}),
                             Place({x * .85f, 84 - 14 * s * s, 147 - back * .8f}),
                             Place({x * 1.02f, 55 - 8 * s * s, 158 - back}), Place({x * 1.08f, end, 160 - back})});
        }
        Grid grid = Span(lines, 14, 0, 8);
        SetNormals(grid, Neck());
        Sheet(grid, 1.5f, .66f);
        Cards(grid, {{13, 18, .6f, .82f}, {17, 11, 1.8f, .93f}, {13, 7, 3, 1}}, 81, 17);
    }

    // A soft edge of the hair beside the face, and a fine strand before it.
    void Strands(float side, const Points& line) {
        for (int k = 0; k < 2; ++k) {
            std::vector<Spot> way;
            for (int r = 0; r <= 32; ++r) {
                const float t = float(r) / 32 * (1 - .3f * float(k));
                Vec3 p = Spline(line, t * float(line.size() - 1));
                p += Vec3(3.5f * float(k) * t, 0, -5.f * float(k) * t + 2 * std::sin(5 * t + float(k)));
                const Vec3 free = p * Vec3(side, 1, 1);
                // It comes out from under the hairline: no end is seen.
                const Vec3 from = free - SkullMiddle;
                const float inside = Inside(from);
                const float off = -4 + 4.6f * Soft(.04f, -.05f, inside) + 2.7f * Soft(0, -.4f, inside);
                p = glm::mix(Place(free), OnSkull(from, off), Soft(-10, 25, free.y));
                way.push_back({p, Normalize(p - Neck()(p))});
            }
            Strip(way, {.width = k == 0 ? 16.f : 5.f,
                        .lock = k,
                        .shade = .92f + .08f * float(k),
                        .tone = .5f + .2f * (Chance(k, 4) - .5f),
                        .edge = .025f});
            if (k == 0) Cross(way);
        }
    }

    // A second strip through a free strand, so that it is never seen just edge-on. Its upper end stays in the skin.
    void Cross(const std::vector<Spot>& way) {
        constexpr float Width = 9;
        std::vector<Spot> spots;
        for (size_t r = 0; r < way.size(); ++r) {
            const Spot& spot = way[r];
            const Vec3 along = way[std::min(r + 1, way.size() - 1)].place - way[r > 0 ? r - 1 : 0].place;
            const float sunk = Width * .005f * Soft(.5f, .2f, float(r) / float(way.size() - 1));
            spots.push_back({spot.place - spot.normal * sunk, Normalize(glm::cross(spot.normal, along) * 1e3f),
                             spot.shade, Normalize(spot.normal + Vec3(0, 0, 2))});
        }
        Strip(spots, {.width = Width, .lock = 0, .shade = .92f, .tone = .5f, .edge = .025f});
    }

    // Hair that is too short to be combed along: without it her forehead would end in one clean edge.
    void Down() {
        constexpr int Count = 26;
        for (int i = 0; i < Count; ++i) {
            const float at = 5 * std::abs(2 * (float(i) + .5f) / Count - 1), side = i < Count / 2 ? -1.f : 1.f;
            const Vec3 root = (Spline({std::begin(Hairline), std::end(Hairline)}, at) - SkullMiddle) * Vec3(side, 1, 1);
            const Vec3 way = glm::normalize(root), back = Normalize(Vec3(way.x * .4f, .8f, -.6f));
            std::vector<Spot> spots;
            for (float t : {0.f, .5f, 1.f}) {
                const Vec3 place = glm::normalize(way + back * (.17f * t - .045f - .02f * Chance(i, 1)));
                spots.push_back({OnSkull(place, .3f + 3.2f * t * (1 - t)), place});
            }
            Strip(spots, {12, i, .9f, .5f, Chance(i, 2) > .5f, 0, .11f});
        }
    }

    // Combed back from the hairline to a knot.
    void Tied(Vec3 knot) {
        const Vec3 to = glm::normalize(knot - SkullMiddle);
        constexpr int Across = 15, Long = 17;  // odd: a sheet takes every second row, to the last
        for (float side : {1.f, -1.f}) {
            std::vector<Points> lines;
            for (int i = 0; i < Across; ++i) {
                const Vec3 from = glm::normalize((Hairline[i] - SkullMiddle) * Vec3(side, 1, 1));
                // Over the crown or past the ear, and from all sides into the knot.
                const Vec3 over = glm::normalize(Vec3(from.x * 1.3f, from.y + .75f * Soft(-.3f, .8f, from.z), -.25f) +
                                                 to * .6f * Soft(.2f, -.4f, from.z));
                const Vec3 goal = glm::normalize(to + .015f * (over - to * glm::dot(over, to)));
                Points line;
                for (int r = 0; r < Long; ++r) {
                    const float t = float(r) / (Long - 1);
                    const Vec3 way = from * (1 - t) * (1 - t) + over * 2.f * t * (1 - t) + goal * t * t;
                    line.push_back(OnSkull(way, .8f + 5.5f * Soft(.03f, .5f, t)));
                }
                lines.push_back(line);
            }
            Grid grid = Span(lines, Long, 0, Across - 1);
            SetNormals(grid, [&](Vec3) { return Place(SkullMiddle); });
            Sheet(grid, .8f, .72f);
            Cards(grid, {{17, 20, .3f, .84f}, {20, 13, .9f, .93f}, {12, 8, 1.5f, 1}}, side > 0 ? 31 : 32, 24);
            Strands(side, {{34, 84, 120},
                           {50, 60, 130},
                           {62, 30, 129},
                           {71, -8, 118},
                           {73, -50, 112},
                           {69, -92, 113},
                           {62, -122, 117}});
        }
    }

    // Round a line of places; `wide` is its radius.
    Grid Tube(const Points& line, const std::function<float(float)>& wide, int columns, int rows) const {
        Grid grid;
        grid.places.assign(size_t(columns) + 1, {});
        grid.normals = grid.places;
        Vec3 front(0, 0, 1);
        for (int r = 0; r < rows; ++r) {
            const float t = float(r) / float(rows - 1), at = t * float(line.size() - 1);
            const Vec3 p = Spline(line, at),
                       along = Normalize((Spline(line, std::min(at + .05f, float(line.size() - 1))) -
                                          Spline(line, std::max(at - .05f, 0.f))) *
                                         1e3f);
            front = Normalize((front - along * glm::dot(front, along)) * 1e3f);
            const Vec3 side = glm::cross(along, front);
            for (int c = 0; c <= columns; ++c) {
                const float a = Turn * float(c) / float(columns);
                const Vec3 out = front * std::cos(a) + side * std::sin(a);
                grid.places[size_t(c)].push_back(p + out * wide(t) * .01f);
                grid.normals[size_t(c)].push_back(out);
            }
        }
        return grid;
    }
    Points Places(std::initializer_list<Vec3> points, float side = 1) const {
        Points line;
        for (Vec3 p : points) line.push_back(Place(p * Vec3(side, 1, 1)));
        return line;
    }

    void Tail() {
        const Points line = Places({{0, 74, -30},
                                    {4, 92, -66},
                                    {22, 92, -92},
                                    {56, 56, -104},
                                    {92, -8, -82},
                                    {114, -70, -44},
                                    {125, -122, 22},
                                    {120, -196, 106},
                                    {104, -264, 154},
                                    {94, -318, 172}});
        const Grid grid = Tube(
            line, [](float t) { return glm::mix(glm::mix(11.f, 33.f, Soft(0, .35f, t)), 4.f, Soft(.5f, 1, t)); }, 18,
            Rows);
        Sheet(grid, 3, .62f);
        Cards(grid, {{9, 26, .4f, .80f}, {12, 16, 2, .92f}, {9, 10, 3.4f, 1}}, 41, 30);
        Band(line, 13);
    }

    // A band of hair that holds it together.
    void Band(const Points& line, float wide) {
        Grid grid = Tube(
            {Spline(line, .25f), Spline(line, .5f), Spline(line, .75f)},
            [=](float t) { return wide + 2 * std::sin(t * 3.14f); }, 14, 7);
        Sheet(grid, -2, .55f);
    }

    void Plait() {
        // On her shoulder there is room for a jacket's lapel.
        const Points line = Places({{4, -38, -26},
                                    {30, -76, -54},
                                    {70, -104, -18},
                                    {101, -146, 58},
                                    {103, -218, 134},
                                    {88, -292, 172},
                                    {76, -372, 190}});
        for (int rope = 0; rope < 3; ++rope) {
            constexpr int Steps = 72;
            Points own;
            std::vector<float> depths;
            for (int i = 0; i <= Steps; ++i) {
                const float t = float(i) / Steps, at = t * float(line.size() - 1);
                const Vec3 p = Spline(line, at),
                           along = Normalize((Spline(line, at + .02f) - Spline(line, at - .02f)) * 1e3f),
                           out = Normalize(p - Neck()(p)), across = Normalize(glm::cross(out, along) * 1e3f);
                const float q = Turn * (6.5f * t + float(rope) / 3), slim = 1 - .35f * Soft(.6f, 1, t);
                own.push_back(p + .01f * slim * (across * 13.5f * std::sin(q) + out * 9.f * std::sin(2 * q)));
            }
            const Grid grid = Tube(
                own, [](float t) { return 12.5f * (1 - .4f * Soft(.6f, 1, t)); }, 10, Steps - 4);
            // Closed, but with the strands of a lock.
            const int rows = grid.Length(), first = int(shape_.points.size());
            for (int c = 0; c < grid.Columns(); ++c) {
                for (int r = 0; r < rows; ++r) {
                    const Vec3 p = grid.At(c, r),
                               middle = Spline(line, float(r) / float(rows - 1) * float(line.size() - 1));
                    const float deep = 100 * glm::dot(p - middle, Normalize(middle - Neck()(middle)));
                    const float u = SheetEnd + LockWidth * float(rope) + .03f, t = float(r) / float(rows - 1);
                    const float turned = std::abs(2 * float(c) / float(grid.Columns() - 1) - 1);
                    Point(p, grid.normals[size_t(c)][size_t(r)], {u + (LockWidth - .06f) * turned, .86f - .76f * t},
                          {.58f + .42f * Soft(-4, 16, deep), .42f + .08f * float(rope)});
                }
            }
            Join(first, grid.Columns(), rows);
        }
        const Points end = Places({{78, -350, 184}, {76, -372, 190}, {74, -402, 195}, {73, -436, 196}});
        const Grid tuft = Tube(
            end, [](float t) { return 8 + 6 * std::sin(t * 2.6f); }, 12, 12);
        Cards(tuft, {{22, 14, 0, .85f}, {22, 9, 1, 1}}, 51, 20);
        Band(Places({{79, -346, 182}, {78, -356, 185}, {77, -366, 188}, {76, -376, 191}}), 9);
    }

    // Two turns of a rope, one on the other.
    void Bun() {
        for (int layer = 0; layer < 2; ++layer) {
            Points line;
            const Vec3 knot(0, 82, -56), way = glm::normalize(knot - SkullMiddle);
            const Vec3 side(1, 0, 0), up = glm::cross(way, side);
            for (int i = 0; i <= 40; ++i) {
                const float t = float(i) / 40, a = Turn * 1.15f * t + float(layer) * 2.4f, r = layer == 0 ? 26.f : 13.f;
                line.push_back(Place(knot + way * (4.f + 15.f * float(layer) + 3 * std::sin(3 * a)) +
                                     r * (side * std::cos(a) + up * std::sin(a))));
            }
            const Grid grid = Tube(
                line, [&](float t) { return (layer == 0 ? 17.f : 15.f) * (.75f + .25f * std::sin(3.14f * t)); }, 12,
                30);
            Sheet(grid, 1, .62f);
            Cards(grid, {{14, 22, .4f, .84f}, {16, 12, 1.6f, .95f}}, 61 + layer, 26);
        }
    }

    // Over the head from ear to ear.
    void Ribbon(float off) {
        constexpr int Steps = 40;
        int before = -1;
        for (int i = 0; i <= Steps; ++i) {
            const float a = glm::mix(-1.72f, 1.72f, float(i) / Steps);
            const float slim = 1 - .45f * std::pow(std::abs(a) / 1.72f, 2.f);
            int first = -1;
            for (int k = 0; k < 4; ++k) {
                const float across = (float(k) - 1.5f) / 1.5f * .115f * slim, lean = .34f;
                const Vec3 round(std::sin(a), std::cos(a) * std::cos(lean), std::cos(a) * std::sin(lean));
                const Vec3 way = glm::normalize(round + across * Vec3(0, -std::sin(lean), std::cos(lean)));
                const int point = Point(OnSkull(way, k == 0 || k == 3 ? off - 4 : off), way,
                                        {RibbonAt + .02f + .008f * float(k), .05f + .9f * float(i) / Steps}, {1, .5f});
                if (k == 0) first = point;
            }
            for (int k = 0; k < 3 && before >= 0; ++k) Outwards(before + k, first + k, first + k + 1, before + k + 1);
            before = first;
        }
    }

    // What covers the scalp, thin at the hairline.
    void Cap(float thick) {
        constexpr int Across = 48, Up = 12;
        const int first = int(shape_.points.size());
        for (int c = 0; c <= Across; ++c) {
            const float a = Turn * (float(c) / Across - .5f);
            const float low = -Inside(Direction(a, 0));  // the hairline's angle there
            for (int r = 0; r <= Up; ++r) {
                const float t = float(r) / Up, up = glm::mix(low - .03f, Turn / 4, std::pow(t, 1.2f));
                const Vec3 way = Direction(a, up);
                Point(OnSkull(way, .8f + (thick - .8f) * Soft(0, .3f, t)), way,
                      {.003f + (SheetEnd - .008f) * std::abs(2 * float(c) / Across - 1), .30f + .70f * t}, {.62f, .5f});
            }
        }
        Join(first, Across + 1, Up + 1);
    }

    // Evenly spread over what is above the hairline, from the nape up.
    std::vector<Vec3> Roots(int count, float over) const {
        std::vector<Vec3> ways;
        for (int i = 0; i < count; ++i) {
            const float y = 1 - 1.85f * (float(i) + .5f) / float(count), r = std::sqrt(std::max(0.f, 1 - y * y));
            const Vec3 way(r * std::sin(2.39996f * float(i)), y, r * std::cos(2.39996f * float(i)));
            if (Inside(way) > over) ways.push_back(way);
        }
        std::sort(ways.begin(), ways.end(), [](Vec3 a, Vec3 b) { return a.y < b.y; });
        return ways;
    }

    // Short hair: each tuft lies along the skull on its own way.
    void Cropped() {
        const auto& cut = style_.cut;
        const Vec3 whorl = glm::normalize(Vec3(.10f, .86f, -.42f));
        int layer = 0;
        for (auto [count, width, height, shade] :
             {Layer{520, 15, 0, .78f}, Layer{620, 11, .45f, .90f}, Layer{420, 7, 1, 1}}) {
            ++layer;
            int i = 0;
            for (Vec3 root : Roots(int(count), .02f)) {
                ++i;
                const float chance = Chance(i, layer), other = Chance(i, layer, 2) - .5f;
                const float top = Soft(.25f, .62f, root.y + .16f * Soft(0, .8f, root.z)),
                            front = top * Soft(.25f, .75f, root.z);
                const float behind = Soft(.1f, -.5f, root.z) * (1 - top);
                float length =
                    glm::mix(glm::mix(cut.sides, cut.nape, behind), glm::mix(cut.top, cut.fringe, front), top);
                // Beside and behind, it is combed down to the hairline: tips on the way there would look like shingles.
                length += 90 * std::max(0.f, Inside(root)) * (1 - top);
                length *= .82f + .36f * chance;
                const float body = cut.body * glm::mix(.25f, 1.f, top) * (.5f + height);
                // From the whorl outwards, the top forward and aside.
                Vec3 comb = glm::mix(root - whorl * glm::dot(root, whorl), Vec3(0, -1, -.25f), 1 - top);
                comb = Normalize(comb * 1e3f);
                comb = glm::mix(comb, Normalize(Vec3(-cut.sweep, -.1f, 1 - .6f * std::abs(cut.sweep))), .8f * top);
                comb += Vec3(other, Chance(i, layer, 3) - .5f, Chance(i, layer, 5) - .5f) * cut.tousled;
                std::vector<Spot> spots;
                constexpr int Steps = 8;
                Vec3 way = root, place = OnSkull(way, 1);
                for (int k = 0; k <= Steps; ++k) {
                    const float t = float(k) / Steps;
                    const float off = 1 + height + body * (Soft(0, .45f, t) + cut.tousled * t * chance);
                    place = OnSkull(way, off);
                    spots.push_back({place, Normalize(way + .25f * Vec3(0, 1, 0))});
                    const Vec3 along = Normalize((comb - way * glm::dot(comb, way)) * 1e3f);
                    way =
                        glm::normalize(way + along * (length / Steps / 100 / glm::length(place - Place(SkullMiddle))));
                }
                Strip(spots, {width, i, shade * (1 - .16f * front), .5f + .4f * (Chance(i, layer, 8) - .5f),
                              chance > .5f, .5f, 1});
            }
        }
    }

    static float Bumps(Vec3 way) { return 7 * (Noise(way * 4.5f + 7.f, 2) - .5f); }
    // Countless small curls that hold each other up: shells over shells, each a little thinner.
    void Cloud() {
        constexpr int Across = 22, Up = 15, Shells = 6;  // for each side
        for (int k = 0; k < 2 * Shells; ++k) {
            const int shell = k / 2, first = int(shape_.points.size());
            const float outer = float(shell) / (Shells - 1), thick = 20 + 21 * std::pow(outer, .8f);
            for (int c = 0; c <= Across; ++c) {
                const float a = Turn * .5f * (float(c) / Across - float(k % 2)), low = -Inside(Direction(a, 0));
                for (int r = 0; r <= Up; ++r) {
                    const float t = float(r) / Up, up = glm::mix(low - .02f, Turn / 4, t);
                    const Vec3 way = Direction(a, up);
                    const Vec2 uv(SheetEnd + .04f + 5 * LockWidth * .9f * float(c) / Across,
                                  (shell < 3 ? .52f : .02f) + .02f * float(shell % 3) + .38f * t);
                    Point(OnSkull(way, 2 + (thick + Bumps(way)) * Soft(-.08f, .20f, up - low)), way, uv,
                          {.66f + .30f * outer, 0});
                }
            }
            Join(first, Across + 1, Up + 1);
        }
        // Small ones lie over the hairline, which would be one clean edge.
        for (int n = 0; n < 420; ++n) {
            const float a = Turn * (float(n) + Chance(n, 7)) / 420, low = -Inside(Direction(a, 0));
            const Vec3 way = Direction(a, low + .05f * (Chance(n, 8) - .35f));
            Vec3 along = Vec3(Chance(n, 9), Chance(n, 10), Chance(n, 11)) - .5f;
            along = Normalize((along - way * glm::dot(along, way)) * 1e3f);
            const float size = 6 + 6 * Chance(n, 12), v = .52f + .4f * Chance(n, 13);
            std::vector<Spot> spots;
            for (float s : {-1.f, 1.f})
                spots.push_back({OnSkull(way, 3 + 4 * Chance(n, 14)) + along * s * size * .005f, way});
            Strip(spots, {size, n, .75f, 0, false, 1 - v, 1 - v - size * .0023f});
        }
        // Some stand on edge: they make the outline.
        int i = 0;
        for (Vec3 root : Roots(900, .08f)) {
            ++i;
            const float off = 2 + (31 + 8 * Chance(i, 1) + Bumps(root)) * Soft(-.08f, .20f, Inside(root));
            Vec3 along = Vec3(Chance(i, 2), Chance(i, 3), Chance(i, 4)) - .5f;
            along = Normalize((along - root * glm::dot(along, root)) * 1e3f);
            const float size = 9 + 6 * Chance(i, 5);
            std::vector<Spot> spots;
            for (float s : {-1.f, 1.f})
                spots.push_back({OnSkull(root, off) + root * s * size * .005f, glm::cross(root, along), 1, root});
            const float v = .40f * Chance(i, 6);
            Strip(spots, {size, i, .96f, 0, false, 1 - v, 1 - v - size * .0023f});
        }
    }

    static constexpr int Ups = 40, Arounds = 72;
    const Woman& her_;
    const HairStyle& style_;
    const int chest_ = int(her_.Find("Bip01 Spine2"));
    std::vector<int> skin_;
    std::array<std::array<float, Arounds>, Ups> skull_{};
    Shape shape_;
};

}  // namespace

const HairStyle* FindHairStyle(const std::string& source) {
    using Style = HairStyle;
    static const std::map<std::string, HairStyle> styles = {
        {"grown long waves", {.wave = 14}},
        {"grown curtain bangs", {.wave = 11, .fringe = Style::Curtain}},
        {"grown bob", {.front = 120, .side = 104, .nape = 84, .turnIn = 12}},
        {"grown long bob", {.front = 165, .side = 150, .nape = 130, .wave = 3, .turnIn = 8}},
        {"grown shag", {.front = 200, .side = 185, .nape = 170, .wave = 7, .fringe = Style::Full}},
        {"grown ringlets", {.front = 185, .side = 180, .nape = 170, .curl = 10}},
        {"grown curls", {.wave = 4, .curl = 9}},
        {"grown wild curls", {.wave = 8, .curl = 8}},
        {"grown ponytail", {.kind = Style::Tail}},
        {"grown plait", {.kind = Style::Plait}},
        {"grown updo", {.kind = Style::Updo, .ribbon = Rgb(.93f, .88f, .82f)}},
        {"grown labyrinth curls", {.wave = 3, .curl = 6.5f}},
        {"grown afro", {.kind = Style::Afro}},
        {"grown tousled crop", {.kind = Style::Crop, .cut = {52, 28, 17, 46, 9, .25f, .45f}}},
        {"grown schoolyard crop", {.kind = Style::Crop, .cut = {70, 44, 20, 58, 7, .12f, .12f}}},
        {"grown pixie", {.kind = Style::Crop, .cut = {88, 36, 18, 92, 11, .72f, .10f}}},
        {"grown undercut", {.kind = Style::Crop, .cut = {74, 9, 8, 62, 10, .55f, .22f}}},
    };
    auto found = styles.find(source);
    return found == styles.end() ? nullptr : &found->second;
}

Shape GrowHair(const Woman& her, const HairStyle& style) {
    return Grower(her, style).Grow();
}

Picture PaintHair(Rgb color, const HairStyle& style) {
    constexpr int Width = 1024, Height = 1024;
    Picture picture{Width, Height, std::vector<uint8_t>(size_t(Width * Height) * 4)};
    const bool afro = style.kind == HairStyle::Afro, curls = style.curl > 0,
               open = style.kind == HairStyle::Loose && style.front == 0,
               blunt = style.kind == HairStyle::Loose && !open && !curls;
    // The tufts of a crop are narrow: each has one tip.
    const int tufts = style.kind == HairStyle::Crop ? 1 : 4;
    const float together = blunt ? 0 : tufts == 1 ? .85f : .6f;
    std::vector<Vec4> texels(size_t(Width * Height), Vec4(color * .70f, 0));
    auto at = [&](int x, int y) -> Vec4& { return texels[size_t((Height - 1 - y) * Width + x)]; };
    auto draw = [&](float x, float y, float half, Rgb tone, int from, int to) {
        if (y < 0 || y >= Height) return;
        for (int px = std::max(from, int(x - half - 1)); px <= std::min(to, int(x + half + 1)); ++px) {
            const float cover = Clamp01(half + .5f - std::abs(float(px) + .5f - x));
            Vec4& texel = at(px, int(y));
            if (cover > 0) texel = Vec4(glm::mix(Rgb(texel), tone, cover), std::max(texel.w, cover));
        }
    };
    for (int lock = 0; lock < 5; ++lock) {
        const float left = (SheetEnd + LockWidth * float(lock)) * Width + 3, wide = LockWidth * Width - 6;
        const int from = int(left), to = int(left + wide);
        // Tiny curls, or strand by strand; the dark ones first.
        for (int i = 0; i < 3600 && afro; ++i) {
            // The upper half is dense.
            const bool dense = i % 7 != 0;
            const float order = float(i) / 3600, r = 5 + 5 * Chance(i, lock, 2),
                        squeeze = .55f + .45f * Chance(i, lock, 9);
            const Vec2 middle(left + wide * Chance(i, lock, 1), Height * .5f * (Chance(i, lock, 5) + (dense ? 0 : 1)));
            const float begin = Turn * Chance(i, lock, 6), lean = Turn * Chance(i, lock, 7);
            for (float a = 0; a < 5; a += .35f / r) {
                const Vec2 p(std::cos(a + begin), squeeze * std::sin(a + begin));
                const Vec2 q(p.x * std::cos(lean) - p.y * std::sin(lean), p.x * std::sin(lean) + p.y * std::cos(lean));
                // Each has its own light from above.
                const Rgb tone =
                    color * (.70f + .60f * order + .36f * q.y) + .32f * order * std::pow(std::max(0.f, q.y), 2.f);
                draw(middle.x + r * q.x, middle.y - r * q.y, 1 + .5f * order, tone, from - 4, to + 4);
            }
        }
        const int strands = afro ? 0 : curls ? 74 : 150;
        for (int i = 0; i < strands; ++i) {
            const float order = float(i) / float(strands - 1), x0 = Chance(i, lock, 1);
            const float half = .6f + .9f * Chance(i, lock, 2);
            const Rgb tone = color * 1.04f * (.72f + .42f * order + .16f * (Chance(i, lock, 3) - .5f)) *
                             glm::mix(Rgb(1.05f, 1, .94f), Rgb(.96f, 1, 1.04f), Chance(i, lock, 4));
            const float bunch = Noise(Vec3(x0 * 7, 1, float(lock))), begin = .035f * Chance(i, lock, 5),
                        end = 1 - (blunt ? .05f : .12f) * Chance(i, lock, 6) - (open ? .08f * bunch * bunch : .01f);
            const float bend = 6 * (Chance(i, lock, 7) - .5f), phase = Turn * Chance(i, lock, 8);
            // Tips run together: single ones would be drawn as dots.
            const int tuft = int(x0 * float(tufts));
            const float heart = (float(tuft) + .3f + .4f * Chance(tuft, lock, 9)) / float(tufts);
            for (int y = int(begin * Height); y < int(end * Height); ++y) {
                const float t = float(y) / Height;
                const float x = glm::mix(x0, heart, together * Soft(end - .24f, end, t));
                draw(left + wide * (.03f + .94f * x) + bend * std::sin(4 * t + phase), float(y),
                     half * Soft(end + .01f, end - .07f, t) + (blunt ? .12f : .45f), tone, from, to);
            }
        }
    }
    for (int y = 0; y < Height; ++y) {
        const float t = (float(y) + .5f) / Height;
        for (int x = 0; x < int(SheetEnd * Width); ++x) {
            const float across = (float(x) + .5f) / (SheetEnd * Width);
            const float fine = Noise(Vec3(float(x) * .55f, t * 5, 3)),
                        broad = Noise(Vec3(float(x) * .13f, t * 2.5f, 9));
            float light = .56f + .26f * fine + .24f * broad, alpha = 1;
            if (afro) light = .25f + .5f * Noise(Vec3(float(x) * .30f, t * 150, 5), 2);
            if (style.kind == HairStyle::Crop || afro) {
                alpha = Soft(0, .05f, .70f - t - .05f * Noise(Vec3(across * 40, 2, 0)));
            } else if (style.kind == HairStyle::Loose) {
                // It ends before the locks do, in no straight line.
                const float end = open ? .70f + .08f * Noise(Vec3(across * 26, 2, 0)) : .90f;
                alpha = Soft(end + .03f, end - .03f, t) * Soft(.0f, .07f, across);
            }
            at(x, y) = Vec4(color * light, alpha);
        }
        const Vec4 last(style.ribbon.value_or(color) * (.95f + .05f * std::sin(t * 400)), style.ribbon ? 1 : 0);
        for (int x = int(RibbonAt * Width); x < Width; ++x) at(x, y) = last;
    }
    for (size_t i = 0; i < texels.size(); ++i) {
        for (int c = 0; c < 4; ++c) picture.rgba[i * 4 + size_t(c)] = uint8_t(255 * Clamp01(texels[i][c]) + .5f);
    }
    return picture;
}

}  // namespace wardrobe
