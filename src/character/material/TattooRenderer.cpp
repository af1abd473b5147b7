/*
 * Blends a stack of layers into one picture with a single material, whose main texture holds the
 * result so far. Without ping-pong each layer is drawn into tempRT_, read back into
 * RenderedTexture and fed in again. With it, two targets taken in PreRenderSetup change places
 * after each layer, and nothing is read back before GetClonedTexture. That call has to come before
 * PostRenderTeardown, which gives the targets back. The camera calls fill the same RenderedTexture
 * from a camera's view instead of a blit.
 */
#include "character/material/TattooRenderer.h"

#include <chrono>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/gpu/Graphics.h"
#include "engine/scene/SceneObject.h"
#include "io/imaging/ETC1Encoder.h"

using namespace engine;

void TattooRenderer::Describe(TypeBuilder<TattooRenderer>& type) {
    type.Base<Component>();
    FIELDS(RGBA_Shader, RGB_A_Shader, BaseColor, LayerColor, TargetRenderer, RendererObject, TheCamera);
}

void TattooRenderer::OnCreated() {
    // Four pixels of four bytes, all 255: opaque white.
    DefaultOpaque = Texture2D::FromPixels(2, 2, std::vector<uint8_t>(16, 255));
    DefaultOpaque->name = "DefaultOne";
    DefaultOpaque->Apply(false);
    // The order matters: the shader found last stays on the material, so RGBA_Shader wins and
    // RGB_A_Shader serves when the other isn't found. With neither, no material is made here and
    // RenderLayer does nothing.
    for (const std::string& name : {RGB_A_Shader, RGBA_Shader}) {
        auto shader = Shader::Find(name);
        if (!shader) continue;
        if (PreviewMaterial) {
            PreviewMaterial->SetShader(shader);
        } else {
            PreviewMaterial = std::make_shared<Material>(shader);
        }
    }
}

void TattooRenderer::OnDestroyed() {
    ResetRendererMaterial();
    // baseRT_ and targetRT_ are left out because they only point at rt1_ and rt2_; releasing them
    // too would give the same target back twice.
    for (Target* target : {&tempRT_, &rt1_, &rt2_}) Release(*target);
}

void TattooRenderer::SetRTQuality(Quality quality, Colorbits colortype, bool square) {
    RTQuality = quality;
    RTColortype = colortype;
    SquareRT = square;
}
int TattooRenderer::RTTargetHeight() const {
    // R64 is 0 and gives 64, R512 is 3 and gives 64 << 3 = 512, R4096 is 6 and gives 4096.
    return 64 << int(RTQuality);
}
int TattooRenderer::RTTargetWidth() const {
    // Twice the height when not square, so 1024 by 512 for R512. The cap makes R4096 square in
    // either case.
    return std::min(RTTargetHeight() * (SquareRT ? 1 : 2), 4096);
}
TargetFormat TattooRenderer::RTFormat() const {
    return RTColortype == Colorbits::ARGB      ? TargetFormat::ARGB32
           : RTColortype == Colorbits::Default ? TargetFormat::Default
                                               : TargetFormat::RGB565;
}

const TattooRenderer::Target& TattooRenderer::Taken(Target& target) {
    // A slot that is already filled is returned as it is, whatever its size. A new quality or
    // format therefore shows only after the slot was released, which is why SetRTQuality comes
    // before PreRenderSetup.
    if (!target) target = RenderTexture::GetTemporary(RTTargetWidth(), RTTargetHeight(), 0, RTFormat());
    return target;
}
void TattooRenderer::Release(Target& target) {
    // The slot is emptied as its target is given back, so a second Release of it does nothing.
    if (target) RenderTexture::ReleaseTemporary(std::exchange(target, nullptr));
}

void TattooRenderer::ResetRendererMaterial() {
    if (!PreviewMaterial) return;
    auto last = std::dynamic_pointer_cast<Texture2D>(PreviewMaterial->MainTexture());
    // The picture is destroyed only while it is still the material's main texture. Those handed
    // out by GetClonedTexture are textures of their own and stay alive.
    if (last && last == RenderedTexture) {
        engine::Destroy(last);
        RenderedTexture = nullptr;
    }
    PreviewMaterial->SetMainTexture(nullptr);
    PreviewMaterial->SetColor("_Color", Color::White);
    PreviewMaterial->SetTexture("_Layer_1", nullptr);
    PreviewMaterial->SetColor("_Color_1", Color::White);
    if (PreviewMaterial->GetShader()->name.ends_with("ETC1")) PreviewMaterial->SetTexture("_Layer_1A", nullptr);
    count = 0;
}

// The tint, tiling and offset of the picture below have already gone into the result. They are set
// back to neutral so that the next layer doesn't apply them again.
void TattooRenderer::ContinueWith(const TexturePtr& result) {
    PreviewMaterial->SetMainTexture(result);
    PreviewMaterial->SetTextureScale("_MainTex", Vec2(1));
    PreviewMaterial->SetTextureOffset("_MainTex", Vec2(0));
    PreviewMaterial->SetColor("_Color", Color::White);
}

