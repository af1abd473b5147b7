#include "make-wardrobe/Avatar.h"

#include "engine/base/Errors.h"
#include "engine/base/Text.h"

using namespace engine;

namespace wardrobe {

namespace {

enum { Torso, Arms, Legs, HeadPart };
const char* const PartNames[] = {"body", "UpperLimbs", "LowerLimbs", "head"};

// Bones of the head that are named for what the game does with them, and then those that move the face.
const char* const NamedBones[] = {"dummy_head", "Dummy_Leye", "Dummy_Reye",
                                  "UpperTooth", "LowerTooth", "Dummy_tougue1"};
constexpr int LeftEye = 1, RightEye = 2, Teeth = 3;
const char* const FaceBones[] = {
    "jaw",         "oris01",          "oris05",          "oris03.L",        "oris03.R",
    "oris07.L",    "oris07.R",        "levator05.L",     "levator05.R",     "levator06.L",
    "levator06.R", "orbicularis03.L", "orbicularis03.R", "orbicularis04.L", "orbicularis04.R",
    "oculi01.L",   "oculi01.R",       "risorius03.L",    "risorius03.R"};

// The face gets most of the head's picture, upright.
Vec2 HeadPlace(Vec2 uv, Vec2 low, Vec2 high) {
    auto spread = [](float x, float a, float b, float c, float d) {
        if (x < b) return .09f * (x - a) / (b - a);
        if (x < c) return .09f + .82f * (x - b) / (c - b);
        return .91f + .09f * (x - c) / (d - c);
    };
    const float side = spread(uv.y, low.y, .385f, .60f, high.y), up = spread(uv.x, low.x, .795f, .955f, high.x);
    return Vec2(side, up) * .996f + .002f;
}

}  // namespace

Avatar::Avatar(const Woman& her) : her_(her), front_(her) {
    for (const char* bone : FaceBones) faceBones_.push_back(her.Data().Bone(bone));
    Divide();
    Shade();
    auto& body = her.Data().Body();
    for (int part = 0; part < 4; ++part) {
        Shape shape = Cut(body, her.Body(), her.Normals(), [&](size_t face) { return partOf_[face] == part; });
        Vec2 low(9), high(-9);
        for (Vec2 uv : shape.uvs) low = glm::min(low, uv), high = glm::max(high, uv);
        for (Vec2& uv : shape.uvs)
            uv = part == HeadPart ? HeadPlace(uv, low, high) : (uv - low) / (high - low) * .98f + .01f;
        parts_[PartNames[part]] = std::move(shape);
    }
}

const Shape& Avatar::Part(const std::string& name) const {
    auto found = parts_.find(name == "head_Material" ? "head" : name);
    if (found == parts_.end()) throw ArgumentError("She has no part " + name);
    return found->second;
}

// Which face belongs to which picture: by the bones that move it, without ragged edges.
void Avatar::Divide() {
    auto& body = her_.Data().Body();
    partOf_.assign(body.faces.size(), -1);
    std::map<std::pair<int, int>, std::vector<size_t>> sides;
    for (size_t f = 0; f < body.faces.size(); ++f) {
        auto& face = body.faces[f];
        if (face.group != 0) continue;
        float shares[4] = {};
        for (int point : face.points) {
            const BoneWeight weight = her_.Weights(body, size_t(point));
            for (size_t k = 0; k < 4; ++k) {
                const std::string& bone = her_.Bones()[size_t(weight.bones[k])].name;
                auto is = [&](std::initializer_list<const char*> ends) {
                    return std::any_of(ends.begin(), ends.end(), [&](const char* end) { return bone.ends_with(end); });
                };
                const int part = is({"UpperArm", "Forearm", "Hand"})     ? Arms
                                 : is({"Thigh", "Calf", "Foot", "Toe0"}) ? Legs
                                 : is({"Head"})                          ? HeadPart
                                                                         : Torso;
                shares[part] += weight.weights[k] / 4;
            }
        }
        partOf_[f] = Torso;
        for (int part : {Arms, Legs, HeadPart}) {
            if (shares[part] > .5f) partOf_[f] = part;
        }
        for (size_t c = 0; c < 4; ++c) {
            const int a = face.points[c], b = face.points[(c + 1) % 4];
            sides[{std::min(a, b), std::max(a, b)}].push_back(f);
        }
    }
    std::vector<std::vector<size_t>> near(body.faces.size());
    for (auto& [_, faces] : sides) {
        if (faces.size() == 2) near[faces[0]].push_back(faces[1]), near[faces[1]].push_back(faces[0]);
    }
    for (int round = 0; round < 4; ++round) {
        auto before = partOf_;
        for (size_t f = 0; f < near.size(); ++f) {
            for (int part = 0; part < 4 && before[f] >= 0; ++part) {
                if (std::count_if(near[f].begin(), near[f].end(), [&](size_t n) { return before[n] == part; }) >= 3)
                    partOf_[f] = part;
            }
        }
    }
    // Islands join what is around them.
    std::vector<bool> seen(near.size());
    for (size_t f = 0; f < near.size(); ++f) {
        if (seen[f] || partOf_[f] < 0) continue;
        std::vector<size_t> island{f};
        int around = -1;
        seen[f] = true;
        for (size_t i = 0; i < island.size(); ++i) {
            for (size_t n : near[island[i]]) {
                if (partOf_[n] != partOf_[f]) {
                    around = partOf_[n];
                } else if (!seen[n]) {
                    seen[n] = true;
                    island.push_back(n);
                }
            }
        }
        if (island.size() < 200 && around >= 0) {
            for (size_t one : island) partOf_[one] = around;
        }
    }
    std::vector<uint8_t> touches(body.points.size());
    for (size_t f = 0; f < body.faces.size(); ++f) {
        for (int point : body.faces[f].points) {
            if (partOf_[f] >= 0) touches[size_t(point)] |= partOf_[f] == HeadPart ? 1 : 2;
        }
    }
    Points seam;
    for (size_t i = 0; i < touches.size(); ++i) {
        if (touches[i] == 3) seam.push_back(her_.Body()[i]);
    }
    fromSeam_.assign(body.points.size(), 9);
    for (size_t i = 0; i < touches.size(); ++i) {
        if (!touches[i]) continue;
        for (Vec3 point : seam) fromSeam_[i] = std::min(fromSeam_[i], glm::length(point - her_.Body()[i]));
    }
}

// How much sky each point sees past her own body: creases are darker, and warmer.
void Avatar::Shade() {
    auto& body = her_.Data().Body();
    std::vector<std::array<int, 3>> triangles;
    for (size_t f = 0; f < body.faces.size(); ++f) {
        if (partOf_[f] < 0) continue;
        auto& p = body.faces[f].points;
        triangles.push_back({p[0], p[1], p[2]});
        triangles.push_back({p[0], p[2], p[3]});
    }
    shade_ = SkySeen(her_.Body(), her_.Normals(), triangles);
}

std::vector<float> SkySeen(const Points& points, const Points& normals,
                           const std::vector<std::array<int, 3>>& triangles) {
    constexpr int Directions = 72, Side = 256;
    constexpr float Cell = .085f, Bias = .12f;
    std::vector<float> seen(points.size(), 0), whole = seen;
    std::vector<float> depth;
    Points turned(points.size());
    Vec3 middle(0);
    for (auto& t : triangles) middle += points[size_t(t[0])];
    middle /= float(std::max<size_t>(1, triangles.size()));
    for (int d = 0; d < Directions; ++d) {
        const float y = 1 - 2 * (float(d) + .5f) / Directions, r = std::sqrt(1 - y * y), a = 2.39996f * float(d);
        const Vec3 to(r * std::cos(a), y, r * std::sin(a));
        Vec3 up = std::abs(y) > .9f ? Vec3(1, 0, 0) : Vec3(0, 1, 0);
        const Vec3 right = glm::normalize(glm::cross(up, to));
        up = glm::cross(to, right);
        for (size_t i = 0; i < points.size(); ++i) {
            const Vec3 p = points[i] - middle;
            turned[i] = {glm::dot(p, right) / Cell + Side / 2, glm::dot(p, up) / Cell + Side / 2, glm::dot(p, to)};
        }
        depth.assign(size_t(Side * Side), -1e9f);
        for (auto& t : triangles) {
            const Vec3 p = turned[size_t(t[0])], u = turned[size_t(t[1])] - p, v = turned[size_t(t[2])] - p;
            const float area = u.x * v.y - u.y * v.x;
            if (std::abs(area) < 1e-6f) continue;
            const Vec3 low = p + glm::min(glm::min(u, v), Vec3(0)), high = p + glm::max(glm::max(u, v), Vec3(0));
            for (int py = std::max(0, int(std::ceil(low.y))); py <= std::min(Side - 1, int(high.y)); ++py) {
                for (int px = std::max(0, int(std::ceil(low.x))); px <= std::min(Side - 1, int(high.x)); ++px) {
                    const float qx = float(px) - p.x, qy = float(py) - p.y;
                    const float s = (qx * v.y - qy * v.x) / area, w = (u.x * qy - u.y * qx) / area;
                    if (s < 0 || w < 0 || s + w > 1) continue;
                    float& known = depth[size_t(py * Side + px)];
                    known = std::max(known, p.z + s * u.z + w * v.z);
                }
            }
        }
        for (size_t i = 0; i < points.size(); ++i) {
            const float facing = glm::dot(normals[i], to);
            if (facing <= .02f) continue;
            const float weight = facing * (1 + .35f * to.y);
            whole[i] += weight;
            // A little off the surface, so that it doesn't shade itself.
            const Vec3 off = normals[i] * .06f;
            const int px = int(turned[i].x + glm::dot(off, right) / Cell + .5f),
                      py = int(turned[i].y + glm::dot(off, up) / Cell + .5f);
            const bool outside = px < 0 || py < 0 || px >= Side || py >= Side;
            if (outside || depth[size_t(py * Side + px)] < turned[i].z + glm::dot(off, to) + Bias) seen[i] += weight;
        }
    }
    for (size_t i = 0; i < seen.size(); ++i) seen[i] = whole[i] > 0 ? seen[i] / whole[i] : 1;
    return seen;
}

Vec4 Avatar::Skin(const Texel& at, float shade) const {
    const Vec3 p = at.point;
    const float broad = Noise(p * 2.5f, 2) - .5f, fine = Noise(p * 22.f, 2) - .5f;
    Rgb color = Rgb(.97f) * (1.f + broad * Rgb(.03f, .055f, .05f) + fine * Rgb(.03f, .045f, .045f));
    // Blood shows where skin is thin.
    auto flush = [&](const char* bone, Vec3 offset, float reach, float most) {
        for (const char* side : {".L", ".R"}) {
            Vec3 place = her_.Joint(std::string(bone) + side);
            place += Vec3(side[1] == 'L' ? offset.x : -offset.x, offset.y, offset.z);
            const Vec3 off = p - place;
            color *= glm::mix(Rgb(1), Rgb(1, .86f, .83f), most * std::exp(-glm::dot(off, off) / (reach * reach)));
        }
    };
    if (p.y > 0) {
        flush("lowerarm01", {.1f, -.1f, -.4f}, .38f, .6f);
        flush("finger3-1", {0, 0, 0}, .5f, .45f);
    } else {
        flush("lowerleg01", {0, 0, .5f}, .5f, .5f);
        flush("toe3-1", {0, 0, .2f}, .6f, .45f);
        flush("foot", {0, -.2f, -.6f}, .5f, .4f);
    }
    const float sky = .30f + .70f * shade;
    color *= Rgb(std::pow(sky, .45f), std::pow(sky, .66f), std::pow(sky, .72f));
    return Opaque(color);
}

Vec4 Avatar::Face(const Texel& at, float shade) const {
    const Vec2 eye = front_.Eye(), p(at.point.x, at.point.y);
    const Vec2 side(std::abs(p.x), p.y), e = side - eye;  // as on her left
    const float front = Soft(0, .35f, at.normal.z);
    Rgb color(Skin(at, std::max(shade, .72f)));
    auto blend = [&](Rgb with, float share) { color = glm::mix(color, color * with, Clamp01(share) * front); };
    auto spot = [&](Vec2 place, Vec2 reach) {
        const Vec2 off = (side - place) / reach;
        return std::exp(-glm::dot(off, off));
    };
    const Vec2 corner = front_.MouthCorner();
    const float mouth = corner.y;
    // Cheeks, nose and chin are a little red; bridge, tip and cheek bones catch the light.
    blend({1, .74f, .71f}, .50f * spot({eye.x + .15f, eye.y - .36f}, {.25f, .17f}));
    blend({1, .82f, .79f}, .34f * spot({0, mouth + .33f}, {.10f, .08f}));
    blend({1, .84f, .82f}, .25f * spot({0, mouth - .36f}, {.16f, .12f}));
    color = glm::mix(color, Rgb(1), front * .22f * spot({0, eye.y - .16f}, {.035f, .26f}));
    color = glm::mix(color, Rgb(1), front * .16f * spot({eye.x + .16f, eye.y - .2f}, {.15f, .05f}));
    // Lids: a soft shadow, the crease and the line where the lashes grow.
    const float lid = front_.FromLids(p);
    if (lid > -.08f && glm::length(e) < .5f) {
        const float above = Soft(-.06f, .03f, e.y);
        blend({.90f, .74f, .68f}, above * .20f * std::exp(-lid * lid / .0081f));
        blend({.66f, .44f, .38f}, above * .38f * std::exp(-std::pow((lid - .062f) / .012f, 2.f)));
        blend({.26f, .15f, .13f}, (.16f + .84f * above) * .85f * std::exp(-std::max(0.f, lid) / .014f));
    }
    // Behind the lips it is dark.
    const float high = std::abs(p.y - mouth);
    const float hollow =
                    Soft(.26f, .12f, shade) * Soft(corner.x + .02f, corner.x - .03f, side.x) * Soft(.30f, .2f, high),
                behind = (1 - BeforeTeeth(at.point)) * Soft(corner.x + .12f, corner.x + .04f, side.x) *
                         Soft(.22f, .14f, high);
    // Cheeks from within see no sky at all.
    const float cheek = Soft(.06f, .03f, shade) * Soft(.55f, .45f, side.x) * Soft(-.5f, -.4f, p.y - mouth) *
                        Soft(.25f, .2f, p.y - mouth);
    const float nape = Soft(-1, -1.2f, at.point.z - TeethDepth(0));
    const float inside = std::max({hollow, behind, cheek}) * (1 - nape);
    if (inside > 0) return Opaque(glm::mix(color, Rgb(.36f, .12f, .13f), inside));
    // Lips, darker where they meet and lighter in their middle.
    if (const float lips = front_.Lips(p, .012f); lips > 0) {
        const float line = front_.LipLine(p), x = side.x / corner.x;
        Rgb tone = Rgb(.88f, .55f, .62f) * (1 - .10f * x * x);
        tone *= 1 - .07f * (Noise(Vec3(p.x * 90, p.y * 8, 3)) - .5f);
        tone = glm::mix(tone, Rgb(1, .80f, .80f), .30f * std::exp(-std::pow((line + .055f) / .03f, 2.f)) * (1 - x));
        tone *= 1 - .45f * std::exp(-std::pow(line / .010f, 2.f));
        color = glm::mix(color, tone, lips * (1 - .35f * x * x * x * x) * std::max(front, .6f));
    }
    color = glm::mix(color, Rgb(.36f, .25f, .20f), front * Brow(p));
    return Opaque(color);
}

float Avatar::TeethDepth(float x) const {
    constexpr int UpperLip = 7235;
    return her_.Body()[UpperLip].z - .15f - 2.1f * x * x;
}

float Avatar::Brow(Vec2 at) const {
    const Vec2 e = Vec2(std::abs(at.x), at.y) - front_.Eye();
    static const auto way = Line({{-.175f, .198f}, {-.06f, .232f}, {.07f, .262f}, {.17f, .252f}, {.275f, .196f}});
    const float along = (e.x + .175f) / .45f;
    if (along < -.05f || along > 1.02f) return 0;
    const float half = .034f * (1 - .82f * std::pow(Clamp01(along), 1.7f)), above = e.y - way(e.x);
    const float body = Soft(1.5f, .25f, std::abs(above) / half) * Soft(-.05f, .14f, along) * Soft(1.02f, .9f, along);
    // Hairs lean outwards, more so further out.
    const float hair = Noise(Vec3((e.x - above * (.4f + 1.6f * along)) * 210, above * 10, 5), 2);
    return body * (.62f + .5f * Soft(.38f, .66f, hair));
}

BoneWeight Avatar::BodyWeight(size_t point) const {
    // The neck goes with the head where they meet.
    const float s = Soft(.9f, 0, fromSeam_[point]);
    std::map<int, float> shares{{Woman::Head, s}};
    const BoneWeight weight = her_.BodyWeights()[point];
    for (size_t k = 0; k < 4; ++k) shares[weight.bones[k]] += (1 - s) * weight.weights[k];
    return Strongest(shares);
}

void Avatar::WriteBody(const std::string& path) const {
    Figure figure("FemaleBody");
    figure.UseBones(her_, true);
    figure.UseBagBones(her_, true);
    for (int part = Torso; part <= Legs; ++part) {
        const std::string name = PartNames[part];
        Shape shape = parts_.at(name);
        for (int source : shape.source) shape.weights.push_back(BodyWeight(size_t(source)));
        figure.AddPicture(name, PaintSkin(shape, 1024));
        figure.Show(part == Torso ? "Torso" : part == Arms ? "Arms" : "Legs", name, name, InGame(her_, shape));
    }
    figure.Write(path);
}

Picture Avatar::PaintSkin(const Shape& shape, int side) const {
    // The shade goes along as one more number of each point.
    Shape with = shape;
    for (size_t i = 0; i < with.points.size(); ++i) with.normals[i] *= 1 + shade_[size_t(shape.source[i])];
    const bool face = &shape == &parts_.at("head") || shape.source == parts_.at("head").source;
    return Paint(with, side, side, [&](const Texel& texel) {
        Texel at = texel;
        const float length = glm::length(at.normal);
        at.normal /= std::max(length, 1e-6f);
        const float shade = Clamp01(length - 1);
        return face ? Face(at, shade) : Skin(at, shade);
    });
}

BoneWeight Avatar::FaceWeights(size_t point) const {
    std::map<int, float> shares;
    const float free = Soft(.05f, .9f, fromSeam_[point]);
    for (auto [bone, share] : her_.Data().Body().weights[point]) {
        auto found = std::find(faceBones_.begin(), faceBones_.end(), bone);
        if (found == faceBones_.end()) {
            shares[0] += share;
        } else {
            shares[FirstFaceBone + int(found - faceBones_.begin())] += share * free;
            shares[0] += share * (1 - free);
        }
    }
    return Strongest(shares);
}

void Avatar::AddFaceBones(Figure& head) const {
    auto place = [&](Vec3 point) {
        Shape one;
        one.points = {point};
        return OnHead(her_, one).points[0];
    };
    const Vec3 eye = her_.Eye();
    const Vec3 mouth(0, front_.MouthCorner().y, eye.z);
    const Vec3 places[] = {her_.Bones()[Woman::Head].joint, eye, {-eye.x, eye.y, eye.z}, mouth, mouth, mouth};
    for (size_t i = 0; i < std::size(NamedBones); ++i) head.AddBone(NamedBones[i], i == 0 ? -1 : 0, place(places[i]));
    for (size_t i = 0; i < faceBones_.size(); ++i)
        head.AddBone(std::string("Face ") + FaceBones[i], 0, place(her_.Joint(FaceBones[i])));
    for (bool left : {true, false}) head.AddBone(LashBoneNames[left ? 0 : 1], 0, place(LidHinge(left)));
}

Vec3 Avatar::LidHinge(bool left) const {
    const Points& lid = front_.UpperLid();
    const Vec3 hinge = (lid.front() + lid.back()) / 2.f - Vec3(0, 0, .05f);
    return hinge * Vec3(left ? 1 : -1, 1, 1);
}

// Both sides of "eye-size" and the like, by the words that the package has for less and more.
Points Avatar::SliderEnd(const std::string& source, bool most) const {
    const Package& package = her_.Data();
    static const std::pair<const char*, const char*> words[] = {
        {"min", "max"}, {"in", "out"}, {"deflate", "inflate"}, {"less", "more"}, {"small", "big"}, {"decr", "incr"}};
    Points sum(package.Body().points.size(), Vec3(0));
    auto add = [&](const std::string& target, float share) {
        Points moves = package.Target(target);
        for (size_t i = 0; i < sum.size(); ++i) sum[i] += moves[i] * share;
    };
    for (auto part : Split(source, "+")) {
        const std::string name(part), kind = name.substr(0, name.find('-'));
        const std::string folder = kind == "eye" ? "eyes/" : kind + "/";
        for (const char* side : kind == "eye" || kind == "cheek" ? std::vector{"l-", "r-"} : std::vector{""}) {
            const std::string target = folder + side + name;
            if (package.HasTarget(target)) {
                add(target, most ? .9f : -.45f);
                continue;
            }
            auto pair = std::find_if(std::begin(words), std::end(words),
                                     [&](auto& one) { return package.HasTarget(target + "-" + one.first); });
            if (pair == std::end(words)) throw ArgumentError("The data package has no shapes for " + name);
            add(target + "-" + (most ? pair->second : pair->first), .65f);
        }
    }
    for (size_t i = 0; i < sum.size(); ++i) sum[i] *= Soft(0, .5f, fromSeam_[i]);
    return sum;
}

Shape Avatar::Lashes() const {
    constexpr int Columns = 32, Rows = 5;
    Shape shape;
    const Vec3 ball = her_.Eye();
    auto strip = [&](const Points& lid, float length, float up, float v0, float v1) {
        for (float side : {1.f, -1.f}) {
            const int first = int(shape.points.size());
            for (int c = 0; c < Columns; ++c) {
                const float t = float(c) / (Columns - 1), at = t * float(lid.size() - 1);
                // Single columns of the drawn edge are stepped.
                Vec3 root(0);
                for (int k = -6; k <= 6; ++k)
                    root += lid[size_t(std::clamp(int(at) + k, 0, int(lid.size()) - 1))] / 13.f;
                const Vec3 out = Normalize(root - ball);
                Vec3 way = Normalize(out * .8f + Vec3(.15f + .6f * t * t, up, .75f));
                const float reach = length * (.32f + .68f * std::pow(t, .8f)) * Soft(1.08f, .9f, t);
                Vec3 point = root + out * .004f;
                for (int r = 0; r < Rows; ++r) {
                    shape.points.push_back(point * Vec3(side, 1, 1));
                    shape.normals.push_back(Vec3(0, 0, 1));
                    shape.uvs.emplace_back(t, v0 + (v1 - v0) * float(r) / (Rows - 1));
                    shape.source.push_back(0);
                    way = Normalize(way + Vec3(0, up > 0 ? .20f : -.05f, -.02f));
                    point += way * reach / float(Rows - 1);
                }
            }
            for (int c = 0; c + 1 < Columns; ++c) {
                for (int r = 0; r + 1 < Rows; ++r) {
                    const int a = first + c * Rows + r, b = a + Rows;
                    if (side > 0) {
                        shape.triangles.insert(shape.triangles.end(), {a, b, b + 1, a, b + 1, a + 1});
                    } else {
                        shape.triangles.insert(shape.triangles.end(), {a, b + 1, b, a, a + 1, b + 1});
                    }
                }
            }
        }
    };
    strip(front_.UpperLid(), .105f, .32f, .3f, 1);
    strip(front_.LowerLid(), .040f, -.35f, .28f, 0);
    return shape;
}

namespace {

Picture Blank(int width, int height, Vec4 color) {
    Picture picture{width, height, {}};
    for (int i = 0; i < width * height; ++i) {
        for (int c = 0; c < 4; ++c) picture.rgba.push_back(uint8_t(color[c] * 255));
    }
    return picture;
}

// Tufts of hairs that grow from a solid line; few faint ones point down.
Picture LashPicture() {
    constexpr int Width = 1024, Height = 512;
    std::vector<float> ink(size_t(Width * Height), 0);
    auto hair = [&](float x, float lean, float y0, float y1, float thick, float dark) {
        const int steps = int(std::abs(y1 - y0));
        for (int i = 0; i < steps; ++i) {
            const float t = float(i) / float(steps), y = y0 + (y1 - y0) * t, at = x + lean * t * t;
            const float half = thick * (1 - .85f * t);
            for (int px = int(at - half - 2); px <= int(at + half + 2); ++px) {
                if (px < 0 || px >= Width || int(y) < 0 || int(y) >= Height) continue;
                float& known = ink[size_t(int(y) * Width + px)];
                known = std::max(known, dark * Clamp01(half + .5f - std::abs(float(px) - at)));
            }
        }
    };
    for (int tuft = 0; tuft < 46; ++tuft) {
        const float x = (float(tuft) + .5f + .5f * (Chance(tuft, 1) - .5f)) * Width / 46;
        for (int k = 0; k < 3; ++k) {
            const float long_ = .74f + .26f * Chance(tuft, k, 2);
            hair(x + float(k - 1) * 5, float(k - 1) * -4 + 14 * (Chance(tuft, k, 3) - .3f), 154, 154 + 350 * long_,
                 3.1f, 1);
        }
    }
    for (int k = 0; k < 30; ++k)
        hair((float(k) + Chance(k, 5)) * Width / 30, 8 * (Chance(k, 6) - .5f), 143, 20 + 50 * Chance(k, 7), 2.2f, .45f);
    Picture picture = Blank(Width, Height, {.10f, .07f, .065f, 0});
    for (int i = 0; i < Width * Height; ++i) {
        const float y = float(i / Width);
        const float line = y >= 150 ? Soft(176, 158, y) : 0;
        picture.rgba[size_t(i) * 4 + 3] = uint8_t(255 * std::max(ink[size_t(i)], line * .9f));
    }
    return picture;
}

// Grey, since the player chooses the colour; the ring and the pupil stay dark in each.
Picture IrisPicture() {
    constexpr int Side = 512;
    constexpr float Iris = .535f;  // of the ball
    Picture picture = Blank(Side, Side, Vec4(0));
    for (int i = 0; i < Side * Side; ++i) {
        const Vec2 p = (Vec2(i % Side, i / Side) + .5f) / float(Side) * 2.f - 1.f;
        const float r = glm::length(p) / Iris, a = std::atan2(p.y, p.x);
        const float fibres = .5f + .22f * std::sin(a * 46 + 3 * Noise(Vec3(a * 4, r * 3, 1))) +
                             .5f * (Noise(Vec3(a * 30, r * 4, 2)) - .5f);
        float light = .80f + .45f * (fibres - .5f) * Soft(.35f, .6f, r);
        light += .55f * Soft(.2f, -.8f, p.y / Iris) * Soft(.42f, .6f, r) * Soft(.98f, .7f, r);
        light += .25f * Soft(.62f, .42f, r);
        light *= 1 - .78f * Soft(.80f, .98f, r);
        light *= 1 - .50f * Soft(.1f, .7f, p.y / Iris);
        light *= Soft(.31f, .37f, r);
        uint8_t* to = &picture.rgba[size_t(i) * 4];
        to[0] = to[1] = to[2] = uint8_t(255 * Clamp01(light));
        to[3] = uint8_t(255 * Soft(1.02f, .94f, r));
    }
    return picture;
}

// How far across a tooth one is, from -1 to 1 along all of them: the front ones are the widest.
float ToothAt(float along, int count) {
    const float place =
        (std::abs(along) < 1 ? std::copysign(std::pow(std::abs(along), .85f), along) : along) * .5f + .5f;
    return place * float(count) - std::floor(place * float(count));
}

Picture WhitePicture() {
    constexpr int Side = 256;
    Picture picture = Blank(Side, Side, Vec4(1));
    for (int i = 0; i < Side * Side; ++i) {
        const Vec2 p = (Vec2(i % Side, i / Side) + .5f) / float(Side) * 2.f - 1.f;
        const float lid = 1 - .34f * Soft(.15f, .62f, p.y) - .12f * Soft(.5f, .9f, std::abs(p.x));
        const Rgb white = Rgb(.95f, .925f, .91f) * Rgb(lid, std::pow(lid, 1.15f), std::pow(lid, 1.2f));
        for (size_t c = 0; c < 3; ++c) picture.rgba[size_t(i) * 4 + c] = uint8_t(255 * white[int(c)]);
    }
    return picture;
}

}  // namespace

void Avatar::WriteHead(const std::string& path, const std::vector<Slider>& sliders) const {
    Figure head("UniversalHead");
    head.Define("<asset parentNode=\"Bip01 Head\"/>");
    AddFaceBones(head);
    Shape face = parts_.at("head");
    for (int source : face.source) face.weights.push_back(FaceWeights(size_t(source)));

    std::vector<std::pair<Points, Points>> ends;
    for (auto& slider : sliders) ends.emplace_back(SliderEnd(slider.source, false), SliderEnd(slider.source, true));
    // `moves` tells how far a point of the shape goes when the body's points do.
    auto channels = [&](const Shape& shape, const std::function<Points(const Points&)>& moves) {
        std::vector<Figure::Channel> made;
        for (size_t i = 0; i < sliders.size(); ++i) {
            auto end = [&](const Points& body) {
                Shape moved = shape;
                Points by = moves(body);
                for (size_t p = 0; p < by.size(); ++p) moved.points[p] += by[p];
                return OnHead(her_, moved).points;
            };
            made.push_back({sliders[i].name, end(ends[i].first), end(ends[i].second)});
        }
        return made;
    };
    auto bySource = [](const std::vector<int>& source) {
        return [&source](const Points& body) {
            Points moves;
            for (int point : source) moves.push_back(body[size_t(point)]);
            return moves;
        };
    };
    const Shape& skin = parts_.at("head");
    head.AddPicture("head_Material", PaintSkin(skin, 1024));
    auto mask = [&](const std::function<float(Vec3)>& where) {
        return Paint(skin, 512, 512,
                     [&](const Texel& at) { return Vec4(Vec3(where(at.point) * Soft(0, .35f, at.normal.z)), 1); });
    };
    head.AddPicture("head_Material_Lips", mask([&](Vec3 at) { return front_.Lips(at, .012f) * BeforeTeeth(at); }));
    head.AddPicture("head_Material_Brows", mask([&](Vec3 at) { return Brow(at); }));
    head.Show("girl_face", "head_Material", "head_Material", OnHead(her_, face), channels(face, bySource(face.source)));

    // Eyes: the front of each ball, its picture laid on from the front.
    auto ball = her_.Data().Piece("eyes/HighPolyEyes");
    const Points placed = her_.Fit(*ball), normals = NormalsOf(*ball, placed);
    head.AddPicture("eye_white", WhitePicture());
    head.AddPicture("eye_map", IrisPicture(), true);
    for (int side : {0, 1}) {
        const float sign = side == 0 ? 1 : -1;
        Shape eye = Cut(*ball, placed, normals, [&](size_t f) {
            auto point = size_t(ball->faces[f].points[0]);
            return placed[point].x * sign > 0 && normals[point].z > .05f;
        });
        Vec3 low(1e9f), high(-1e9f);
        for (Vec3 p : eye.points) low = glm::min(low, p), high = glm::max(high, p);
        const Vec3 middle = (low + high) * .5f;
        const float radius = (high.x - low.x) * .5f;
        for (size_t i = 0; i < eye.points.size(); ++i) {
            eye.uvs[i] = Vec2(eye.points[i] - middle) / radius * .5f + .5f;
            eye.normals[i] = Normalize(Vec3(Vec2(eye.points[i] - middle) / radius, .8f));
            eye.weights.push_back({{side == 0 ? LeftEye : RightEye, 0, 0, 0}, {1, 0, 0, 0}});
        }
        auto source = eye.source;
        auto moves = [&](const Points& body) {
            const Points all = Woman::Follow(*ball, body);
            return bySource(source)(all);
        };
        head.Show("girl_head." + std::to_string(side), side == 0 ? "eye_color_L" : "eye_color_R", "eye_white",
                  OnHead(her_, eye), channels(eye, moves));
    }

    Shape lashes = Lashes();
    // They grow from the nearest point of the lids, and move softly with all that are near.
    for (size_t i = 0; i < lashes.points.size(); ++i) {
        constexpr float Near = .025f;
        const Vec3 root = lashes.points[i - i % 5];
        float nearest = 1e9f;
        for (int source : face.source) {
            const float far = glm::length(her_.Body()[size_t(source)] - root);
            if (far < nearest) nearest = far, lashes.source[i] = source;
        }
        std::map<int, float> shares;
        for (int source : face.source) {
            const float share = (nearest - glm::length(her_.Body()[size_t(source)] - root)) / Near + 1;
            if (share <= 0) continue;
            const BoneWeight weight = FaceWeights(size_t(source));
            for (size_t k = 0; k < 4; ++k) shares[weight.bones[k]] += share * share * weight.weights[k];
        }
        // The ends of the upper ones, which come first, swing down when the eye is shut.
        const float end = i < lashes.points.size() / 2 ? Soft(0, 3, float(i % 5)) : 0;
        float sum = 0;
        for (auto& [_, share] : shares) sum += share;
        for (auto& [_, share] : shares) share *= (1 - end) / sum;
        if (end > 0) shares[LashBone(lashes.points[i].x > 0)] = end;
        lashes.weights.push_back(Strongest(shares));
    }
    head.AddPicture("eye_lash", LashPicture(), true);
    head.Show("lashes", "eye_lash", "eye_lash", OnHead(her_, lashes), channels(lashes, bySource(lashes.source)));

    // One bright arc right behind the lips, so flat that a turned head shows all of it. In the middle it hangs lowest,
    // as the lip does.
    Shape teeth;
    constexpr int Steps = 88, Count = 11;
    constexpr float Half = .31f;
    const float edge = -front_.LipLine({0, 0}) - .065f;
    for (int i = 0; i <= Steps; ++i) {
        const float t = 2 * float(i) / Steps - 1, x = t * Half;
        const float between = std::abs(2 * ToothAt(t, Count) - 1);  // 1 where two of them meet
        const float low = edge + 8 * x * x * x * x + .006f * std::pow(between, 5.f);
        for (int row : {0, 1}) {
            teeth.points.push_back(TeethAway + Vec3(x, row == 0 ? low : edge + .16f,
                                                    TeethDepth(0) + .10f - .7f * x * x - 8 * x * x * x * x));
            teeth.normals.push_back(Normalize(Vec3(2 * x, 0, 1)));
            teeth.uvs.emplace_back(float(i) / Steps, row);
            teeth.weights.push_back({{Teeth, 0, 0, 0}, {1, 0, 0, 0}});
        }
        const int a = 2 * i;
        if (i < Steps) teeth.triangles.insert(teeth.triangles.end(), {a, a + 2, a + 3, a, a + 3, a + 1});
    }
    Picture white = Blank(512, 64, Vec4(1));
    for (int i = 0; i < 512 * 64; ++i) {
        const float t = 2 * (float(i % 512) + .5f) / 512 - 1, up = (float(i / 512) + .5f) / 64;
        const float between = std::abs(2 * ToothAt(t, Count) - 1);
        const float light = (.55f + .45f * Soft(1, .5f, std::abs(t))) * (1 - .22f * Soft(.8f, 1, between)) *
                            (1 - .35f * Soft(.3f, 1, up));
        const Rgb color = glm::mix(Rgb(.16f, .05f, .05f), Rgb(.76f, .74f, .70f), light);
        for (int c = 0; c < 3; ++c) white.rgba[size_t(i) * 4 + size_t(c)] = uint8_t(255 * color[c]);
    }
    head.AddPicture("tooth", white);
    // They go with all that is near: a narrow mouth has a narrow row.
    auto near = [&](const Points& body) {
        constexpr float Near = .1f;
        Points moves;
        for (Vec3 point : teeth.points) {
            const Vec3 tooth = point - TeethAway;
            Vec3 sum(0);
            float all = 0;
            for (int source : face.source) {
                const Vec3 off = her_.Body()[size_t(source)] - tooth;
                const float share = std::exp(-glm::dot(off, off) / (Near * Near));
                sum += share * body[size_t(source)], all += share;
            }
            moves.push_back(sum / all);
        }
        return moves;
    };
    head.Show("tooth", "tooth", "tooth", OnHead(her_, teeth), channels(teeth, near));
    head.Write(path);
}

}  // namespace wardrobe
