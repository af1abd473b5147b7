#include "make-wardrobe/Jewellery.h"

#include "engine/base/Errors.h"
#include "engine/base/Text.h"

using namespace engine;

namespace wardrobe {

namespace {

constexpr float Turn = 6.2831853f;
constexpr int Crossbody = 2143;  // a bag with a strap from her shoulder to her hip

// What a part is made of. Cloth has the left half of the piece's picture, all others have a square each in the right
// one: from afar anything narrower would run into its neighbours, and beads of many colours turn brown.
enum Stuff { Cloth, Shiny, Gold, Silver, Dark, Second, Coral, Lemon, Violet };
constexpr float Square = .25f, Rim = .12f;

// Sizes in the description, in decimetres: "34 x 30 cm", "8 mm".
std::vector<float> Sizes(const std::string& text, const char* unit) {
    std::vector<float> sizes;
    const size_t end = text.find(std::string(" ") + unit);
    if (end == std::string::npos) return sizes;
    size_t begin = end;
    while (begin > 0 && (std::isdigit(static_cast<unsigned char>(text[begin - 1])) || strchr(" x.", text[begin - 1])))
        --begin;
    for (auto number : Split(text.substr(begin, end - begin), "x")) {
        if (auto value = ReadFloat(Trim(number))) sizes.push_back(*value * (unit[0] == 'c' ? .1f : .01f));
    }
    return sizes;
}

class Modeller {
public:
    // `below` is how thick the coat is that it lies on; `pushed` says how far a bag is pushed
    // aside: 1 for a full skirt.
    Modeller(const Avatar& avatar, const Row& row, float below = 0, float pushed = 0)
        : her_(avatar.Her()), row_(row), below_(below), pushed_(pushed) {
        std::set<int> used;
        for (const char* part : {"body", "head"}) {
            for (int source : avatar.Part(part).source) used.insert(source);
        }
        torso_.assign(used.begin(), used.end());
    }

    void Build();
    Shape shape;

private:
    // From here on places are relative to `at`, and follow this bone.
    void StayOn(int bone, Vec3 at) { bone_ = bone, origin_ = at; }
    void StayOn(const std::string& bone, Vec3 at) { StayOn(int(her_.Find(bone)), at); }
    void OnSkin() { StayOn(-1, Vec3(0)); }

    int Point(Vec3 at, Vec3 normal, Vec2 uv, Stuff stuff) {
        at += origin_;
        shape.points.push_back(at);
        shape.normals.push_back(normal);
        // What shines carries its own reflections, by where it faces.
        if (stuff != Cloth)
            uv = {.5f + Square * (float((stuff - 1) % 2) + .5f),
                  Square * (float((stuff - 1) / 2) + glm::mix(Rim, 1 - Rim, normal.y * .5f + .5f) +
                            .004f * (uv.y - std::floor(uv.y)))};
        else
            uv = {.01f + .48f * std::abs(2 * (uv.x / 2 - std::floor(uv.x / 2)) - 1),
                  std::abs(2 * (uv.y / 2 - std::floor(uv.y / 2)) - 1)};
        shape.uvs.push_back(uv + Vec2(.0003f * float(shape.points.size() % 7), 0));
        shape.source.push_back(0);
        shape.weights.push_back(bone_ >= 0 ? BoneWeight{{bone_, 0, 0, 0}, {1, 0, 0, 0}} : SkinAt(at));
        return int(shape.points.size()) - 1;
    }
    // As the skin around moves: what lies on it is hardly bent.
    BoneWeight SkinAt(Vec3 at) const {
        float nearest = 1e9f;
        std::vector<std::pair<float, int>> skin;
        for (int i : torso_) {
            const float far = glm::length(her_.Body()[size_t(i)] - at);
            if (far < nearest + .6f) skin.emplace_back(far, i), nearest = std::min(nearest, far);
        }
        std::map<int, float> shares;
        for (auto [far, i] : skin) {
            const BoneWeight& weight = her_.BodyWeights()[size_t(i)];
            const float near = std::max(0.f, nearest + .6f - far);
            for (size_t k = 0; k < 4; ++k) shares[weight.bones[k]] += near * near * weight.weights[k];
        }
        return Strongest(shares);
    }
    // Pieces of many colours take one after the other.
    Stuff Mixed(int number) const {
        constexpr Stuff Colours[] = {Shiny, Second, Coral, Lemon, Violet};
        return row_.fabric.Has({"mixed"}) ? Colours[number % 5] : Shiny;
    }
    void Quad(int a, int b, int c, int d) { shape.triangles.insert(shape.triangles.end(), {a, b, c, a, c, d}); }

