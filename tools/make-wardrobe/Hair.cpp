#include "make-wardrobe/Hair.h"

using namespace engine;

namespace wardrobe {

namespace {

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
     {{62, 126}, {60, 118}, {64, 110}, {80, 104}, {84, 132}},
     {72, -325, 172}},
    {{16, 93, 122},
     {42, 91, 114},
     {73, 55, 104},
     {{87, 104}, {92, 102}, {98, 90}, {104, 90}, {106, 120}},
     {96, -335, 162}},
    {{16, 102, 100},
     {44, 102, 86},
     {79, 58, 72},
     {{96, 76}, {102, 78}, {108, 70}, {106, 84}, {106, 112}},
     {102, -325, 146}},
    {{16, 107, 80},
     {44, 106, 64},
     {80, 60, 46},
     {{97, 52}, {104, 60}, {106, 72}, {104, 94}, {108, 112}},
     {108, -310, 140}},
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

Vec3 Smooth(const Points& p, float at) {
    const int last = int(p.size()) - 1, i = std::clamp(int(at), 0, last - 1);
    const float t = at - float(i);
    auto point = [&](int k) { return p[size_t(std::clamp(k, 0, last))]; };
    const Vec3 a = point(i - 1), b = point(i), c = point(i + 1), d = point(i + 2);
    return b + .5f * t * (c - a + t * (2.f * a - 5.f * b + 4.f * c - d + t * (3.f * (b - c) + d - a)));
}

// A part of the hair on one side: a grid of columns, from the face towards the back, with rows from the parting to the
// tips.
struct Side {
    int Columns() const { return int(places.size()); }
    std::vector<Points> places, normals;  // by column
    std::vector<std::vector<float>> lengths;
    std::vector<std::vector<std::map<int, float>>> bones;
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
    }

    Shape Grow() {
        for (int side : {1, -1}) {
            constexpr float Over = 1.f / Fine;  // no gap between them
            // Long hair falls before the shoulder and behind it; what would lie on top ends above.
            const std::vector<Vec3> parts =
                style_.front == 0
                    ? std::vector<Vec3>{{0, 3 + Over, 1e9f}, {3 - Over, 4 + Over, 165}, {4 - Over, 7, 1e9f}}
                    : std::vector<Vec3>{{0, 7, 1e9f}};
            for (Vec3 part : parts) {
                const Side grid = Surface(float(side), part.x, part.y, part.z);
                Sheet(grid, side);
                Cards(grid, side);
            }
        }
        return std::move(shape_);
    }

private:
    float Y(float y) const { return (y - her_.Eye().y) * 100; }

    size_t Nearest(Vec3 point) const {
        float nearest = 1e9f;
        size_t best = 0;
        for (int i : skin_) {
            const Vec3 off = her_.Body()[size_t(i)] - point;
            if (float far = glm::dot(off, off); far < nearest) nearest = far, best = size_t(i);
        }
        return best;
    }

    // Above the eyes the hair lies on the skull; below it keeps its distance from neck, shoulders and clothes.
    void Lay(Vec3& point, float t) const {
        const size_t near = Nearest(point);
        const Vec3 normal = her_.Normals()[near];
        const float off = glm::dot(point - her_.Body()[near], normal), up = Y(point.y);
        const float lift = .035f + .055f * Soft(0, .2f, t) + .06f * Soft(.12f, .38f, t);
        if (up > 0) {
            point += normal * (lift - off) * Soft(0, 25, up);
        }
        const float least = up > -90 ? .10f : point.z > .3f ? .20f : .13f;
        if (const float now = glm::dot(point - her_.Body()[near], normal); up <= 25 && now < least)
            point += normal * (least - now);
    }

