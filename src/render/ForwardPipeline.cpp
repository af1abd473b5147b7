/*
 * Takes one camera from culling to submission: lights and shadows first, then opaque things, sky,
 * effects, transparent things and the last effects. The picture goes through a temporary texture
 * if it is scaled, has several samples or has a stack, and otherwise straight to the camera's
 * target. The cull result, the light data and the two command buffers are shared by all cameras,
 * so these are drawn one after another, and each step relies on the one before. Recorded commands
 * have to be executed before a draw that needs them, since draws go to the context directly.
 */
#include "render/ForwardPipeline.h"

#include "character/PostProcessLayer.h"
#include "core/util/Random.h"
#include "engine/run/Loop.h"

using namespace engine;

static const PropertyId cameraColorTextureId("_CameraColorTexture"), cameraDepthTextureId("_CameraDepthTexture"),
    globalShadowDataId("_GlobalShadowData"), ditherTextureId("_DitherTexture"), ditherTextureSTId("_DitherTexture_ST");

// The order matters: PrepareLights takes the first two as those of the cascades and the last two
// as those of the shadow tiles.
static constexpr const char* shadowKeywords[] = {"_CASCADED_SHADOWS_HARD", "_CASCADED_SHADOWS_SOFT", "_SHADOWS_HARD",
                                                 "_SHADOWS_SOFT"};

ForwardPipeline::ForwardPipeline(const ForwardPipelineSettings& settings)
    : EnableDynamicBatching(settings.dynamicBatching),
      EnableInstancing(settings.instancing),
      allowHDR(settings.allowHDR),
      defaultStack(settings.defaultStack),
      renderScale(settings.renderScale),
      shadowDistance(settings.shadowDistance),
      ditherTexture(settings.ditherTexture) {
    Rendering::lightsUseLinearIntensity = true;
    // With a speed of 0 or less the frame duration stays 0, which ConfigureDitherPattern takes as
    // a pattern that stands still.
    if (settings.ditherAnimationSpeed > 0) ConfigureDitherAnimation(settings.ditherAnimationSpeed);
    shadowMapSize = int(settings.shadowMapSize);
    shadowCascades = int(settings.shadowCascades);
    const bool four = settings.shadowCascades == ForwardPipelineSettings::ShadowCascades::Four;
    shadowCascadeSplit = four ? settings.fourCascadesSplit : Vec3(settings.twoCascadesSplit, 0, 0);
    // RenderOrig adds z, which is 1 - distance * y. With a range of 5 and a distance of 100, y is
    // 0.2 and z is -19, so depth * y + z climbs from 0 at 95 to 1 at 100. The range must not be 0.
    globalShadowData.y = 1 / settings.shadowFadeRange;
}

void ForwardPipeline::UseSamples(int samples) {
    Rendering::SetAntiAliasing(samples);
    // Read back, because the device may have granted less than was asked. At least 1, since
    // RenderOrig compares with exactly 1 to tell a picture without extra samples.
    msaaSamples = std::max(Rendering::AntiAliasing(), 1);
}

void ForwardPipeline::SortCameras(std::vector<Camera*>& cameras) {
    // Depths that differ by less than 1 count as equal; such cameras keep their order.
    for (size_t i = 1; i < cameras.size(); ++i) {
        // The cast drops the fraction: depths 2 and 0.5 differ by 1.5, which becomes 1, and swap;
        // 1 and 0.5 give 0 and stay.
        for (size_t k = i; k > 0 && int(cameras[k - 1]->depth - cameras[k]->depth) > 0; --k) {
            std::swap(cameras[k - 1], cameras[k]);
        }
    }
}

// Sky 1, colour 2, depth 3, nothing 4: as bits, which makes a camera that clears depth clear colour too.
std::pair<bool, bool> ForwardPipeline::ClearsOf(CameraClear clear) const {
    return {int(clear) & 3, int(clear) & 2};
}
CustomPostProcessingStack* ForwardPipeline::StackOf(const Camera& camera) const {
    auto* own = camera.GetComponent<CustomPipelineCamera>();
    return Live(own ? own->PostProcessingStack() : defaultStack);
}
void ForwardPipeline::RecordClear(CommandBuffer& buffer, const Camera& camera) const {
    const auto [depth, color] = ClearsOf(camera.clear);
    if (depth || color) buffer.ClearRenderTarget(depth, color, camera.backgroundColor);
}
void ForwardPipeline::ForgetShadows(CommandBuffer& buffer) {
    for (const char* keyword : shadowKeywords) buffer.DisableKeyword(keyword);
    buffer.DisableKeyword("_SUBTRACTIVE_LIGHTING");
}
void ForwardPipeline::Execute(RenderContext& context, CommandBuffer& buffer) {
    context.ExecuteCommandBuffer(buffer);
    // The buffers are used again for later steps and cameras; what stayed inside would run a
    // second time.
    buffer.Clear();
}
DrawingSettings ForwardPipeline::Drawing(const char* tag, SortCriteria criteria) {
    SortingSettings sorting;  // counts from the camera that draws
    sorting.criteria = criteria;
    return {tag, sorting};
}

