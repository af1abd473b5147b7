#include "make-wardrobe/Clothes.h"

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "make-wardrobe/Hair.h"
#include "make-wardrobe/Relief.h"
#include "make-wardrobe/Shoes.h"

using namespace engine;

namespace wardrobe {

namespace {

// Connected points get one number; so do places in the picture.
template <class Corners>
std::vector<int> Islands(const SourceMesh& mesh, size_t points, Corners SourceMesh::Face::*corners) {
    std::vector<int> over(points);
    for (size_t i = 0; i < points; ++i) over[i] = int(i);
    auto top = [&](int i) {
        while (over[size_t(i)] != i) i = over[size_t(i)] = over[size_t(over[size_t(i)])];
        return i;
    };
    for (auto& face : mesh.faces) {
        for (int point : face.*corners) over[size_t(top(point))] = top((face.*corners)[0]);
    }
    for (size_t i = 0; i < points; ++i) over[i] = top(int(i));
    return over;
}

// Nails, from the root at the lower edge to the tip.
Picture Lacquer(const Fabric& fabric) {
    constexpr int Side = 64;
    Picture picture{Side, Side, std::vector<uint8_t>(size_t(Side * Side * 4), 255)};
    for (int i = 0; i < Side * Side; ++i) {
        const float x = float(i % Side) / Side, y = float(i / Side) / Side;
        Rgb color = fabric.print == "tip" && y > .74f ? fabric.two : fabric.one;
        color = glm::mix(color, Rgb(1), .45f * std::exp(-std::pow((y - .55f) / .10f, 2.f)) * Soft(.9f, .4f, x));
        for (int c = 0; c < 3; ++c) picture.rgba[size_t(i * 4 + c)] = uint8_t(255 * Clamp01(color[c]));
    }
    return picture;
}

// Letters and emblems on the pictures of the sources, in texels from the upper left corner.
struct Mark {
    const char* picture;
    int left, top, right, bottom;
    bool patch = false;  // nothing of it is cloth
};
constexpr Mark Marks[] = {
    // Stitches on both back pockets, letters on the button; jeans and shorts are drawn alike.
    {"/tightjeans.png", 328, 56, 380, 82},
    {"/tightjeans.png", 398, 56, 451, 82},
    {"/tightjeans.png", 464, 114, 508, 160},
    {"/shortjeans.png", 328, 56, 380, 82},
    {"/shortjeans.png", 398, 56, 451, 82},
    {"/shortjeans.png", 464, 114, 508, 160},
    // Letters on the button, a drawing on the patch.
    {"/jeansskirt.png", 434, 106, 506, 180},
    {"/jeansskirt.png", 320, 289, 347, 314},
    // Letters on the patch.
    {"/female_casualsuit01_diffuse.png", 251, 232, 278, 242},
    // A black label, as dark as a hole.
    {"/male_worksuit01_diffuse.png", 57, 227, 74, 238, true},
};

// The cloth around each mark runs over it.
void PaintOverMarks(Picture& picture, const std::string& file) {
    const Picture before = picture;
    for (const Mark& mark : Marks) {
        if (!file.ends_with(mark.picture)) continue;
        const int reach = std::min(mark.right - mark.left, mark.bottom - mark.top) / (mark.patch ? 1 : 4);
        for (int y = mark.top; y < mark.bottom; ++y) {
            for (int x = mark.left; x < mark.right; ++x) {
                auto texel = [&](int column, int row) {
                    return size_t((picture.height - 1 - row) * picture.width + column) * 4;
                };
                glm::ivec3 sum(0);
                int count = 0;
                for (int row = y - reach; row <= y + reach; ++row) {
                    for (int column = x - reach; column <= std::min(x + reach, picture.width - 1); ++column) {
                        const uint8_t* from = &before.rgba[texel(column, row)];
                        const bool inside =
                            row >= mark.top && row < mark.bottom && column >= mark.left && column < mark.right;
                        if (from[3] < 250 || (mark.patch && inside)) continue;
                        sum += glm::ivec3(from[0], from[1], from[2]), ++count;
                    }
                }
                for (int c = 0; c < 3 && count > 0; ++c)
                    picture.rgba[texel(x, y) + size_t(c)] = uint8_t(sum[c] / count);
            }
        }
    }
}

// Edges run smoothly: there and back again, so that they don't shrink.
void Trim(Shape& shape, int rounds, float back) {
    std::map<int, std::vector<int>> next;
    for (auto& [side, faces] : Sides(shape)) {
        if (faces == 1) next[side.first].push_back(side.second), next[side.second].push_back(side.first);
    }
    std::map<int, Vec3> first;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        if (next.contains(shape.source[i])) first[shape.source[i]] = shape.points[i];
    }
    // Pockets would open.
    std::set<int> seen;
    for (auto& [start, _] : first) {
        if (!seen.insert(start).second) continue;
        std::vector<int> edge{start};
        float length = 0;
        for (size_t i = 0; i < edge.size(); ++i) {
            for (int other : next.at(edge[i])) {
                length += glm::length(first.at(edge[i]) - first.at(other)) / 2;
                if (seen.insert(other).second) edge.push_back(other);
            }
        }
        for (int point : edge) {
            if (length < 3.5f) next.at(point).clear();
        }
    }
    auto places = first;
    for (int round = 0; round < rounds; ++round) {
        const auto before = places;
        for (auto& [point, others] : next) {
            if (others.size() != 2) continue;
            const Vec3 p = before.at(point), mean = (before.at(others[0]) + before.at(others[1])) * .5f;
            places[point] = p + (round % 2 == 0 ? .5f : -back) * (mean - p);
        }
    }
    for (size_t i = 0; i < shape.points.size(); ++i) {
        auto at = places.find(shape.source[i]);
        if (at == places.end()) continue;
        const Vec3 off = at->second - first.at(at->first);
        shape.points[i] += off * std::min(1.f, .15f / std::max(1e-6f, glm::length(off)));
    }
}

// A hem (down: -1) or a waistband (up: 1) is drawn to a level line round her.
void DrawLevel(Shape& shape, Vec3 axis, float to, float up) {
    constexpr int Around = 36;
    constexpr float Far = 1.6f, Body = 2.1f;  // sleeves hang further out
    std::array<float, Around> edge;
    edge.fill(-1e9f);
    auto way = [&](Vec3 p) { return (std::atan2(p.x - axis.x, p.z - axis.z) / 6.2831853f + 1) * Around; };
    for (Vec3 p : shape.points) {
        float& most = edge[size_t(way(p)) % Around];
        if (std::abs(p.x) < Body) most = std::max(most, up * (p.y - to));
    }
    for (int round = 0; round < 3; ++round) {
        const auto before = edge;
        for (size_t i = 0; i < Around; ++i)
            edge[i] = (before[(i + Around - 1) % Around] + before[i] * 2 + before[(i + 1) % Around]) / 4;
    }
    for (Vec3& p : shape.points) {
        const float at = way(p) + Around - .5f;
        const float here = glm::mix(edge[size_t(at) % Around], edge[size_t(at + 1) % Around], at - std::floor(at));
        if (std::abs(p.x) < Body) p.y -= up * here * Soft(Far, 0, here - up * (p.y - to));
    }
}

// What lies below a sash is drawn in, so that the sash gets no wider: coats go over it.
void TieSash(Shape& shape, const std::set<int>& sash) {
    Points band;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        if (sash.contains(shape.source[i])) band.push_back(shape.points[i]);
    }
    for (size_t i = 0; i < shape.points.size(); ++i) {
        if (sash.contains(shape.source[i])) continue;
        float near = 1e9f;
        for (Vec3 p : band) near = std::min(near, glm::length(p - shape.points[i]));
        shape.points[i] -= shape.normals[i] * .07f * Soft(.4f, .2f, near);
    }
}

