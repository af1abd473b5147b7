// Her face. The package's woman has a real one; hers is drawn a little simpler and fresher, as fashion figures are:
// larger eyes, a small nose, calm cheeks.

#include "make-wardrobe/Woman.h"

using namespace engine;

namespace wardrobe {

namespace {

// One shape of the package and how much of its full movement is added. ShapeFace applies a target
// with "?" twice, with "l" and with "r".
struct Amount {
    const char* target;  // "?" stands for both sides
    float share;
};
// The movements are simply added up, so the order of the rows does not matter.
const Amount Features[] = {
    {"eyes/?-eye-size-big", .9f},
    {"eyes/?-eye-height2-min", .2f},
    {"eyes/?-eye-height1-min", .15f},
    {"eyes/?-eye-corner1-up", .6f},
    {"eyes/?-eye-corner2-up", .3f},
    {"eyes/?-eye-bag-min", .8f},
    {"cheek/?-cheek-volume-deflate", .1f},
    {"cheek/?-cheek-bones-out", .2f},
    {"ears/?-ear-size-small", .8f},
    {"ears/?-ear-wing-in", .8f},
    {"eyebrows/eyebrows-trans-vert-more", .35f},
    {"nose/nose-scale-horiz-decr", .35f},
    {"nose/nose-width3-min", .6f},
    {"nose/nose-point-up", .1f},
    {"nose/nose-point-width-less", .3f},
    {"nose/nose-scale-vert-decr", .2f},
    {"nose/nose-scale-depth-decr", .2f},
    {"nose/nose-hump-lesshump", .4f},
    {"mouth/mouth-upperlip-height-max", .7f},
    {"mouth/mouth-upperlip-volume-inflate", .5f},
    {"mouth/mouth-lowerlip-volume-inflate", .4f},
    {"mouth/mouth-lowerlip-height-max", .15f},
    {"mouth/mouth-angles-up", .1f},
    {"chin/chin-width-min", .6f},
    {"chin/chin-bones-in", .2f},
    {"chin/chin-triangle", .45f},
    {"chin/chin-prominent-less", .2f},
    {"head/head-scale-horiz-less", .25f},
    {"expression/units/caucasian/mouth-corner-puller", .42f},
};

// Half the width of the face at heights above the eyes, in decimetres.
constexpr float Heights[] = {.3f, 0, -.2f, -.4f, -.55f, -.7f, -.85f, -.95f, -1.05f};
// Each width belongs to the height at the same index. At and the measured widths in ShapeFace also
// count on nine entries, and on heights that fall from first to last.
constexpr float Widths[] = {.685f, .6875f, .6835f, .6535f, .6115f, .5505f, .456f, .36f, .2425f};

// Straight lines between the entries, and the end values beyond them. At -.1, halfway between 0
// and -.2, Widths gives (.6875 + .6835) / 2 = .6855.
float At(float height, const float (&values)[9]) {
    if (height >= Heights[0]) return values[0];
    for (size_t i = 1; i < 9; ++i) {
        if (height < Heights[i]) continue;
        float t = (height - Heights[i]) / (Heights[i - 1] - Heights[i]);
        return values[i] + (values[i - 1] - values[i]) * t;
    }
    return values[8];
}

// Where a shape of the package moves the body, 0..1.
std::vector<float> Reach(const Package& package, std::initializer_list<const char*> targets, float full) {
    std::vector<float> reach(package.Body().points.size(), 0);
    for (const char* target : targets) {
        Points moves = package.Target(target);
        // `full` is the movement that counts as 1: with .03, a point moved by .015 gets .5. With
        // several targets the strongest counts.
        for (size_t i = 0; i < reach.size(); ++i) reach[i] = std::max(reach[i], Clamp01(glm::length(moves[i]) / full));
    }
    return reach;
}

// For each point, the points it shares an edge with, taken from faces of group 0 only. Edges are
// entered both ways and once each, though two faces may share one; Ease needs that symmetry.
// Points outside the group keep an empty list.
struct Neighbours {
    std::vector<std::vector<int>> of;
    explicit Neighbours(const SourceMesh& mesh) : of(mesh.points.size()) {
        for (auto& face : mesh.faces) {
            if (face.group != 0) continue;
            for (size_t c = 0; c < 4; ++c) {
                int a = face.points[c], b = face.points[(c + 1) % 4];
                for (auto [x, y] : {std::pair(a, b), std::pair(b, a)}) {
                    auto& list = of[size_t(x)];
                    if (std::find(list.begin(), list.end(), y) == list.end()) list.push_back(y);
                }
            }
        }
    }
};

// Skin as an elastic plate: held where `loose` is 0, and free to even out its bends where it is 1. It neither shrinks
// nor forms ridges. Solved by conjugate gradients.
void Ease(const Neighbours& near, Points& points, const std::vector<float>& loose, float hold) {
    std::vector<size_t> all;
    for (size_t i = 0; i < points.size(); ++i) {
        // Points without neighbours are left out, since the mean would divide by zero. They keep
        // their places.
        if (!near.of[i].empty()) all.push_back(i);
    }
    std::vector<float> pull(points.size(), 0);
    // How firmly a point is tied to where it started: 50 when held, `hold` when free, about 12.5
    // halfway. A `hold` above zero keeps even a wholly free patch from drifting off.
    for (size_t i : all) pull[i] = 50 * (1 - loose[i]) * (1 - loose[i]) + hold * loose[i];
    Points bend(points.size(), Vec3(0)), out(points.size(), Vec3(0));
    // Applies the matrix of the problem to x. The first loop takes each point's distance from the
    // mean of its neighbours, the second applies the transpose of that step and adds the pull. The
    // first must be finished before the second starts, because that reads the bends of neighbours.
    // Using the transpose keeps the matrix symmetric, as conjugate gradients require.
    auto apply = [&](const Points& x) {
        for (size_t i : all) {
            Vec3 mean(0);
            for (int n : near.of[i]) mean += x[size_t(n)];
            bend[i] = x[i] - mean / float(near.of[i].size());
        }
        for (size_t i : all) {
            Vec3 sum = bend[i];
            for (int n : near.of[i]) sum -= bend[size_t(n)] / float(near.of[size_t(n)].size());
            out[i] = sum + pull[i] * x[i];
        }
    };
    Points rest(points.size(), Vec3(0)), way(points.size(), Vec3(0)), x = points;
    apply(x);
    // Divides by the diagonal of the matrix to converge faster. With four neighbours that have
    // four each, the diagonal is 1 + 4 / 16 = 1.25, plus the pull.
    auto scaled = [&](size_t i) { return rest[i] / (1.25f + pull[i]); };
    double error = 0;
    for (size_t i : all) {
        rest[i] = pull[i] * points[i] - out[i];
        way[i] = scaled(i);
        error += double(glm::dot(rest[i], way[i]));
    }
    // The error is a squared measure, so this asks for a remainder about 1e-4 of the first. If
    // nothing needs to move, the error is 0 and the loop never starts, which also avoids dividing
    // by it.
    const double enough = error * 1e-8;
    for (int round = 0; round < 400 && error > enough; ++round) {
        apply(way);
        double along = 0;
        for (size_t i : all) along += double(glm::dot(way[i], out[i]));
        if (along <= 0) break;
        const float step = float(error / along);
        double next = 0;
        for (size_t i : all) {
            x[i] += step * way[i];
            rest[i] -= step * out[i];
            next += double(glm::dot(rest[i], scaled(i)));
        }
        const float keep = float(next / error);
        for (size_t i : all) way[i] = scaled(i) + keep * way[i];
        error = next;
    }
    for (size_t i : all) points[i] = x[i];
}

}  // namespace

// Changes the points in place; they must be numbered like the package's body, since movements and
// fixed indices are looked up by number. The steps build on each other: the features come first,
// then the eye is located, and the outline and nose are measured on the points as they stand by
// then.
void ShapeFace(const Package& package, Points& points) {
    for (auto& [target, share] : Features) {
        std::string name = target;
        const size_t side = name.find('?');
        for (char letter : {'l', 'r'}) {
            if (side != name.npos) name[side] = letter;
            Points moves = package.Target(name);
            for (size_t i = 0; i < points.size(); ++i) points[i] += moves[i] * share;
            // A target without "?" has no sides and must be added only once.
            if (side == name.npos) break;
        }
    }
    // Averages the current points around a joint, so the result includes the features already
    // added.
    auto middle = [&](const char* bone) {
        Vec3 sum(0);
        auto& joint = package.Bones()[size_t(package.Bone(bone))].joint;
        for (int point : joint) sum += points[size_t(point)];
        return sum / float(joint.size());
    };
    const auto ears = Reach(package, {"ears/l-ear-size-small", "ears/r-ear-size-small"}, .03f);
    const auto lips =
        Reach(package, {"mouth/mouth-upperlip-volume-inflate", "mouth/mouth-lowerlip-volume-inflate"}, .03f);

    // Eyes: larger, with rounder lids. Only what lies before the ears moves.
    constexpr float Larger = 1.25f, Radius = .16f;
    // The origin for the steps below. It is not taken again after the eyes grow, so all heights
    // and depths keep one reference.
    const Vec3 left = middle("eye.L");
    const float front = left.z;
    for (Vec3& p : points) {
        const float side = p.x < 0 ? -1 : 1;
        Vec3 eye(side * left.x, left.y, left.z);
        Vec3 off = p - eye;
        const float far = glm::length(off);
        // Full strength within .176 of the eye's centre, nothing beyond .512. The second factor
        // holds the points at the middle of the face, where the sign of `side` flips and the
        // halves would otherwise pull apart.
        const float reach = Soft(3.2f * Radius, 1.1f * Radius, far) * Soft(.015f, .11f, std::abs(p.x));
        p += reach * (off * (Larger - 1) + Vec3(side * .008f, 0, -.01f));
    }
    // The outline from the front, cheeks to chin.
    float widest[9] = {};
    for (size_t i = 0; i < 13380; ++i) {
        const Vec3 p = points[i];
        if (ears[i] > .1f || p.z < front - .9f) continue;
        for (size_t h = 0; h < 9; ++h) {
            // Each height takes the widest point within .07 above or below it. Near the chin the
            // bands overlap, so a point may count for two.
            if (std::abs(p.y - left.y - Heights[h]) < .07f) widest[h] = std::max(widest[h], std::abs(p.x));
        }
    }
    for (size_t i = 0; i < points.size(); ++i) {
        Vec3& p = points[i];
        const float up = p.y - left.y;
        if (up > .9f || up < -1.75f) continue;
        // The change in width as a share: a face .75 wide at the eyes gives .6875 / .75 - 1, about
        // -.08. The floor of .2 covers heights where no point was found and the width is still 0.
        float change = At(up, Widths) / std::max(.2f, At(up, widest)) - 1;
        change *= Soft(-1.75f, -1.1f, up) * Soft(front - 1.45f, front - .9f, p.z) * Soft(.9f, .3f, up);
        // Above the mouth only the sides move, so that eyes and nose keep their shape.
        if (up > -.5f) change *= Soft(.34f, .62f, std::abs(p.x));
        p.x *= 1 + change * (1 - .5f * ears[i]);
    }
    for (Vec3& p : points) {
        const float up = p.y - left.y;
        // Lifts the chin by up to .09, which shortens the lower face, and fades out down the neck.
        // Depth is not looked at, so the back moves along at the same heights.
        p.y += .09f * Soft(-.35f, -1, up) * Soft(-2.6f, -1.2f, up);
    }
    // The nose, smaller about a point behind its tip.
    size_t tip = 0;
    for (size_t i = 0; i < 13380; ++i) {
        const float up = points[i].y - left.y;
        // The tip is the foremost point close to the middle, between the eyes and .7 below them.
        if (std::abs(points[i].x) < .05f && up < 0 && up > -.7f && points[i].z > points[tip].z) tip = i;
    }
    const Vec3 heart = points[tip] - Vec3(0, 0, .16f);
    for (Vec3& p : points) {
        const Vec3 off = p - heart;
        // A soft bell with reaches of .2, .26 and .3 along x, y and z. The tip itself, .16 in
        // front of the heart, gets about .75 and moves back by some .024.
        const float reach = std::exp(-(off.x * off.x / .04f + off.y * off.y / .0676f + off.z * off.z / .09f));
        p -= reach * off * Vec3(.12f, .20f, .20f);
    }
    // Young cheeks.
    const Neighbours near(package.Body());
    std::vector<float> loose(points.size(), 0);
    for (size_t i = 0; i < 13380; ++i) {
        const Vec3 p = points[i];
        const float up = p.y - left.y, x = std::abs(p.x);
        if (up > .75f || up < -1.05f || p.z < front - .8f) continue;
        const float eye = glm::length(Vec2(x - left.x, up * (up < 0 ? 1.15f : 1)));
        // Eyes, ears and lips stay held. The eye has grown to .16 * 1.25 = .2, so skin starts to
        // loosen .26 from its centre and is free from .39 on.
        float free = Soft(1.3f, 1.95f, eye / (Radius * Larger)) * (1 - ears[i]) * (1 - lips[i]);
        // At the height of the nose the middle is held too, or it would be smoothed away with the
        // cheeks.
        if (up < .12f && up > -.62f) free *= Soft(.135f, .215f, x);
        free *= Soft(front - .8f, front - .55f, p.z) * Soft(-1.05f, -.9f, up) * Soft(.75f, .5f, up);
        loose[i] = free;
    }
    Ease(near, points, loose, .003f);

    // She is a fashion figure: without clothes there is nothing to see.
    const auto chest = Reach(package, {"breast/nipple-size-max", "breast/nipple-point-out"}, .012f);
    const auto lap = Reach(package, {"pelvis/bulge-incr"}, .05f);
    // Every entry is written anew, so nothing of the cheeks stays loose. The weaker hold in the
    // next call lets these places flatten further.
    for (size_t i = 0; i < loose.size(); ++i) loose[i] = i < 13380 ? std::max(chest[i], lap[i]) : 0;
    Ease(near, points, loose, .0005f);

    // Her bust is round, and so is the shape around her that clothes are fitted to.
    std::array<std::set<int>, 2> skins;
    for (auto& face : package.Body().faces) {
        if (face.group < 2) skins[size_t(face.group)].insert(face.points.begin(), face.points.end());
    }
    // A set gives its indices in the same sorted order both times, so the results return to the
    // points they came from. RoundBust must therefore keep the order and count of `all`.
    for (auto& skin : skins) {
        Points all;
        for (int i : skin) all.push_back(points[size_t(i)]);
        Points normals(all.size(), Vec3(0, 0, 1));  // they are made later
        RoundBust(all, normals, points);
        size_t next = 0;
        for (int i : skin) points[size_t(i)] = all[next++];
    }

    // The mouth of somebody who is glad to be here.
    const Vec3 corner = points[10405];
    for (Vec3& p : points) {
        const Vec2 off = Vec2(std::abs(p.x) - std::abs(corner.x), p.y - corner.y) / Vec2(.11f, .085f);
        // The lift is strongest at the corner, .024 up and .012 outwards, and falls to about 37%
        // at .11 to the side. The limit on depth leaves the back of the head alone.
        const float reach = p.z > front - .6f ? std::exp(-glm::dot(off, off)) : 0;
        p += reach * Vec3(p.x < 0 ? -.012f : .012f, .024f, 0);
    }
}

}  // namespace wardrobe