// Shadows are drawn before what they fall on. Tells whether any light is seen.
bool ForwardPipeline::PrepareLights(RenderContext& context) {
    const bool lit = !cull.visibleLights.empty();
    if (lit) ConfigureLights(cameraBuffer);
    // Without visible lights ConfigureLights doesn't run, so the main light and the tile count may
    // still be those of an earlier camera. Testing lit first keeps them from being used.
    const bool cascades = lit && mainLightExists, tiles = lit && shadowTileCount >= 1;
    // Keywords outlast a camera. A kind of shadow that isn't drawn now is switched off here, or
    // shaders would go on reading the maps of an earlier one.
    for (size_t i = 0; i < 4; ++i) {
        if (!(i < 2 ? cascades : tiles)) cameraBuffer.DisableKeyword(shadowKeywords[i]);
    }
    if (cascades) RenderCascadedShadows(context);
    if (tiles) RenderShadows(context);
    return lit;
}

DrawingSettings ForwardPipeline::Opaque(const char* tag) const {
    DrawingSettings drawing = Drawing(tag, SortCriteria::CommonOpaque);
    drawing.dynamicBatching = EnableDynamicBatching;
    drawing.instancing = EnableInstancing;
    return drawing;
}

// Effects that ask how far away things are can't read it from a picture with several samples.
void ForwardPipeline::RenderDepth(RenderContext& context) {
    cameraBuffer.SetRenderTarget(cameraDepthTextureId, LoadAction::DontCare);
    cameraBuffer.ClearRenderTarget(true, false, Color::Clear);
    // The target and its clear must be in force before the draw below. Afterwards the target is
    // still the depth texture, so RenderOrig has to set its own again.
    Execute(context, cameraBuffer);
    context.DrawRenderers(cull, Opaque("DepthOnly"), FilteringSettings::Opaque());
}

void ForwardPipeline::RenderOrig(RenderContext& context, Camera& camera) {
    CullParams params;
    params.shadowDistance = shadowDistance;
    if (!camera.GetCullingParameters(params)) return;  // also keeps the distance within the camera's reach
    context.Cull(params, cull);
    // Needs the cull result, and comes before the camera's properties are set up, so that nothing
    // the shadow passes set for themselves stays for the picture.
    const bool lit = PrepareLights(context);
    context.SetupCameraProperties(camera);

    CustomPostProcessingStack* stack = StackOf(camera);
    // NaN also differs from 1, hence the second test.
    const bool scaled = renderScale != 1 && !std::isnan(renderScale) && camera.type == CameraType::Game;
    // Fractions are cut off, so 1921 pixels at a scale of 0.5 become 960; a tiny camera keeps at
    // least one pixel.
    const int width = scaled ? std::max(1, int(float(camera.PixelWidth()) * renderScale)) : camera.PixelWidth();
    const int height = scaled ? std::max(1, int(float(camera.PixelHeight()) * renderScale)) : camera.PixelHeight();
    const int samples = PostProcessLayer::SamplesOf(camera, msaaSamples);
    const bool toTexture = scaled || samples > 1 || stack;
    const bool needsDepth = stack && stack->NeedsDepth();
    // With one sample, depth is written straight into the texture that the effects read, and the
    // colour target needs no depth of its own. With more samples, the colour target keeps its 24
    // bits and RenderDepth draws the opaque things once more.
    const bool directDepth = needsDepth && samples == 1;
    const TargetFormat format = allowHDR && camera.allowHDR ? TargetFormat::DefaultHDR : TargetFormat::Default;
    auto setTarget = [&](LoadAction load) {
        if (directDepth) {
            cameraBuffer.SetRenderTarget(cameraColorTextureId, TargetId(cameraDepthTextureId));
        } else {
            cameraBuffer.SetRenderTarget(cameraColorTextureId, load);
        }
    };
    if (toTexture) {
        cameraBuffer.GetTemporaryRT(cameraColorTextureId, width, height, directDepth ? 0 : 24, FilterMode::Bilinear,
                                    format, samples);
        if (needsDepth) {
            // Point filtering, because a mix of a near and a far depth would be a distance at
            // which nothing lies.
            cameraBuffer.GetTemporaryRT(cameraDepthTextureId, width, height, 24, FilterMode::Point,
                                        TargetFormat::Depth);
        }
        setTarget(LoadAction::DontCare);
    }
    RecordClear(cameraBuffer, camera);
    cameraBuffer.BeginSample("Render Camera");
    PublishLights(cameraBuffer);
    // Uses the distance that culling has already lowered, not the one from the settings, so the
    // fade ends where the shadows do.
    globalShadowData.z = 1 - params.shadowDistance * globalShadowData.y;
    cameraBuffer.SetGlobalVector(globalShadowDataId, globalShadowData);
    Execute(context, cameraBuffer);

    DrawingSettings drawing = Opaque("SRPDefaultUnlit");
    if (SecondPass()) drawing.SetPassTag(1, SecondPass());
    drawing.perObjectData =
        uint32_t(PerObjectData::LightProbes) | uint32_t(PerObjectData::Lightmaps) | uint32_t(PerObjectData::ShadowMask);
    if (lit) drawing.perObjectData |= uint32_t(PerObjectData::LightIndices);
    context.DrawRenderers(cull, drawing, FilteringSettings::Opaque());
    context.DrawSkybox(camera);
    if (stack) {
        if (needsDepth && !directDepth) RenderDepth(context);
        stack->RenderAfterOpaque(postProcessingBuffer, cameraColorTextureId, cameraDepthTextureId, width, height,
                                 samples, format);
        Execute(context, postProcessingBuffer);
        // The effects, and RenderDepth too, have moved the target elsewhere. Load keeps the opaque
        // picture on which the transparent things are drawn.
        setTarget(LoadAction::Load);
        Execute(context, cameraBuffer);
    }
    drawing.sorting.criteria = SortCriteria::CommonTransparent;
    context.DrawRenderers(cull, drawing, FilteringSettings::Transparent());
    AfterTransparent(context, camera, lit ? drawing.perObjectData : 0);
    if (toTexture) {
        if (stack) {
            stack->RenderAfterTransparent(postProcessingBuffer, cameraColorTextureId, cameraDepthTextureId, width,
                                          height, samples, format);
            Execute(context, postProcessingBuffer);
        } else {
            cameraBuffer.Blit(cameraColorTextureId, TargetId::CameraTarget());
        }
        cameraBuffer.ReleaseTemporaryRT(cameraColorTextureId);
        if (needsDepth) cameraBuffer.ReleaseTemporaryRT(cameraDepthTextureId);
    } else if (const Rect stairs = PostProcessLayer::StairsOf(camera); stairs.width > 0) {
        // Reached only when the picture went straight to the camera's target: no scaling, no stack
        // and a single sample.
        CustomPostProcessingStack::SmoothEdges(cameraBuffer, stairs);
    }
    cameraBuffer.EndSample("Render Camera");
    Execute(context, cameraBuffer);
    context.Submit();
    // Only after Submit, since the submitted draws still read the maps. The early return above
    // happens before any map is made.
    ReleaseShadowMaps();
}