// A hat doesn't bend with her head: it keeps the shape that it has on the package's own `body`, and takes only size and
// place from what was fitted to hers.
Points Stiff(const SourceMesh& hat, const Points& body, const Points& fitted) {
    Points shape = Woman::Follow(hat, body);
    Vec3 from(0), to(0), both(0), own(0);
    for (size_t i = 0; i < shape.size(); ++i) {
        shape[i] += hat.fittings[i].offset;
        from += shape[i] / float(shape.size()), to += fitted[i] / float(shape.size());
    }
    for (size_t i = 0; i < shape.size(); ++i) {
        const Vec3 off = shape[i] - from;
        both += off * (fitted[i] - to), own += off * off;
    }
    for (Vec3& p : shape) p = to + (p - from) * both / own;
    return shape;
}

// A collar that is rolled over shows the inside of its cloth, which would be drawn as dark as that of a skirt.
void TurnCollar(Shape& shape, Vec3 neck) {
    constexpr int Rows = 4;
    const auto sides = Sides(shape);
    std::set<int> at, rolled;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        if (glm::length(shape.points[i] - neck) < 1.6f) at.insert(shape.source[i]);
    }
    for (auto& [side, faces] : sides) {
        if (faces == 1 && at.contains(side.first)) rolled.insert({side.first, side.second});
    }
    for (int row = 1; row < Rows; ++row) {
        const auto before = rolled;
        for (auto& [side, _] : sides) {
            if (before.contains(side.first) || before.contains(side.second)) rolled.insert({side.first, side.second});
        }
    }
    auto turned = [&](int corner) { return rolled.contains(shape.source[size_t(corner)]); };
    for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
        int* corner = &shape.triangles[t];
        if (turned(corner[0]) || turned(corner[1]) || turned(corner[2])) std::swap(corner[1], corner[2]);
    }
    for (size_t i = 0; i < shape.points.size(); ++i) {
        if (turned(int(i))) shape.normals[i] = -shape.normals[i];
    }
}

}  // namespace

Tailor::Tailor(const Avatar& avatar) : avatar_(avatar), her_(avatar.Her()), drape_(avatar.Her()) {
    std::vector<bool> used(her_.Body().size());
    for (auto& face : her_.Data().Body().faces) {
        if (face.group != 0) continue;
        for (int point : face.points) used[size_t(point)] = true;
        surface_.push_back({face.points[0], face.points[1], face.points[2]});
        surface_.push_back({face.points[0], face.points[2], face.points[3]});
    }
    for (size_t i = 0; i < used.size(); ++i) {
        if (used[i]) skin_.push_back(i);
    }
}

std::vector<std::string> Tailor::Sources(const Row& row) {
    std::vector<std::string> names;
    if (row.kind != "mesh" || row.source.starts_with("body ") || FindHairStyle(row.source)) return names;
    for (auto part : Split(row.source, "+")) names.push_back("clothes/" + std::string(part));
    return names;
}

Tailor::Piece Tailor::Cut(const SourceMesh& mesh, Points points, const std::function<bool(size_t)>& take) const {
    Piece piece;
    piece.shape = wardrobe::Cut(mesh, points, NormalsOf(mesh, points), take);
    for (int source : piece.shape.source) piece.shape.weights.push_back(her_.Weights(mesh, size_t(source)));
    piece.texture = mesh.texture;
    Vec2 low(0), high(1);
    for (Vec2 uv : piece.shape.uvs) low = glm::min(low, uv), high = glm::max(high, uv);
    piece.from = low, piece.span = high - low;
    for (Vec2& uv : piece.shape.uvs) uv = (uv - low) / piece.span;
    return piece;
}

std::vector<Tailor::Piece> Tailor::Fitted(const Row& row) const {
    if (const HairStyle* style = FindHairStyle(row.source)) return {{GrowHair(her_, *style), "", false}};
    if (row.source == "body nails") return {Nails(row)};
    if (row.source.starts_with("body ")) return {FromHelper(row)};
    if (OnLast(row)) return {{MakeShoes(her_, row.part == "high heel"), "", false}};
    std::vector<Piece> pieces;
    const float waist = her_.Joint("spine05").y + .55f, ankle = her_.Joint("foot.L").y;
    for (auto& name : Sources(row)) {
        auto source = her_.Data().Piece(name);
        const bool hat = row.layers[0] == 31;
        const Points points = hat ? Stiff(*source, her_.Data().Body().points, her_.Fit(*source)) : her_.Fit(*source);
        const auto island = Islands(*source, points.size(), &SourceMesh::Face::points);
        std::map<int, Vec2> reach;  // lowest and highest
        for (size_t i = 0; i < points.size(); ++i) {
            auto [at, fresh] = reach.emplace(island[i], Vec2(points[i].y));
            at->second = {std::min(at->second.x, points[i].y), std::max(at->second.y, points[i].y)};
        }
        const bool swing = name == "clothes/F_Dress_03", worksuit = name == "clothes/male_worksuit01",
                   beach = name == "clothes/F_Beach_Dress_01";
        // This shirt is grown together with the trousers, but each has its own part of the picture.
        const bool grown = name == "clothes/male_casualsuit01";
        const auto drawn = Islands(*source, source->uvs.size(), &SourceMesh::Face::uvs);
        std::set<int> trousers;
        for (auto& face : source->faces) {
            for (size_t c = 0; c < 4 && grown; ++c) {
                const float y = points[size_t(face.points[c])].y;
                if (y < waist - 3 && y > ankle + 1) trousers.insert(drawn[size_t(face.uvs[c])]);
            }
        }
        // Sleeves tell the shirt from the dungarees; it has a cloth of its own.
        std::map<int, float> wide;
        for (size_t i = 0; i < points.size() && worksuit; ++i)
            wide[island[i]] = std::max(wide[island[i]], points[i].y > waist ? std::abs(points[i].x) : 0);
        auto shirt = [&](int point) {
            return worksuit && wide[island[size_t(point)]] > her_.Joint("upperarm01.L").x + .8f;
        };
        pieces.push_back(Cut(*source, points, [&](size_t f) {
            const auto& face = source->faces[f];
            if (shirt(face.points[0])) return false;
            const Vec2 tall = reach[island[size_t(face.points[0])]];
            if (name == "clothes/shoes03" && tall.y - tall.x < .3f) return false;              // loafers have no laces
            if (IsShoe(row) && name.find("shoes") != name.npos) return tall.y < ankle + .95f;  // no socks
            if (swing && tall.x < waist - 3 && tall.y < waist + 1) return false;               // the petticoat
            if (swing && tall.y - tall.x < 1) return false;  // the belt, half sunk in bodice and bolero
            // The button of these shorts is bent into a rude hand.
            if (name == "clothes/female_casualsuit02" && tall.y - tall.x < .5f) return false;
            if (name == "clothes/F_Dress_04" && tall.y - tall.x < .5f) return false;  // the zip, half sunk in the cloth
            const bool both = tall.x < waist - 3 && tall.y > waist + 2;
            if (beach && !both) return false;  // the bikini below
            if (row.part != "top" && row.part != "bottom") return true;
            if (grown && both) return trousers.contains(drawn[size_t(face.uvs[0])]) == (row.part == "bottom");
            // Most suits are two pieces; one that isn't is cut at the waist.
            const float height = both ? points[size_t(face.points[0])].y : (tall.x + tall.y) / 2;
            return (height > waist) == (row.part == "top");
        }));
        if (name == "clothes/Sleeveless" || name == "clothes/Harvey_Sweater2" || name == "clothes/male_casualsuit03")
            DropInside(pieces.back().shape, [](Vec3) { return true; });
        if (name == "clothes/Coat")
            DropInside(pieces.back().shape, [&](Vec3 p) { return glm::length(p - her_.Joint("neck01")) < 1.8f; });
        if (name == "clothes/Cocktaildress") DropInside(pieces.back().shape, [&](Vec3 p) { return p.y > waist; });
        // Only their cuffs are folded.
        if (row.part == "top" && (grown || name == "clothes/male_casualsuit05"))
            DropInside(pieces.back().shape, [&](Vec3 p) { return std::abs(p.x) > her_.Joint("lowerarm01.L").x; });
        if (grown) {
            const Vec3 hip = her_.Joint("upperleg01.L");
            const bool top = row.part == "top";
            DrawLevel(pieces.back().shape, {0, 0, hip.z}, hip.y + (top ? .4f : 1.1f), top ? -1.f : 1.f);
        }
        if (name == "clothes/Asymmetric_Tunic_and_Sash") {
            for (int point : pieces.back().shape.source) {
                const Vec2 tall = reach[island[size_t(point)]];
                if (tall.y - tall.x < 3) pieces.back().sash.insert(point);
            }
        }
        if (name == "clothes/Rolled_neck_blouse") TurnCollar(pieces.back().shape, her_.Joint("neck01"));
        Shape& cloth = pieces.back().shape;
        for (size_t i = 0; i < cloth.points.size() && name == "clothes/Coat"; ++i) {
            const Vec2 tall = reach[island[size_t(cloth.source[i])]];
            if (tall.y - tall.x < 1) cloth.points[i] += cloth.normals[i] * .06f;  // its belt lies over it
        }
        if (swing)
            pieces.push_back(SwingSkirt(cloth, [&](int point) { return reach[island[size_t(point)]].x < waist - 3; }));
        if (worksuit) {
            pieces.back().worn = Worn::Over;
            pieces.push_back(Cut(*source, points, [&](size_t f) { return shirt(source->faces[f].points[0]); }));
            pieces.back().worn = Worn::Under;
        }
    }
    return pieces;
}

