#include "make-wardrobe/Clothes.h"

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "make-wardrobe/Hair.h"

using namespace engine;

namespace wardrobe {

namespace {

// Connected points get one number.
std::vector<int> Islands(const SourceMesh& mesh, size_t points) {
    std::vector<int> over(points);
    for (size_t i = 0; i < points; ++i) over[i] = int(i);
    auto top = [&](int i) {
        while (over[size_t(i)] != i) i = over[size_t(i)] = over[size_t(over[size_t(i)])];
        return i;
    };
    for (auto& face : mesh.faces) {
        for (int point : face.points) over[size_t(top(point))] = top(face.points[0]);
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
    const bool hair = !row.layers.empty() && row.layers[0] == 30;
    for (auto part : Split(row.source, "+")) names.push_back((hair ? "hair/" : "clothes/") + std::string(part));
    return names;
}

Tailor::Piece Tailor::Cut(const SourceMesh& mesh, Points points, const std::function<bool(size_t)>& take) const {
    Piece piece;
    piece.shape = wardrobe::Cut(mesh, points, NormalsOf(mesh, points), take);
    for (int source : piece.shape.source) piece.shape.weights.push_back(her_.Weights(mesh, size_t(source)));
    piece.texture = mesh.texture;
    return piece;
}

std::vector<Tailor::Piece> Tailor::Fitted(const Row& row) const {
    if (const HairStyle* style = FindHairStyle(row.source)) return {{GrowHair(her_, *style), "", false}};
    if (row.source == "body nails") return {Nails()};
    if (row.source.starts_with("body ")) return {FromHelper(row)};
    if (row.part == "ballet flat" || row.part == "high heel") return {Shoes(row)};
    std::vector<Piece> pieces;
    const float waist = her_.Joint("spine05").y + .55f, ankle = her_.Joint("foot.L").y;
    for (auto& name : Sources(row)) {
        auto source = her_.Data().Piece(name);
        const Points points = her_.Fit(*source);
        const auto island = Islands(*source, points.size());
        std::map<int, Vec2> reach;  // lowest and highest
        for (size_t i = 0; i < points.size(); ++i) {
            auto [at, fresh] = reach.emplace(island[i], Vec2(points[i].y));
            at->second = {std::min(at->second.x, points[i].y), std::max(at->second.y, points[i].y)};
        }
        pieces.push_back(Cut(*source, points, [&](size_t f) {
            const auto& face = source->faces[f];
            const Vec2 tall = reach[island[size_t(face.points[0])]];
            if (IsShoe(row) && name.find("shoes") != name.npos) return tall.y < ankle + .95f;  // no socks
            if (row.part != "top" && row.part != "bottom") return true;
            // Most suits are two pieces; one that isn't is cut at the waist.
            const bool both = tall.x < waist - 3 && tall.y > waist + 2;
            const float height = both ? points[size_t(face.points[0])].y : (tall.x + tall.y) / 2;
            return (height > waist) == (row.part == "top");
        }));
    }
    return pieces;
}

// Skirts and leggings from the shapes that surround her body, with a picture that runs round them.
Tailor::Piece Tailor::FromHelper(const Row& row) const {
    auto& body = her_.Data().Body();
    const bool skirt = row.source.find("skirt") != std::string::npos;
    const float waist = her_.Joint("spine05").y + 1.05f;
    const float knee = her_.Joint("lowerleg01.L").y, ankle = her_.Joint("foot.L").y;
    const float hem = !skirt ? ankle + .35f : row.part == "knee length" ? knee - .9f : ankle + .2f;
    const int group = skirt ? 2 : 1;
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
        return body.faces[f].group == group && height(f, true) < waist && height(f, false) > hem &&
               std::abs(points[size_t(body.faces[f].points[0])].x) < 3.2f;
    });
    for (Vec3& p : piece.shape.points) p.y = std::min(p.y, waist);  // an even band
    piece.texture.clear();
    // Round the waist for a skirt, round each leg below the hip for leggings.
    Shape& shape = piece.shape;
    const float hip = her_.Joint("upperleg01.L").y - .4f;
    Shape again;
    std::map<std::pair<int, int>, int> known;
    auto angle = [&](Vec3 p) {
        const float leg = skirt || p.y > hip ? 0 : (p.x < 0 ? -1 : 1) * std::abs(her_.Joint("lowerleg01.L").x);
        return std::atan2(p.x - leg, -p.z) / 6.2831853f;  // the seam is behind
    };
    auto leg = [&](Vec3 p) { return skirt || p.y > hip ? 0 : p.x < 0 ? 1 : 2; };
    for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
        Vec3 mean(0);
        for (size_t c = 0; c < 3; ++c) mean += shape.points[size_t(shape.triangles[t + c])] / 3.f;
        const float near = angle(mean);
        for (size_t c = 0; c < 3; ++c) {
            const int from = shape.triangles[t + c];
            const Vec3 p = shape.points[size_t(from)];
            float a = angle({leg(mean) ? p.x : p.x, p.y, p.z});
            if (a - near > .5f) a -= 1;
            if (near - a > .5f) a += 1;
            const int turn = int(std::floor(a * 4096 + .5f));
            auto [at, fresh] = known.emplace(std::pair(from, turn * 4 + leg(mean)), int(again.points.size()));
            again.triangles.push_back(at->second);
            if (!fresh) continue;
            again.points.push_back(p);
            again.normals.push_back(shape.normals[size_t(from)]);
            again.weights.push_back(shape.weights[size_t(from)]);
            again.source.push_back(shape.source[size_t(from)]);
            const float column = leg(mean) == 0 ? .5f + a * .96f : (leg(mean) == 1 ? .25f : .75f) + a * .46f;
            again.uvs.emplace_back(column, .01f + .98f * (p.y - hem + .3f) / (waist - hem + .6f));
        }
    }
    shape = std::move(again);
    return piece;
}

