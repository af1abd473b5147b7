// She: the shape of her body and face, her 22 bones, and how clothes, hair and poses of the data package are brought to
// them. Everything that she wears is fitted to this one woman. Lengths are those of the package until a file is
// written.
#pragma once

#include <functional>
#include <optional>

#include "engine/gpu/Mesh.h"
#include "make-wardrobe/Package.h"

namespace wardrobe {

// What of a mesh a device draws: one point for each place in the texture.
struct Shape {
    Points points, normals;
    std::vector<Vec2> uvs;
    std::vector<int> triangles;  // as the package winds them
    std::vector<engine::BoneWeight> weights;
    std::vector<int> source;  // the point of the mesh that it was made from
    std::vector<Vec2> tones;  // of hair: how bright it is, and the tone of the lock
};

constexpr size_t BustTips[] = {8457, 1785};  // points of the body, left and right

class Woman {
public:
    explicit Woman(const Package& package);

    struct Bone {
        std::string name;  // "Bip01 L Hand"
        int parent;
        int source;  // the bone of the package that it follows
        Vec3 joint;
        Quat rest;  // in the game's axes
    };
    static constexpr int Head = 6;
    const std::vector<Bone>& Bones() const { return bones_; }
    size_t Find(std::string_view bone) const;  // throws when she has none of that name
    const Package& Data() const { return package_; }
    float Ground() const { return ground_; }
    Vec3 Joint(std::string_view sourceBone) const { return joints_[size_t(package_.Bone(sourceBone))]; }
    // The same in her relaxed hand.
    Vec3 Relaxed(std::string_view sourceBone) const { return fingerPlaces_[size_t(package_.Bone(sourceBone))]; }
    Vec3 Eye() const { return Joint("eye.L"); }
    Vec3 Bust() const { return relaxed_[BustTips[0]]; }  // the furthest point of its left side
    Vec3 Palm(bool left) const {
        const std::string side = left ? ".L" : ".R";
        return (Relaxed("finger3-2" + side) + Relaxed("finger3-3" + side)) * .5f;
    }

    // Her body as she stands at rest, hands relaxed.
    const Points& Body() const { return relaxed_; }
    const Points& Normals() const { return normals_; }
    // A piece of the package on her, and how far its points go when the body's points move so.
    Points Fit(const SourceMesh& piece) const;
    static Points Follow(const SourceMesh& piece, const Points& moves);
    // Weights of a mesh's point on her own bones: four at most, with the sum 1.
    engine::BoneWeight Weights(const SourceMesh& mesh, size_t point) const;
    int BoneFor(int sourceBone) const { return boneFor_[size_t(sourceBone)]; }

    // Her bones in a pose of the package, and where that takes a point.
    struct Bent {
        std::vector<Quat> turns;
        Points from, to;  // the joints
        Vec3 operator()(Vec3 point, const engine::BoneWeight& weight) const;
    };
    Bent Bend(const Package::Pose& pose) const;
    const std::vector<engine::BoneWeight>& BodyWeights() const { return bodyWeights_; }
    // How much a point of the body belongs to an arm.
    float OfArm(size_t point) const;
    // The same for the game: turns in its axes, and the pelvis so high that she stands on the ground.
    struct Stance {
        std::vector<Quat> turns;  // against the bone above
        Vec3 pelvis;
    };
    Stance Pose(const Package::Pose& pose) const;

private:
    void Relax(const SourceMesh& mesh, Points& points) const;
    void MakeBones();
    void SoftenArms();

    const Package& package_;
    Points shape_, relaxed_, normals_;
    std::vector<Bone> bones_;
    std::vector<int> boneFor_;
    std::vector<engine::BoneWeight> bodyWeights_;
    Points joints_;              // of the package's bones
    std::vector<Quat> fingers_;  // turns of the relaxed hand's bones, from the top
    Points fingerPlaces_;
    float ground_ = 0;
};

// The four strongest, with the sum 1.
engine::BoneWeight Strongest(std::map<int, float> shares);

// The faces that `take` keeps, as triangles.
Shape Cut(const SourceMesh& mesh, const Points& points, const Points& normals,
          const std::function<bool(size_t face)>& take);
Points NormalsOf(const SourceMesh& mesh, const Points& points, int group = -1);

// How far along `way` one meets the triangle that `u` and `v` span at `corner`.
std::optional<float> Meet(Vec3 from, Vec3 way, Vec3 corner, Vec3 u, Vec3 v);

// The same in metres and the game's axes.
Vec3 ToGame(const Woman& her, Vec3 point);
inline Vec3 Mirror(Vec3 direction) {
    return {direction.x, direction.y, -direction.z};
}
inline Quat Mirror(Quat turn) {
    turn.x = -turn.x, turn.y = -turn.y;
    return turn;
}

// Skin or cloth over the bust of that body lies on a ball on each side, as the points around say: nothing shows
// through.
void RoundBust(Points& points, Points& normals, const Points& body);

// The face of the package's woman made into hers.
void ShapeFace(const Package& package, Points& points);

// 0 up to `from`, 1 from `to` on, softly between; `from` may be the larger one.
inline float Soft(float from, float to, float x) {
    float t = engine::Clamp01((x - from) / (to - from));
    return t * t * (3 - 2 * t);
}

}  // namespace wardrobe
