/*
 * Turns the bytes of a character file into blocks. ParseBlocks reads a header, has
 * DeserializeContent build and fill the matching block, and ProcessBlock files it by id, until a
 * hierarchy or an animation has come. The members version and skinBindID carry over from earlier
 * blocks to later ones, so blocks must be handled in the order of the file. After a hierarchy,
 * Precalculate walks its tree and BindPoses moves the points of meshes and morph shapes in place,
 * which needs blockMap to be filled.
 */
#include "assets/fob/FobLoader.h"

#include "assets/fob/AnimationBlock.h"
#include "assets/fob/HierarchyBlock.h"
#include "assets/fob/MaterialBlock.h"
#include "assets/fob/MeshBlock.h"
#include "assets/fob/MorphBlocks.h"
#include "assets/fob/SkinBindingBlock.h"
#include "assets/fob/TransformObjectBlock.h"
#include "engine/base/Common.h"
#include "engine/base/Log.h"

using namespace engine;

namespace Kovrel::Fob {

FobLoader::FobLoader() {
    constexpr size_t Expected = 100;
    blockMap.Reserve(Expected);
    meshBlockMap.Reserve(Expected);
    matBlockMap.Reserve(Expected);
    voBlockMap.Reserve(Expected);
    toBlockMap.Reserve(Expected);
    skinbindBlockMap.Reserve(Expected);
}

void FobLoader::Parse(Stream& stream) {
    if (auto* memory = dynamic_cast<MemoryStream*>(&stream)) {
        const std::span<const uint8_t> all = memory->Bytes();
        // A span may not be cut beyond its end, so a position past it gives an empty one.
        const size_t from = std::min(all.size(), size_t(memory->Position()));
        Parse(all.subspan(from));
        memory->Seek(0, SeekOrigin::End);
    } else {
        Parse(stream.ReadToEnd());
    }
}

void FobLoader::Parse(std::span<const uint8_t> bytes) {
    try {
        ParseBlocks(bytes);
    } catch (const FobLoaderException&) {
        throw;
    } catch (const std::exception& e) {
        Log::Error(std::string("Deserialize error:") + e.what() + ":");
        throw FobLoaderException("Deserialize error", std::current_exception());
    }
}

void FobLoader::ParseBlocks(std::span<const uint8_t> bytes) {
    FobReader::File file{bytes};
    FobReader reader(file);
    // The first hierarchy or animation ends the reading, so the blocks that a hierarchy names must
    // stand before it. A header takes 8 bytes: a tail of 5 ends the loop and counts as junk below.
    while (reader.HasNextBlockResource() && !rootHierarchy_ && !AnimBlock) {
        const BlockHeader header = reader.DeserializeHeader();
        // The version is passed anew each time, as ProcessBlock may just have changed it. Blocks
        // before a version block are read as version 1.
        ProcessBlock(DeserializeContent(reader, version, header));
    }
    if (reader.RemainingLength() > 0 && !SkipJunkArea) throw JunkAreaException();
    if (!rootHierarchy_ && !AnimBlock && !SkipCheckTopLevelBlock) throw MissingTopLevelBlockException();
    if (rootHierarchy_) Precalculate();
    if (AnimBlock && SmoothAnimationTangents) AnimBlock->SmoothTangents();
}

static std::shared_ptr<BlockResource> MakeBlock(const BlockHeader& header) {
    switch (header.m_blockType) {
        case TYPE_MESH:
            return std::make_shared<MeshBlock>();
        case TYPE_HIERARCHY:
            return std::make_shared<HierarchyBlock>();
        case TYPE_ANIMATION:
            return std::make_shared<AnimationBlock>();
        case TYPE_MATERIAL:
            return std::make_shared<MaterialBlock>();
        case TYPE_SKIN_BINDING:
            return std::make_shared<SkinBindingBlock>();
        case TYPE_VISUAL_OBJECT:
            return std::make_shared<VisualObjectBlock>();
        case TYPE_TRANSFORM_OBJECT:
            return std::make_shared<TransformObjectBlock>();
        case TYPE_MORPH_CHANNEL:
            return std::make_shared<MorphChannelBlock>();
        case TYPE_MORPH_CHANNEL_REFERENCE:
            return std::make_shared<MorphChannelReferenceBlock>();
        case TYPE_VER:
            return std::make_shared<VersionBlock>();
        // Known types without a class of their own; they pass even when unknown types are refused.
        case TYPE_ACTOR_SKELETON:
        case TYPE_REF_BIND_TRANS:
            return std::make_shared<NullBlock>();
        default:
            if (!FobLoader::SkipUnknownBlockType) {
                throw UnknownBlockTypeException(header.m_resourceID(), header.m_blockType);
            }
            return std::make_shared<NullBlock>();
    }
}

std::shared_ptr<BlockResource> FobLoader::DeserializeContent(FobReader& reader, int32_t version,
                                                             const BlockHeader& header) {
    if (reader.RemainingLength() < int64_t(header.m_blockSize)) throw NotEnoughDataException();
    auto block = MakeBlock(header);
    block->m_blockID = header.m_blockID;
    const int64_t start = reader.Position();
    // The window shares its place with reader, so the next header is read from where the body
    // stopped. Each DeserializeCore therefore has to use up its body exactly.
    FobReader body = reader.GetLimitedReader(header.m_blockSize);
    try {
        block->Deserialize(body, version);
    } catch (const UnknownSubBlockTypeException& e) {
        // SkipUnknown can't tell which block surrounds the part and leaves 0 for it; the id and
        // type are added here.
        throw UnknownSubBlockTypeException(e.SubBlockId, e.SubBlockType, header.m_resourceID(), header.m_blockType);
    }
    // A size of 0 is refused here, even for a NullBlock, whose Skip(0) leaves the place as it was.
    if (reader.Position() <= start) throw StreamNotProceedException(reader.Position(), start, block->TypeName());
    return block;
}

void FobLoader::ProcessBlock(const std::shared_ptr<BlockResource>& block) {
    const int32_t id = block->m_resourceID();
    // The id 0xFFFF becomes the key -1, and two blocks that carry it are duplicates like others.
    // Even with SkipDuplicateBlock, add below refuses a second block of the same kind under one
    // id.
    if (!blockMap.Add(id, block) && !SkipDuplicateBlock) throw DuplicateBlockException(id);
    // The type to cast to comes from the map handed in. The cast isn't checked, so each case has
    // to name the map of its own class.
    auto add = [&](auto& map) {
        using T = typename std::decay_t<decltype(map.begin()->second)>::element_type;
        auto typed = std::static_pointer_cast<T>(block);
        if (!map.Add(id, typed)) throw FormatError("The block " + std::to_string(id) + " stands twice.");
        return typed;
    };
    switch (block->m_blockType()) {
        case TYPE_MESH: {
            auto mesh = add(meshBlockMap);
            // In version 1 a mesh is tied to the skin binding read last before it, or to 0xFFFF
            // when there was none.
            if (version == 1) mesh->skinBindID = skinBindID;
            break;
        }
        case TYPE_HIERARCHY:
            rootHierarchy_ = std::static_pointer_cast<HierarchyBlock>(block);
            break;
        case TYPE_ANIMATION:
            AnimBlock = std::static_pointer_cast<AnimationBlock>(block);
            break;
        case TYPE_MATERIAL:
            add(matBlockMap);
            break;
        case TYPE_SKIN_BINDING:
            skinBindID = block->m_blockID;
            add(skinbindBlockMap);
            break;
        case TYPE_VISUAL_OBJECT:
            add(voBlockMap);
            break;
        case TYPE_TRANSFORM_OBJECT:
            add(toBlockMap);
            break;
        case TYPE_VER:
            version = block->m_version;
            break;
        default:
            break;
    }
}

namespace {

// Meshes were modelled where they stood when they were bound to their bones; this brings them, and the shapes that
// belong to them, to where the asset has them.
class BindPoses {
public:
    explicit BindPoses(const FobLoader& loader) : loader_(loader) {}

