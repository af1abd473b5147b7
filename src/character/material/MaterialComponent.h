// Stands for the material of one part of the avatar or of a garment. It takes in what products do to it (textures,
// colours, layers of make-up) and composes the layers into one picture when it is asked to.
#pragma once

#include "character/material/ShaderBinaryBlend.h"
#include "engine/base/OrderedMap.h"
#include "engine/gpu/Material.h"
#include "engine/gpu/Texture.h"

class EfaRootComponent;
class LayerRenderer;
class TattooRenderer;

namespace Kovrel::Efa {

struct MaterialCustomizer;
struct MaterialCustomItem;

enum class EFAMaterialType {
    None = 0,
    EFA_HairMaterial,
    EFA_FaceMaterial,
    EFA_SkinMaterial,
    EFA_EyeMaterial,
    EFA_EyeLashMaterial,
    EFA_DefaultMaterial
};
enum class BlendMode { Opaque = 0, Cutout, Fade, Transparent };

}  // namespace Kovrel::Efa

class MaterialComponent : public engine::Component {
    DESCRIBED(MaterialComponent)
public:
    using TexturePtr = std::shared_ptr<engine::Texture>;
    using MaterialCustomizer = Kovrel::Efa::MaterialCustomizer;
    using MaterialCustomItem = Kovrel::Efa::MaterialCustomItem;
    using BlendMode = Kovrel::Efa::BlendMode;

    enum RenderQueueLayer { Background = 1000, Geometry = 2000, AlphaTest = 2450, Transparent = 3000, Overlay = 4000 };

    // A tattoo, make-up or another skin, laid over what is below.
    struct BlendLayer {
        std::shared_ptr<const MaterialCustomizer> mc;  // its pictures
        std::string Id;
        engine::Color layerColor;
        std::string TextureName;
        engine::Vec2 uvTiling{1}, uvOffset{0};
        float rotDeg = 0;
    };

    std::string MaterialName;
    engine::Ref<EfaRootComponent> EfaComponent;
    std::shared_ptr<engine::Material> Material;
    TexturePtr MaterialBaseTexture, AltBaseTexture;  // the skin as imported; another one in its place
    engine::Color MaterialBaseColor;
    TexturePtr MaterialNormalMap;
    bool Changed = false;
    int RenderQueue = 0;
    Kovrel::Efa::EFAMaterialType EfaMaterialType = Kovrel::Efa::EFAMaterialType::None;
    std::shared_ptr<engine::Texture2D> ClonedTexture;  // the composed picture
    std::vector<BlendLayer> Layers;                    // the lowest first
    ShaderBinaryBlend::Quality RTQuality = ShaderBinaryBlend::Quality::R512;
    ShaderBinaryBlend::Colorbits RTColorType = ShaderBinaryBlend::Colorbits::ARGB;
    engine::TextureFormat TempFormat = engine::TextureFormat::RGB565;
    bool CompressedFinal = false;

    // Takes in what a product does to this material, or takes it back. Layers show after RenderMaterial.
    void Apply(MaterialCustomizer& mc, bool IsUndo);
    void RenderMaterial(bool PingPong);
    void RenderLayer() { RenderMaterial(false); }

    void SetRenderQuality(bool compressed, ShaderBinaryBlend::Quality quality, ShaderBinaryBlend::Colorbits colorType,
                          engine::TextureFormat tempformat);
    void SetCompressedFinal(bool compressed) { CompressedFinal = compressed; }
    void SetRTQuality(ShaderBinaryBlend::Quality quality) { RTQuality = quality; }
    void SetRTColorType(ShaderBinaryBlend::Colorbits type) { RTColorType = type; }
    void SetTempTexFormat(engine::TextureFormat format) { TempFormat = format; }

    // Garments are drawn in the order in which they lie over each other.
    void SetRenderQueueOffset(int offset);
    void ApplyRenderQueue();
    void SetupMaterialWithBlendMode(BlendMode mode);
    void SetOpaque() { SetupMaterialWithBlendMode(BlendMode::Opaque); }
    void SetCutout() { SetupMaterialWithBlendMode(BlendMode::Cutout); }
    void SetFade() { SetupMaterialWithBlendMode(BlendMode::Fade); }
    void SetTransparent() { SetupMaterialWithBlendMode(BlendMode::Transparent); }

    // The shader's property for a node of the artists' material; "" when there is none.
    static std::string GetTextureParamNameForNode(std::string_view nodename);
    static std::string GetColorParamNameForNode(std::string_view nodename);
    static std::string GetKey(const MaterialCustomizer& mc, const MaterialCustomItem& item, bool alpha);
    // Shaders read a normal's x from alpha and its y from green.
    static std::shared_ptr<engine::Texture2D> CreateEditorBumpMap(const engine::Texture2D& source);

private:
    // One change on its way. What it replaces goes into `undo`.
    struct Change {
        MaterialCustomizer& mc;
        MaterialCustomItem& item;
        MaterialCustomItem& undo;
        std::string node;  // the last part of the item's target
        bool IsUndo;
    };
    using Handler = void (MaterialComponent::*)(const Change&);
    static Handler ByOperation(const std::string& operation);
    static Handler ByParameter(const std::string& parameter);

    void ApplyToEyes(MaterialCustomizer& mc, bool IsUndo);
    void Operation_BlendTextureLayer(const Change& change);
    void Operation_AddReplaceTextureLayer(const Change& change);
    void Operation_OffsetScaleTextureLayer(const Change& change);
    void Operation_SetMaterialColor(const Change& change);
    void Apply_Color(const Change& change);
    void Apply_Color1(const Change& change) { SetColor("_Color", change); }
    void Apply_Color2(const Change& change) { SetColor("_Color2", change); }
    void Apply_Color3(const Change& change) { SetColor("_Color3", change); }
    void Apply_Filename(const Change& change);
    void Apply_Opacity(const Change& change);
    void Apply_Nothing(const Change&) {}

    void AddLayer(const Change& change, bool placed);
    void RemoveLayer(const std::string& id);
    void SetColor(const std::string& property, const Change& change);
    void ReplaceTexture(const std::string& property, const Change& change);
    void RestoreTexture(const std::string& property, const Change& change);
    bool FindCompositor();
    void Compose(TattooRenderer& compositor);

    engine::Ref<engine::SceneObject> tattooRendererObject_;
    engine::Ref<TattooRenderer> tattooRenderer_;
    engine::Ref<LayerRenderer> layerRenderer_;
    engine::OrderedMap<std::string, engine::Color> ownColors_;  // of lips and brows, before a product coloured them
};
