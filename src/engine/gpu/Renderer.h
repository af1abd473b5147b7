// What makes a scene object visible: a mesh with materials, a skinned figure, or a layer of the user interface. Cameras
// draw every running renderer whose object's layer they see.
#pragma once

#include <memory>
#include <vector>

#include "engine/gpu/Material.h"
#include "engine/gpu/Mesh.h"
#include "engine/gpu/QuadBatch.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Renderer : public Component {
    DESCRIBED(Renderer)
public:
    bool castShadows = true, receiveShadows = true;
    int sortingLayer = 0;  // lower ones are drawn first, before queue and distance count
    int sortingOrder = 0;

    // One for each part of the mesh; the last one serves the parts beyond.
    const std::vector<std::shared_ptr<Material>>& SharedMaterials() const { return materials_; }
    std::shared_ptr<Material> SharedMaterial() const { return materials_.empty() ? nullptr : materials_[0]; }
    void SetSharedMaterial(std::shared_ptr<Material> material);
    // This renderer's own copy, made when it is first asked for, under the same name.
    std::shared_ptr<Material> GetMaterial();
    void SetMaterial(std::shared_ptr<Material> material) { SetSharedMaterial(std::move(material)); }
    // Copies the block: later changes of it show after the next call. An empty block removes all overrides.
    void SetPropertyBlock(const MaterialPropertyBlock& block) { block_ = block; }

    // Around everything it draws, in the world.
    virtual Bounds WorldBounds() const = 0;

    void OnEnabled() override;
    void OnDisabled() override;
    ~Renderer() override;

protected:
    friend class Drawing;
    friend class CullResults;
    virtual int PartCount() const { return 1; }

    std::vector<std::shared_ptr<Material>> materials_;
    std::shared_ptr<Material> ownCopy_;
    MaterialPropertyBlock block_;
    int slot_ = -1;  // among the running renderers
};

class MeshFilter : public Component {
    DESCRIBED(MeshFilter)
public:
    std::shared_ptr<Mesh> mesh;
};

// Draws the mesh of the MeshFilter on the same object.
class MeshRenderer : public Renderer {
public:
    Bounds WorldBounds() const override;

private:
    friend class Drawing;
    Mesh* GetMesh() const;
    int PartCount() const override;
};

// Draws a mesh that bones bend; its own place plays no part. An empty bone counts as this renderer's own transform.
class SkinnedMeshRenderer : public Renderer {
    DESCRIBED(SkinnedMeshRenderer)
public:
    std::shared_ptr<Mesh> sharedMesh;
    std::vector<Ref<Transform>> bones;
    bool updateWhenOffscreen = false;
    int quality = 4;  // bones for each point

    Bounds WorldBounds() const override;
    // The bent shape in the space of this object, so that a plain renderer on it shows the same picture.
    void BakeMesh(Mesh& result) const;

private:
    friend class Drawing;
    static constexpr size_t MaxBones = 256;
    int PartCount() const override;
    // From the mesh's space to the world, one for each bone.
    void Palette(std::vector<Mat4>& matrices) const;

    size_t palette_ = 0;  // where the shared buffer of poses has its own
    uint64_t posed_ = 0;  // and which filling of the buffer that is
};

// Shows a batch of quads: one layer of the user interface.
class QuadRenderer : public Renderer {
public:
    QuadBatch quads;

    Bounds WorldBounds() const override;
    ~QuadRenderer() override;

private:
    friend class Drawing;
    uint32_t array_ = 0, buffer_ = 0, deviceRun_ = 0, shown_ = 0;
    uint64_t contents_ = 0;  // another number with every change
    size_t capacity_ = 0;
};

}  // namespace engine