Tailor::Piece Tailor::Sewn(const Drape::Skirt& skirt, const std::function<float(float)>& waist) const {
    Piece piece;
    piece.shape = drape_.Sew(skirt, waist);
    piece.skirt = skirt;
    piece.loose = true;
    return piece;
}

Tailor::Piece Tailor::SwingSkirt(Shape& dress, const std::function<bool(int)>& falls) const {
    const float waist = her_.Joint("spine05").y, hip = her_.Joint("upperleg01.L").y;
    float seam = waist, narrowest = 1e9f;
    for (float y = hip + .5f; y < waist + 1.6f; y += .05f) {
        float wide = 0;
        for (Vec3 p : dress.points) {
            if (std::abs(p.y - y) < .12f && std::abs(p.x) < 1.9f) wide = std::max(wide, std::abs(p.x));
        }
        if (wide > 0 && wide < narrowest) narrowest = wide, seam = y;
    }
    seam -= .12f;
    Points ring;
    for (Vec3 p : dress.points) {
        if (std::abs(p.y - seam) < .15f && std::abs(p.x) < 1.9f) ring.push_back(p);
    }
    Vec2 low(1e9f), high(-1e9f);
    for (Vec3 p : ring) low = glm::min(low, {p.x, p.z}), high = glm::max(high, {p.x, p.z});
    const Vec2 half = (high - low) * .5f, middle = (low + high) * .5f;
    std::vector<float> heights;
    for (size_t i = 0; i < dress.points.size(); ++i)
        heights.push_back(falls(dress.source[i]) ? dress.points[i].y - seam : 1);
    Drape::Cut(dress, heights);
    const float knee = her_.Joint("lowerleg01.L").y, top = seam + .22f;
    const Drape::Skirt skirt{.top = top,
                             .hem = knee - .45f,
                             .yoke = seam - .55f,
                             .flare = 2.0f,
                             .bell = .45f,
                             .folds = 11,
                             .deep = .32f,
                             .gathers = .04f,
                             .off = .10f,
                             .cone = .46f,
                             .rows = 30,
                             .fades = .7f};
    return Sewn(skirt, [=, this](float a) {
        const Vec2 way(std::sin(a), std::cos(a));
        return 1 / glm::length(way / half) + glm::dot(way, middle - drape_.Axis(seam)) - .07f;
    });
}

// Leggings from the shape that surrounds her body, with a picture that runs round it.
Tailor::Piece Tailor::FromHelper(const Row& row) const {
    auto& body = her_.Data().Body();
    const float waist = her_.Joint("spine05").y + 1.05f, hips = her_.Joint("upperleg01.L").y;
    const float knee = her_.Joint("lowerleg01.L").y, ankle = her_.Joint("foot.L").y;
    if (row.source == "body skirt helper" && row.part == "knee length")
        return Sewn({.top = waist,
                     .hem = knee - .7f,
                     .yoke = hips - .2f,
                     .flare = 1.7f,
                     .bell = -.1f,
                     .folds = 10,
                     .deep = .26f,
                     .gathers = .03f,
                     .off = .07f,
                     .cone = .34f,
                     .rows = 30,
                     .fades = .1f});
    if (row.source == "body skirt helper")
        return Sewn({.top = waist,
                     .hem = ankle + .2f,
                     .yoke = hips - .9f,
                     .flare = 1.25f,
                     .bell = .45f,
                     .folds = 9,
                     .deep = .20f,
                     .gathers = .02f,
                     .off = .07f,
                     .cone = .20f,
                     .rows = 38,
                     .fades = .1f});
    const float hem = ankle + .35f;
    Points points = her_.Body();
    auto height = [&](size_t f, bool lowest) {
        float y = 0, low = 1e9f;
        for (int point : body.faces[f].points) {
            y += points[size_t(point)].y / 4;
            low = std::min(low, points[size_t(point)].y);
        }
        return lowest ? low : y;
    };
    Piece piece = Cut(body, points, [&](size_t f) {
        return body.faces[f].group == 1 && height(f, true) < waist && height(f, false) > hem &&
               std::abs(points[size_t(body.faces[f].points[0])].x) < 3.2f;
    });
    for (Vec3& p : piece.shape.points) p.y = std::min(p.y, waist);  // an even band
    piece.texture.clear();
    // Round each leg below the hip. Faces that cross the hip lie in both parts of the picture, so these stand apart.
    Shape& shape = piece.shape;
    const float hip = hips - .4f, apart = 1;
    Shape again;
    std::map<std::pair<int, int>, int> known;
    auto leg = [&](Vec3 p) { return p.y > hip ? 0 : p.x < 0 ? 1 : 2; };
    const float legs[] = {0, -std::abs(her_.Joint("lowerleg01.L").x), std::abs(her_.Joint("lowerleg01.L").x)};
    auto angle = [&](Vec3 p, int of) {
        return std::atan2(p.x - legs[of], -p.z) / 6.2831853f;  // the seam is behind
    };
    for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
        Vec3 mean(0);
        for (size_t c = 0; c < 3; ++c) mean += shape.points[size_t(shape.triangles[t + c])] / 3.f;
        const int of = leg(mean);
        const float near = angle(mean, of);
        for (size_t c = 0; c < 3; ++c) {
            const int from = shape.triangles[t + c];
            const Vec3 p = shape.points[size_t(from)];
            float a = angle(p, of);
            if (a - near > .5f) a -= 1;
            if (near - a > .5f) a += 1;
            const int turn = int(std::floor(a * 4096 + .5f));
            auto [at, fresh] = known.emplace(std::pair(from, turn * 4 + of), int(again.points.size()));
            again.triangles.push_back(at->second);
            if (!fresh) continue;
            again.points.push_back(p);
            again.normals.push_back(shape.normals[size_t(from)]);
            again.weights.push_back(shape.weights[size_t(from)]);
            again.source.push_back(shape.source[size_t(from)]);
            const float column = of == 0 ? .5f + a * .96f : (of == 1 ? .25f : .75f) + a * .46f;
            const float up = p.y - hem + .3f + (of == 0 ? apart : 0);
            again.uvs.emplace_back(column, .01f + .98f * up / (waist - hem + .6f + apart));
        }
    }
    shape = std::move(again);
    return piece;
}

