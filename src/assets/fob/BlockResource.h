// One piece of a character file: a mesh, a bone, a material... Each class knows how its body lies in the file, for
// reading (FobLoader) and for writing (FobWriter).
#pragma once

#include <memory>
#include <string>

#include "assets/fob/FobReader.h"

namespace Kovrel::Fob {

class FobWriter;

enum DataBlockType : uint16_t {
    TYPE_MESH = 1,
    TYPE_HIERARCHY = 2,
    TYPE_ANIMATION = 3,
    TYPE_MATERIAL = 4,
    TYPE_SKIN_BINDING = 5,
    TYPE_ACTOR_SKELETON = 6,
    TYPE_VISUAL_OBJECT = 7,
    TYPE_TRANSFORM_OBJECT = 8,
    TYPE_MORPH_CHANNEL = 9,
    TYPE_REF_BIND_TRANS = 10,
    TYPE_MORPH_CHANNEL_REFERENCE = 11,
    TYPE_VER = 4096,
};

// The parts inside of bodies.
enum DataSubType : uint16_t {
    SUBTYPE_VERTEX_ARRAY = 1,
    SUBTYPE_NORMAL_ARRAY = 2,
    SUBTYPE_UV_ARRAY = 3,
    SUBTYPE_VERTEX_WEIGHT_ARRAY = 4,
    SUBTYPE_INFLUENCE_MAP = 5,
    SUBTYPE_TRANSFORM_HIERARCHY = 6,
    SUBTYPE_FACE_INDICES = 7,
    SUBTYPE_MATERIAL = 8,
    SUBTYPE_TEXTURE_LIST = 9,
    SUBTYPE_TRANSFORM_NODES = 10,
    SUBTYPE_ANIMATION_TRACK = 11,
    SUBTYPE_TRACK_PR = 12,
    SUBTYPE_TRACK_R = 13,
    SUBTYPE_MORPH_TARGET = 14,
    SUBTYPE_MATERIAL_NODE_LIST = 15,
    SUBTYPE_MATERIAL_SHADER_LIST = 16,
    SUBTYPE_MATERIAL_SHADER = 17,
    SUBTYPE_MATERIAL_BLENDRECT = 18,
    SUBTYPE_PARAMETER_BLOCK = 19,
    SUBTYPE_TRACK_FLOAT = 20,
    SUBTYPE_TRACK_BFLOAT_UV = 21,
    SUBTYPE_TRACK_RXYZ = 22,
    SUBTYPE_TRACK_PRS = 23,
    SUBTYPE_TRACK_PC = 24,
    SUBTYPE_TRACK_RC = 25,
    SUBTYPE_TRACK_SC = 26,
    SUBTYPE_BIND_REFERENCE = 27,
    SUBTYPE_TEXTURE_PARAMS = 28,
    SUBTYPE_MORPH_TARGET_REFERENCE = 30,
};

class BlockResource {
public:
    int32_t m_version = 1;  // of the file where the block stands
    uint16_t m_blockID = 0;
    std::string m_resourceName;

    virtual ~BlockResource() = default;
    int32_t m_resourceID() const { return m_blockID == 0xFFFF ? -1 : m_blockID; }
    virtual int32_t m_blockType() const = 0;
    virtual void DeserializeCore(FobReader& reader);
    // The body as DeserializeCore reads it, always in the form of version 2.
    virtual void SerializeCore(FobWriter& writer) const = 0;

    void Deserialize(FobReader& reader, int32_t version);
    std::string TypeName() const;      // "MeshBlock"
    std::string FullTypeName() const;  // "Kovrel.Fob.MeshBlock"
};

// What the game has no use for.
class NullBlock : public BlockResource {
public:
    int32_t m_blockType() const override { return 0; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter&) const override {}
};

// Says how the blocks after it are written, as "v_2".
class VersionBlock : public BlockResource {
public:
    int32_t m_blockType() const override { return TYPE_VER; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;
};

}  // namespace Kovrel::Fob
