#include "character/binding/SkinBindComponent.h"

#include "character/import/EfaRootComponent.h"
#include "character/import/MeshHelper.h"
#include "core/KovrelDebugTrace.h"

using namespace engine;
using Kovrel::KovrelDebugTrace;
using Kovrel::Efa::MeshHelper;

void SkinBindComponent::Describe(TypeBuilder<SkinBindComponent>& type) {
    type.Base<Component>();
    FIELDS(boneNames, bonePoses, bones, DoBake, Laplacian, SmoothingAngle, SubDivideLevel);
}

void SkinBindComponent::ApplySkinBind(const std::vector<Ref<EfaRootComponent>>& boneSources) {
    bool changed = bones.size() != boneNames.size();
    if (changed) bones.assign(boneNames.size(), nullptr);
    for (size_t i = 0; i < bones.size(); ++i) {
        if (bones[i]) continue;
        for (auto& source : boneSources) {
            auto* bone = source ? source->Bones.Find(boneNames[i]) : nullptr;
            if (!bone) continue;
            bones[i] = *bone;
            changed = true;
        }
    }
    if (changed) UpdateSkinMeshRenderer();
}

void SkinBindComponent::ResetSkinBind() {
    bones.assign(boneNames.size(), nullptr);
    UpdateSkinMeshRenderer();
}

std::vector<int> SkinBindComponent::GetUnappliedBones() const {
    std::vector<int> empty;
    for (size_t i = 0; i < bones.size(); ++i) {
        if (!bones[i]) empty.push_back(int(i));
    }
    return empty;
}

void SkinBindComponent::UpdateSkinMeshRenderer() {
    auto* renderer = GetComponent<SkinnedMeshRenderer>();
    if (!renderer) {
        return KovrelDebugTrace::TaggedError("SkinBindComponent",
                                             "Unable to apply: Cannot find the skinned mesh renderer!!!!");
    }
    renderer->bones = bones;
    renderer->quality = 4;
}

SkinnedMeshRenderer* SkinBindComponent::Skinned() const {
    auto* renderer = GetComponent<SkinnedMeshRenderer>();
    return renderer && Live(renderer->sharedMesh) ? renderer : nullptr;
}

void SkinBindComponent::MoveAlongNormals(float way) {
    auto* renderer = Skinned();
    if (!renderer) return;
    auto points = renderer->sharedMesh->Vertices(), normals = renderer->sharedMesh->Normals();
    for (size_t i = 0; i < std::min(points.size(), normals.size()); ++i) points[i] += normals[i] * way;
    renderer->sharedMesh->SetVertices(std::move(points));
}

Quat SkinBindComponent::QuaternionFromMatrix(const Mat4& m) {
    return LookRotation(Vec3(m[2]), Vec3(m[1]));
}

void SkinBindComponent::SetPose() {
    if (!Skinned()) return;
    for (size_t i = 0; i < std::min(bones.size(), bonePoses.size()); ++i) {
        if (!bones[i]) continue;
        Transform* parent = bones[i]->Parent();
        Mat4 toParent = parent ? parent->WorldToLocal() : Mat4(1);
        bones[i]->SetLocalRotation(QuaternionFromMatrix(toParent * glm::inverse(bonePoses[i])));
    }
}

void SkinBindComponent::SubdivideMesh() {
    if (auto* renderer = Skinned()) MeshHelper::Subdivide(*MeshHelper::DuplicateMesh(*renderer->sharedMesh), 2);
}
void SkinBindComponent::RecalNorms() {
    if (auto* renderer = Skinned()) MeshHelper::RecalculateNormals(*renderer->sharedMesh, 60);
}
void SkinBindComponent::RecalculateTangents() {
    auto* renderer = Skinned();
    if (!renderer) return;
    renderer->sharedMesh = MeshHelper::DuplicateMesh(*renderer->sharedMesh);
    MeshHelper::calculateMeshTangents(*renderer->sharedMesh);
}

std::vector<Vec3> SkinBindComponent::Smooth(const Mesh& mesh, const std::vector<Vec3>& source) const {
    auto triangles = mesh.Triangles();
    return Laplacian ? MeshHelper::laplacianFilter(mesh.Vertices(), triangles)
                     : MeshHelper::hcFilter(source, mesh.Vertices(), triangles, 0, 0.5f);
}
void SkinBindComponent::SmoothMesh() {
    auto* renderer = Skinned();
    if (!renderer) return;
    auto copy = MeshHelper::DuplicateMesh(*renderer->sharedMesh);
    copy->SetVertices(Smooth(*copy, renderer->sharedMesh->Vertices()));
    renderer->sharedMesh = copy;
}

void SkinBindComponent::OnLateUpdate() {
    auto* renderer = DoBake ? Skinned() : nullptr;
    if (!renderer) return;
    auto baked = std::make_shared<Mesh>();
    renderer->BakeMesh(*baked);
    MeshHelper::Subdivide(*baked, SubDivideLevel);
    baked->SetVertices(Smooth(*baked, baked->Vertices()));
    auto* filter = GetComponent<MeshFilter>();
    if (!filter) filter = &Owner().AddComponent<MeshFilter>();
    auto* plain = GetComponent<MeshRenderer>();
    if (!plain) plain = &Owner().AddComponent<MeshRenderer>();
    if (Live(filter->mesh)) engine::Destroy(filter->mesh);  // of the frame before
    filter->mesh = baked;
    plain->SetSharedMaterial(renderer->GetMaterial());
    MeshHelper::RecalculateNormals(*baked, SmoothingAngle);
    MeshHelper::calculateMeshTangents(*baked);
}
