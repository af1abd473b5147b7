#include "make-wardrobe/Figure.h"

#include "assets/efa/archive/EfaWriter.h"
#include "assets/fob/AnimationBlock.h"
#include "assets/fob/HierarchyBlock.h"
#include "assets/fob/MaterialBlock.h"
#include "assets/fob/MeshBlock.h"
#include "assets/fob/MorphBlocks.h"
#include "assets/fob/SkinBindingBlock.h"
#include "assets/fob/TransformObjectBlock.h"
#include "engine/file/Files.h"
#include "engine/gpu/BlockDecoder.h"
#include "io/imaging/PvrDecoder.h"
#include "io/imaging/PvrWriter.h"

using namespace engine;
using namespace Kovrel::Fob;

namespace wardrobe {

namespace {

void WriteArchive(const std::string& path, const std::function<void(Kovrel::Efa::EfaWriter&)>& fill) {
    MemoryStream file;
    Kovrel::Efa::EfaWriter archive(file);
    fill(archive);
    archive.Finish();
    Files::Write(path, file.Bytes());
}

// How far the colours of a packed picture are off, where it isn't clear: the root of the mean square.
double ErrorOf(const Picture& picture, const std::vector<uint8_t>& packed) {
    PvrDecoder decoder;
    decoder.Decode(std::make_shared<MemoryStream>(packed));
    std::vector<uint8_t> seen(picture.rgba.size());
    DecodeBlocks(decoder.TextureFormat, picture.width, picture.height, *decoder.GetTextureData(0, 0), seen.data());
    double sum = 0, count = 1;
    for (size_t i = 0; i < seen.size(); i += 4) {
        if (picture.rgba[i + 3] == 0) continue;
        for (size_t c = i; c < i + 3; ++c) sum += (picture.rgba[c] - seen[c]) * (picture.rgba[c] - seen[c]);
        count += 3;
    }
    return std::sqrt(sum / count);
}

}  // namespace

Figure::Figure(std::string root) : root_(std::move(root)) {}

int Figure::AddBone(const std::string& name, int parent, Vec3 joint, Quat rest) {
    bones_.push_back({name, parent, joint, rest, true});
    return int(bones_.size()) - 1;
}

void Figure::UseBones(const Woman& her, bool own) {
    for (auto& bone : her.Bones()) bones_.push_back({bone.name, bone.parent, ToGame(her, bone.joint), bone.rest, own});
}

void Figure::UseBagBones(const Woman& her, bool own) {
    for (const std::string name : BagBoneNames) {
        const bool left = name.ends_with("L");
        const size_t hand = her.Find(left ? "Bip01 L Hand" : "Bip01 R Hand");
        bones_.push_back({name, int(hand), ToGame(her, her.Palm(left)), Quat(1, 0, 0, 0), own});
    }
}

void Figure::Show(const std::string& name, const std::string& material, const std::string& picture, const Shape& shape,
                  const std::vector<Channel>& channels) {
    if (shape.triangles.empty()) throw FormatError(name + " has no triangles");
    parts_.push_back({name, material, picture, shape, channels});
}

void Figure::AddPicture(const std::string& name, const Picture& picture, bool alpha) {
    pictures_.emplace_back(name + ".png", WritePng(picture.width, picture.height, picture.rgba, alpha));
}

void Figure::AddPacked(const std::string& name, const Picture& picture) {
    // Up to here she looked the same with every piece, at full size and side by side.
    constexpr double MostError = 6;
    std::vector<uint8_t> packed = PvrWriter::Write(picture, /*levels*/ true);
    const double error = ErrorOf(picture, packed);
    if (error > MostError) return AddPicture(name, picture, true);
    pictures_.emplace_back(name + ".etc2.pvr", std::move(packed));
}

std::vector<uint8_t> Figure::Fob() const {
    FobWriter fob;
    HierarchyBlock tree;
    tree.m_resourceName = root_;
    TransformObjectBlock root;
    root.m_resourceName = root_;
    auto top = tree.Add(fob.Add(root), nullptr);
    std::vector<std::shared_ptr<HierarchyNode>> nodes;
    SkinBindingBlock skin;
    skin.m_resourceName = "skin";
    for (auto& bone : bones_) {
        skin.boneNames.push_back(bone.name);
        skin.bonePoses.push_back(glm::inverse(TRS(bone.joint, bone.rest, Vec3(1))));
        if (!bone.own) continue;
        const Bone* above = bone.parent < 0 ? nullptr : &bones_[size_t(bone.parent)];
        TransformObjectBlock block;
        block.m_resourceName = bone.name;
        block.Pos = above ? glm::inverse(above->rest) * (bone.joint - above->joint) : bone.joint;
        block.Rot = above ? glm::inverse(above->rest) * bone.rest : bone.rest;
        nodes.push_back(tree.Add(fob.Add(block), above ? nodes[size_t(bone.parent)] : top));
    }
    const uint16_t skinId = bones_.empty() ? MeshBlock::Static : fob.Add(skin);
    for (auto& part : parts_) {
        MeshBlock mesh;
        mesh.m_resourceName = part.name;
        mesh.vertexArray = part.shape.points;
        mesh.normalArray = part.shape.normals;
        mesh.uvArray = part.shape.uvs;
        mesh.uv2Array = part.shape.tones;
        mesh.tris.assign(part.shape.triangles.begin(), part.shape.triangles.end());
        if (!part.shape.weights.empty()) {
            mesh.boneWeightArray = part.shape.weights;
            mesh.skinBindID = skinId;
        }
        VisualObjectBlock object;
        object.m_resourceName = part.name;
        auto node = tree.Add(fob.Add(object), top);
        tree.Add(fob.Add(mesh), node);
        // A slider starts in its middle, where the face is as it was made.
        if (!part.channels.empty()) {
            MorphChannelReferenceBlock rest;
            rest.m_resourceName = part.name + " rest";
            rest.vertexArray = std::make_shared<std::vector<Vec3>>(part.shape.points);
            tree.Add(fob.Add(rest), node);
            for (auto& channel : part.channels) {
                MorphChannelBlock block;
                block.m_resourceName = block.channelName = channel.name;
                const std::pair<const char*, const Points*> ends[] = {{" least", &channel.least},
                                                                      {" most", &channel.most}};
                for (auto& [end, points] : ends) {
                    MorphChannelReferenceBlock shape;
                    shape.m_resourceName = part.name + " " + channel.name + end;
                    shape.vertexArray = std::make_shared<std::vector<Vec3>>(*points);
                    tree.Add(fob.Add(shape), node);
                }
                block.AddTarget(0, part.name + " " + channel.name + " least");
                block.AddTarget(50, rest.m_resourceName);
                block.AddTarget(100, part.name + " " + channel.name + " most");
                tree.Add(fob.Add(block), node);
            }
        }
        MaterialBlock material;
        material.m_resourceName = part.material;
        material.diffuse = material.ambient = Color::White;
        material.specular = Color::Black;
        material.textureFileNames = {{uint8_t(TextureSlot::Diffuse), part.picture}};
        tree.Add(fob.Add(material), node);
    }
    fob.Add(tree);
    return fob.Bytes();
}

void Figure::Write(const std::string& path) const {
    WriteArchive(path, [&](Kovrel::Efa::EfaWriter& archive) {
        // The first picture is the one that the game takes for the piece's own.
        for (auto& [name, bytes] : pictures_) archive.Add(name, bytes);
        if (!parts_.empty()) archive.Add("asset.fob", Fob());
        if (!definition_.empty()) archive.AddDefinition(definition_);
    });
}

void WritePose(const std::string& path, const std::vector<std::tuple<std::string, Quat, std::optional<Vec3>>>& bones) {
    AnimationBlock pose;
    pose.m_resourceName = "pose";
    const float times[] = {0, 1};
    for (auto& [bone, turn, place] : bones) {
        const Quat turns[] = {turn, turn};
        if (place) {
            const Vec3 places[] = {*place, *place};
            pose.SetPoses(bone, times, turns, places);
        } else {
            pose.SetPoses(bone, times, turns);
        }
    }
    FobWriter fob;
    fob.Add(pose);
    WriteArchive(path, [&](Kovrel::Efa::EfaWriter& archive) { archive.Add("pose.fob", fob.Bytes()); });
}

namespace {

void Turn(Shape& shape) {
    for (Vec3& normal : shape.normals) normal = Mirror(normal);
    for (size_t i = 0; i + 2 < shape.triangles.size(); i += 3)
        std::swap(shape.triangles[i + 1], shape.triangles[i + 2]);
}

// Heels lower the bones of the toes and nothing else moves these. So the foot follows them more and more on its way
// from the heel to the ball, and slopes instead of breaking at the toes.
void Slope(const Woman& her, Shape& shape) {
    const int feet[2][2] = {{int(her.Find("Bip01 L Foot")), int(her.Find("Bip01 L Toe0"))},
                            {int(her.Find("Bip01 R Foot")), int(her.Find("Bip01 R Toe0"))}};
    const float heel = her.Joint("foot.L").z + .1f, ball = her.Joint("toe3-1.L").z - .05f;
    for (size_t i = 0; i < shape.weights.size(); ++i) {
        for (auto& [foot, toe] : feet) {
            std::map<int, float> shares;
            for (size_t k = 0; k < 4; ++k) shares[shape.weights[i].bones[k]] += shape.weights[i].weights[k];
            const float both = shares[foot] + shares[toe];
            if (both <= 0) continue;
            const float share = Clamp01((shape.points[i].z - heel) / (ball - heel));
            shares[foot] = both * (1 - share);
            shares[toe] = both * share;
            shape.weights[i] = Strongest(shares);
        }
    }
}

}  // namespace

Shape InGame(const Woman& her, Shape shape) {
    Slope(her, shape);
    Turn(shape);
    const Vec3 head = ToGame(her, her.Bones()[Woman::Head].joint);
    for (size_t i = 0; i < shape.points.size(); ++i) {
        float onHead = 0;
        for (size_t k = 0; k < 4 && !shape.weights.empty(); ++k) {
            if (shape.weights[i].bones[k] == Woman::Head) onHead += shape.weights[i].weights[k];
        }
        const Vec3 point = ToGame(her, shape.points[i]);
        shape.points[i] = head + (point - head) / (1 - (1 - HeadScale) * onHead);
    }
    return shape;
}

Shape OnHead(const Woman& her, Shape shape) {
    Turn(shape);
    const Vec3 head = ToGame(her, her.Bones()[Woman::Head].joint);
    for (Vec3& point : shape.points) point = (ToGame(her, point) - head) / HeadScale;
    return shape;
}

}  // namespace wardrobe