// Oval shells over the ends of the fingers; those of the toes come as a piece of the package.
Tailor::Piece Tailor::Nails(const Row& row) const {
    constexpr int Across = 6, Along = 8;
    constexpr float Wide = .85f;  // to each side, as an angle round the finger
    auto& body = her_.Data().Body();
    Piece piece;
    Shape& shape = piece.shape;
    for (const char* side : {"L", "R"}) {
        for (int finger = 1; finger <= 5; ++finger) {
            const std::string name = "finger" + std::to_string(finger);
            const int bone = her_.Data().Bone(name + "-3." + side);
            std::vector<size_t> own;
            Vec3 middle(0);
            for (size_t i : skin_) {
                for (auto [b, share] : body.weights[i]) {
                    if (b == bone && share > .5f) own.push_back(i), middle += her_.Body()[i];
                }
            }
            middle /= float(own.size());
            const Vec3 base = her_.Relaxed(name + "-1." + side), knuckle = her_.Relaxed(name + "-2." + side),
                       joint = her_.Relaxed(name + "-3." + side), way = glm::normalize(middle - joint);
            float tip = 0;
            for (size_t i : own) tip = std::max(tip, glm::dot(her_.Body()[i] - joint, way));
            // Fingers bend away from their nails.
            Vec3 up = knuckle - (base + joint) * .5f + joint - (knuckle + middle) * .5f;
            up = glm::normalize(up - way * glm::dot(up, way));
            std::vector<std::array<Vec3, 3>> skin;
            for (auto& t : surface_) {
                const Vec3 a = her_.Body()[size_t(t[0])];
                if (glm::length(a - joint) < 2 * tip)
                    skin.push_back({a, her_.Body()[size_t(t[1])] - a, her_.Body()[size_t(t[2])] - a});
            }
            // From the inside of the finger to its skin.
            auto reach = [&](Vec3 from, Vec3 out) {
                float near = 1e9f;
                for (auto& [a, u, v] : skin) {
                    if (const auto far = Meet(from, out, a, u, v); far && *far > 0) near = std::min(near, *far);
                }
                return near < tip ? near : tip * .3f;
            };
            const int first = int(shape.points.size());
            for (int c = 0; c <= Across; ++c) {
                for (int r = 0; r <= Along; ++r) {
                    const float t = float(r) / Along, x = 2 * float(c) / Across - 1;
                    const float round = std::pow(1 - std::pow(std::abs(2 * t - 1), 3.5f), 1 / 2.4f),
                                a = x * Wide * round;
                    const Vec3 out = std::cos(a) * up + std::sin(a) * glm::cross(way, up);
                    // The end stands free of the skin.
                    const Vec3 on = joint + way * tip * glm::mix(.42f, .84f, std::min(1.f, t / .7f));
                    const Vec3 free = way * tip * .22f * std::max(0.f, t - .7f) / .3f;
                    shape.points.push_back(on + free + out * (reach(on, out) + .013f - .007f * x * x));
                    shape.normals.push_back(out);
                    shape.uvs.emplace_back(.5f + .4f * x, .04f + .92f * t);
                    shape.source.push_back(0);
                    shape.weights.push_back(her_.Weights(body, own[0]));
                    if (c == Across || r == Along) continue;
                    const int at = first + c * (Along + 1) + r, next = at + Along + 1;
                    shape.triangles.insert(shape.triangles.end(), {at, next, next + 1, at, next + 1, at + 1});
                }
            }
        }
    }
    auto toes = her_.Data().Piece("clothes/toenail");
    const Points placed = her_.Fit(*toes), normals = NormalsOf(*toes, placed);
    Shape more = wardrobe::Cut(*toes, placed, normals, [](size_t) { return true; });
    KeepOff(more, row, false);
    const int first = int(shape.points.size());
    for (size_t i = 0; i < more.points.size(); ++i) {
        shape.points.push_back(more.points[i]);
        shape.normals.push_back(more.normals[i]);
        shape.uvs.emplace_back(.1f + .8f * Chance(int(i), 2), .4f);
        shape.source.push_back(0);
        shape.weights.push_back(her_.Weights(*toes, size_t(more.source[i])));
    }
    for (int corner : more.triangles) shape.triangles.push_back(first + corner);
    return piece;
}

// Cloth that was made with two sides: in a bend or a knot the inner one would come through as dark patches.
void Tailor::DropInside(Shape& shape, const std::function<bool(Vec3)>& where) const {
    constexpr float Thick = .3f, Pressed = .06f;  // flat cloth has its sides in any order
    struct Cloth {
        Vec3 a, u, v, normal;
    };
    std::vector<Cloth> cloths;
    for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
        auto at = [&](size_t c) { return shape.points[size_t(shape.triangles[t + c])]; };
        const Vec3 u = at(1) - at(0), v = at(2) - at(0);
        cloths.push_back({at(0), u, v, Normalize(glm::cross(u, v) * 1e3f)});
    }
    std::vector<int> kept;
    for (size_t t = 0; t < cloths.size(); ++t) {
        const Cloth& inner = cloths[t];
        const Vec3 from = inner.a + (inner.u + inner.v) / 3.f;
        const size_t skin = *std::ranges::min_element(skin_, {}, [&](size_t s) {
            const Vec3 off = her_.Body()[s] - from;
            return glm::dot(off, off);
        });
        const bool inside = where(from) && glm::dot(inner.normal, her_.Normals()[skin]) < 0 &&
                            std::ranges::any_of(cloths, [&](const Cloth& outer) {
                                if (glm::dot(outer.normal, inner.normal) > -.3f) return false;
                                const auto far = Meet(from, -inner.normal, outer.a, outer.u, outer.v);
                                return far && *far > -Pressed && *far < Thick;
                            });
        if (!inside) kept.insert(kept.end(), &shape.triangles[t * 3], &shape.triangles[t * 3] + 3);
    }
    shape.triangles = std::move(kept);
    Drape::Finish(shape);
}

