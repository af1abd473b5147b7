// The handle of everything that was made from one archive: the avatar's body, its head, a dress, a hat. It knows the
// asset's bones, hangs it on another asset, hands shapes, colours and make-up to its parts, and takes everything along
// when it goes.
#pragma once

#include "character/import/CosmeticPart.h"
#include "character/material/ShaderBinaryBlend.h"
#include "engine/base/OrderedMap.h"
#include "engine/gpu/Renderer.h"
#include "engine/scene/Transform.h"

class MaterialComponent;
class MorphComponent;
class SkinBindComponent;
class TextureDecoder;
namespace Kovrel::Efa {
struct MaterialCustomizer;
}

class EfaRootComponent : public engine::Component {
    DESCRIBED(EfaRootComponent)
public:
    template <class V>
    using IgnoreCaseMap = engine::OrderedMap<std::string, V, engine::IgnoreCaseHash, engine::IgnoreCaseEqual>;
    using DecodedTextures = IgnoreCaseMap<std::shared_ptr<TextureDecoder>>;
    using BoneMap = IgnoreCaseMap<engine::Ref<engine::Transform>>;

    std::string ParentNode;  // the bone of another asset that this one hangs on
    bool HasShoeHeight = false;
    float ShoeHeight = 0;
    bool HasHeelHeight = false;
    float HeelHeight = 0;
    BoneMap Bones;
    std::vector<engine::Ref<engine::SceneObject>> VisualObjects;
    std::vector<std::shared_ptr<engine::Texture>> Textures;  // named by their keys
    std::vector<std::shared_ptr<engine::Material>> Materials;
    IgnoreCaseMap<float> MorphChannelParameters;  // as last applied
    std::vector<engine::Ref<SkinBindComponent>> SkinBindComponents;
    std::vector<engine::Ref<MorphComponent>> MorphComponents;
    std::vector<engine::Ref<MaterialComponent>> MaterialComponents;
    std::vector<engine::Ref<engine::MeshFilter>> MeshFilters;
    std::vector<engine::Ref<engine::MeshRenderer>> MeshRenderers;  // one for each filter
    std::vector<engine::Ref<engine::SkinnedMeshRenderer>> SkinnedMeshRenderers;
    std::vector<engine::Ref<engine::SceneObject>> Others;  // of its archive, but not below it
    bool CleanUpOnDestroy = true;
    int TextureMipLevel = 0;  // top levels that new textures leave out
    int MinTextureRes = 0;    // but none that would make them narrower than this

    // Finds the parts below this object again.
    void CollectComponents();

    void AttachTo(EfaRootComponent* target);
    void Detach();
    void SetLayer(int layer);

    // Where skinned meshes look for their bones, this asset first.
    void AddSkinBindBoneSource(EfaRootComponent* source);
    void RemoveSkinBindBoneSource(EfaRootComponent* source);
    void ApplySkinBind();
    void ResetSkinBind();
    int CheckSkinBind() const;  // how many bones are still missing

    void ResetMorphChannelParameters();
    void ApplyMorph(const engine::OrderedMap<std::string, float>& parameters);

    using CosmeticPart = Kovrel::Efa::CosmeticPart;
    void RenderMaterials(CosmeticPart part);
    void SetRenderQuality(bool compressed, ShaderBinaryBlend::Quality RTQuality,
                          ShaderBinaryBlend::Colorbits RTColorType, engine::TextureFormat tempformat);
    void ApplyMaterialCustomizers(Kovrel::Efa::MaterialCustomizer* mc, bool IsUndo);

    // The texture of that key, made from the archive's picture when there is none yet. Picture 1 is the separate alpha
    // of picture 0. None, with a trace, when the archive lacks it.
    std::shared_ptr<engine::Texture> CreateTexture(const std::string& textureName,
                                                   const DecodedTextures* decompressedTextures,
                                                   engine::WrapMode textureWrapMode, int textureIndex, bool mipMap,
                                                   const std::string& key = {});
    void RemoveTexture(const std::string& textureName, const std::string& key = {});

    void AddBone(engine::Transform& bone);
    void AddAllBones(engine::Transform& bone);
    void RemoveBone(engine::Transform& bone);
    void RemoveAllBones(engine::Transform& bone);
    void SaveBoneMapChanges();
    // Keeps the shape of this moment as a statue.
    void BakeMesh();

    void OnDestroyed() override;
    void OnBeforeSerialize() override;
    void OnAfterDeserialize() override;

private:
    std::shared_ptr<engine::Texture> Kept(const std::string& key) const;
    bool RemoveEntry(const engine::Transform& bone);
    // All but those inside the mouth.
    std::vector<MaterialComponent*> Surfaces() const;

    std::vector<engine::Ref<EfaRootComponent>> skinBindBoneSources_;
    std::vector<std::string> boneKeys_, morphKeys_;  // the maps, while the object is copied
    std::vector<engine::Ref<engine::Transform>> boneValues_;
    std::vector<float> morphValues_;
};
