// Hangs a skinned mesh on bones: its file names them, and they are found in the asset itself and, while it is worn, in
// the avatar's head and body.
#pragma once

#include "engine/gpu/Renderer.h"

class EfaRootComponent;

class SkinBindComponent : public engine::Component {
    DESCRIBED(SkinBindComponent)
public:
    std::vector<std::string> boneNames;
    std::vector<engine::Mat4> bonePoses;
    std::vector<engine::Ref<engine::Transform>> bones;  // none where a name is still to be found
    std::vector<engine::Vec3> ref_vertices, ref_normals;

    // For trials with smoother figures: replaces the mesh by a finer copy in each frame.
    bool DoBake = false;
    bool Laplacian = false;
    float SmoothingAngle = 90;
    int SubDivideLevel = 5;

    // Fills the empty places; the last source that knows a name gives the bone.
    void ApplySkinBind(const std::vector<engine::Ref<EfaRootComponent>>& boneSources);
    void ResetSkinBind();
    std::vector<int> GetUnappliedBones() const;  // the places that are still empty
    void UpdateSkinMeshRenderer();

    // Tools for developers.
    void SaveVerticesAndNormals() {}
    void MakeFatMesh() { MoveAlongNormals(0.005f); }
    void MakeThinMesh() { MoveAlongNormals(-0.005f); }
    void SetPose();  // back to how the mesh was bound
    void SubdivideMesh();
    void RecalNorms();
    void SmoothMesh();
    void RecalculateTangents();
    static engine::Quat QuaternionFromMatrix(const engine::Mat4& m);
    static engine::Vec3 PosFromMatrix(const engine::Mat4& m) { return engine::Vec3(m[3]); }

    void OnLateUpdate() override;

private:
    // The renderer beside this component, when it has a mesh.
    engine::SkinnedMeshRenderer* Skinned() const;
    void MoveAlongNormals(float way);
    std::vector<engine::Vec3> Smooth(const engine::Mesh& mesh, const std::vector<engine::Vec3>& source) const;
};