// Nothing shows through: each layer keeps its own distance from the skin, and what lies below others stays flat.
void Tailor::KeepOff(Shape& shape, const Row& row, bool loose, Worn worn) const {
    const int layer = row.layers.empty() ? 0 : row.layers[0];
    const float waist = her_.Joint("spine05").y, hip = her_.Joint("upperleg01.L").y,
                knee = her_.Joint("lowerleg01.L").y;
    const bool suit = layer == 15 && row.layers.size() > 1;  // has its own shirt
    const bool wide = row.source.starts_with("male_"), boot = row.source == "WinterBoots";
    const bool below = layer == 10 || layer == 11 || layer == 68;  // others are worn over it
    auto least = [&](float y, float sleeve) {
        // Tops and coats go over belts and pockets; sleeves lie close, or her shoulders would look padded.
        const float low = Soft(waist + 1.7f, waist + .9f, y);
        if (layer == 15 && !suit) return glm::mix(.22f + .03f * low, .18f, sleeve);
        if (layer == 14) return glm::mix(.21f + .02f * low + .17f * Soft(hip + 1.2f, hip - .4f, y), .12f, sleeve);
        if (loose) return .035f + .05f * Soft(hip + .6f, hip - .6f, y);
        if (layer == 12 && row.layers.size() == 1) return .05f + .11f * low * (1 - sleeve);
        if (suit) return .05f + .11f * low;
        // Wide legs fall over boots, narrow ones are worn in them.
        if (row.layers.back() == 13 && wide) return .042f + .15f * Soft(knee + .4f, knee - .4f, y);
        if (boot) return .025f + .075f * Soft(knee - 4.4f, knee - 3.9f, y);
        return layer == 20 ? .025f : layer == 12 ? .05f : layer == 13 ? .042f : below ? .012f : .018f;
    };
    const bool bodice = layer == 12 && row.layers.back() == 17,
               top = layer == 12 && (row.layers.size() == 1 || loose || bodice), over = layer == 14 || layer == 15;
    const Vec3 shoulder = her_.Joint("upperarm01.L"), elbow = her_.Joint("lowerarm01.L"),
               chest = shoulder + (over ? Vec3(-.3f, -.3f, .2f) : Vec3(-.45f, .05f, .6f));
    const bool sleeves =
        std::ranges::any_of(shape.points, [&](Vec3 p) { return p.x > shoulder.x + .8f && p.y > waist; });
    const float bottom = loose ? waist - .3f : hip;
    // A shirt hangs straight over the hollow of the waist.
    auto hollow = [&](float y) {
        return (top && !loose) || over ? .09f * Soft(waist + 2.4f, waist + 1.4f, y) * Soft(waist + .1f, waist + .8f, y)
                                       : 0;
    };
    // Straps lie smoothly on her shoulders, or one would see below them. A collar keeps its folds.
    const bool collar = std::ranges::any_of(shape.points, [&](Vec3 p) { return p.y > shoulder.y + 1; });
    auto strap = [&](Vec3 p) {
        return sleeves || over || collar || worn == Worn::Over
                   ? 0
                   : Soft(shoulder.y + .1f, shoulder.y + .5f, p.y) * Soft(.45f, .55f, std::abs(p.x));
    };
    std::map<int, float> creased;
    for (size_t i = 0; i < shape.points.size(); ++i) creased[shape.source[i]] = .03f * strap(shape.points[i]);
    Drape::Smooth(shape, creased);
    std::vector<float> lacks(shape.points.size(), 0);
    Points ways(shape.points.size(), Vec3(0));
    for (size_t i = 0; i < shape.points.size(); ++i) {
        const Vec3 p = shape.points[i];
        float nearest = 1e9f;
        size_t at = 0;
        for (size_t s : skin_) {
            const Vec3 off = her_.Body()[s] - p;
            if (float far = glm::dot(off, off); far < nearest) nearest = far, at = s;
        }
        // Men's shirts and boleros would hang out at her sides and sleeves, and come through what is worn over them.
        const bool roomy = (wide || bodice) && top && (her_.OfArm(at) > .3f || p.y > waist - .4f);
        if (nearest > (roomy ? 4 : .36f)) continue;
        ways[i] = her_.Normals()[at];
        // The head of a sleeve is drawn in.
        const Vec3 left(std::abs(p.x), p.y, p.z);  // both sides are alike
        const float sleeve = her_.OfArm(at),
                    head = sleeve * Soft(top ? 2.4f : 1.3f, top ? 2 : .9f, glm::length(left - shoulder));
        // What goes over tops hangs straight below the bust.
        const float torso = over ? Soft(1.45f, 1.2f, std::abs(p.x)) * Soft(waist, waist + .5f, p.y) : 0;
        const float hangs = torso * std::max(0.f, -ways[i].y);
        const bool shirt = worn == Worn::Under;
        ways[i] = Normalize(ways[i] * Vec3(1, 1 - .75f * torso, 1) * 1e3f);
        // An elbow's tip needs room below sleeves, and so does what bulges beside a raised arm.
        const float tip = .07f * Soft(.9f, .4f, glm::length(left - elbow)),
                    bulge = (suit   ? (row.source == "male_elegantsuit01" ? .12f : .05f)
                             : over ? .25f
                                    : .08f * (1 - .8f * head)) *
                            Soft(1, .45f, glm::length(left - chest)),
                    bend = row.source == "Cocktaildress" ? bulge
                           : sleeves && layer != 16      ? std::max(tip, bulge)
                                                         : 0;
        const float out = glm::dot(p - her_.Body()[at], ways[i]),
                    room = shirt ? .03f
                           : worn == Worn::Over
                               ? least(p.y, sleeve) + .13f * Soft(hip, hip + .6f, p.y) -
                                     .08f * Soft(chest.y - .8f, chest.y, p.y)
                               : least(p.y, sleeve) + bend + hollow(p.y) + (layer == 14 ? .3f : .15f) * hangs,
                    distance = glm::mix(room, std::min(room, .045f), strap(p));
        // Folded hems keep their order.
        if (out < distance) lacks[i] = .88f * (distance - out) * (loose ? Soft(hip - .9f, hip - .1f, p.y) : 1);
        const float most =
            top ? std::max(glm::mix((wide ? .09f : .15f) + hollow(p.y), .07f, roomy ? std::max(head, sleeve) : head),
                           roomy ? distance : 0)
                : distance + .015f;
        const bool flat = shirt || layer == 16 ? true
                          : worn == Worn::Over ? p.y > hip + .6f
                          : head > .4f         ? top || over
                          : top                ? roomy || (p.y > bottom && std::abs(p.x) < 1.35f)
                          : boot               ? p.y > knee - 3.4f
                          : layer == 13        ? p.y > hip + .1f || (!wide && !loose && p.y < knee - .8f)
                                               : below && p.y < waist + .8f;
        if (flat && out > most)
            lacks[i] = -(roomy && wide ? .97f : .85f) * (out - most) *
                       (top ? std::max(head, Soft(bottom, bottom + .7f, p.y)) : 1);
        if (out > distance) lacks[i] = std::min(lacks[i], strap(p) * (distance - out));
    }
    // A coat takes its belt and its pockets along.
    for (int round = 0; round < 2 && over; ++round) {
        const auto before = lacks;
        for (size_t i = 0; i < lacks.size(); ++i) {
            float most = before[i], sum = 0, count = 0;
            for (size_t k = 0; k < lacks.size(); ++k) {
                const Vec3 off = shape.points[k] - shape.points[i];
                if (glm::dot(off, off) > .15f * .15f) continue;
                most = std::max(most, before[k]), sum += before[k], ++count;
            }
            lacks[i] = round == 0 ? most : sum / count;
        }
    }
    for (size_t i = 0; i < shape.points.size(); ++i) shape.points[i] += ways[i] * lacks[i];
}