    // Between two guides; `end` is how far below the eyes it may reach.
    Side Surface(float side, float first, float last, float end) const {
        const Vec3 origin(0, her_.Eye().y, 0);
        std::vector<Points> guides;
        float kept = 0, whole = 0;
        for (int g = 0; g < Guides; ++g) {
            const Guide& guide = Left[g];
            Points line;
            auto add = [&](Vec3 p, bool mirrored) {
                // Behind, one side goes under the other.
                const float under = line.size() > 2 && g == Guides - 1 ? -6 * side : 0;
                line.push_back(origin + (p * Vec3(mirrored ? side : 1, 1, 1) + Vec3(under, 0, 0)) * .01f);
            };
            // Both sides reach over the parting a little.
            add(guide.parting - Vec3(side * 3.5f * (g < Guides - 2 ? 1.f : 0), 0, 0), false);
            add(guide.above, true);
            add(guide.temple, true);
            for (int k = 0; k < 5; ++k) add({guide.at[k].x, Heights[k], guide.at[k].y}, true);
            add(guide.tip, true);
            // Even steps along the line, up to where it is cut.
            const float share = float(g) / (Guides - 1);
            const float cut = style_.front == 0 ? end
                              : share < .45f    ? glm::mix(style_.front, style_.side, share / .45f)
                                                : glm::mix(style_.side, style_.nape, (share - .45f) / .55f);
            Points fine;
            bool falls = true;
            for (int i = 0; i <= 320; ++i) {
                const Vec3 next = Smooth(line, float(i) / 320 * float(line.size() - 1));
                if (i > 0) whole += glm::length(next - Smooth(line, float(i - 1) / 320 * float(line.size() - 1)));
                if (falls) fine.push_back(next);
                falls = falls && (i <= 60 || Y(next.y) >= -cut);
            }
            std::vector<float> way{0};
            for (size_t i = 1; i < fine.size(); ++i) way.push_back(way.back() + glm::length(fine[i] - fine[i - 1]));
            kept += way.back();
            Points even;
            size_t i = 1;
            for (int r = 0; r < Rows; ++r) {
                const float t = float(r) / (Rows - 1), want = way.back() * (.45f * t + .55f * std::pow(t, 1.35f));
                while (i + 1 < way.size() && way[i] < want) ++i;
                even.push_back(glm::mix(fine[i - 1], fine[i],
                                        Clamp01((want - way[i - 1]) / std::max(1e-5f, way[i] - way[i - 1]))));
            }
            guides.push_back(even);
        }
        Side grid;
        const int Columns = int(std::lround((last - first) * Fine)) + 1;
        grid.places.assign(size_t(Columns), Points(Rows));
        for (int c = 0; c < Columns; ++c) {
            for (int r = 0; r < Rows; ++r) {
                Points across;
                for (auto& guide : guides) across.push_back(guide[size_t(r)]);
                grid.places[size_t(c)][size_t(r)] = Smooth(across, first + float(c) / Fine);
            }
        }
        for (int round = 0; round < 4; ++round) {
            for (auto& column : grid.places) {
                for (int r = 0; r < Rows; ++r)
                    Lay(column[size_t(r)], float(r) / (Rows - 1) * (style_.front == 0 ? kept / whole : .5f));
            }
            if (round == 3) break;
            const auto before = grid.places;
            for (int c = 0; c < Columns; ++c) {
                for (int r = 1; r + 1 < Rows; ++r) {
                    auto at = [&](int column, int row) {
                        return before[size_t(std::clamp(column, 0, Columns - 1))][size_t(row)];
                    };
                    const bool edge = c == 0 || c == Columns - 1;
                    Vec3& p = grid.places[size_t(c)][size_t(r)];
                    p = p * .4f + (at(c, r - 1) + at(c, r + 1)) * (edge ? .3f : .15f) +
                        (edge ? Vec3(0) : (at(c - 1, r) + at(c + 1, r)) * .15f);
                }
            }
        }
        grid.lengths.assign(size_t(Columns), std::vector<float>(Rows, 0));
        for (int c = 0; c < Columns; ++c) {
            for (int r = 1; r < Rows; ++r)
                grid.lengths[size_t(c)][size_t(r)] =
                    grid.lengths[size_t(c)][size_t(r - 1)] +
                    100 * glm::length(grid.places[size_t(c)][size_t(r)] - grid.places[size_t(c)][size_t(r - 1)]);
        }
        SetNormals(grid, side, last == Guides - 1);
        // Waves are a function of the place round the head, so neighbours swing together.
        for (int c = 0; c < Columns; ++c) {
            const float a = side * Turn * .5f * (first + float(c) / Fine) / (Guides - 1);
            for (int r = 1; r < Rows; ++r) {
                const float length = grid.lengths[size_t(c)][size_t(r)], t = float(r) / (Rows - 1);
                const float swing = style_.wave * .01f * Soft(115, 255, length);
                const float q =
                    Turn * length / 160 + 2 * a + .5f * (std::sin(2 * a + 1.3f) + .6f * std::sin(5 * a + .4f));
                const Vec3 out = grid.normals[size_t(c)][size_t(r)], down(0, -1, 0);
                const Vec3 across = Normalize(glm::cross(out, down));
                Vec3& p = grid.places[size_t(c)][size_t(r)];
                p += swing * (across * std::sin(q) + out * (.55f * std::cos(q) + .5f));
                p -= out * style_.turnIn * .01f * Soft(.80f, 1, t);
            }
        }
        SetNormals(grid, side, last == Guides - 1);
        SetBones(grid);
        return grid;
    }