    // A tube along a line; flat ones are wider along `wide`, and along `low` where the line is lowest.
    void Tube(const Points& line, float radius, Stuff stuff, bool closed, int around = 8, float flat = 1,
              Vec3 wide = Vec3(0), std::optional<Vec3> low = std::nullopt) {
        const int count = int(line.size());
        int first = int(shape.points.size());
        const int rows = closed ? count + 1 : count;
        const auto [bottom, top] = std::ranges::minmax(line, {}, &Vec3::y);
        Vec3 side(0);
        for (int i = 0; i < rows; ++i) {
            const Vec3 p = line[size_t(i % count)];
            const Vec3 next = line[size_t(closed ? (i + 1) % count : std::min(i + 1, count - 1))];
            const Vec3 last = line[size_t(closed ? (i + count - 1) % count : std::max(i - 1, 0))];
            const Vec3 way = Normalize((next - last) * 100.f);
            if (side == Vec3(0)) side = std::abs(way.y) < .8f ? Vec3(0, 1, 0) : Vec3(1, 0, 0);
            if (wide != Vec3(0)) side = low ? glm::mix(*low, wide, (p.y - bottom.y) / (top.y - bottom.y)) : wide;
            side = Normalize((side - way * glm::dot(side, way)) * 100.f);
            const Vec3 out = glm::cross(way, side);
            for (int k = 0; k <= around; ++k) {
                const float a = Turn * float(k) / float(around);
                const Vec3 normal = std::cos(a) * side / flat + std::sin(a) * out;
                Point(p + (std::cos(a) * side * flat + std::sin(a) * out) * radius, Normalize(normal * 10.f),
                      {float(i) * .2f, float(k) / float(around)}, stuff);
            }
        }
        for (int i = 0; i + 1 < rows; ++i) {
            for (int k = 0; k < around; ++k) {
                const int a = first + i * (around + 1) + k;
                Quad(a, a + 1, a + around + 2, a + around + 1);
            }
        }
    }
    void Ring(Vec3 middle, Vec3 axis, float radius, float thick, Stuff stuff, float flat = 1, int steps = 32) {
        axis = glm::normalize(axis);
        const Vec3 u = Normalize(glm::cross(axis, std::abs(axis.y) < .9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0))),
                   v = glm::cross(axis, u);
        Points line;
        for (int i = 0; i < steps; ++i) {
            const float a = Turn * float(i) / float(steps);
            line.push_back(middle + radius * (std::cos(a) * u + std::sin(a) * v));
        }
        Tube(line, thick, stuff, true, 8, flat, flat == 1 ? Vec3(0) : axis);
    }
    // A ball, or with other sizes a drop, a box with soft edges (power above 2) or a coin.
    void Ball(Vec3 middle, Vec3 size, Stuff stuff, float power = 2, int around = 12) {
        const int rows = std::max(6, around * 2 / 3), first = int(shape.points.size());
        for (int r = 0; r <= rows; ++r) {
            for (int k = 0; k <= around; ++k) {
                const float up = Turn / 2 * (float(r) / float(rows) - .5f), a = Turn * float(k) / float(around);
                const Vec3 d(std::cos(up) * std::cos(a), std::sin(up), std::cos(up) * std::sin(a));
                const float far = std::pow(
                    std::pow(std::abs(d.x), power) + std::pow(std::abs(d.y), power) + std::pow(std::abs(d.z), power),
                    -1 / power);
                const Vec3 p = d * far, sharp = glm::pow(glm::abs(p), Vec3(power - 1)) * glm::sign(p);
                Point(middle + p * size, Normalize(sharp / size * 10.f),
                      {(p.x * size.x + p.z * size.z) * .8f, p.y * size.y * .8f}, stuff);
            }
        }
        for (int r = 0; r < rows; ++r) {
            for (int k = 0; k < around; ++k) {
                const int a = first + r * (around + 1) + k;
                Quad(a, a + around + 1, a + around + 2, a + 1);
            }
        }
    }
    // The place on her torso in that direction from a middle, `off` above the skin.
    Vec3 OnTorso(Vec3 middle, Vec3 u, Vec3 v, float angle, float off) const {
        const Vec3 axis = glm::cross(u, v), way = std::cos(angle) * u + std::sin(angle) * v;
        float far = 0;
        for (int i : torso_) {
            const Vec3 p = her_.Body()[size_t(i)] - middle;
            if (std::abs(glm::dot(p, axis)) > .16f) continue;
            const float along = glm::dot(p, way), r = glm::length(p - axis * glm::dot(p, axis));
            if (along > .96f * r) far = std::max(far, along);
        }
        return middle + way * (far + off);
    }
    // Pulled tight around her shirt or coat and to the bag's rings: straight wherever she is hollow.
    Points Strap(Vec3 middle, Vec3 u, Vec3 v, const Points& rings) const {
        constexpr int Around = 72;
        constexpr float Wide = .1f, Shirt = .11f;
        const Vec3 axis = glm::cross(u, v);
        auto way = [&](int i) {
            const float a = Turn * float(i) / Around;
            return std::cos(a) * u + std::sin(a) * v;
        };
        std::array<float, Around> furthest{};
        for (int i : torso_) {
            const Vec3 p = her_.Body()[size_t(i)] - middle;
            for (int k = 0; k < Around && std::abs(glm::dot(p, axis)) < Wide; ++k)
                furthest[size_t(k)] = std::max(furthest[size_t(k)], glm::dot(p, way(k)));
        }
        // Shirts lie closest on her shoulder, and coats stand off her hip.
        for (int k = 0; k < Around; ++k) {
            const float up = glm::dot(way(k), u);
            furthest[size_t(k)] += Shirt + below_ - (up > 0 ? .06f : 2 * below_) * up;
        }
        for (Vec3 ring : rings) {
            for (int k = 0; k < Around; ++k)
                furthest[size_t(k)] = std::max(furthest[size_t(k)], glm::dot(ring - middle, way(k)));
        }
        Points line;
        for (int i = 0; i < Around; ++i) {
            float far = 1e9f;
            for (int k = 0; k < Around; ++k) {
                const float facing = glm::dot(way(i), way(k));
                if (facing > .01f) far = std::min(far, furthest[size_t(k)] / facing);
            }
            line.push_back(middle + way(i) * far);
        }
        return line;
    }
    // A loop that hangs from the nape, `drop` deep in front: over collars and in an even curve, or tight on her skin.
    Points Necklace(float drop, float off, float nape = .16f, bool tight = false) const {
        const auto& body = her_.Data().Body();
        const Vec3 neck = her_.Joint("neck01") + Vec3(0, nape, .18f);
        Points line;
        for (int i = 0; i < 72; ++i) {
            const float a = Turn * float(i) / 72, front = .5f + .5f * std::sin(a);
            const Vec3 from = neck - Vec3(0, drop * std::pow(front, 2.5f), 0), way(std::cos(a), 0, std::sin(a));
            float far = 1e9f;
            for (auto& face : body.faces) {
                auto at = [&](size_t c) { return her_.Body()[size_t(face.points[c])]; };
                if (face.group != 0 || std::abs(at(0).y - from.y) > .5f) continue;
                for (size_t c : {1, 2}) {
                    const auto met = Meet(from, way, at(0), at(c) - at(0), at(c + 1) - at(0));
                    if (met && *met > 0) far = std::min(far, *met);
                }
            }
            const float collar = tight ? 0 : .05f + .10f * Soft(0, -.4f, from.y - neck.y);
            line.push_back(from + way * (far + off + collar));
        }
        for (int round = 0; round < (tight ? 3 : 10); ++round) {
            Points before = line;
            for (size_t i = 0; i < 72; ++i)
                line[i] = before[i] * .5f + (before[(i + 1) % 72] + before[(i + 71) % 72]) * .25f;
        }
        return line;
    }
    // A ribbon round her neck, tight at both edges.
    void Ribbon(float nape, float drop, float high) {
        constexpr int Rows = 6, Around = 72;
        const int first = int(shape.points.size());
        for (int r = 0; r <= Rows; ++r) {
            const float up = float(r) / Rows, edge = r == 0 || r == Rows ? 0 : 1;
            const Points line = Necklace(drop, .012f + .018f * edge, nape + high * (up - .5f), true);
            for (int i = 0; i <= Around; ++i) {
                const Vec3 p = line[size_t(i % Around)];
                const Vec3 way = line[size_t((i + 1) % Around)] - line[size_t((i + Around - 1) % Around)];
                const Vec3 out = Normalize(glm::cross(Vec3(0, 1, 0), way) * -100.f);
                Point(p, Normalize(out + Vec3(0, (2 * up - 1) * (1 - edge), 0)), {float(i) * .2f, up}, Cloth);
            }
        }
        for (int r = 0; r < Rows; ++r) {
            for (int i = 0; i < Around; ++i) {
                const int a = first + r * (Around + 1) + i;
                Quad(a, a + Around + 1, a + Around + 2, a + 1);
            }
        }
    }
    void Beads(const Points& line, float size, float uneven = 0) {
        float since = 0, next = size;
        for (size_t i = 0; i < line.size(); ++i) {
            const Vec3 a = line[i], b = line[(i + 1) % line.size()];
            const float step = glm::length(b - a);
            for (since += step; since >= next; since -= next) {
                const float own = size * (1 - uneven * Chance(int(i), int(since * 99)));
                Ball(b - Normalize((b - a) * 9.f) * (since - next), Vec3(own / 2),
                     uneven > 0 && Chance(int(i), 3) > .85f ? Gold : Mixed(int(Chance(int(i), int(size * 99)) * 99)), 2,
                     8);
                next = own * 1.02f;
            }
        }
    }
    Vec3 Lobe(float side) const {
        // A shape with larger lobes moves their lowest points the most.
        const Points larger = her_.Data().Target(side > 0 ? "ears/l-ear-lobe-max" : "ears/r-ear-lobe-max");
        const int lowest = *std::ranges::max_element(torso_, {}, [&](int i) { return glm::length(larger[size_t(i)]); });
        return her_.Body()[size_t(lowest)] + Vec3(side * .012f, .045f, .02f);
    }

