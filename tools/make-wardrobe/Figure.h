// One archive of the wardrobe while it is made: bones, visible things, pictures and a definition. From here on
// everything is in metres and the game's axes.
#pragma once

#include "assets/fob/FobWriter.h"
#include "engine/gpu/PictureFiles.h"
#include "make-wardrobe/Woman.h"

namespace wardrobe {

class Figure {
public:
    // The name of the topmost node; no bone of the avatar may have it.
    explicit Figure(std::string root);

    // Bones stand where the asset's own space says; the ones above come first, -1 is the root.
    int AddBone(const std::string& name, int parent, Vec3 joint, Quat rest = Quat(1, 0, 0, 0));
    // All of hers, as the body has them; `own` makes them nodes of this archive, else they are found on her.
    void UseBones(const Woman& her, bool own);
    // Four more, after hers, which poses keep upright: on each side a bag, and the top of its handle in her hand.
    void UseBagBones(const Woman& her, bool own);
    static int BagBone(const Woman& her, bool left) { return int(her.Bones().size()) + (left ? 0 : 2); }
    static int HandleBone(const Woman& her, bool left) { return BagBone(her, left) + 1; }
    static constexpr const char* BagBoneNames[] = {"Bag L", "Bag Handle L", "Bag R", "Bag Handle R"};

    // A slider of the face: where the points are at its ends.
    struct Channel {
        std::string name;
        Points least, most;
    };
    // `picture` is the name of one of the pictures below, without its ending. A shape without weights is rigid and
    // hangs on the root.
    void Show(const std::string& name, const std::string& material, const std::string& picture, const Shape& shape,
              const std::vector<Channel>& channels = {});
    // Every texel as it is: her skin, what is laid over it, and masks.
    void AddPicture(const std::string& name, const engine::Picture& picture, bool alpha = false);
    // Cloth, hair and metal: packed for the graphics chip, unless one would see it.
    void AddPacked(const std::string& name, const engine::Picture& picture);
    void Define(std::string xml) { definition_ = std::move(xml); }
    void Write(const std::string& path) const;

private:
    struct Bone {
        std::string name;
        int parent;
        Vec3 joint;
        Quat rest;
        bool own;
    };
    struct Part {
        std::string name, material, picture;
        Shape shape;
        std::vector<Channel> channels;
    };
    std::vector<uint8_t> Fob() const;

    std::string root_, definition_;
    std::vector<Bone> bones_;
    std::vector<Part> parts_;
    std::vector<std::pair<std::string, std::vector<uint8_t>>> pictures_;
};

// A shape of the package in metres and the game's axes. Points on the head are moved out, since the game shrinks hers.
Shape InGame(const Woman& her, Shape shape);
// The same for things that hang on the head, seen from its bone.
Shape OnHead(const Woman& her, Shape shape);
constexpr float HeadScale = .93f;

// A held pose: the same at its beginning and after a second.
void WritePose(const std::string& path, const std::vector<std::tuple<std::string, Quat, std::optional<Vec3>>>& bones);

}  // namespace wardrobe