void TattooRenderer::PreRenderSetup(const std::string& owner, bool debug) {
    count = 0;
    Owner_ = owner;
    DebugMode = debug;
    if (!modePingPong_) return;
    // The material starts from a cleared target here, replacing any main texture set earlier. With
    // ping-pong, whatever should lie at the bottom must therefore come as the first layer.
    baseRT_ = Taken(rt1_), targetRT_ = Taken(rt2_);
    auto active = RenderTexture::Active();
    RenderTexture::SetActive(baseRT_);
    Graphics::Clear(true, true, Color::Clear);
    RenderTexture::SetActive(active);
    ContinueWith(baseRT_);
}

void TattooRenderer::SetLayer(const LayerProperties& layer) {
    PreviewMaterial->SetTexture("_Layer_1", layer.Texture);
    PreviewMaterial->SetTextureScale("_Layer_1", layer.Tiling);
    PreviewMaterial->SetTextureOffset("_Layer_1", layer.Offset);
    PreviewMaterial->SetColor("_Color_1", layer.Color);
    // The shader gets radians: 90 degrees become about 1.571.
    PreviewMaterial->SetFloat("_Rotation", layer.RotDegrees * 3.14159265f / 180);
    if (PreviewMaterial->HasProperty("_Layer_1A")) PreviewMaterial->SetTexture("_Layer_1A", layer.TextureAlpha);
    const bool small = RTFormat() == TargetFormat::RGB565;
    // The highest value of each channel: 5, 6 and 5 bits give 31, 63 and 31, and 8 bits give 255.
    PreviewMaterial->SetColor("_Steps", small ? Color(31, 63, 31) : Color(255, 255, 255));
}

void TattooRenderer::RenderLayer(const LayerProperties& layerProps) {
    if (!PreviewMaterial) return;
    modePingPong_ ? RenderLayer_Blit_PPM(layerProps) : RenderLayer_Blit_NPPM(layerProps);
}

std::shared_ptr<Texture2D> TattooRenderer::Readable(int width, int height, const char* name) const {
    // RGB24 has no alpha, so a picture read back keeps only its colours.
    auto texture = std::make_shared<Texture2D>(width, height, TextureFormat::RGB24);
    texture->name = name;
    return texture;
}

void TattooRenderer::RenderLayer_Blit_NPPM(const LayerProperties& layerProps) {
    SetLayer(layerProps);
    Target working = Taken(tempRT_);
    if (!working) return;
    auto active = RenderTexture::Active();
    auto below = PreviewMaterial->MainTexture();
    // From the second layer on, the picture below is RenderedTexture itself. It has to be drawn
    // into the target before ReadPixels writes over it.
    Graphics::Blit(below, working, PreviewMaterial);
    RenderTexture::SetActive(working);
    // The picture is used again while the size stays the same; a change of quality between
    // compositions makes a new one.
    bool fits = RenderedTexture && RenderedTexture->Width() == working->Width() &&
                RenderedTexture->Height() == working->Height();
    if (!fits) {
        if (RenderedTexture) engine::Destroy(RenderedTexture);
        RenderedTexture = Readable(working->Width(), working->Height(), "TattooRenderedTemp_Preview");
    }
    RenderedTexture->ReadPixels({0, 0, float(working->Width()), float(working->Height())});
    RenderedTexture->Apply(false);
    ContinueWith(RenderedTexture);
    RenderTexture::SetActive(active);
    Release(tempRT_);
    ++count;
}

// Needs the two targets from PreRenderSetup. The first layer goes from rt1_ to rt2_, the second
// from rt2_ back to rt1_, and so on.
void TattooRenderer::RenderLayer_Blit_PPM(const LayerProperties& layerProps) {
    SetLayer(layerProps);
    auto active = RenderTexture::Active();
    targetRT_->DiscardContents();
    Graphics::Blit(baseRT_, targetRT_, PreviewMaterial);
    ContinueWith(targetRT_);
    // After the swap baseRT_ is the newest picture, which the next layer and GetClonedTexture
    // read, and targetRT_ the older one, free to be drawn over.
    std::swap(baseRT_, targetRT_);
    RenderTexture::SetActive(active);
    Release(tempRT_);
}

