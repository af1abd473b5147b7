/*
 * Reads and writes a triangle mesh whose arrays each lie in a sub-block, with the number of
 * elements given by the block's size. Since the sub-blocks may come in any order, tangents are
 * worked out only after the last one. They are not written to the file, so each reading computes
 * them anew from points, normals, texture coordinates and triangles.
 */
#include "assets/fob/MeshBlock.h"

#include "assets/fob/FobWriter.h"
#include "engine/base/Common.h"

using namespace engine;

namespace Kovrel::Fob {

void MeshBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    m_resourceName = reader.ReadString();
    int uvSets = 0;
    bool points = false, faces = false;
    reader.EachSubBlock([&](const BlockHeader& header, FobReader& body) {
        const size_t size = header.m_blockSize;
        switch (header.m_blockType) {
            case SUBTYPE_VERTEX_ARRAY:
                vertexArray = body.ReadVector3Array(size / sizeof(Vec3));
                points = true;
                return true;
            case SUBTYPE_NORMAL_ARRAY:
                normalArray = body.ReadVector3Array(size / sizeof(Vec3));
                return true;
            case SUBTYPE_UV_ARRAY:
                // Both sets of texture coordinates have the same type and are told apart by order
                // alone: the first fills uvArray, the second uv2Array, and further ones are
                // skipped.
                if (uvSets == 2) {
                    body.Skip(header.m_blockSize);
                } else {
                    (uvSets++ == 0 ? uvArray : uv2Array) = body.ReadVector2Array(size / sizeof(Vec2));
                }
                return true;
            case SUBTYPE_VERTEX_WEIGHT_ARRAY:
                ReadWeights(body);
                return true;
            case SUBTYPE_INFLUENCE_MAP:
                body.Skip(header.m_blockSize);
                return true;
            case SUBTYPE_FACE_INDICES: {
                auto indices = body.ReadUInt16Array(size / sizeof(uint16_t));
                // Widened from unsigned 16 bits, so an index from a file is never negative.
                tris.assign(indices.begin(), indices.end());
                faces = true;
                return true;
            }
            case SUBTYPE_BIND_REFERENCE:
                skinBindID = body.Read<uint16_t>();
                return true;
            default:
                return false;
        }
    });
    if (!points || !faces) throw FormatError("The mesh " + m_resourceName + " has no points or no triangles.");
    CalculateTangents();
}

void MeshBlock::ReadWeights(FobReader& reader) {
    const size_t count = reader.Read<uint16_t>();
    // An entry takes at least three bytes, two for the point and one for the number of bones.
    // Asking for them first ties the allocation below to the data at hand.
    reader.Require(count * 3);
    boneWeightArray.assign(count, {});
    // The number of bones is one byte, so 255 places hold any entry.
    std::array<std::pair<float, uint16_t>, 255> pairs;
    for (size_t i = 0; i < count; ++i) {
        const size_t vertex = reader.Read<uint16_t>();
        const size_t bones = reader.Read<uint8_t>();
        for (size_t b = 0; b < bones; ++b) {
            pairs[b].second = reader.Read<uint16_t>();
            pairs[b].first = reader.Read<float>();
        }
        float scale = 1;
        if (bones > MaxBone) {
            // NaN ranks last, because comparing it directly would break the strict ordering that
            // partial_sort relies on.
            auto rank = [](float weight) { return weight == weight ? weight : -HUGE_VALF; };
            std::partial_sort(pairs.begin(), pairs.begin() + MaxBone, pairs.begin() + std::ptrdiff_t(bones),
                              [&](auto& a, auto& b) { return rank(a.first) > rank(b.first); });
            // Brings the kept weights back to a sum of 1. Of 0.3, 0.2, 0.2, 0.1, 0.1 and 0.1 the
            // first four add up to 0.8, so they become 0.375, 0.25, 0.25 and 0.125. The sum names
            // four entries and so depends on MaxBone. If it is 0, the weights become 0 instead of
            // dividing by it.
            float sum = pairs[0].first + pairs[1].first + pairs[2].first + pairs[3].first;
            scale = sum == 0 ? 0 : 1 / sum;
        }
        // Measured against the number of entries here, as the points may not have been read yet.
        if (vertex >= count) throw FormatError("A weight belongs to no point of the mesh " + m_resourceName + ".");
        for (size_t b = 0; b < std::min(bones, MaxBone); ++b) {
            boneWeightArray[vertex].bones[b] = pairs[b].second;
            boneWeightArray[vertex].weights[b] = pairs[b].first * scale;
        }
    }
}