    void SetNormals(Side& grid, float side, bool behind) const {
        const int Columns = grid.Columns();
        grid.normals.assign(size_t(Columns), Points(Rows));
        for (int c = 0; c < Columns; ++c) {
            for (int r = 0; r < Rows; ++r) {
                auto at = [&](int column, int row) {
                    return grid
                        .places[size_t(std::clamp(column, 0, Columns - 1))][size_t(std::clamp(row, 0, Rows - 1))];
                };
                Vec3 normal =
                    Normalize(glm::cross(at(c + 1, r) - at(c - 1, r), at(c, r + 1) - at(c, r - 1)) * (side * 1000));
                const Vec3 p = at(c, r), out = Normalize(p - Vec3(0, std::min(p.y, her_.Eye().y + .3f), .35f));
                if (glm::dot(normal, out) < 0) normal = -normal;
                normal = Normalize(normal + out * .6f);
                // Both sides meet behind.
                if (behind && c == Columns - 1) normal = Normalize(Vec3(0, normal.y, normal.z));
                grid.normals[size_t(c)][size_t(r)] = normal;
            }
        }
    }

    void SetBones(Side& grid) const {
        const int Columns = grid.Columns();
        const int chest = 4;  // "Bip01 Spine2"
        grid.bones.assign(size_t(Columns), std::vector<std::map<int, float>>(Rows));
        for (int c = 0; c < Columns; ++c) {
            for (int r = 0; r < Rows; ++r) {
                const Vec3 p = grid.places[size_t(c)][size_t(r)];
                const float hanging = Soft(-75, -150, Y(p.y));
                auto& shares = grid.bones[size_t(c)][size_t(r)];
                shares[Woman::Head] = 1 - hanging;
                if (hanging == 0) continue;
                const BoneWeight skin = her_.Weights(her_.Data().Body(), Nearest(p));
                for (size_t k = 0; k < 4; ++k) {
                    const std::string& bone = her_.Bones()[size_t(skin.bones[k])].name;
                    const bool arm = bone.find("Arm") != std::string::npos || bone.find("arm") != std::string::npos ||
                                     bone.find("Hand") != std::string::npos;
                    shares[arm ? chest : skin.bones[k]] += hanging * skin.weights[k];
                }
            }
        }
        for (int round = 0; round < 8; ++round) {
            const auto before = grid.bones;
            for (int c = 0; c < Columns; ++c) {
                for (int r = 0; r < Rows; ++r) {
                    auto& shares = grid.bones[size_t(c)][size_t(r)];
                    for (auto& [_, share] : shares) share *= .4f;
                    for (auto [dc, dr] : {std::pair(-1, 0), {1, 0}, {0, -1}, {0, 1}}) {
                        for (auto [bone, share] : before[size_t(std::clamp(c + dc, 0, Columns - 1))]
                                                        [size_t(std::clamp(r + dr, 0, Rows - 1))])
                            shares[bone] += .15f * share;
                    }
                }
            }
        }
    }