// Soles lie on the floor from the heel to the toes; between heel and ball they may arch.
void Tailor::Tread(Shape& shape) const {
    constexpr int Places = 40;
    const float back = her_.Joint("foot.L").z - 1.2f, step = 4.2f / Places;
    std::vector<Vec2> low(Places, {0, 1e9f});
    for (int i = 0; i < Places; ++i) low[size_t(i)].x = back + step * (float(i) + .5f);
    float ground = 1e9f;
    for (Vec3 p : shape.points) ground = std::min(ground, p.y);
    for (Vec3 p : shape.points) {
        if (p.y > ground + .5f) continue;
        float& y = low[size_t(std::clamp(int((p.z - back) / step), 0, Places - 1))].y;
        y = std::min(y, p.y);
    }
    std::erase_if(low, [](Vec2 p) { return p.y > 1e8f; });
    // What a board under it would touch.
    std::vector<Vec2> board;
    for (Vec2 p : low) {
        while (board.size() > 1) {
            const Vec2 a = board[board.size() - 2], b = board.back();
            if ((b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x) > 0) break;
            board.pop_back();
        }
        board.push_back(p);
    }
    const auto touches = Line(board);
    const float toes = her_.Joint("toe3-1.L").z;
    for (Vec3& p : shape.points) {
        const float lift = touches(p.z) - ground;
        p.z += .07f * Soft(toes, toes + .8f, p.z);  // room for the longest
        p.y -= lift * Soft(.45f, .12f, p.y - ground - lift);
        p.y = ground + (p.y - ground) * Soft(-.04f, .18f, p.y - ground);
    }
}

// Both legs of trousers end in one level line, clear of shoes.
void Tailor::LevelLegs(Shape& shape) const {
    constexpr int Around = 20, Steps = 8;
    const Vec3 ankle = her_.Joint("foot.L");
    const float leg = std::abs(ankle.x), hip = her_.Joint("upperleg01.L").y;
    std::array<std::vector<float>, 2> lowest;
    for (auto& one : lowest) one.assign(Around, 1e9f);
    auto low = [&](Vec3 p) -> float& {
        const float a = std::atan2(std::abs(p.x) - leg, p.z - ankle.z) / 6.2831853f + 1;
        return lowest[p.x < 0][size_t(a * Around) % Around];
    };
    // Its points alone are too few to tell where the edge is.
    for (size_t t = 0; t < shape.triangles.size(); ++t) {
        const Vec3 from = shape.points[size_t(shape.triangles[t])],
                   to = shape.points[size_t(shape.triangles[t % 3 == 2 ? t - 2 : t + 1])];
        for (int k = 0; k < Steps; ++k) {
            const Vec3 p = glm::mix(from, to, float(k) / Steps);
            low(p) = std::min(low(p), p.y);
        }
    }
    float end = -1e9f;
    for (auto& heights : lowest) {
        std::sort(heights.rbegin(), heights.rend());
        if (heights[1] - heights.back() < 1.2f && heights[1] < hip - 1)
            end = std::max({end, heights[1] + .02f, ankle.y + .25f});
    }
    std::vector<float> above;
    for (Vec3 p : shape.points) above.push_back(p.y < hip ? p.y - end : 1);
    Drape::Cut(shape, above);
}

// What lies on her skin moves as it does, so that no pose presses her through; wide cloth keeps its own way.
void Tailor::Cling(Shape& shape) const {
    for (size_t i = 0; i < shape.points.size(); ++i) {
        std::array<std::pair<float, size_t>, 4> near;
        near.fill({1e9f, 0});
        for (size_t s : skin_) {
            const Vec3 off = her_.Body()[s] - shape.points[i];
            const float far = glm::dot(off, off);
            if (far >= near.back().first) continue;
            size_t at = near.size() - 1;
            for (; at > 0 && near[at - 1].first > far; --at) near[at] = near[at - 1];
            near[at] = {far, s};
        }
        const float close = Soft(.9f, .4f, std::sqrt(near[0].first));
        if (close == 0) continue;
        float sum = 0;
        for (auto& [far, _] : near) sum += 1 / (far + .002f);
        std::map<int, float> shares;
        auto add = [&](const BoneWeight& weight, float share) {
            for (size_t k = 0; k < 4; ++k) shares[weight.bones[k]] += share * weight.weights[k];
        };
        add(shape.weights[i], 1 - close);
        for (auto& [far, s] : near) add(avatar_.BodyWeight(s), close / (far + .002f) / sum);
        shape.weights[i] = Strongest(shares);
    }
}

Shape Tailor::TakeSleeves(Shape& top) const {
    const Vec3 shoulder = her_.Joint("upperarm01.L"), elbow = her_.Joint("lowerarm01.L"),
               pit = shoulder + Vec3(-.1f, -.7f, 0);
    const float waist = her_.Joint("spine05").y;
    auto covered = [&](int corner) {
        const Vec3 p = top.points[size_t(corner)], left(std::abs(p.x), p.y, p.z);
        return p.y > waist && left.x < elbow.x &&  // legs can stand as far apart
               (left.x > (p.y > shoulder.y ? .55f : shoulder.x) || glm::length(left - pit) < 1.2f);
    };
    Shape sleeves = top;
    std::vector<int> kept;
    sleeves.triangles.clear();
    for (size_t t = 0; t + 2 < top.triangles.size(); t += 3) {
        const int* corner = &top.triangles[t];
        auto& to = covered(corner[0]) && covered(corner[1]) && covered(corner[2]) ? sleeves.triangles : kept;
        to.insert(to.end(), corner, corner + 3);
    }
    top.triangles = std::move(kept);
    Drape::DropUnused(top);
    Drape::DropUnused(sleeves);
    return sleeves;
}

