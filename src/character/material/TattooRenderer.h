// The scene's compositor: lays tattoos and make-up over a skin, one after the other on the device, and gives the result
// as a plain texture. Stands on the object tagged "TattooRenderer"; each material of the avatar uses it in turn:
//
//   ResetRendererMaterial, SetRTQuality, PreRenderSetup, RenderLayer for each layer, GetClonedTexture,
//   PostRenderTeardown
#pragma once

#include "character/material/LayerRenderer.h"
#include "character/material/ShaderBinaryBlend.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/RenderTexture.h"
#include "engine/gpu/Renderer.h"

class TattooRenderer : public ShaderBinaryBlend {
    DESCRIBED(TattooRenderer)
public:
    using TexturePtr = std::shared_ptr<engine::Texture>;
    using Target = std::shared_ptr<engine::RenderTexture>;

    // Set in the scene.
    std::string RGBA_Shader, RGB_A_Shader;  // the blend; the second takes a layer's alpha from a picture of its own
    engine::Color BaseColor, LayerColor;
    TexturePtr BaseTexture, Layer;
    engine::Ref<engine::Renderer> TargetRenderer;
    engine::Ref<engine::SceneObject> RendererObject;

    std::shared_ptr<engine::Material> PreviewMaterial;  // the blend: what was composed so far is its main texture
    std::shared_ptr<engine::Texture2D> RenderedTexture;
    engine::Ref<engine::Camera> TheCamera;
    engine::TextureFormat TempTexFormat = engine::TextureFormat::RGB24;
    std::shared_ptr<engine::Texture2D> DefaultOpaque;
    std::string Owner_;  // whose composition it is
    bool DebugMode = false;
    Quality RTQuality = Quality::R1024;
    Colorbits RTColortype = Colorbits::RGB565;
    bool SquareRT = true;
    int count = 0;

    void SetRTQuality(Quality quality, Colorbits colortype, bool square);
    void SetTempTexFormat(engine::TextureFormat format) { TempTexFormat = format; }
    // Layers stay on the device until the end; otherwise each is read back.
    bool UsePingPong() const { return modePingPong_; }
    void SetUsePingPong(bool use) { modePingPong_ = use; }
    static bool IsETC2Supported() { return true; }
    int RTTargetWidth() const;
    int RTTargetHeight() const;
    engine::TargetFormat RTFormat() const;

    void ResetRendererMaterial();
    void PreRenderSetup(const std::string& owner, bool debug);
    void RenderLayer(const LayerProperties& layerProps);
    std::shared_ptr<engine::Texture2D> GetClonedTexture(bool compressed, const std::string& owner);
    void PostRenderTeardown();
    const std::shared_ptr<engine::Texture2D>& GetDefaultOpaque() const { return DefaultOpaque; }
    const std::shared_ptr<engine::Texture2D>& GetTargetTexture() const { return RenderedTexture; }

    // For trials in a scene: the object's camera draws what stands before it.
    void RenderLayer_Camera(const LayerProperties& layerProps);
    void RenderAndAssign();
    void RenderAndAssignAsBase();
    void AssignToTarget();
    void AssignToPreview() {}
    void CopyBlit();
    void TestCurrentBlit();

    void OnCreated() override;
    void OnDestroyed() override;

private:
    const Target& Taken(Target& target);
    static void Release(Target& target);
    void SetLayer(const LayerProperties& layerProps);
    void RenderLayer_Blit_NPPM(const LayerProperties& layerProps);
    void RenderLayer_Blit_PPM(const LayerProperties& layerProps);
    void ContinueWith(const TexturePtr& result);
    std::shared_ptr<engine::Texture2D> Readable(int width, int height, const char* name) const;
    void ReadCamera(const char* name, bool always);

    Target tempRT_, rt1_, rt2_, baseRT_, targetRT_;
    bool modePingPong_ = false;
};