    int Point(const Side& grid, float column, int row, float height, Vec2 uv, float ridge) {
        const int c = std::clamp(int(column), 0, grid.Columns() - 2);
        const float t = column - float(c);
        auto blend = [&](const std::vector<Points>& of) {
            return glm::mix(of[size_t(c)][size_t(row)], of[size_t(c + 1)][size_t(row)], t);
        };
        const Vec3 normal = Normalize(blend(grid.normals));
        const Vec3 across =
            Normalize((grid.places[size_t(c + 1)][size_t(row)] - grid.places[size_t(c)][size_t(row)]) * 100.f);
        shape_.points.push_back(blend(grid.places) + normal * height * .01f);
        shape_.normals.push_back(Normalize(normal + across * ridge));
        shape_.uvs.push_back(uv);
        shape_.source.push_back(0);
        std::map<int, float> shares = grid.bones[size_t(c)][size_t(row)];
        for (auto& [_, share] : shares) share *= 1 - t;
        for (auto [bone, share] : grid.bones[size_t(c + 1)][size_t(row)]) shares[bone] += share * t;
        shape_.weights.push_back(Strongest(shares));
        return int(shape_.points.size()) - 1;
    }
    void Quad(int a, int b, int c, int d) { shape_.triangles.insert(shape_.triangles.end(), {a, b, c, a, c, d}); }

    // Dark and closed, below all locks.
    void Sheet(const Side& grid, int side) {
        const int Columns = grid.Columns();
        const int first = int(shape_.points.size()), step = 3;
        int columns = 0;
        for (int c = 0; c < Columns; c += step, ++columns) {
            for (int r = 0; r < Rows; r += 2)
                Point(grid, float(c), r, r < 3 ? -.5f : -2.5f,
                      {.005f + .19f * float(c) / (Columns - 1), 1 - float(r) / (Rows - 1)}, 0);
        }
        const int rows = (Rows + 1) / 2;
        for (int c = 0; c + 1 < columns; ++c) {
            for (int r = 0; r + 1 < rows; ++r) {
                const int a = first + c * rows + r, b = a + rows;
                side > 0 ? Quad(a, a + 1, b + 1, b) : Quad(a, b, b + 1, a + 1);
            }
        }
    }

    void Cards(const Side& grid, int side) {
        const int Columns = grid.Columns();
        // Widths are measured round the head at two fifths of the length.
        std::vector<float> around{0};
        for (int c = 1; c < Columns; ++c)
            around.push_back(around.back() +
                             100 * glm::length(grid.places[size_t(c)][14] - grid.places[size_t(c - 1)][14]));
        auto columnAt = [&](float way) {
            way = std::clamp(way, 0.f, around.back());
            size_t i = 1;
            while (i + 1 < around.size() && around[i] < way) ++i;
            return float(i - 1) + (way - around[i - 1]) / std::max(.001f, around[i] - around[i - 1]);
        };
        struct Layer {
            float count, width, height;  // for each 100 mm
        };
        const Layer layers[] = {{6, 34, .8f}, {8.5f, 24, 1.8f}, {8, 15, 2.8f}};
        for (int l = 0; l < 3; ++l) {
            const int count = int(layers[l].count * around.back() / 100);
            for (int i = 0; i < count; ++i) {
                const float middle = around.back() * (float(i) + .5f + .5f * (Chance(i, l, side) - .5f)) / float(count);
                float from = middle - layers[l].width / 2, to = middle + layers[l].width / 2;
                // Locks in three tones, the deepest ones darkest.
                const int lock = 2 * l + int(Chance(i, l, 7) * 2);
                const float u = .2f + .8f * float(lock) / 6, wide = .8f / 6 - .004f;
                const bool flip = Chance(i, l, 9) > .5f;
                const float height = layers[l].height + .5f * Chance(i, l, 11);
                // No two locks are equally long, and each grows thin towards its tip.
                const bool free = style_.front == 0;
                const int rows = Rows - (free ? int(6 * Chance(i, l, 13)) : 0);
                int last = -1;
                for (int r = 0; r < rows; ++r) {
                    const float t = float(r) / float(rows - 1), thin = free ? .35f * Soft(.62f, 1, t) : 0;
                    const float v = 1 - glm::mix(float(r) / (Rows - 1), t, Soft(.3f, .9f, t));
                    const float u0 = u + (flip ? wide : 0), u1 = u + (flip ? 0 : wide);
                    const int a = Point(grid, columnAt(glm::mix(from, middle, thin)), r, height, {u0, v}, -.28f),
                              b = Point(grid, columnAt(glm::mix(to, middle, thin)), r, height, {u1, v}, .28f);
                    if (last >= 0) side > 0 ? Quad(last, a, b, last + 1) : Quad(last, last + 1, b, a);
                    last = a;
                }
            }
        }
    }

