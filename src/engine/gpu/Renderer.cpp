/*
 * Enters renderers into Drawing while they are enabled and works out where their shapes lie: boxes
 * in the world, bone matrices and bent points. For a skinned figure Palette joins each bone's
 * place with its bind pose; BakeMesh takes these matrices back into the renderer's own space and
 * lets Bend move copies of the points. WorldBounds bends nothing and joins boxes of the single
 * bones instead.
 */
#include "engine/gpu/Renderer.h"

#include "engine/base/Common.h"
#include "engine/gpu/Drawing.h"

namespace engine {

// The new box holds the turned one but can be larger than the shape in it. Extents (1, 2, 0)
// turned by 90 degrees about z become (2, 1, 0).
static Bounds Moved(const Bounds& bounds, const Mat4& m) {
    // Each axis of the box moves on its own: its share of the new extents is what it spans.
    Vec3 extents = glm::abs(Vec3(m[0])) * bounds.extents.x + glm::abs(Vec3(m[1])) * bounds.extents.y +
                   glm::abs(Vec3(m[2])) * bounds.extents.z;
    return {MultiplyPoint(m, bounds.center), extents};
}

// Four numbers at once, on every processor that the game runs on.
using Four [[gnu::vector_size(16)]] = float;
// Copies because a Vec4 needn't lie on the 16-byte boundary that Four asks for.
static Four Column(const Vec4& v) {
    Four out;
    std::memcpy(&out, &v, sizeof out);
    return out;
}

// Works in place. The palette needs at least one matrix, weights an entry for each point, and
// normals and tangents are either empty or as long as points.
static void Bend(const std::vector<Mat4>& palette, const std::vector<BoneWeight>& weights, std::vector<Vec3>& points,
                 std::vector<Vec3>& normals, std::vector<Vec4>& tangents) {
    int last = int(palette.size()) - 1;
    // Leaves out the shift in m[3], which mustn't move a direction. A result of almost no length
    // stays as it is, since dividing by it would blow it up.
    auto turned = [](const Four* m, Vec3 v) {
        Four out = m[0] * v.x + m[1] * v.y + m[2] * v.z;
        float size = out[0] * out[0] + out[1] * out[1] + out[2] * out[2];
        if (size > 1e-12f) out = out * (1 / std::sqrt(size));
        return Vec3(out[0], out[1], out[2]);
    };
    for (size_t i = 0; i < points.size(); ++i) {
        const BoneWeight& weight = weights[i];
        // Four named columns stay in registers, and a bone without weight costs less than a question about it.
        Four x{}, y{}, z{}, w{};
        // Adds up one matrix from four bones: with weights 0.75 and 0.25 and shifts of 0 and 4
        // along x, the point moves by 1. The weights are taken as they are, so they must add up to
        // 1.
        for (size_t k = 0; k < 4; ++k) {
            const Mat4& bone = palette[size_t(std::clamp(weight.bones[k], 0, last))];
            x += Column(bone[0]) * weight.weights[k];
            y += Column(bone[1]) * weight.weights[k];
            z += Column(bone[2]) * weight.weights[k];
            w += Column(bone[3]) * weight.weights[k];
        }
        const Four m[] = {x, y, z, w};
        Vec3 p = points[i];
        Four out = m[0] * p.x + m[1] * p.y + m[2] * p.z + m[3];
        points[i] = {out[0], out[1], out[2]};
        if (!normals.empty()) normals[i] = turned(m, normals[i]);
        // The w of a tangent is a sign and no direction, so it is kept as it was.
        if (!tangents.empty()) tangents[i] = Vec4(turned(m, Vec3(tangents[i])), tangents[i].w);
    }
}

void Renderer::Describe(TypeBuilder<Renderer>& type) {
    type.Base<Component>();
    FIELDS(castShadows, receiveShadows, sortingLayer, sortingOrder);
    type.Field<&Renderer::materials_>("sharedMaterials").Field<&Renderer::block_>("propertyBlock");
}
void Renderer::OnEnabled() {
    Drawing::Add(*this);
}
void Renderer::OnDisabled() {
    Drawing::Remove(*this);
}
// Runs after OnDisabled too, so Remove must bear a renderer that it no longer holds.
Renderer::~Renderer() {
    Drawing::Remove(*this);
}

void Renderer::SetSharedMaterial(std::shared_ptr<Material> material) {
    if (materials_.empty()) materials_.emplace_back();
    materials_[0] = std::move(material);
}

std::shared_ptr<Material> Renderer::GetMaterial() {
    auto shared = SharedMaterial();
    // Slot 0 differs from the copy at the first call and after someone has set another material;
    // either way that one is cloned. Later calls return the same copy.
    if (Live(shared) && shared != ownCopy_) {
        ownCopy_ = shared->Clone();
        SetSharedMaterial(ownCopy_);
    }
    return Live(ownCopy_) ? ownCopy_ : nullptr;
}

void MeshFilter::Describe(TypeBuilder<MeshFilter>& type) {
    type.Base<Component>();
    FIELDS(mesh);
}

Mesh* MeshRenderer::GetMesh() const {
    auto* filter = GetComponent<MeshFilter>();
    return filter ? Live(filter->mesh) : nullptr;
}
int MeshRenderer::PartCount() const {
    Mesh* mesh = GetMesh();
    return mesh ? mesh->SubmeshCount() : 0;
}
Bounds MeshRenderer::WorldBounds() const {
    Mesh* mesh = GetMesh();
    return mesh ? Moved(mesh->bounds, GetTransform().LocalToWorld()) : Bounds{GetTransform().Position(), Vec3(0)};
}

void SkinnedMeshRenderer::Describe(TypeBuilder<SkinnedMeshRenderer>& type) {
    type.Base<Renderer>();
    FIELDS(sharedMesh, bones, updateWhenOffscreen, quality);
}
int SkinnedMeshRenderer::PartCount() const {
    Mesh* mesh = Live(sharedMesh);
    return mesh ? mesh->SubmeshCount() : 0;
}

void SkinnedMeshRenderer::Palette(std::vector<Mat4>& matrices) const {
    Mesh* mesh = Live(sharedMesh);
    const Mat4& own = GetTransform().LocalToWorld();
    matrices.clear();
    if (!mesh) return;
    // Points may name bones beyond the list: those stay with this object.
    matrices.resize(std::max({mesh->bindposes_.size(), bones.size(), size_t(mesh->highestBone_ + 1)}), own);
    for (size_t i = 0; i < matrices.size(); ++i) {
        Transform* bone = i < bones.size() ? bones[i].Get() : nullptr;
        if (!bone) continue;
        // The bind pose takes a point from the mesh's space into the bone's, and the bone takes it
        // to the world. A bone beyond the bind poses is used as it stands.
        matrices[i] = i < mesh->bindposes_.size() ? bone->LocalToWorld() * mesh->bindposes_[i] : bone->LocalToWorld();
    }
}

Bounds SkinnedMeshRenderer::WorldBounds() const {
    Mesh* mesh = Live(sharedMesh);
    const Mat4& own = GetTransform().LocalToWorld();
    if (!mesh) return {GetTransform().Position(), Vec3(0)};
    if (!mesh->IsSkinned()) return Moved(mesh->bounds, own);
    auto& reaches = mesh->Reaches();
    std::optional<Bounds> all;
    // A bent point is an average of the places its bones give it, so it stays within a box around
    // all of these.
    for (size_t i = 0; i < reaches.size(); ++i) {
        // A box whose min exceeds its max is empty and would spoil the union.
        if (reaches[i].min.x > reaches[i].max.x) continue;
        Transform* bone = i < bones.size() ? bones[i].Get() : nullptr;
        Bounds moved = bone ? Moved(Bounds::Between(reaches[i].min, reaches[i].max), bone->LocalToWorld())
                            : Moved(mesh->bounds, own);
        if (all) {
            all->Include(moved);
        } else {
            all = moved;
        }
    }
    return all.value_or(Moved(mesh->bounds, own));
}

void SkinnedMeshRenderer::BakeMesh(Mesh& result) const {
    Mesh* mesh = Live(sharedMesh);
    // The result must be another mesh than sharedMesh, whose points would be gone before they are
    // copied.
    result.Clear();
    if (!mesh) return;
    std::vector<Vec3> points = mesh->points_, normals = mesh->normals_;
    std::vector<Vec4> tangents = mesh->tangents_;
    if (mesh->IsSkinned()) {
        std::vector<Mat4> palette;
        Palette(palette);
        Mat4 toOwn = GetTransform().WorldToLocal();
        // To the world and back: the matrices now lead from the mesh's space into this object's.
        for (Mat4& matrix : palette) matrix = toOwn * matrix;
        Bend(palette, mesh->weights_, points, normals, tangents);
    }
    result.SetVertices(std::move(points));
    result.SetNormals(std::move(normals));
    result.SetTangents(std::move(tangents));
    result.SetColors(mesh->colors_);
    for (int set = 0; set < 3; ++set) result.SetUvs(set, mesh->uvs_[set]);
    for (int part = 0; part < mesh->SubmeshCount(); ++part)
        result.SetTriangles(mesh->submeshes_[size_t(part)].triangles, part);
    result.RecalculateBounds();
}

QuadRenderer::~QuadRenderer() {
    GraphicsDevice::Free(GpuKind::Buffer, buffer_, deviceRun_);
    GraphicsDevice::Free(GpuKind::VertexArray, array_, deviceRun_);
}
Bounds QuadRenderer::WorldBounds() const {
    Rect area = quads.Area();
    return Moved({Vec3(area.Center(), 0), Vec3(area.Size() / 2.f, 0)}, GetTransform().LocalToWorld());
}

}  // namespace engine
