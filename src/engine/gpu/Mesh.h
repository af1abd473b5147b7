// The shape of a figure, a dress or a prop: points with their channels, and triangles. A skinned mesh also has bind
// poses and up to four bones for each point.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

namespace engine {

struct BoneWeight {
    std::array<int, 4> bones{0, 0, 0, 0};
    std::array<float, 4> weights{0, 0, 0, 0};
    friend bool operator==(const BoneWeight&, const BoneWeight&) = default;
};

class Mesh : public Asset {
public:
    ~Mesh() override;
    std::shared_ptr<Mesh> Clone() const;
    void Clear();
    // The points will change often.
    void MarkDynamic() { dynamic_ = true; }

    // Points come first: another number of them drops the other channels. An empty channel is one that the mesh lacks;
    // a channel of another length than the points is refused with a line in the log.
    void SetVertices(std::vector<Vec3> points);
    void SetNormals(std::vector<Vec3> normals);
    void SetTangents(std::vector<Vec4> tangents);
    void SetColors(std::vector<Color> colors);
    void SetUv(std::vector<Vec2> uv) { SetUvs(0, std::move(uv)); }
    void SetUv2(std::vector<Vec2> uv) { SetUvs(1, std::move(uv)); }
    void SetUv3(std::vector<Vec2> uv) { SetUvs(2, std::move(uv)); }
    void SetBoneWeights(std::vector<BoneWeight> weights);
    void SetBindposes(std::vector<Mat4> poses);
    // Three numbers of points for each triangle, clockwise as seen from the front.
    void SetTriangles(std::vector<int32_t> triangles, int submesh = 0);

    // Copies. After UploadMeshData(true) they are empty, with a line in the log.
    std::vector<Vec3> Vertices() const { return Read(points_); }
    std::vector<Vec3> Normals() const { return Read(normals_); }
    std::vector<Vec4> Tangents() const { return Read(tangents_); }
    std::vector<Color> Colors() const { return Read(colors_); }
    std::vector<Vec2> Uv() const { return Read(uvs_[0]); }
    std::vector<Vec2> Uv2() const { return Read(uvs_[1]); }
    std::vector<Vec2> Uv3() const { return Read(uvs_[2]); }
    std::vector<BoneWeight> BoneWeights() const { return Read(weights_); }
    std::vector<int32_t> Triangles() const;  // of all parts
    std::vector<int32_t> GetTriangles(int submesh) const;

    int VertexCount() const { return count_; }
    int SubmeshCount() const { return int(submeshes_.size()); }
    bool IsReadable() const { return readable_; }
    bool IsSkinned() const { return skinned_; }

    Bounds bounds;  // in the mesh's own space; set by the first triangles, then by whoever changes the shape
    void RecalculateBounds();
    // With `release`, the points can't be read or changed any more. They are kept all the same: a figure has two or
    // three megabytes of them, and phones take the device away and give back an empty one.
    void UploadMeshData(bool release);

private:
    friend class Drawing;
    friend class SkinnedMeshRenderer;
    enum Channel { Point, Normal, Tangent, Colour, Uv0, Uv1, Uv2Channel, Weights, Indices, ChannelCount };
    struct Part {
        std::vector<int32_t> triangles;
        int first = 0, count = 0;  // in the device's list
    };
    // What one bone moves, in its own space.
    struct BoneReach {
        Vec3 min{1}, max{-1};
    };

    template <class T>
    std::vector<T> Read(const std::vector<T>& channel) const {
        if (!readable_) return ReportUnreadable(), std::vector<T>();
        return channel;
    }
    template <class T>
    void SetChannel(Channel channel, std::vector<T>& own, std::vector<T> values, const char* what);
    void SetUvs(int set, std::vector<Vec2> uv);
    void ReportUnreadable() const;
    void Free() override;
    void FreeDevice();
    void Prepare();  // brings the device's copy up to date
    const std::vector<BoneReach>& Reaches();

    std::vector<Vec3> points_, normals_;
    std::vector<Vec4> tangents_;
    std::vector<Color> colors_;
    std::vector<Vec2> uvs_[3];
    std::vector<BoneWeight> weights_;
    std::vector<Mat4> bindposes_;
    std::vector<Part> submeshes_;
    std::vector<BoneReach> reaches_;
    int count_ = 0;
    int highestBone_ = -1;
    bool readable_ = true, dynamic_ = false, skinned_ = false, boundsKnown_ = false;
    uint32_t changed_ = 0;   // one bit for each channel
    uint64_t contents_ = 0;  // another number with every change
    uint32_t array_ = 0, buffers_[ChannelCount] = {}, deviceRun_ = 0;
    size_t sizes_[ChannelCount] = {};
};

}  // namespace engine