// Thin shells over the ends of fingers and toes.
Tailor::Piece Tailor::Nails() const {
    auto& body = her_.Data().Body();
    std::vector<bool> nail(body.points.size());
    Points points = her_.Body();
    std::vector<Vec2> place(points.size());
    for (const char* side : {"L", "R"}) {
        const Vec3 across =
            her_.Relaxed(std::string("finger5-1.") + side) - her_.Relaxed(std::string("finger2-1.") + side);
        for (int finger = 1; finger <= 5; ++finger) {
            const std::string name = "finger" + std::to_string(finger);
            const Vec3 joint = her_.Relaxed(name + "-3." + side);
            const Vec3 way = glm::normalize(joint - her_.Relaxed(name + "-2." + side));
            Vec3 up = glm::cross(way, across);
            if (up.y < 0) up = -up;
            if (finger == 1) up = glm::normalize(up) + glm::normalize(-across) * .9f;
            up = glm::normalize(up - way * glm::dot(up, way));
            const int bone = her_.Data().Bone(name + "-3." + side);
            float tip = 0;
            std::vector<size_t> own;
            for (size_t i : skin_) {
                for (auto [b, share] : body.weights[i]) {
                    if (b == bone && share > .5f)
                        own.push_back(i), tip = std::max(tip, glm::dot(points[i] - joint, way));
                }
            }
            for (size_t i : own) {
                const float along = glm::dot(points[i] - joint, way) / tip;
                nail[i] = along > .38f && glm::dot(her_.Normals()[i], up) > .42f;
                place[i] = {.5f, along};
            }
        }
    }
    Piece piece = Cut(body, points, [&](size_t f) {
        auto& p = body.faces[f].points;
        return body.faces[f].group == 0 &&
               std::all_of(p.begin(), p.end(), [&](int point) { return nail[size_t(point)]; });
    });
    piece.texture.clear();
    for (size_t i = 0; i < piece.shape.points.size(); ++i) {
        piece.shape.uvs[i] = {.1f + .8f * Chance(int(i)),
                              std::clamp((place[size_t(piece.shape.source[i])].y - .3f) / .75f, .02f, .98f)};
    }
    // Toes come as a piece of the package.
    auto toes = her_.Data().Piece("clothes/toenail");
    const Points placed = her_.Fit(*toes), normals = NormalsOf(*toes, placed);
    Shape more = wardrobe::Cut(*toes, placed, normals, [](size_t) { return true; });
    const int first = int(piece.shape.points.size());
    for (size_t i = 0; i < more.points.size(); ++i) {
        piece.shape.points.push_back(more.points[i]);
        piece.shape.normals.push_back(more.normals[i]);
        piece.shape.uvs.emplace_back(.1f + .8f * Chance(int(i), 2), .4f);
        piece.shape.source.push_back(0);
        piece.shape.weights.push_back(her_.Weights(*toes, size_t(more.source[i])));
    }
    for (int corner : more.triangles) piece.shape.triangles.push_back(first + corner);
    return piece;
}

