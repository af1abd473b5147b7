// The data package that she and most of her clothes are made from: a mesh of a woman with the shapes it can take, and
// pieces that were fitted to it. Lengths are decimetres, x to her left, y up, and she faces +z.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace wardrobe {

using engine::Quat;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using Points = std::vector<Vec3>;

struct SourceMesh {
    struct Face {
        std::array<int, 4> points, uvs;
        int group;
    };
    // A point hangs on three points of the body.
    struct Fitting {
        std::array<int, 3> on;
        Vec3 shares, offset;
    };
    Points points;
    std::vector<Vec2> uvs;
    std::vector<Face> faces;
    std::vector<Fitting> fittings;                            // none for the body itself
    std::vector<std::vector<std::pair<int, float>>> weights;  // bones of each point
    std::string texture;                                      // a file, may be empty
    std::string author, license;
};

class Package {
public:
    explicit Package(std::string folder);

    const SourceMesh& Body() const { return body_; }
    // "clothes/Tightjeans". Read once; any thread may ask.
    std::shared_ptr<const SourceMesh> Piece(const std::string& name) const;
    // How far each point of the body moves, as "nose/nose-point-up"; throws when there is no such shape.
    Points Target(const std::string& name) const;
    bool HasTarget(const std::string& name) const { return targets_.contains(name); }
    void EachTarget(const std::string& beginning, const std::function<void(const std::string&)>& call) const;

    struct Bone {
        std::string name;
        int parent;
        std::vector<int> joint;  // the points in whose middle it begins
    };
    const std::vector<Bone>& Bones() const { return bones_; }
    int Bone(std::string_view name) const;
    // Turns of bones against the one above, in the axes of the package.
    using Pose = std::map<std::string, Quat>;
    const Pose& PoseOf(const std::string& name) const;

private:
    SourceMesh Read(const std::string& path) const;

    std::string folder_;
    SourceMesh body_;
    std::vector<struct Bone> bones_;
    std::map<std::string, int> targets_;
    std::map<std::string, Pose> poses_;
    mutable std::mutex lock_;
    mutable std::map<std::string, std::shared_ptr<const SourceMesh>> pieces_;
};

}  // namespace wardrobe
