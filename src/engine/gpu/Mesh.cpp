#include "engine/gpu/Mesh.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/gpu/Device.h"

namespace engine {

Mesh::~Mesh() {
    FreeDevice();
}

void Mesh::FreeDevice() {
    GraphicsDevice::Free(GpuKind::VertexArray, array_, deviceRun_);
    for (uint32_t& buffer : buffers_) GraphicsDevice::Free(GpuKind::Buffer, buffer, deviceRun_);
    std::fill(std::begin(sizes_), std::end(sizes_), 0);
    changed_ = ~0u;
}
void Mesh::Free() {
    Clear();
    FreeDevice();
}

std::shared_ptr<Mesh> Mesh::Clone() const {
    auto copy = std::make_shared<Mesh>();
    copy->name = name;
    if (!readable_) return ReportUnreadable(), copy;
    copy->points_ = points_, copy->normals_ = normals_, copy->tangents_ = tangents_, copy->colors_ = colors_;
    std::copy(std::begin(uvs_), std::end(uvs_), copy->uvs_);
    copy->weights_ = weights_, copy->bindposes_ = bindposes_, copy->submeshes_ = submeshes_;
    copy->count_ = count_;
    copy->highestBone_ = highestBone_, copy->dynamic_ = dynamic_, copy->skinned_ = skinned_,
    copy->boundsKnown_ = boundsKnown_;
    copy->bounds = bounds;
    copy->changed_ = ~0u;
    return copy;
}

void Mesh::Clear() {
    points_.clear(), normals_.clear(), tangents_.clear(), colors_.clear(), weights_.clear(), bindposes_.clear();
    for (auto& uv : uvs_) uv.clear();
    submeshes_.clear(), reaches_.clear();
    count_ = 0;
    readable_ = true;
    skinned_ = boundsKnown_ = false;
    changed_ = ~0u;
}

void Mesh::ReportUnreadable() const {
    Log::Error(Format("The points of the mesh \"{0}\" were given to the device for good.", name));
}

void Mesh::SetVertices(std::vector<Vec3> points) {
    if (!readable_) return ReportUnreadable();
    int count = int(points.size());
    if (count != count_) {
        normals_.clear(), tangents_.clear(), colors_.clear(), weights_.clear();
        for (auto& uv : uvs_) uv.clear();
        changed_ = ~0u;
    }
    count_ = count;
    points_ = std::move(points);
    changed_ |= 1u << Point;
}

template <class T>
void Mesh::SetChannel(Channel channel, std::vector<T>& own, std::vector<T> values, const char* what) {
    if (!readable_) return ReportUnreadable();
    if (!values.empty() && values.size() != size_t(count_)) {
        Log::Error(
            Format("The mesh \"{0}\" has {1} points and can't take {2} {3}.", name, count_, values.size(), what));
        return;
    }
    own = std::move(values);
    changed_ |= 1u << channel;
}
void Mesh::SetNormals(std::vector<Vec3> v) {
    SetChannel(Normal, normals_, std::move(v), "normals");
}
void Mesh::SetTangents(std::vector<Vec4> v) {
    SetChannel(Tangent, tangents_, std::move(v), "tangents");
}
void Mesh::SetColors(std::vector<Color> v) {
    SetChannel(Colour, colors_, std::move(v), "colours");
}
void Mesh::SetUvs(int set, std::vector<Vec2> v) {
    SetChannel(Channel(Uv0 + set), uvs_[set], std::move(v), "texture coordinates");
}
void Mesh::SetBoneWeights(std::vector<BoneWeight> v) {
    SetChannel(Weights, weights_, std::move(v), "bone weights");
    skinned_ = !weights_.empty();
    highestBone_ = -1;
    for (const BoneWeight& one : weights_) highestBone_ = std::max(highestBone_, *std::ranges::max_element(one.bones));
    highestBone_ = std::min(highestBone_, 255);
    reaches_.clear();
}
void Mesh::SetBindposes(std::vector<Mat4> poses) {
    bindposes_ = std::move(poses);
    reaches_.clear();
}

void Mesh::SetTriangles(std::vector<int32_t> triangles, int submesh) {
    if (!readable_) return ReportUnreadable();
    if (submesh < 0 || submesh > 255) return Log::Error(Format("A mesh has no part {0}.", submesh));
    bool beyond = std::any_of(triangles.begin(), triangles.end(), [&](int32_t i) { return i < 0 || i >= count_; });
    if (beyond || triangles.size() % 3) {
        Log::Error(Format("The triangles of the mesh \"{0}\" don't fit its {1} points.", name, count_));
        return;
    }
    if (size_t(submesh) >= submeshes_.size()) submeshes_.resize(size_t(submesh) + 1);
    submeshes_[size_t(submesh)].triangles = std::move(triangles);
    changed_ |= 1u << Indices;
    if (!boundsKnown_) RecalculateBounds();
}

std::vector<int32_t> Mesh::Triangles() const {
    std::vector<int32_t> all;
    if (!readable_) return ReportUnreadable(), all;
    for (const Part& part : submeshes_) all.insert(all.end(), part.triangles.begin(), part.triangles.end());
    return all;
}
std::vector<int32_t> Mesh::GetTriangles(int submesh) const {
    if (!readable_) return ReportUnreadable(), std::vector<int32_t>();
    return submesh >= 0 && size_t(submesh) < submeshes_.size() ? submeshes_[size_t(submesh)].triangles
                                                               : std::vector<int32_t>();
}

void Mesh::RecalculateBounds() {
    if (!readable_) return ReportUnreadable();
    if (points_.empty()) {
        bounds = {};
        return;
    }
    Vec3 min = points_[0], max = min;
    for (const Vec3& point : points_) min = glm::min(min, point), max = glm::max(max, point);
    bounds = Bounds::Between(min, max);
    boundsKnown_ = true;
}

const std::vector<Mesh::BoneReach>& Mesh::Reaches() {
    if (!reaches_.empty() || weights_.empty()) return reaches_;
    reaches_.assign(bindposes_.size(), {Vec3(HUGE_VALF), Vec3(-HUGE_VALF)});
    // Written out: a dress has ten thousand points, and it is put on within a frame.
    for (size_t i = 0; i < weights_.size(); ++i) {
        const Vec3 p = points_[i];
        for (size_t k = 0; k < 4; ++k) {
            const size_t bone = size_t(weights_[i].bones[k]);
            if (weights_[i].weights[k] <= 0 || bone >= reaches_.size()) continue;
            const Mat4& m = bindposes_[bone];
            BoneReach& reach = reaches_[bone];
            for (int c = 0; c < 3; ++c) {
                const float at = m[0][c] * p.x + m[1][c] * p.y + m[2][c] * p.z + m[3][c];
                reach.min[c] = std::min(reach.min[c], at);
                reach.max[c] = std::max(reach.max[c], at);
            }
        }
    }
    return reaches_;
}

void Mesh::UploadMeshData(bool release) {
    if (!release) {
        if (GraphicsDevice::Running()) Prepare();
        return;
    }
    Reaches();
    Prepare();
    readable_ = false;
}

void Mesh::Prepare() {
    auto& device = GraphicsDevice::Get();
    if (deviceRun_ != device.Run()) {
        FreeDevice();
        deviceRun_ = device.Run();
        glGenVertexArrays(1, &array_);
    }
    if (!changed_) return;
    contents_ = PictureNotes::NewContents();
    if (!array_) glGenVertexArrays(1, &array_);
    device.BindVertexArray(array_);
    auto fill = [&](Channel channel, GLenum target, const void* data, size_t bytes) {
        if (!buffers_[channel]) glGenBuffers(1, &buffers_[channel]);
        glBindBuffer(target, buffers_[channel]);
        if (sizes_[channel] == bytes) {
            glBufferSubData(target, 0, GLsizeiptr(bytes), data);
        } else {
            glBufferData(target, GLsizeiptr(bytes), data, dynamic_ ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW);
            sizes_[channel] = bytes;
        }
    };
    auto channel = [&](Channel which, const auto& values, GLint numbers) {
        if (!(changed_ & 1u << which)) return;
        if (values.empty()) return glDisableVertexAttribArray(which);
        fill(which, GL_ARRAY_BUFFER, values.data(), values.size() * sizeof values[0]);
        glEnableVertexAttribArray(which);
        glVertexAttribPointer(which, numbers, GL_FLOAT, GL_FALSE, 0, nullptr);
    };
    channel(Point, points_, 3);
    channel(Normal, normals_, 3);
    channel(Tangent, tangents_, 4);
    channel(Colour, colors_, 4);
    for (int set = 0; set < 3; ++set) channel(Channel(Uv0 + set), uvs_[set], 2);
    if (changed_ & 1u << Weights) {
        if (weights_.empty()) {
            glDisableVertexAttribArray(Weights);
            glDisableVertexAttribArray(Weights + 1);
        } else {
            struct Packed {
                uint8_t bones[4];
                float weights[4];
            };
            auto packed = std::make_unique_for_overwrite<Packed[]>(weights_.size());
            for (size_t i = 0; i < weights_.size(); ++i) {
                for (size_t k = 0; k < 4; ++k) {
                    packed[i].bones[k] = uint8_t(std::clamp(weights_[i].bones[k], 0, 255));
                    packed[i].weights[k] = weights_[i].weights[k];
                }
            }
            fill(Weights, GL_ARRAY_BUFFER, packed.get(), weights_.size() * sizeof(Packed));
            glEnableVertexAttribArray(Weights);
            glVertexAttribIPointer(Weights, 4, GL_UNSIGNED_BYTE, sizeof(Packed), nullptr);
            glEnableVertexAttribArray(Weights + 1);
            glVertexAttribPointer(Weights + 1, 4, GL_FLOAT, GL_FALSE, sizeof(Packed),
                                  reinterpret_cast<void*>(offsetof(Packed, weights)));
        }
    }
    if (changed_ & 1u << Indices) {
        std::vector<int32_t> all;
        for (Part& part : submeshes_) {
            // Fewer points than before: parts that name lost ones wait for their new triangles.
            bool complete = std::ranges::all_of(part.triangles, [&](int32_t i) { return i < count_; });
            part.first = int(all.size()), part.count = complete ? int(part.triangles.size()) : 0;
            all.insert(all.end(), part.triangles.begin(), part.triangles.end());
        }
        fill(Indices, GL_ELEMENT_ARRAY_BUFFER, all.data(), all.size() * 4);
    }
    changed_ = 0;
}

}  // namespace engine