Picture Tailor::Colour(Piece& piece, const Row& row, const std::vector<float>& sky, int side) const {
    std::optional<Picture> own;
    if (!piece.texture.empty()) own = ReadPicture(Files::ReadBytes(piece.texture));
    if (own) PaintOverMarks(*own, piece.texture);
    auto drawn = [&](Vec2 uv) { return own ? Sample(*own, piece.from + uv * piece.span) : Vec4(1); };
    const bool keep = row.fabric.print == "own";
    // Her eyes are seen through spectacles: their glass, which the source draws thinner than their frame, is left out.
    // That of shades and of tortoiseshell has the second colour.
    const bool clear = row.fabric.print == "clear";
    auto glass = [&, apart = clear || row.fabric.Has({"shades", "tortoise"})](Vec2 uv) {
        constexpr float Near = .003f;
        auto thin = [&](Vec2 step) { return drawn(uv + step * Near).w < .9f; };
        return apart && thin({1, 0}) && thin({-1, 0}) && thin({0, 1}) && thin({0, -1});
    };
    // Letters and marks of the source go, and with them all else that is drawn on it.
    const bool clean = row.description.find("Plain") != std::string::npos;
    Rgb average(0);
    float mean = 0, count = 0, low = 1e9f, high = -1e9f;
    if (own) {
        for (Vec2 uv : piece.shape.uvs) {
            const Vec4 color = drawn(uv);
            mean += Grey(Rgb(color)) * color.w;
            average += Rgb(color) * color.w;
            count += color.w;
        }
        mean = count > 0 ? std::max(.02f, mean / count) : 1;
        average /= std::max(1.f, count);
    }
    for (Vec3 p : piece.shape.points) low = std::min(low, p.y), high = std::max(high, p.y);
    // Prints keep their size where a skirt is wide.
    constexpr size_t Rings = 24;
    std::array<Vec2, Rings> girth{};
    auto ring = [&](float y) { return Clamp01((y - low) / (high - low)) * (Rings - 2); };
    for (Vec3 p : piece.shape.points) girth[size_t(ring(p.y))] += Vec2(glm::length(Vec2(p.x, p.z)), 1);
    for (int round = 0; round < 12; ++round) {
        const auto before = girth;
        for (size_t i = 0; i < Rings; ++i)
            girth[i] = (before[i > 0 ? i - 1 : 0] + before[i] * 2.f + before[std::min(i + 1, Rings - 1)]) / 4.f;
    }
    auto around = [&](float y) {
        const size_t at = size_t(ring(y));
        const Vec2 both = glm::mix(girth[at], girth[at + 1], ring(y) - float(at));
        return std::max(1.25f, both.x / std::max(.01f, both.y));
    };
    const Vec3 thigh = her_.Joint("upperleg01.L"), knee = her_.Joint("lowerleg01.L"), ankle = her_.Joint("foot.L");
    const float hip = thigh.y - .5f;
    // The bone in the leg at that height.
    auto bone = [&](float y) {
        return y > knee.y ? glm::mix(knee, thigh, (y - knee.y) / (thigh.y - knee.y))
                          : glm::mix(ankle, knee, Clamp01((y - ankle.y) / (knee.y - ankle.y)));
    };
    // The middle between front and back.
    std::array<Vec2, Rings> deep;
    deep.fill({9, -9});
    for (Vec3 p : piece.shape.points) {
        Vec2& both = deep[size_t(ring(p.y))];
        if (std::abs(p.x) < .9f) both = {std::min(both.x, p.z), std::max(both.y, p.z)};
    }
    std::array<float, Rings> middles{};
    for (size_t i = 0; i < Rings; ++i)
        middles[i] = deep[i].y > deep[i].x + .8f ? (deep[i].x + deep[i].y) / 2 : i > 0 ? middles[i - 1] : .1f;
    for (int round = 0; round < 12; ++round) {
        const auto before = middles;
        for (size_t i = 1; i + 1 < Rings; ++i) middles[i] = (before[i - 1] + 2 * before[i] + before[i + 1]) / 4;
    }
    auto middle = [&](float y) {
        const size_t at = size_t(ring(y));
        return glm::mix(middles[at], middles[at + 1], ring(y) - float(at));
    };
    const Folds folds(her_, row.fabric, row.layers[0] == 15, piece.loose, piece.skirt.has_value());
    const Vec3 shoulder = her_.Joint("upperarm01.L");
    // Round her, her leg or her arm, and up.
    auto spread = [&](Vec3 p) {
        if (piece.skirt) return drape_.Spread(*piece.skirt, p);
        if (const auto sleeve = folds.Sleeve(p)) return *sleeve;
        if (!piece.loose && p.y < hip) {
            const Vec3 leg = bone(p.y);
            return Vec2(std::atan2(p.x - std::copysign(leg.x, p.x), p.z - leg.z) * .75f, p.y);
        }
        // Over her shoulders up is across a strap.
        const float aside = std::abs(p.x),
                    strap = Soft(shoulder.y + .3f, shoulder.y + .7f, p.y) * Soft(.4f, .7f, aside) * (.9f - aside);
        return Vec2(std::atan2(p.x, p.z - middle(p.y)) * (piece.loose ? around(p.y) : 1.25f), p.y + .7f * strap);
    };
    // Those of dungarees are drawn on the cloth.
    const float chest = her_.Joint("spine02").y;
    auto buckle = [&](const Vec4& source, Vec3 p) {
        return piece.worn == Worn::Over && p.y > chest && Grey(Rgb(source)) < .13f;
    };
    Shape with = piece.shape;
    for (size_t i = 0; i < with.normals.size(); ++i) with.normals[i] *= 1 + sky[i];
    const Picture colours = Paint(with, side, side, [&](const Texel& at) {
        const float shade = Clamp01(glm::length(at.normal) - 1);
        if (glass(at.uv)) return clear ? Vec4(0) : Vec4(row.fabric.two, .8f);
        Vec4 source = drawn(at.uv);
        // Lace has a lining: cut out, it would look eaten by moths.
        const float thin = source.w > .12f ? Soft(.9f, .3f, source.w) : 0;
        if (thin > 0) source = Vec4(glm::mix(Rgb(source), average, (keep ? .8f : 1) * thin), 1);
        const Vec3 p = at.point;
        // On open shoes it runs over both sides and from the toes to the heel.
        const Vec2 along(p.y - .9f * std::abs(std::abs(p.x) - knee.x), p.z);
        const Vec2 place = spread(p);
        Rgb color;
        float alpha = source.w;
        // Marks are on the sides of a shoe, its laces on top; where both are one drawing, the laces are drawn anew.
        const bool laced = row.source == "shoes05" || row.source == "shoes06";
        const float kept = !clean                  ? 1
                           : IsShoe(row) && !laced ? Soft(.45f, .75f, at.normal.y / glm::length(at.normal))
                                                   : 0;
        const float detail = own ? glm::mix(1.f, std::clamp(Grey(Rgb(source)) / mean, .35f, 1.5f), kept) : 1;
        if (keep) {
            // Some sources are so dark that nothing of them would be seen.
            const Rgb gain =
                mean < .14f ? glm::clamp(row.fabric.one / glm::max(average, Rgb(.01f)), Rgb(1), Rgb(7)) : Rgb(1);
            // Zips and seams would shine out of such cloth.
            const Rgb lit = glm::min(Rgb(source) * gain, glm::max(Rgb(source), row.fabric.one * 2.2f));
            color = lit * (1 + .10f * (Noise(Vec3(place * 60.f, 1), 2) - .5f));
        } else {
            const Vec4 cloth = WeaveSoftly(row.fabric, OnLast(row) ? along : place, (p.y - low) / (high - low));
            color = Rgb(cloth) * (mean < .12f ? 1 : .55f + .45f * detail);
            if (alpha >= .5f) alpha = cloth.w;  // how it shines; the source only cuts holes
            if (OnLast(row))
                color = glm::mix(color, Rgb(.62f, .50f, .38f), Soft(.75f, .95f, -at.normal.y / glm::length(at.normal)));
            if (clean && IsShoe(row)) {
                const float up = p.y - low;  // a sole of its own, with a seam
                color *= glm::mix(Rgb(1), Rgb(.80f, .78f, .75f), Soft(.21f, .19f, up));
                color *= 1 - .45f * std::exp(-std::pow((up - .20f) / .012f, 2.f));
                // Laces over the instep, each with its shadow.
                const Vec3 ankle = her_.Joint("foot.L"), toe = her_.Joint("toe3-1.L");
                const float t = (p.z - ankle.z) / (toe.z - ankle.z), step = (t - .26f) * 8.5f;
                const float aside = std::abs(std::abs(p.x) - glm::mix(ankle.x, toe.x, t));
                const float on = Soft(.21f, .18f, aside) * Soft(.35f, .5f, at.normal.y / glm::length(at.normal));
                if (laced && step > 0 && step < 5) {
                    const float way = step - std::floor(step);
                    color *=
                        1 - on * (.34f * std::exp(-std::pow((way - .80f) / .13f, 2.f)) + .10f * Soft(.5f, .7f, way));
                }
            }
        }
        if (row.source == "shoes03" && !OnLast(row)) {
            // The strap of a loafer: over the instep, with a shadow on both sides.
            const float off = std::abs(p.z - her_.Joint("toe3-1.L").z + .50f) / .17f;
            const float on = Soft(.30f, .36f, p.y - low);
            color = glm::mix(color, color * 1.12f + .022f, on * Soft(1.02f, .96f, off));
            color *= 1 - .5f * on * std::exp(-std::pow((off - 1.08f) / .08f, 2.f));
        }
        if (buckle(source, p)) color = Rgb(source);
        if (keep) color *= 1 - .3f * thin;
        const float sky01 = glm::mix(piece.loose ? .58f : .42f, 1.f, shade);  // skirts let light in from below
        color *= Rgb(sky01, std::pow(sky01, 1.06f), std::pow(sky01, 1.1f));
        return Vec4(glm::clamp(color, Rgb(0), Rgb(1)), alpha);
    });
    if (IsShoe(row) || row.layers[0] == 31 || row.layers[0] == 32) return colours;
    return WithRelief(colours, piece.shape, [&](const Texel& at) { return folds(at.point, spread(at.point)); });
}