// The direction in which the texture runs over each point, for light on fine folds.
void MeshBlock::CalculateTangents() {
    const size_t count = vertexArray.size();
    if (normalArray.size() < count) throw FormatError("The mesh " + m_resourceName + " lacks normals.");
    if (tris.size() % 3 != 0) throw FormatError("The mesh " + m_resourceName + " has a broken triangle.");
    // A point without texture coordinates is wrong only where a triangle uses it.
    const int32_t usable = int32_t(std::min(count, uvArray.size()));
    for (int32_t index : tris) {
        if (index >= usable) throw FormatError("A triangle uses a missing point of the mesh " + m_resourceName + ".");
    }

    struct Directions {
        Vec3 u{0}, v{0};
    };
    std::vector<Directions> sums(count);
    for (size_t i = 0; i < tris.size(); i += 3) {
        const size_t a = size_t(tris[i]), b = size_t(tris[i + 1]), c = size_t(tris[i + 2]);
        const Vec3 x1 = vertexArray[b] - vertexArray[a], x2 = vertexArray[c] - vertexArray[a];
        const Vec2 w1 = uvArray[b] - uvArray[a], w2 = uvArray[c] - uvArray[a];
        const float r = 1 / (w1.x * w2.y - w2.x * w1.y);
        // Edges that are parallel or empty in the texture make the divisor 0 and r infinite, which
        // would spoil the sums of all three points.
        if (!std::isfinite(r)) continue;  // the triangle has no room in the texture
        // Solves the two edges for the directions in which u and v grow. With texture edges (1, 0)
        // and (0, 1), r is 1, u is x1 and v is x2.
        const Vec3 u = (x1 * w2.y - x2 * w1.y) * r, v = (x2 * w1.x - x1 * w2.x) * r;
        for (size_t point : {a, b, c}) sums[point].u += u, sums[point].v += v;
    }
    tangentArray.resize(count);
    for (size_t i = 0; i < count; ++i) {
        // These are copies, so normalArray keeps its values.
        Vec3 n = normalArray[i], t = sums[i].u;
        OrthoNormalize(n, t);
        // The sign in w tells whether the texture is mirrored: -1 where the cross product points
        // against v. A point in no usable triangle has a zero sum and gets 1.
        tangentArray[i] = Vec4(t, glm::dot(glm::cross(n, t), sums[i].v) < 0 ? -1 : 1);
    }
}

void MeshBlock::SerializeCore(FobWriter& writer) const {
    if (vertexArray.empty() || tris.empty()) throw ArgumentError("The mesh " + m_resourceName + " is empty.", "tris");
    writer.WriteString(m_resourceName);
    auto part = [&](DataSubType type, const auto& values) {
        if (!values.empty()) writer.WriteBlock(0, type, [&] { writer.WriteArray(values); });
    };
    part(SUBTYPE_VERTEX_ARRAY, vertexArray);
    part(SUBTYPE_NORMAL_ARRAY, normalArray);
    part(SUBTYPE_UV_ARRAY, uvArray);
    // Must follow the first set, as the reader goes by order.
    part(SUBTYPE_UV_ARRAY, uv2Array);
    for (int32_t index : tris) {
        // Tested before the indices are narrowed to 16 bits, where a larger one would silently
        // become another point.
        if (index < 0 || index > 0xFFFF) throw ArgumentError("A mesh has at most 65536 points.", "tris");
    }
    part(SUBTYPE_FACE_INDICES, std::vector<uint16_t>(tris.begin(), tris.end()));
    if (!boneWeightArray.empty()) {
        writer.WriteBlock(0, SUBTYPE_VERTEX_WEIGHT_ARRAY, [&] {
            writer.WriteCount<uint16_t>(boneWeightArray.size());
            for (size_t i = 0; i < boneWeightArray.size(); ++i) {
                const BoneWeight& entry = boneWeightArray[i];
                // Drops zero weights from the end only: 0.5, 0, 0.5, 0 is written as three. A
                // point without weights still gets an entry with no bones, since the reader sizes
                // its array by the number of entries.
                uint8_t used = MaxBone;
                while (used > 0 && entry.weights[size_t(used) - 1] == 0) --used;
                writer.Write(uint16_t(i));
                writer.Write(used);
                for (size_t b = 0; b < used; ++b) {
                    writer.Write(uint16_t(entry.bones[b]));
                    writer.Write(entry.weights[b]);
                }
            }
        });
    }
    // A mesh bound to no skin has no such block, and the reader then leaves skinBindID untouched.
    if (skinBindID != Static) {
        writer.WriteBlock(0, SUBTYPE_BIND_REFERENCE, [&] { writer.Write(skinBindID); });
    }
}

}  // namespace Kovrel::Fob