void ForwardPipeline::ConfigureDitherAnimation(float speed) {
    ditherAnimationFrameDuration = 1 / speed;
    // The same patterns at every start, and nobody else's chance changes.
    using CoreExtensions::Random;
    const auto before = Random::Current();
    Random::Seed(0);
    for (int i = 0; i < DitherFrames; ++i) {
        // The signs mirror the pattern in four ways, in turn: none, x, y, both. The first two
        // numbers are the scale, the last two a random offset.
        const float x = i & 1 ? -1 : 1, y = i & 2 ? -1 : 1;
        const float right = Random::Value(), up = Random::Value();
        ditherSTs[size_t(i)] = {x / 64, y / 64, right, up};
    }
    Random::Current() = before;
}

void ForwardPipeline::ConfigureDitherPattern(RenderContext& context) {
    const double now = Time::RealtimeSinceStartup();
    // The first call sets the texture and a plain pattern, even if nothing is animated. Later
    // calls walk through ditherSTs from 1 to 15 and then 0.
    if (ditherSTIndex < 0) {
        ditherSTIndex = 0;
        lastDitherTime = now;
        cameraBuffer.SetGlobalTexture(ditherTextureId, ditherTexture);
        cameraBuffer.SetGlobalVector(ditherTextureSTId, {1 / 64.f, 1 / 64.f, 0, 0});
    } else if (ditherAnimationFrameDuration <= 0) {
        return;
    } else if (now - lastDitherTime >= double(ditherAnimationFrameDuration)) {
        // Counts from now, so a slow picture moves on by one pattern and skips none: at 30
        // patterns a second, a gap of 0.1 seconds is still one step.
        lastDitherTime = now;
        ditherSTIndex = (ditherSTIndex + 1) % DitherFrames;
        cameraBuffer.SetGlobalVector(ditherTextureSTId, ditherSTs[size_t(ditherSTIndex)]);
    }
    Execute(context, cameraBuffer);
}

void ForwardPipeline::DrawDefaultPipeline(RenderContext& context, Camera& camera) {
    if (!errorMaterial) errorMaterial = std::make_shared<Material>(Shader::Find("Hidden/InternalErrorShader"));
    DrawingSettings drawing("ForwardBase", SortingSettings(camera));
    size_t tag = 1;
    // ForwardBase is pass 0 and these become 1 to 5. The draw uses the cull result as it stands,
    // so the camera must have been culled before.
    for (const char* name : {"PrepassBase", "Always", "Vertex", "VertexLMRGBM", "VertexLM"}) {
        drawing.SetPassTag(tag++, name);
    }
    drawing.overrideMaterial = errorMaterial;
    context.DrawRenderers(cull, drawing, FilteringSettings::All());
}