void Tailor::Make(const Row& row, const std::string& path) const {
    auto pieces = Fitted(row);
    Figure figure("Piece" + std::to_string(row.id));
    figure.UseBones(her_, false);
    Row shirt = row;
    if (shirt.fabric.print != "own") shirt.fabric = {"plain", Rgb(.93f, .92f, .90f)};
    int number = 0;
    const float ball = her_.Joint("toe3-1.L").z - .3f;
    float sole = her_.Ground(), heel = sole;
    for (Piece& piece : pieces) {
        Shape& shape = piece.shape;
        if (shape.triangles.empty()) throw FormatError(row.name + ": nothing is left of " + row.source);
        const float hip = her_.Joint("upperleg01.L").y;
        for (Vec3 p : shape.points) piece.loose |= !IsHair(row) && std::abs(p.x) < .12f && p.y < hip - 1.7f;
        if (!row.layers.empty() && row.layers[0] == 31) {
            // There is hair below a hat.
            const Vec3 middle(0, her_.Eye().y + .35f, .35f);
            for (Vec3& p : shape.points) p = middle + (p - middle) * Vec3(1.37f, 1.27f, 1.30f);
            // The two sides of a brim keep apart.
            for (size_t i = 0; i < shape.points.size(); ++i) shape.points[i] += shape.normals[i] * .03f;
        } else if (!IsHair(row) && !OnLast(row) && row.source != "body nails") {
            if (IsShoe(row)) Tread(shape);
            if (!piece.skirt) KeepOff(shape, row, piece.loose, piece.worn);
            if (!piece.skirt && row.layers[0] != 14 && row.layers[0] != 15)
                RoundBust(shape.points, shape.normals, her_.Body());
            if (row.layers.back() == 13 && !piece.loose) LevelLegs(shape);
            if (!IsShoe(row) && !piece.skirt) row.layers[0] == 14 ? Trim(shape, 160, .5f) : Trim(shape, 12, .53f);
            // Before, its pockets and its waistband would have come open.
            if (row.source == "JeansSkirt") DropInside(shape, [](Vec3) { return true; });
            if (!IsShoe(row) && row.layers[0] != 32 && row.layers[0] != 38) Cling(shape);
            if (row.layers == std::vector{15}) drape_.SmoothArmpits(shape);
            if (row.layers == std::vector{15} || row.layers[0] == 14) drape_.LiftShoulders(shape, row.layers[0] == 15);
        }
        // Both go over skirts.
        float hem = hip;
        for (Vec3 p : shape.points) hem = std::abs(p.x) < .5f ? std::min(hem, p.y) : hem;
        const bool coat = row.layers[0] == 15, longTop = row.layers == std::vector{12} && hem < hip;
        if (piece.skirt) {
            drape_.Hang(shape, *piece.skirt);
        } else if (piece.loose || coat || longTop) {
            drape_.Hang(shape, coat ? .2f : .08f, longTop ? .17f : !coat ? 0 : piece.loose ? .34f : .18f);
            if (coat) Drape::MoveAsOne(shape);
        } else if (row.layers == std::vector{12}) {
            drape_.Cover(shape, .2f);
        }
        if (!piece.sash.empty()) TieSash(shape, piece.sash);
        // The light that reaches it past her and itself.
        Points all = her_.Body(), normals = her_.Normals();
        const int first = int(all.size());
        all.insert(all.end(), shape.points.begin(), shape.points.end());
        normals.insert(normals.end(), shape.normals.begin(), shape.normals.end());
        auto triangles = surface_;
        for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3)
            triangles.push_back(
                {shape.triangles[t] + first, shape.triangles[t + 1] + first, shape.triangles[t + 2] + first});
        auto sky = SkySeen(all, normals, triangles);
        sky.erase(sky.begin(), sky.begin() + first);

        for (size_t i = 0; i < shape.tones.size(); ++i) shape.tones[i].x *= .52f + .48f * std::min(1.f, 1.25f * sky[i]);
        for (Vec3 p : shape.points) (p.z > ball ? sole : heel) = std::min(p.z > ball ? sole : heel, p.y);
        const std::string name = (IsHair(row) ? "hair" : "cloth") + std::to_string(++number);
        const HairStyle* style = FindHairStyle(row.source);
        figure.AddPacked(name, style ? PaintHair(row.fabric.one, *style)
                               : row.source == "body nails"
                                   ? Lacquer(row.fabric)
                                   : Colour(piece, piece.worn == Worn::Under ? shirt : row, sky, 1024));
        const bool full = std::ranges::count(row.layers, 17) > 0;
        const std::string part = (full                     ? "FullSkirt"
                                  : !coat                  ? "Piece"
                                  : row.layers.size() == 1 ? "Coat"
                                                           : "Jacket") +
                                 std::to_string(row.id) + "_" + std::to_string(number);
        const bool tucked =
            piece.skirt && row.layers == std::vector{13};  // the other sewn ones have no room below coats
        const Shape sleeves = row.layers[0] == 12 && !piece.skirt ? TakeSleeves(shape) : Shape{};
        figure.Show(part + (tucked ? " without a coat" : ""), name, name, InGame(her_, shape));
        if (!sleeves.triangles.empty())
            figure.Show(part + " sleeves without a coat", name, name, InGame(her_, sleeves));
        if (tucked) {
            drape_.Tuck(shape);
            figure.Show(part + " with a coat", name, name, InGame(her_, shape));
        }
    }
    if (IsShoe(row)) {
        const float shoe = std::max(0.f, her_.Ground() - sole) * .1f, high = std::max(0.f, sole - heel) * .1f;
        figure.Define(Format("<asset heel=\"{0}\" shoe=\"{1}\"/>", row.part == "high heel" ? high : 0, shoe));
    }
    figure.Write(path);
}

}  // namespace wardrobe