    void Earrings();
    void Neck();
    void Wrist();
    void Finger();
    void Bag();

    const Woman& her_;
    const Row& row_;
    const float below_;
    const float pushed_;
    std::vector<int> torso_;
    int bone_ = 0;
    Vec3 origin_{0};
};

void Modeller::Earrings() {
    const auto sizes = Sizes(row_.description, "mm");
    const float size = sizes.empty() ? .1f : sizes[0];
    const bool cherries = row_.description.find("balls") != std::string::npos;
    for (float side : {1.f, -1.f}) {
        StayOn("Bip01 Head", Lobe(side));
        const Vec3 out(side * .012f, 0, 0);
        if (row_.cut == 2101) {
            Ball(out + Vec3(side * size / 3, 0, 0), Vec3(size / 2), Shiny);
            if (row_.fabric.print == "gem") Ring(out, {1, 0, 0}, size * .5f, .006f, Silver);
        } else if (row_.cut == 2102) {
            const Vec3 middle(side * .02f, -size / 2, 0), axis = glm::normalize(Vec3(1, 0, .25f));
            if (row_.fabric.Has({"mixed"})) {
                constexpr int Parts = 10, Steps = 5;
                for (int part = 0; part < Parts; ++part) {
                    Points arc;
                    for (int i = 0; i <= Steps; ++i) {
                        const float a = Turn * (float(part) + float(i) / Steps) / Parts;
                        arc.push_back(middle +
                                      size / 2 *
                                          (std::cos(a) * Vec3(0, 1, 0) + std::sin(a) * glm::cross(axis, {0, 1, 0})));
                    }
                    Tube(arc, .04f, Mixed(part), false, 10, 1, axis);
                }
            } else {
                Ring(middle, axis, size / 2, .011f, Shiny, 1, 40);
            }
        } else if (row_.cut == 2103) {
            Ball(out, Vec3(.018f), Gold, 2, 8);
            if (cherries) {
                for (float k : {-1.f, 1.f}) {
                    const Vec3 ball(side * .02f, -.22f - .03f * k, .05f * k);
                    Tube({out, out + Vec3(0, -.09f, .03f * k), ball}, .006f, Dark, false, 6);
                    Ball(ball, Vec3(.048f), Shiny);
                }
            } else {
                Tube({out, out + Vec3(0, -.15f, 0)}, .005f, Gold, false, 6);
                Ball(out + Vec3(0, -.21f, 0), {.042f, .062f, .042f}, Shiny);
                Ball(out + Vec3(0, -.155f, 0), {.018f, .03f, .018f}, Gold, 2, 8);
            }
        } else {
            const float tall = std::max(.4f, size);
            Ball(out, Vec3(.03f), Shiny, 2, 8);
            for (int tier = 1; tier <= 3; ++tier) {
                const int count = 2 * tier + 1;
                for (int i = 0; i < count; ++i) {
                    const float x = (float(i) / float(count - 1) - .5f) * .11f * float(tier);
                    const Vec3 stone = out + Vec3(side * .008f, -tall * float(tier) / 3.2f + .9f * x * x, x);
                    Ball(stone, {.016f, .024f, .016f}, Shiny, 2, 8);
                    Tube({out + Vec3(0, -tall * float(tier - 1) / 3.2f, x * .6f), stone}, .0035f, Gold, false, 5);
                }
            }
        }
    }
}

void Modeller::Neck() {
    OnSkin();
    const auto sizes = Sizes(row_.description, "mm");
    const float size = sizes.empty() ? .15f : sizes.back();
    if (row_.cut == 2113) {
        constexpr float Nape = .30f, Drop = .12f;
        Ribbon(Nape, Drop, size);
        Ring(Necklace(Drop, .03f, Nape - size / 2, true)[18] + Vec3(0, -.015f, .01f), {0, 0, 1}, .035f, .007f, Gold, 1,
             20);
    } else if (row_.cut == 2112) {
        const bool two = row_.description.find("Two") != std::string::npos;
        Beads(Necklace(.62f, size / 2), size);
        if (two) {
            const Points lower = Necklace(.76f, size / 2);
            Beads(lower, size);
            Ball((Necklace(.62f, size / 2)[18] + lower[18]) * .5f, {.055f, .11f, .055f}, Gold, 3);
        }
    } else if (row_.cut == 2114) {
        for (int k = 0; k < 3; ++k) Beads(Necklace(.70f + .30f * float(k), .06f), .12f, .4f);
    } else {
        const Points line = Necklace(1.05f, .012f);
        const Stuff metal = row_.fabric.one.x > row_.fabric.one.z + .12f ? Gold : Silver;
        Tube(line, .011f, metal, true, 6);
        const std::string& words = row_.description;
        const float wide = words.find("Oval") != words.npos ? .11f : size * .7f;
        const Vec3 low = line[18] + Vec3(0, -.02f, .02f + wide);  // her chest slopes below it
        const bool crescent = words.find("crescent") != words.npos;
        if (!crescent) Tube({line[18], low + Vec3(0, -.03f, 0)}, .013f, metal, false, 6);
        if (crescent) {
            Points moon;
            for (int i = 0; i <= 14; ++i) {
                const float a = Turn / 2 * (1.04f + .92f * float(i) / 14);
                moon.push_back(low + Vec3(.12f * std::cos(a), .03f + .12f * std::sin(a), 0));
            }
            Tube(moon, .022f, Shiny, false, 8);
            for (Vec3 tip : {moon.front(), moon.back()}) {
                const Vec3 beside = line[(line[17].x < line[18].x) == (tip.x < low.x) ? 17 : 19] - line[18];
                Tube({line[18] + .12f * glm::normalize(beside), tip}, .011f, metal, false, 6);
            }
        } else if (words.find("thimble") != words.npos) {
            Ball(low + Vec3(0, -.10f, 0), {.065f, .085f, .065f}, Shiny, 3.5f);
            Ring(low + Vec3(0, -.178f, 0), {0, 1, 0}, .066f, .011f, Shiny, 1, 20);
        } else {
            Ball(low + Vec3(0, -wide, 0), {wide * .8f, wide, .018f}, Shiny);
            Ring(low + Vec3(0, -wide, 0), {0, 0, 1}, wide * .86f, .011f, Shiny, 1, 28);
        }
    }
}

void Modeller::Wrist() {
    const std::string side = row_.place.find("left") != std::string::npos ? "L" : "R";
    const Vec3 wrist = her_.Joint("wrist." + side), elbow = her_.Joint("lowerarm01." + side),
               way = glm::normalize(elbow - wrist);
    // The arm there is wider across than deep.
    StayOn("Bip01 " + side + " Forearm", wrist + way * .22f);
    if (row_.cut == 2121) {
        for (int k = 0; k < 5; ++k)
            Ring(way * (.085f * float(k)), way + .12f * Vec3(Chance(k, 1) - .5f, Chance(k, 2) - .5f, 0),
                 .335f + .01f * Chance(k), .014f, Shiny, 1, 40);
    } else if (row_.cut == 2122) {
        Ring(way * .18f, way, .315f, .018f, Shiny, 9, 40);
    } else {
        const Vec3 front = glm::normalize(Vec3(0, 0, 1) - way * way.z), aside = glm::cross(way, front),
                   knot = way * .05f + front * .295f;
        // Strands plaited all around her wrist.
        constexpr int Strands = 3, Steps = 168, Crossings = 14;
        for (int strand = 0; strand < Strands; ++strand) {
            Points line;
            for (int i = 0; i < Steps; ++i) {
                const float a = Turn * float(i) / Steps, over = a * Crossings + Turn * float(strand) / Strands;
                line.push_back(way * (.05f + .028f * std::sin(over)) +
                               (.285f + .010f * std::sin(2 * over)) * (std::cos(a) * front + std::sin(a) * aside));
            }
            Tube(line, .017f, Mixed(strand), true, 6);
        }
        Ball(knot, Vec3(.045f), Shiny, 2, 8);
        for (int k : {-1, 1})
            Tube({knot, knot - way * .07f + aside * (.03f * float(k)), knot - way * .15f + aside * (.04f * float(k))},
                 .013f, Mixed(k + 1), false);
    }
}

void Modeller::Finger() {
    const std::string side = row_.place.find("left") != std::string::npos ? "L" : "R";
    const std::string finger = row_.place.find("middle") != std::string::npos ? "finger3" : "finger4";
    const Vec3 from = her_.Relaxed(finger + "-1." + side), to = her_.Relaxed(finger + "-2." + side);
    const Vec3 way = glm::normalize(to - from), wrist = her_.Joint("wrist." + side);
    // The back of the hand looks away from where the fingers bend to.
    Vec3 out = glm::cross(way, her_.Relaxed("finger5-1." + side) - her_.Relaxed("finger2-1." + side));
    if (out.y < 0) out = -out;
    out = glm::normalize(out - way * glm::dot(out, way));
    (void)wrist;
    StayOn("Bip01 " + side + " Hand", glm::mix(from, to, .52f));
    constexpr float Radius = .098f;
    const Stuff band = row_.cut == 2132                                            ? Silver
                       : row_.cut == 2133 && row_.fabric.one.z > row_.fabric.one.x ? Gold
                                                                                   : Shiny;
    Ring(Vec3(0), way, Radius, .011f, band, 1.6f, 28);
    if (row_.cut == 2132) Ball(out * (Radius + .025f), Vec3(.038f), Shiny);
    if (row_.cut == 2133)
        Ball(out * (Radius + .012f), glm::abs(way) * .05f + (Vec3(1) - glm::abs(out)) * .03f + Vec3(.014f), Shiny, 3);
}

void Modeller::Bag() {
    constexpr float Longest = 3.3f;
    auto sizes = Sizes(row_.description, "cm");
    while (sizes.size() < 3) sizes.push_back(sizes.size() == 0 ? 2.4f : sizes.size() == 1 ? sizes[0] * .8f : .9f);
    const float wide = sizes[0], tall = sizes[1], deep = sizes[2];
    const std::string side = row_.place.find("right hand") != std::string::npos ? "R" : "L";
    const float out = side == "L" ? 1 : -1;
    auto handle = [&](float z, float rise, float half, Stuff stuff, float thick) {
        Points arc;
        for (int i = 0; i <= 24; ++i) {
            const float a = Turn / 2 * float(i) / 24, up = std::pow(std::max(0.f, std::sin(a)), .7f);
            arc.push_back({z * (1 - .6f * up), -rise + rise * up, half * std::cos(a)});
        }
        Tube(arc, thick, stuff, false, 8);
    };
    const bool soft = row_.fabric.Has({"canvas"});
    if (row_.cut == Crossbody) {
        // The strap runs over her right shoulder, the bag lies on her left hip, before the arm that hangs there.
        constexpr float Forward = .75f;
        const Quat turned = glm::angleAxis(-Forward, Vec3(0, 1, 0));
        OnSkin();
        const Vec3 hip = her_.Joint("upperleg01.L") + Vec3(.55f, .55f, 0),
                   shoulder = her_.Joint("clavicle.R") + Vec3(-.55f, .40f, 0);
        const Vec3 middle = (hip + shoulder) * .5f, u = glm::normalize(shoulder - hip), v(0, 0, 1);
        const Vec3 place =
            OnTorso({0, hip.y, hip.z}, {1, 0, 0}, {0, 0, 1}, Forward, deep / 2 + .20f + below_) - Vec3(0, .35f, 0);
        const Points strap = Strap(
            middle, u, v,
            {place + turned * Vec3(0, tall * .45f, wide * .4f), place + turned * Vec3(0, tall * .45f, -wide * .4f)});
        Tube(strap, .012f, row_.description.find("woven") != std::string::npos ? Gold : Cloth, true, 8, 6, {1, .2f, 0},
             Vec3(0, 1, 0));
        StayOn("Bip01 Pelvis", place);
        const size_t first = shape.points.size();
        const bool round = row_.description.find("round") != std::string::npos;
        Ball(Vec3(0), {deep / 2, tall / 2, wide / 2}, Cloth, round ? 2.6f : 7, 24);
        Ball({deep * .5f, tall * .10f, 0}, {.03f, tall * .34f, wide * .46f}, Cloth, 6, 16);
        Ball({deep * .5f + .04f, -tall * .16f, 0}, Vec3(.045f), Gold, 2, 10);
        for (size_t i = first; i < shape.points.size(); ++i) {
            shape.points[i] = place + turned * (shape.points[i] - place);
            shape.normals[i] = turned * shape.normals[i];
        }
    } else {
        StayOn(Figure::BagBone(her_, side == "L"), her_.Palm(side == "L"));
        const bool clutch = row_.cut == 2142, basket = row_.cut == 2144, framed = row_.cut == 2145;
        const float rise = clutch ? .75f : framed ? .95f : basket ? 1.2f : soft ? 2.2f : 1.1f;
        const float body = clutch ? std::min(deep, .5f) : framed ? deep : basket ? .9f : .7f;
        const float thick = clutch ? .014f : framed ? .05f : .035f;
        for (float z : clutch || framed ? std::vector{0.f} : std::vector{-.22f, .22f})
            handle(z, rise, wide * .24f, clutch ? Gold : framed ? Shiny : Cloth, thick);
        Ball({0, -rise - tall / 2 + .05f, 0}, {body / 2, tall / 2, wide / 2}, Cloth, basket ? 2.5f : soft ? 5 : 8, 48);
        if (row_.description.find("ribbon") != std::string::npos) {
            // Around the rim.
            constexpr float Up = .62f;
            Points line;
            for (int i = 0; i < 64; ++i) {
                const float a = Turn * float(i) / 64, x = std::cos(a), z = std::sin(a);
                const float far = std::pow(
                    (1 - std::pow(Up, 2.5f)) / (std::pow(std::abs(x), 2.5f) + std::pow(std::abs(z), 2.5f)), 1 / 2.5f);
                line.push_back({x * far * body / 2, -rise - tall / 2 + .05f + Up * tall / 2, z * far * wide / 2});
            }
            Tube(line, .02f, Second, true, 8, 6, {0, 1, 0});
        }
        if (clutch || framed) Ball({out * body / 2, -rise - tall * .22f, 0}, {.03f, .05f, .12f}, Gold, 3, 10);
        if (framed) Tube({{0, -rise + .06f, -wide * .44f}, {0, -rise + .06f, wide * .44f}}, .035f, Gold, false, 8);
        // When it is pushed aside, the top of its handle stays in her hand. Skirts push a small one less.
        const float pushed = pushed_ * (clutch ? 1 : std::min(1.f, (rise + tall) / Longest));
        for (size_t i = 0; i < shape.points.size(); ++i) {
            const float aside = pushed * Clamp01((origin_.y - shape.points[i].y) / rise);
            shape.weights[i] = {{bone_, Figure::HandleBone(her_, side == "L"), 0, 0}, {aside, 1 - aside, 0, 0}};
        }
    }
}

void Modeller::Build() {
    const int kind = row_.cut / 10;
    if (kind == 210) return Earrings();
    if (kind == 211) return Neck();
    if (kind == 212) return Wrist();
    if (kind == 213) return Finger();
    if (kind == 214) return Bag();
    throw ArgumentError("Nobody models " + row_.name);
}

// What things that shine reflect runs from the ground to the sky.
Picture Surface(const Row& row) {
    const Fabric& fabric = row.fabric;
    constexpr int Side = 512;
    Picture picture{Side, Side, std::vector<uint8_t>(size_t(Side * Side) * 4, 255)};
    const Rgb colours[] = {fabric.one, {.90f, .70f, .33f}, {.80f, .82f, .86f}, {.24f, .36f, .20f},
                           fabric.two, {.91f, .33f, .27f}, {.97f, .80f, .25f}, {.55f, .38f, .74f}};
    for (int i = 0; i < Side * Side; ++i) {
        const Vec2 uv = (Vec2(i % Side, i / Side) + .5f) / float(Side);
        Rgb color(Weave(fabric, uv * Vec2(4, 2), uv.y));
        if (uv.x > .5f) {
            const Vec2 place = (uv - Vec2(.5f, 0)) / Square;
            const int which = int(place.x) + 2 * int(place.y);
            const bool soft =
                which > 3 || (which == 0 && fabric.Has({"pearl", "resin", "leather", "plain", "satin", "mixed"}));
            const float t = Clamp01((place.y - std::floor(place.y) - Rim) / (1 - 2 * Rim)),
                        sky = std::exp(-std::pow((t - .80f) / .10f, 2.f)),
                        edge = std::exp(-std::pow((t - .47f) / .11f, 2.f));
            color = colours[which] * (.62f + .50f * t - (soft ? .05f : .32f) * edge);
            color = glm::mix(color, Rgb(1), (soft ? .5f : .8f) * sky);
        }
        for (int c = 0; c < 3; ++c) picture.rgba[size_t(i * 4 + c)] = uint8_t(255 * Clamp01(color[c]));
    }
    return picture;
}

}  // namespace

void MakeModelled(const Avatar& avatar, const Row& row, const std::string& path) {
    Figure figure("Piece" + std::to_string(row.id));
    figure.UseBones(avatar.Her(), false);
    figure.UseBagBones(avatar.Her(), false);
    figure.AddPacked("surface", Surface(row));
    auto show = [&](const std::string& worn, float below = 0, float pushed = 0) {
        Modeller modeller(avatar, row, below, pushed);
        modeller.Build();
        figure.Show("Piece" + std::to_string(row.id) + "_1" + worn, "surface", "surface",
                    InGame(avatar.Her(), modeller.shape));
    };
    if (row.cut == Crossbody) {
        show(" without a jacket", 0), show(" with a jacket", .24f);
    } else if (row.cut / 10 == 214) {
        show(" without a full skirt"), show(" with a full skirt", 0, 1), show(" with a coat", 0, .45f);
    } else {
        show("");
    }
    figure.Write(path);
}

}  // namespace wardrobe
