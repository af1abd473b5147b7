// Makes scene objects of an archive: a tree with bones, meshes, faces that can be reshaped and materials, and the clips
// of its poses. One importer for each import.
//
//   EfaAssetImporter importer;
//   importer.Import(bundle, options);
//   importer.EfaComponent()->AttachTo(...)
#pragma once

#include <map>

#include "assets/efa/archive/AnimLayers.h"
#include "character/import/EfaRootComponent.h"
#include "engine/anim/Clip.h"
#include "engine/run/Routine.h"

namespace Kovrel::Fob {
class AnimationBlock;
class BlockResource;
class FobLoader;
class MaterialBlock;
class MeshBlock;
class MorphChannelBlock;
class SkinBindingBlock;
struct HierarchyNode;
}  // namespace Kovrel::Fob

namespace Kovrel::Efa {

class AssetXMLParser;
class EfaBundle;
class EfaLoader;
struct MorphChannel;
enum class BlendMode;
enum class EFAMaterialType;

using ClipSet = engine::OrderedMap<AnimLayers, std::shared_ptr<engine::AnimationClip>>;
using TrackMap = engine::OrderedMap<std::string, engine::OrderedMap<std::string, engine::AnimationCurve>>;

class EfaAssetImporter {
public:
    struct ImportOptions {
        bool IgnoreAsset = false;  // only the animations
        bool IgnoreMesh = false;
        bool IgnoreMorph = false;
        bool IgnoreTexture = false;
        bool MakeNonReadable = false;  // the device keeps the only copy of the meshes
        engine::OrderedMap<engine::TextureFormat, std::string> ReplacementShaders;
        bool IgnoreAnimation = false;
        engine::Ref<engine::Transform> AnimationRoot;  // whose children the clips move; none: no clips
        AnimLayers AnimationLayers = AnimLayers::All;
        bool WithUnknownLayer = true;
        bool CombineLayers = false;
        engine::Ref<EfaRootComponent> HeadComponent, BodyComponent, EfaComponent;  // whose bones the clips may move
        bool LegacyAnimation = false;
        bool StateMachineAnimation = false;
        int TextureMipLevel = 0;
        int MinTextureRes = 0;

        static const std::shared_ptr<ImportOptions>& DefaultOptions();
    };
    using Options = std::shared_ptr<ImportOptions>;

    // Of the last tree that was built.
    const engine::Ref<engine::SceneObject>& EfaRootObject() const { return rootObject_; }
    const engine::Ref<engine::Transform>& EfaTransform() const { return rootTransform_; }
    const engine::Ref<EfaRootComponent>& EfaComponent() const { return component_; }

    std::vector<ClipSet> AnimationClips;
    std::vector<std::shared_ptr<TrackMap>> FOBTracks;

    void Import(const EfaBundle& efa, Options options = ImportOptions::DefaultOptions());
    void Import(const EfaLoader& efa, Options options = ImportOptions::DefaultOptions());
    // One node of the tree with each step.
    engine::Routine ImportStepwise(const EfaBundle& efa, Options options = ImportOptions::DefaultOptions());
    engine::Routine ImportStepwise(const EfaLoader& efa, Options options = ImportOptions::DefaultOptions());
    // Clips from the tracks of the last import.
    void ImportAnimationClips(Options options);

    // --- Materials
    inline static float DefaultAlphaCutOff = 0.5f, DefaultAlphaCutOffB = 0.25f;  // of the render pipeline
    // The property that holds the alpha of a texture property; itself when there is none.
    static std::string GetMaskedPropertyName(const std::string& propertyName);
    static const std::shared_ptr<engine::Texture2D>& GetDefaultTransparent();
    static std::shared_ptr<engine::Texture2D> CreateEditorBumpMap(const engine::Texture2D& source);
    static void SetupMaterialWithBlendMode(engine::Material& material, BlendMode blendMode);
    static EFAMaterialType GetMaterialTypeFromMatBlock(const Fob::MaterialBlock& matblock);

    // Bones that twist a limb, and the bone each hangs on.
    static const engine::OrderedMap<std::string, std::string> twistBones;

private:
    // What bundles and the older loaders have in common.
    struct Source {
        std::string assetId;
        const AssetXMLParser* definition;
        const std::vector<std::shared_ptr<Fob::FobLoader>>* fobs;
        const EfaRootComponent::DecodedTextures* textures;
    };
    struct Tree;  // one file on its way into the scene

    engine::Routine Run(Source source, Options options);
    void BeginTree(Tree& tree);
    void VisitNode(Tree& tree, const Fob::HierarchyNode& node);
    void HangTwistBones();
    void FinishAsset(const AssetXMLParser* definition);

    void CreateVisualObject(Tree& tree, engine::SceneObject& object, const Fob::HierarchyNode& node);
    void CreateStaticMesh(engine::SceneObject& object, const Fob::MeshBlock& block);
    void CreateSkinnedMesh(engine::SceneObject& object, const Fob::MeshBlock& block, const Fob::SkinBindingBlock& skin);
    void CreateMorphChannel(Tree& tree, engine::SceneObject& object, const Fob::MorphChannelBlock& channel,
                            const std::shared_ptr<const Fob::MeshBlock>& mesh);
    void CreateVisualObjectMaterial(engine::SceneObject& object, const Fob::MaterialBlock& block,
                                    const EfaRootComponent::DecodedTextures* textures);
    std::shared_ptr<engine::Material> CreateMaterial(const Fob::MaterialBlock& block,
                                                     const EfaRootComponent::DecodedTextures* textures);
    std::shared_ptr<engine::Shader> GetReplacementShader(const Fob::MaterialBlock& block) const;
    static std::shared_ptr<engine::Shader> GetMaterialShader(const Fob::MaterialBlock& block,
                                                             const std::string& overrideShaderName = {});

    engine::Ref<engine::SceneObject> rootObject_;
    engine::Ref<engine::Transform> rootTransform_;
    engine::Ref<EfaRootComponent> component_;
    Options importOptions_;
    std::string assetId_;
};

}  // namespace Kovrel::Efa