    static constexpr float Turn = 6.2831853f;
    const Woman& her_;
    const HairStyle& style_;
    std::vector<int> skin_;
    Shape shape_;
};

}  // namespace

const HairStyle* FindHairStyle(const std::string& source) {
    static const std::map<std::string, HairStyle> styles = {
        {"grown long waves", {0, 0, 0, 10.5f, 0}},
        {"grown straight", {0, 0, 0, 2, 0}},
        {"grown bob", {120, 104, 84, 0, 12}},
        {"grown long bob", {165, 150, 130, 3, 8}},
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
    const float shine = style.front == 0 ? .15f : .34f;  // where the crown turns to the light
    for (int i = 0; i < Width * Height; ++i) {
        const float x = (float(i % Width) + .5f) / Width, t = 1 - (float(i / Width) + .5f) / Height;
        const bool sheet = x < .2f;
        const int lock = sheet ? -1 : int((x - .2f) / .8f * 6);
        const float across = sheet ? x * 5 : (x - .2f) / .8f * 6 - float(lock);
        // Strands drift sideways a little on their way.
        const float drift = .03f * std::sin(t * 5 + float(lock)), strand = x * Width + drift * 130;
        const float fine = Noise(Vec3(strand * .55f, t * 5, float(lock) + 3)),
                    broad = Noise(Vec3(strand * .13f, t * 2.5f, float(lock) + 9));
        float light = .62f + .46f * fine + .42f * broad;
        // What lies below is dark, but for the crown, whose outline it draws.
        light *= sheet ? glm::mix(.86f, .60f, Soft(.2f, .45f, t)) : .74f + .15f * float(lock / 2);
        light *= .72f + .28f * Soft(0, .14f, t);
        Rgb tone = color * light;
        tone *= glm::mix(Rgb(1.05f, 1, .94f), Rgb(.96f, 1, 1.04f), broad);
        const float band = std::exp(-std::pow((t - shine - .035f * (fine - .5f)) / .055f, 2.f)) +
                           .35f * std::exp(-std::pow((t - shine * 2.6f - .05f * (fine - .5f)) / .06f, 2.f));
        if (!sheet) tone = glm::mix(tone, glm::mix(color, Rgb(1, .97f, .92f), .45f), .42f * band * (.5f + fine));
        float alpha = 1;
        if (sheet) {
            // It ends before the locks do, in no straight line.
            const float end = style.front == 0 ? .80f + .10f * Noise(Vec3(across * 26, 2, 0)) : .93f;
            alpha = Soft(end + .03f, end - .03f, t) * Soft(.04f, .10f, across);
        } else {
            const float own = Chance(int(strand / 2.2f), lock), edge = std::min(across, 1 - across);
            const float bunch = Noise(Vec3(across * 7, 1, float(lock)));
            alpha = Soft(0, .015f, t - .035f * own);
            alpha *= Soft(0, .03f, 1 - t - (.03f + .16f * bunch * bunch + .07f * own) * (style.front == 0 ? 1 : .35f));
            alpha *= Soft(.0f, .05f, edge - .07f * own * (.4f + t));
        }
        uint8_t* to = &picture.rgba[size_t(i) * 4];
        for (int c = 0; c < 3; ++c) to[c] = uint8_t(255 * Clamp01(tone[c]));
        to[3] = uint8_t(255 * alpha);
    }
    return picture;
}

}  // namespace wardrobe