// Gives a texture apart from the working ones, so the compositor can go on to the next material.
// Null when the encoder gives nothing or, without ping-pong, when no layer was drawn.
std::shared_ptr<Texture2D> TattooRenderer::GetClonedTexture(bool compressed, const std::string& owner) {
    auto packed = [](const Texture2D& source, const char* name) {
        auto texture = ETC1Encoder::Encode(source);
        if (texture) texture->name = name;
        return texture;
    };
    if (!modePingPong_) {
        if (!RenderedTexture) return nullptr;
        if (compressed) return packed(*RenderedTexture, "TattooRenderedTemp_Compressed");
        auto copy = RenderedTexture->Clone();
        copy->name = "TattooRenderedTemp";
        copy->Apply(false, true);
        return copy;
    }
    using Clock = std::chrono::steady_clock;
    auto start = Clock::now();
    auto since = [&] {
        return int64_t(std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count());
    };
    auto active = RenderTexture::Active();
    RenderTexture::SetActive(baseRT_);
    auto texture = Readable(baseRT_->Width(), baseRT_->Height(), "TattooRenderedPPM");
    int64_t made = since();
    texture->ReadPixels({0, 0, float(baseRT_->Width()), float(baseRT_->Height())});
    int64_t read = since();
    texture->Apply(false);
    RenderTexture::SetActive(active);
    if (!compressed) {
        // The three times are milliseconds since the start, not lengths of steps: 2:5:6 means that
        // reading took 3 and Apply 1.
        Log::Line(
            Format("NC:{0}:{1}:{2}({3},{4}):{5}", made, read, since(), texture->Width(), texture->Height(), owner));
        return texture;
    }
    auto small = packed(*texture, "TattooRenderedTempPPM_Compressed");
    // The picture read back was only the encoder's input.
    engine::Destroy(texture);
    return small;
}

void TattooRenderer::PostRenderTeardown() {
    if (!modePingPong_) return;
    // These two own nothing in the pool; they are cleared so that they don't point at targets that
    // were given back.
    baseRT_ = targetRT_ = nullptr;
    Release(rt1_);
    Release(rt2_);
}

// What the camera sees becomes the picture so far.
void TattooRenderer::ReadCamera(const char* name, bool always) {
    // Reads from the active target, which the caller must have set to the one the camera drew
    // into.
    int width = TheCamera->PixelWidth(), height = TheCamera->PixelHeight();
    if (always || !RenderedTexture || RenderedTexture->Width() != width)
        RenderedTexture = Readable(width, height, name);
    RenderedTexture->ReadPixels({0, 0, float(width), float(height)});
    RenderedTexture->Apply(false);
}

void TattooRenderer::RenderLayer_Camera(const LayerProperties& layerProps) {
    if (!RendererObject || !PreviewMaterial) return;
    // The object is switched on only for the length of this draw.
    RendererObject->SetActive(true);
    TheCamera = GetComponent<Camera>();
    if (TheCamera) {
        auto before = TheCamera->targetTexture;
        auto active = RenderTexture::Active();
        TheCamera->targetTexture = Taken(tempRT_);
        SetLayer(layerProps);
        TheCamera->Render();
        RenderTexture::SetActive(tempRT_);
        ReadCamera("TattooRenderedTemp_Preview", false);
        ContinueWith(RenderedTexture);
        RenderTexture::SetActive(active);
        TheCamera->targetTexture = before;
    }
    RendererObject->SetActive(false);
    Release(tempRT_);
    ++count;
}

// Keeps tempRT_ taken, unlike RenderLayer_Camera, so CopyBlit can read the same picture
// afterwards.
void TattooRenderer::RenderAndAssignAsBase() {
    TheCamera = GetComponent<Camera>();
    if (!TheCamera || !PreviewMaterial) return;
    auto before = TheCamera->targetTexture;
    auto active = RenderTexture::Active();
    TheCamera->targetTexture = Taken(tempRT_);
    PreviewMaterial->SetMainTexture(BaseTexture);
    PreviewMaterial->SetTexture("_Layer_0", Layer);
    TheCamera->Render();
    RenderTexture::SetActive(tempRT_);
    ReadCamera("TattooRenderedTemp_Preview", true);
    RenderTexture::SetActive(active);
    TheCamera->targetTexture = before;
}

void TattooRenderer::RenderAndAssign() {
    auto* layers = GetComponent<LayerRenderer>();
    if (!layers || !PreviewMaterial) return;
    // Clears the material first, so that the first layer doesn't land on an earlier result.
    ResetRendererMaterial();
    for (size_t i = 0; i < layers->Layers.size(); ++i) {
        Log::Line("Doing layer :" + std::to_string(i));
        RenderLayer_Camera(layers->Layers[i]);
    }
    AssignToTarget();
}

void TattooRenderer::AssignToTarget() {
    if (TargetRenderer && TargetRenderer->SharedMaterial())
        TargetRenderer->SharedMaterial()->SetMainTexture(RenderedTexture);
}

// Copies what tempRT_ holds, such as the result that TestCurrentBlit leaves there.
void TattooRenderer::CopyBlit() {
    auto active = RenderTexture::Active();
    Target working = Taken(tempRT_);
    RenderTexture::SetActive(working);
    RenderedTexture = Readable(working->Width(), working->Height(), "CopyBlit");
    RenderedTexture->ReadPixels({0, 0, float(working->Width()), float(working->Height())});
    RenderedTexture->Apply(false);
    RenderTexture::SetActive(active);
}
void TattooRenderer::TestCurrentBlit() {
    Graphics::Blit(DefaultOpaque, Taken(tempRT_), PreviewMaterial);
}
