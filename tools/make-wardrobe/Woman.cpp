#include "make-wardrobe/Woman.h"

#include <algorithm>
#include <unordered_map>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"

using namespace engine;

namespace wardrobe {

namespace {

struct Amount {
    const char* target;  // "l-" stands for both sides
    float share;
};
const Amount Figure[] = {
    {"hip/hip-scale-horiz-decr", .7f},
    {"measure/measure-hips-decrease", .55f},
    {"torso/torso-scale-horiz-decr", .1f},
    {"torso/torso-vshape-less", .6f},
    {"measure/measure-waist-decrease", .25f},
    {"measure/measure-shoulder-decrease", .9f},
    {"measure/measure-upperarm-decrease", .55f},
    {"measure/measure-thighcirc-decrease", .45f},
    {"armslegs/l-upperarm-shoulder-muscle-decr", .9f},
    {"armslegs/l-upperarm-muscle-decr", 1},
    {"armslegs/l-upperarm-scale-horiz-decr", .4f},
    {"armslegs/l-upperarm-scale-depth-decr", .3f},
    {"legs/legs-lowerlegheight-incr", .3f},
    {"legs/legs-upperlegheight-incr", .25f},
    {"neck/neck-scale-horiz-less", .5f},
    {"neck/neck-scale-vert-less", .6f},
};

// How much of a shape belongs to her, by the words of its name: "female-young-averagemuscle-maxweight".
float MacroShare(std::string_view name) {
    constexpr float Muscle = .42f, Weight = .40f, Height = .53f, Rest = .5f;
    float share = 1;
    for (auto word : Split(name, "-")) {
        auto grade = [&](std::string_view what, float slider) {
            if (!word.ends_with(what)) return false;
            float most = std::max(0.f, 2 * slider - 1), least = std::max(0.f, 1 - 2 * slider);
            share *= word.starts_with("max") ? most : word.starts_with("min") ? least : 1 - most - least;
            return true;
        };
        if (grade("muscle", Muscle) || grade("weight", Weight) || grade("height", Height) || grade("cup", Rest) ||
            grade("firmness", Rest)) {
            continue;
        }
        if (word != "universal" && word != "female" && word != "young" && word != "caucasian" &&
            word != "idealproportions") {
            return 0;
        }
    }
    return share;
}

void Add(const Package& package, Points& points, const std::string& target, float share) {
    if (share == 0) return;
    Points moves = package.Target(target);
    for (size_t i = 0; i < points.size(); ++i) points[i] += moves[i] * share;
}

struct BoneRow {
    const char *name, *parent, *source;
};
// "?" stands for L and R, in the sources too.
const BoneRow Skeleton[] = {
    {"Bip01 Pelvis", "Bip01", "root"},
    {"Bip01 Spine", "Bip01 Pelvis", "spine05"},
    {"Bip01 Spine1", "Bip01 Spine", "spine03"},
    {"Bip01 Spine2", "Bip01 Spine1", "spine02"},
    {"Bip01 Neck", "Bip01 Spine2", "neck01"},
    {"Bip01 Head", "Bip01 Neck", "head"},
    {"Bip01 ? Clavicle", "Bip01 Spine2", "clavicle.?"},
    {"Bip01 ? UpperArm", "Bip01 ? Clavicle", "upperarm01.?"},
    {"Bip01 ? Forearm", "Bip01 ? UpperArm", "lowerarm01.?"},
    {"Bip01 ? Hand", "Bip01 ? Forearm", "wrist.?"},
    {"Bip01 ? Thigh", "Bip01 Pelvis", "upperleg01.?"},
    {"Bip01 ? Calf", "Bip01 ? Thigh", "lowerleg01.?"},
    {"Bip01 ? Foot", "Bip01 ? Calf", "foot.?"},
    {"Bip01 ? Toe0", "Bip01 ? Foot", "toe3-1.?"},
};

Quat ShortestTurn(Vec3 from, Vec3 to) {
    Vec3 a = glm::normalize(from), b = glm::normalize(to);
    return glm::normalize(Quat(1 + glm::dot(a, b), glm::cross(a, b)));
}

}  // namespace

Woman::Woman(const Package& package) : package_(package), shape_(package.Body().points) {
    for (const char* folder : {"macrodetails/", "breast/female-"})
        package.EachTarget(folder, [&](const std::string& name) {
            Add(package, shape_, name, MacroShare(std::string_view(name).substr(name.rfind('/') + 1)));
        });
    for (auto& [target, share] : Figure) {
        Add(package, shape_, target, share);
        if (const std::string one = target; one.find("/l-") != one.npos)
            Add(package, shape_, Replace(one, "/l-", "/r-"), share);
    }
    ShapeFace(package, shape_);

    ground_ = 1e9f;
    for (auto& face : package.Body().faces) {
        if (face.group != 0) continue;
        for (int p : face.points) ground_ = std::min(ground_, shape_[size_t(p)].y);
    }
    for (auto& bone : package.Bones()) {
        Vec3 sum(0);
        for (int point : bone.joint) sum += shape_[size_t(point)];
        joints_.push_back(sum / float(bone.joint.size()));
    }
    MakeBones();
    for (size_t i = 0; i < shape_.size(); ++i) bodyWeights_.push_back(Weights(package.Body(), i));
    SoftenArms();

    // The hand of a standing woman in place of a stretched one.
    auto& bones = package.Bones();
    auto& pose = package.PoseOf("standing04");
    fingers_.assign(bones.size(), Quat(1, 0, 0, 0));
    fingerPlaces_.resize(bones.size());
    for (size_t i = 0; i < bones.size(); ++i) {
        auto& bone = bones[i];
        fingerPlaces_[i] = joints_[i];
        if (bone.parent < 0) continue;
        auto above = size_t(bone.parent);
        const bool finger = bone.name.starts_with("finger") || bone.name.starts_with("metacarpal");
        auto turn = pose.find(bone.name);
        fingers_[i] = finger && turn != pose.end() ? fingers_[above] * turn->second : fingers_[above];
        fingerPlaces_[i] = fingerPlaces_[above] + fingers_[above] * (joints_[i] - joints_[above]);
    }
    relaxed_ = shape_;
    Relax(package.Body(), relaxed_);
    normals_ = NormalsOf(package.Body(), relaxed_, 0);
}

void Woman::MakeBones() {
    bones_.push_back({"Bip01", -1, -1, {0, ground_, 0}, Quat(1, 0, 0, 0)});
    auto add = [&](const BoneRow& row, const char* side) {
        auto named = [&](const char* text) { return Replace(text, "?", side); };
        Bone bone{named(row.name), 0, package_.Bone(named(row.source)), Joint(named(row.source)), Quat(1, 0, 0, 0)};
        while (bones_[size_t(bone.parent)].name != named(row.parent)) ++bone.parent;
        // Feet point down with their first axis and to the toes with their third: heels count on it.
        if (bone.name.ends_with("Foot") || bone.name.ends_with("Toe0"))
            bone.rest = glm::quat_cast(glm::mat3({0, -1, 0}, {-1, 0, 0}, {0, 0, -1}));
        bones_.push_back(bone);
    };
    for (auto& row : Skeleton) {
        if (!strchr(row.name, '?')) add(row, "");
    }
    for (const char* side : {"L", "R"}) {
        for (auto& row : Skeleton) {
            if (strchr(row.name, '?')) add(row, side);
        }
    }
    auto& sources = package_.Bones();
    boneFor_.assign(sources.size(), 1);
    for (size_t i = 0; i < sources.size(); ++i) {
        if (sources[i].parent >= 0) boneFor_[i] = boneFor_[size_t(sources[i].parent)];
        for (size_t k = 1; k < bones_.size(); ++k) {
            if (bones_[k].source == int(i)) boneFor_[i] = int(k);
        }
        // Each toe begins at a joint of its own.
        if (sources[i].name.starts_with("toe")) {
            for (size_t k = 1; k < bones_.size(); ++k) {
                if (bones_[k].name.ends_with("Toe0") && bones_[k].name[6] == sources[i].name.back())
                    boneFor_[i] = int(k);
            }
        }
    }
}

size_t Woman::Find(std::string_view bone) const {
    const auto found = std::ranges::find(bones_, bone, &Bone::name);
    if (found == bones_.end()) throw ArgumentError("She has no bone " + std::string(bone));
    return size_t(found - bones_.begin());
}

void Woman::Relax(const SourceMesh& mesh, Points& points) const {
    for (size_t i = 0; i < points.size(); ++i) {
        Vec3 moved(0);
        float sum = 0;
        for (auto [bone, share] : mesh.weights[i]) {
            auto b = size_t(bone);
            moved += share * (fingerPlaces_[b] + fingers_[b] * (points[i] - joints_[b]));
            sum += share;
        }
        if (sum > 0) points[i] = moved / sum;
    }
}

Points Woman::Follow(const SourceMesh& piece, const Points& moves) {
    Points followed;
    for (auto& fitting : piece.fittings) {
        Vec3 sum(0);
        for (int k = 0; k < 3; ++k) sum += fitting.shares[k] * moves[size_t(fitting.on[size_t(k)])];
        followed.push_back(sum);
    }
    return followed;
}

Points Woman::Fit(const SourceMesh& piece) const {
    Points points = Follow(piece, shape_);
    for (size_t i = 0; i < points.size(); ++i) points[i] += piece.fittings[i].offset;
    Relax(piece, points);
    return points;
}

BoneWeight Woman::Weights(const SourceMesh& mesh, size_t point) const {
    std::map<int, float> shares;
    for (auto [bone, share] : mesh.weights[point]) shares[BoneFor(bone)] += share;
    return Strongest(shares);
}

BoneWeight Strongest(std::map<int, float> shares) {
    // Four bones are the most: head and neck, which move much alike, count as one before a raised arm is left out.
    if (std::ranges::count_if(shares, [](auto& share) { return share.second > .02f; }) > 4) {
        float &head = shares[Woman::Head], &neck = shares[Woman::Head - 1];
        (head > neck ? head : neck) += std::exchange(head > neck ? neck : head, 0.f);
    }
    std::vector<std::pair<float, int>> order;
    for (auto [bone, share] : shares) order.emplace_back(share, bone);
    std::sort(order.rbegin(), order.rend());
    BoneWeight weight;
    float sum = 0;
    for (size_t k = 0; k < std::min<size_t>(4, order.size()); ++k) {
        if (order[k].first < .004f) continue;
        weight.bones[k] = order[k].second;
        weight.weights[k] = order[k].first;
        sum += order[k].first;
    }
    if (sum == 0) weight.weights[0] = sum = 1;
    for (float& share : weight.weights) share /= sum;
    return weight;
}

// Skin goes over from one bone to the next so slowly that no armpit has a knife-sharp fold when the arm hangs, no elbow
// a tip that comes through sleeves, and no strap on her shoulder is crumpled when she raises an arm.
void Woman::SoftenArms() {
    constexpr int Rounds = 8;
    std::vector<std::set<int>> next(shape_.size());
    for (auto& face : package_.Body().faces) {
        for (size_t c = 0; c < 4 && face.group == 0; ++c) {
            const int a = face.points[c], b = face.points[(c + 1) % 4];
            if (a != b) next[size_t(a)].insert(b), next[size_t(b)].insert(a);
        }
    }
    const Vec3 pit = Joint("upperarm01.L") - Vec3(.1f, .6f, 0), elbow = Joint("lowerarm01.L"),
               strap = Joint("upperarm01.L") + Vec3(-.4f, .5f, 0);
    for (int round = 0; round < Rounds; ++round) {
        const auto before = bodyWeights_;
        for (size_t i = 0; i < shape_.size(); ++i) {
            const Vec3 p(std::abs(shape_[i].x), shape_[i].y, shape_[i].z);
            const float soft =
                Soft(.8f, .3f, std::min({glm::length(p - pit), glm::length(p - elbow), glm::length(p - strap) - .4f}));
            if (soft == 0 || next[i].empty()) continue;
            std::map<int, float> shares;
            auto add = [&](size_t point, float share) {
                for (size_t k = 0; k < 4; ++k) shares[before[point].bones[k]] += share * before[point].weights[k];
            };
            add(i, 1 - .7f * soft);
            for (int n : next[i]) add(size_t(n), .7f * soft / float(next[i].size()));
            bodyWeights_[i] = Strongest(shares);
        }
    }
}

float Woman::OfArm(size_t point) const {
    const BoneWeight& weight = bodyWeights_[point];
    float share = 0;
    for (size_t k = 0; k < 4; ++k) {
        const std::string& bone = bones_[size_t(weight.bones[k])].name;
        if (bone.ends_with("Arm") || bone.ends_with("Forearm") || bone.ends_with("Hand")) share += weight.weights[k];
    }
    return share;
}

Vec3 Woman::Bent::operator()(Vec3 point, const BoneWeight& weight) const {
    Vec3 moved(0);
    for (size_t n = 0; n < 4; ++n) {
        const auto b = size_t(weight.bones[n]);
        if (weight.weights[n] > 0) moved += weight.weights[n] * (to[b] + turns[b] * (point - from[b]));
    }
    return moved;
}

Woman::Bent Woman::Bend(const Package::Pose& pose) const {
    auto& sources = package_.Bones();
    std::vector<Quat> turned(sources.size(), Quat(1, 0, 0, 0));
    Points places(sources.size());
    for (size_t i = 0; i < sources.size(); ++i) {
        auto turn = pose.find(sources[i].name);
        turned[i] = turn == pose.end() ? Quat(1, 0, 0, 0) : turn->second;
        places[i] = joints_[i];
        if (sources[i].parent < 0) continue;
        auto above = size_t(sources[i].parent);
        turned[i] = turned[above] * turned[i];
        places[i] = places[above] + turned[above] * (joints_[i] - joints_[above]);
    }
    // One bone stands for several: it points where the row of them ends.
    std::vector<Quat> whole(bones_.size(), Quat(1, 0, 0, 0));
    for (size_t k = 1; k < bones_.size(); ++k) {
        auto source = size_t(bones_[k].source);
        whole[k] = turned[source];
        for (size_t child = k + 1; child < bones_.size(); ++child) {
            const bool next =
                bones_[child].parent == int(k) && k != 1 && bones_[child].name.find("Clavicle") == std::string::npos;
            if (!next) continue;
            auto to = size_t(bones_[child].source);
            whole[k] = ShortestTurn(whole[k] * (joints_[to] - joints_[source]), places[to] - places[source]) * whole[k];
            break;
        }
    }
    Bent bent{whole, {}, {}};
    for (size_t k = 0; k < bones_.size(); ++k) {
        const auto above = size_t(std::max(0, bones_[k].parent));
        bent.from.push_back(bones_[k].joint);
        bent.to.push_back(k < 2 ? bones_[k].joint
                                : bent.to[above] + whole[above] * (bones_[k].joint - bones_[above].joint));
    }
    return bent;
}

Woman::Stance Woman::Pose(const Package::Pose& pose) const {
    const Bent bent = Bend(pose);
    Stance stance;
    std::vector<Quat> world;
    for (size_t k = 0; k < bones_.size(); ++k) {
        world.push_back(Mirror(bent.turns[k]) * bones_[k].rest);
        const auto above = size_t(std::max(0, bones_[k].parent));
        stance.turns.push_back(k == 0 ? Quat(1, 0, 0, 0) : glm::normalize(glm::inverse(world[above]) * world[k]));
    }
    // The lower sole stands on the ground.
    float lowest = 1e9f;
    for (size_t i = 0; i < relaxed_.size(); ++i) {
        const std::string& bone = bones_[size_t(bodyWeights_[i].bones[0])].name;
        if (bone.ends_with("Foot") || bone.ends_with("Toe0"))
            lowest = std::min(lowest, bent(relaxed_[i], bodyWeights_[i]).y);
    }
    // However she leans, both her feet and hands are in the picture.
    const auto [left, right] = std::ranges::minmax(bent.to, {}, &Vec3::x);
    stance.pelvis = ToGame(*this, bones_[1].joint - Vec3((left.x + right.x) / 2, lowest - ground_, 0));
    return stance;
}

void RoundBust(Points& points, Points& normals, const Points& body) {
    constexpr float Near = .2f, Far = .55f;
    for (size_t tip : BustTips) {
        const Vec3 middle = body[tip];
        glm::dmat4 sums(0);
        glm::dvec4 squares(0);
        double all = 0;
        for (Vec3 p : points) {
            const Vec3 off = p - middle;
            const float far = glm::length(off);
            const double share = Soft(.1f, .35f, far) * Soft(.8f, .7f, far);
            const glm::dvec4 row(off, 1);
            sums += share * glm::outerProduct(row, row);
            squares += share * double(far * far) * row;
            all += share;
        }
        if (all < 8) continue;
        const glm::dvec4 ball = glm::inverse(sums) * squares;
        const Vec3 heart = Vec3(ball) * .5f;
        const float radius = std::sqrt(float(ball.w) + glm::dot(heart, heart));
        for (size_t i = 0; i < points.size(); ++i) {
            const Vec3 off = points[i] - middle, out = Normalize((off - heart) * 10.f);
            const float share = Soft(Far, Near, glm::length(off));
            points[i] += (heart + radius * out - off) * share;
            normals[i] = Normalize(glm::mix(normals[i], glm::dot(normals[i], out) < 0 ? -out : out, share));
        }
    }
}

std::optional<float> Meet(Vec3 from, Vec3 way, Vec3 corner, Vec3 u, Vec3 v) {
    const Vec3 across = glm::cross(way, v), to = from - corner, round = glm::cross(to, u);
    const float size = glm::dot(u, across);
    if (std::abs(size) < 1e-12f) return {};
    const float s = glm::dot(to, across) / size, w = glm::dot(way, round) / size;
    if (s < 0 || w < 0 || s + w > 1) return {};
    return glm::dot(v, round) / size;
}

Vec3 ToGame(const Woman& her, Vec3 point) {
    return Vec3(point.x, point.y - her.Ground(), -point.z) * .1f;
}

Points NormalsOf(const SourceMesh& mesh, const Points& points, int group) {
    Points normals(points.size(), Vec3(0));
    for (auto& face : mesh.faces) {
        if (group >= 0 && face.group != group) continue;
        auto at = [&](int c) { return points[size_t(face.points[size_t(c)])]; };
        Vec3 normal = glm::cross(at(2) - at(0), at(3) - at(1));
        if (face.points[3] == face.points[2]) normal = glm::cross(at(1) - at(0), at(2) - at(0));
        for (int point : face.points) normals[size_t(point)] += normal;
    }
    for (Vec3& normal : normals) normal = Normalize(normal * 1e3f);
    return normals;
}

Shape Cut(const SourceMesh& mesh, const Points& points, const Points& normals,
          const std::function<bool(size_t)>& take) {
    Shape shape;
    std::unordered_map<int64_t, int> known;
    for (size_t f = 0; f < mesh.faces.size(); ++f) {
        if (!take(f)) continue;
        auto& face = mesh.faces[f];
        int corners[4];
        for (size_t c = 0; c < 4; ++c) {
            auto [entry, fresh] = known.emplace(int64_t(face.points[c]) << 32 | face.uvs[c], int(shape.points.size()));
            corners[c] = entry->second;
            if (!fresh) continue;
            auto point = size_t(face.points[c]);
            shape.points.push_back(points[point]);
            shape.normals.push_back(normals[point]);
            shape.uvs.push_back(mesh.uvs[size_t(face.uvs[c])]);
            shape.source.push_back(int(point));
        }
        shape.triangles.insert(shape.triangles.end(), {corners[0], corners[1], corners[2]});
        if (corners[3] != corners[2])
            shape.triangles.insert(shape.triangles.end(), {corners[0], corners[2], corners[3]});
    }
    return shape;
}

}  // namespace wardrobe