    // Goes through the direct children in their order. The matrix in place is that of the latest
    // mesh, so a morph channel or shape has to follow the mesh it belongs to; before the first
    // mesh it is the identity and nothing moves.
    void Apply(const HierarchyNode& visualObject) {
        Mat4 place(1);
        for (auto& node : visualObject.children) {
            const auto* found = loader_.blockMap.Find(node->resID);
            if (!found) {
                if (FobLoader::SkipCheckLinkReference) continue;
                throw MissingLinkReferenceException(Format("Cannot find resource {0}", node->resID));
            }
            BlockResource& block = **found;
            // A block that several objects share is moved once.
            const bool first = moved_.insert(&block).second;
            switch (block.m_blockType()) {
                case TYPE_MESH:
                    place = MoveMesh(static_cast<MeshBlock&>(block), first);
                    break;
                case TYPE_MORPH_CHANNEL: {
                    auto& channel = static_cast<MorphChannelBlock&>(block);
                    if (channel.isReference) {
                        // Done at each visit and moves nothing, since the shapes were moved when
                        // they were met. They have to be met before the channel that names them.
                        FindShapes(channel);
                    } else if (first) {
                        for (auto& target : channel.targetArray) MovePoints(target, place);
                    }
                    break;
                }
                case TYPE_MORPH_CHANNEL_REFERENCE: {
                    auto& shape = static_cast<MorphChannelReferenceBlock&>(block);
                    if (first) MovePoints(shape.vertexArray, place);
                    shapes_[shape.m_resourceName] = shape.vertexArray;
                    break;
                }
                default:
                    break;
            }
        }
    }

private:
    Mat4 MoveMesh(MeshBlock& mesh, bool first) const {
        if (mesh.skinBindID == MeshBlock::Static) return Mat4(1);
        const auto* found = loader_.blockMap.Find(int32_t(mesh.skinBindID));
        if (!found) {
            if (FobLoader::SkipCheckLinkReference) return Mat4(1);
            throw MissingLinkReferenceException(
                Format("mesh {0} cannot find skin bind resource {1}", mesh.m_resourceID(), mesh.skinBindID));
        }
        auto* skin = dynamic_cast<const SkinBindingBlock*>(found->get());
        if (!skin) throw FormatError("The mesh " + mesh.m_resourceName + " is bound to something else than bones.");
        // The points have been moved already, but the caller still needs the matrix for the
        // channels that follow.
        if (!first) return skin->skinIniMatrix;
        if (skin->skinIniMatrix != Mat4(1)) {
            for (Vec3& point : mesh.vertexArray) point = MultiplyPoint(skin->skinIniMatrix, point);
        }
        if (!NearlyEqual(skin->skinIniRot, Quat(1, 0, 0, 0)) || !NearlyEqual(skin->skinIniScale, Vec3(1))) {
            for (Vec3& normal : mesh.normalArray) {
                // Scaling changes the length: without rotation, a scale of 2 makes (0, 1, 0) into
                // (0, 2, 0), which is brought back to (0, 1, 0). The translation is left out,
                // since a normal is a direction.
                normal = Normalize(skin->skinIniRot * normal * skin->skinIniScale);
            }
        }
        return skin->skinIniMatrix;
    }
    static void MovePoints(const MorphShape& shape, const Mat4& place) {
        if (place == Mat4(1)) return;
        if (!shape) throw FormatError("A morph channel lacks a target.");
        for (Vec3& point : *shape) point = MultiplyPoint(place, point);
    }
    void FindShapes(MorphChannelBlock& channel) const {
        for (size_t i = 0; i < channel.referenceArray.size(); ++i) {
            const auto& name = channel.referenceArray[i];
            if (!name) throw FormatError("The channel " + channel.channelName + " mixes two kinds of targets.");
            auto found = shapes_.find(*name);
            if (found != shapes_.end()) {
                // Both arrays go by the same index, so targetArray must be at least as long as
                // referenceArray.
                channel.targetArray[i] = found->second;
            } else {
                // The name is only reported, and the target stays as it was.
                FobLoader::Error("{0} cannot find morph reference {1}", channel.channelName, *name);
            }
        }
    }

    const FobLoader& loader_;
    std::unordered_map<std::string, MorphShape> shapes_;
    std::unordered_set<const BlockResource*> moved_;
};

}  // namespace

// Walks the tree depth first with a stack of its own. Children are taken from the end, so A, B, C
// are visited as C, B, A; this decides which object is the first to move a shared block. A node
// reached twice is handled once.
void FobLoader::Precalculate() {
    BindPoses poses(*this);
    std::unordered_set<const HierarchyNode*> visited;
    std::vector<const HierarchyNode*> open{rootHierarchy_->rootNode.get()};
    while (!open.empty()) {
        const HierarchyNode* node = open.back();
        open.pop_back();
        if (!visited.insert(node).second) continue;
        const auto* block = blockMap.Find(node->resID);
        if (!block) {
            // The node's children are left out with it.
            if (SkipCheckLinkReference) continue;
            throw MissingLinkReferenceException(Format("Cannot find resource {0}", node->resID));
        }
        if ((*block)->m_blockType() == TYPE_VISUAL_OBJECT) {
            poses.Apply(*node);
        } else {
            for (auto& child : node->children) open.push_back(child.get());
        }
    }
}

}  // namespace Kovrel::Fob
