// The shape of one thing that is worn: points, triangles, and which bones move each point.
#pragma once

#include "assets/fob/BlockResource.h"
#include "engine/gpu/Mesh.h"

namespace Kovrel::Fob {

class MeshBlock : public BlockResource {
public:
    static constexpr size_t MaxBone = 4;
    static constexpr uint16_t Static = 0xFFFF;

    std::vector<engine::Vec3> vertexArray, normalArray;
    std::vector<engine::Vec2> uvArray, uv2Array;
    std::vector<int32_t> tris;     // three for each triangle, clockwise as seen from outside
    uint16_t skinBindID = Static;  // the skin binding that moves the mesh
    std::vector<engine::BoneWeight> boneWeightArray;
    std::vector<engine::Vec4> tangentArray;  // made while reading

    int32_t m_blockType() const override { return TYPE_MESH; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;

private:
    void ReadWeights(FobReader& reader);
    void CalculateTangents();
};

}  // namespace Kovrel::Fob