// Nothing shows through: each layer keeps its own distance from the skin, and what lies below others stays flat.
void Tailor::KeepOff(Shape& shape, const Row& row, bool loose) const {
    const int layer = row.layers.empty() ? 0 : row.layers[0];
    const float waist = her_.Joint("spine05").y, hip = her_.Joint("upperleg01.L").y;
    const bool below = layer == 10 || layer == 11 || layer == 68;  // others are worn over it
    auto least = [&](float y) {
        // Tops and coats go over belts and pockets.
        const float low = Soft(waist + 1.7f, waist + .9f, y);
        if (layer == 15) return .13f + .08f * low;
        if (layer == 14) return .11f + .08f * low;
        if (loose) return .035f + .05f * Soft(hip + .6f, hip - .6f, y);
        if (layer == 12 && row.layers.size() == 1) return .05f + .11f * low;
        return layer == 20 ? .025f : layer == 12 ? .05f : layer == 13 ? .042f : below ? .012f : .018f;
    };
    for (size_t i = 0; i < shape.points.size(); ++i) {
        Vec3& p = shape.points[i];
        float nearest = 1e9f;
        size_t at = 0;
        for (size_t s : skin_) {
            const Vec3 off = her_.Body()[s] - p;
            if (float far = glm::dot(off, off); far < nearest) nearest = far, at = s;
        }
        if (nearest > .36f) continue;
        Vec3 normal = her_.Normals()[at];
        const float out = glm::dot(p - her_.Body()[at], normal), distance = least(p.y);
        // Folded hems keep their order.
        if (out < distance) p += normal * .88f * (distance - out) * (loose ? Soft(hip - .9f, hip - .1f, p.y) : 1);
        const float most = distance + .015f;
        const bool flat = layer == 13 ? p.y > hip + .1f : below && p.y < waist + .8f;
        if (flat && out > most) p -= normal * .85f * (out - most);
    }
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

Tailor::Piece Tailor::Shoes(const Row& row) const {
    // The tights below the ankle are a perfect last.
    auto& body = her_.Data().Body();
    Points points = her_.Body();
    const float ground = her_.Ground(), ankle = her_.Joint("foot.L").y;
    float toe = -9, heel = 9;
    for (auto& face : body.faces) {
        if (face.group != 1) continue;
        for (int point : face.points) {
            const Vec3 p = points[size_t(point)];
            if (p.y < ankle) toe = std::max(toe, p.z), heel = std::min(heel, p.z);
        }
    }
    // The opening: high at the heel, low over the instep, and over the toes again.
    const float length = toe - heel;
    auto top = [&](float z) {
        static const auto line =
            Line({{0, .62f}, {.12f, .60f}, {.38f, .30f}, {.62f, .34f}, {.74f, .50f}, {.86f, .95f}, {1, 1}});
        return ground + line((z - heel) / length);
    };
    const bool high = row.part == "high heel";
    Piece piece = Cut(body, points, [&](size_t f) {
        if (body.faces[f].group != 1) return false;
        auto& corners = body.faces[f].points;
        return std::any_of(corners.begin(), corners.end(), [&](int point) {
            const Vec3 p = points[size_t(point)];
            return p.y < ankle && p.y < top(p.z);
        });
    });
    piece.texture.clear();
    Shape& shape = piece.shape;
    const float middle = std::abs(her_.Joint("toe3-1.L").x);
    for (size_t i = 0; i < shape.points.size(); ++i) {
        Vec3& p = shape.points[i];
        const float side = p.x < 0 ? -1.f : 1.f;
        // What reaches over the opening is drawn down to its edge.
        p.y = std::min(p.y, top(p.z));
        p += shape.normals[i] * .02f;
        // One toe line in place of five, drawn out to a soft point.
        const float front = Soft(toe - .62f, toe, p.z);
        p.x -= (p.x - side * (middle - .03f)) * front * (high ? .46f : .26f);
        p.z += front * (high ? .24f : .10f);
        if (p.y < ground + .12f) p.y = std::min(p.y, ground + .01f) - .03f;
        shape.uvs[i] = {(side < 0 ? .26f : .74f) + (p.x - side * middle) * .30f,
                        .06f + .84f * (p.z - heel + .1f) / (length + .5f)};
    }
    if (high) {
        const int foot = her_.BoneFor(her_.Data().Bone("foot.L"));
        for (float side : {1.f, -1.f}) {
            constexpr int Around = 12, Rows = 5;
            const int first = int(shape.points.size());
            const Vec3 start(side * std::abs(her_.Joint("foot.L").x), ground + .02f, heel + .36f);
            int bone = foot;
            for (size_t b = 0; b < her_.Bones().size(); ++b) {
                if (her_.Bones()[b].name == (side > 0 ? "Bip01 L Foot" : "Bip01 R Foot")) bone = int(b);
            }
            for (int r = 0; r < Rows; ++r) {
                const float t = float(r) / (Rows - 1), radius = glm::mix(.20f, .055f, std::pow(t, .55f));
                for (int c = 0; c <= Around; ++c) {
                    const float a = 6.2831853f * float(c) / Around;
                    const Vec3 out(std::cos(a), 0, std::sin(a));
                    shape.points.push_back(start + out * radius + Vec3(0, -.57f * t, -.05f * t));
                    shape.normals.push_back(out);
                    shape.uvs.emplace_back(.02f + .02f * float(c) / Around, .1f + .6f * t);
                    shape.weights.push_back({{bone, 0, 0, 0}, {1, 0, 0, 0}});
                    shape.source.push_back(0);
                    if (r + 1 == Rows || c == Around) continue;
                    const int a0 = first + r * (Around + 1) + c, b0 = a0 + Around + 1;
                    shape.triangles.insert(shape.triangles.end(), {a0, a0 + 1, b0 + 1, a0, b0 + 1, b0});
                }
            }
        }
    }
    return piece;
}

Picture Tailor::Colour(const Piece& piece, const Row& row, const std::vector<float>& sky, int side) const {
    std::optional<Picture> own;
    if (!piece.texture.empty()) own = ReadPicture(Files::ReadBytes(piece.texture));
    const bool hair = IsHair(row), keep = row.fabric.print == "own";
    // Letters and marks of the source go, and with them all else that is drawn on it.
    const bool clean = row.description.find("Plain") != std::string::npos;
    Rgb average(0);
    float mean = 0, count = 0, low = 1e9f, high = -1e9f;
    if (own) {
        for (Vec2 uv : piece.shape.uvs) {
            const Vec4 color = Sample(*own, uv);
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
    Shape with = piece.shape;
    for (size_t i = 0; i < with.normals.size(); ++i) with.normals[i] *= 1 + sky[i];
    const float knee = std::abs(her_.Joint("lowerleg01.L").x), hip = her_.Joint("upperleg01.L").y - .5f;
    return Paint(with, side, side, [&](const Texel& at) {
        const float shade = Clamp01(glm::length(at.normal) - 1);
        const Vec4 source = own ? Sample(*own, at.uv) : Vec4(1);
        const Vec3 p = at.point;
        const float leg = piece.loose || p.y > hip ? 0 : p.x < 0 ? -knee : knee;
        const Vec2 place(std::atan2(p.x - leg, p.z) * (leg != 0 ? .75f : piece.loose ? around(p.y) : 1.25f), p.y);
        Rgb color;
        float alpha = source.w;
        if (hair) {
            // Light and dark strands of the source in the colour of the row.
            const float strand = Grey(Rgb(source)) / mean;
            color = row.fabric.one * std::clamp(.35f + .65f * strand, .25f, 1.9f);
            return Vec4(glm::clamp(color * (.55f + .45f * shade), Rgb(0), Rgb(1)), alpha);
        }
        // Marks are on the sides of a shoe, its laces on top.
        const float kept = !clean ? 1 : IsShoe(row) ? Soft(.45f, .75f, at.normal.y / glm::length(at.normal)) : 0;
        const float detail = own ? glm::mix(1.f, std::clamp(Grey(Rgb(source)) / mean, .35f, 1.5f), kept) : 1;
        if (keep) {
            // Some sources are so dark that nothing of them would be seen.
            const Rgb gain =
                mean < .14f ? glm::clamp(row.fabric.one / glm::max(average, Rgb(.01f)), Rgb(1), Rgb(7)) : Rgb(1);
            color = Rgb(source) * gain * (1 + .10f * (Noise(Vec3(place * 60.f, 1), 2) - .5f));
        } else {
            const Vec4 cloth = Weave(row.fabric, place, (p.y - low) / (high - low));
            color = Rgb(cloth) * (mean < .12f ? 1 : .55f + .45f * detail);
            alpha *= cloth.w;
            if (clean && IsShoe(row)) {
                const float up = p.y - low;  // a sole of its own, with a seam
                color *= glm::mix(Rgb(1), Rgb(.80f, .78f, .75f), Soft(.27f, .25f, up));
                color *= 1 - .45f * std::exp(-std::pow((up - .26f) / .012f, 2.f));
            }
        }
        const float sky01 = glm::mix(piece.loose ? .58f : .42f, 1.f, shade);  // skirts let light in from below
        color *= Rgb(sky01, std::pow(sky01, 1.06f), std::pow(sky01, 1.1f));
        return Vec4(glm::clamp(color, Rgb(0), Rgb(1)), alpha);
    });
}

void Tailor::Make(const Row& row, const std::string& path) const {
    auto pieces = Fitted(row);
    Figure figure("Piece" + std::to_string(row.id));
    figure.UseBones(her_, false);
    int number = 0;
    for (Piece& piece : pieces) {
        Shape& shape = piece.shape;
        if (shape.triangles.empty()) throw FormatError(row.name + ": nothing is left of " + row.source);
        const float crotch = her_.Joint("upperleg01.L").y - 1.1f;
        for (Vec3 p : shape.points) piece.loose |= !IsHair(row) && std::abs(p.x) < .12f && p.y < crotch - .6f;
        if (!row.layers.empty() && row.layers[0] == 31) {
            // There is hair below a hat.
            const Vec3 middle(0, her_.Eye().y + .35f, .35f);
            for (Vec3& p : shape.points) p = middle + (p - middle) * Vec3(1.20f, 1.22f, 1.18f);
        } else if (!IsHair(row)) {
            KeepOff(shape, row, piece.loose);
            if (!IsShoe(row) && row.layers[0] != 32 && row.layers[0] != 38) Cling(shape);
        }
        if (piece.loose) drape_.Hang(shape, row.layers[0] == 15 ? .2f : .08f);  // a coat goes over skirts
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

        const std::string name = (IsHair(row) ? "hair" : "cloth") + std::to_string(++number);
        const HairStyle* style = FindHairStyle(row.source);
        figure.AddPicture(name,
                          style                        ? PaintHair(row.fabric.one, *style)
                          : row.source == "body nails" ? Lacquer(row.fabric)
                                                       : Colour(piece, row, sky, 1024),
                          true);
        figure.Show("Piece" + std::to_string(row.id) + "_" + std::to_string(number), name, name, InGame(her_, shape));
    }
    if (IsShoe(row)) {
        const size_t at = row.description.find("Heel ");
        const std::string height =
            at == std::string::npos ? "0.01" : std::string(Split(row.description.substr(at + 5), " ")[0]);
        const std::string value = height.ends_with('.') ? height.substr(0, height.size() - 1) : height;
        figure.Define(row.part == "high heel" ? "<asset heel=\"" + value + "\" shoe=\"0.005\"/>"
                                              : "<asset heel=\"0\" shoe=\"" + value + "\"/>");
    }
    figure.Write(path);
}

}  // namespace wardrobe
