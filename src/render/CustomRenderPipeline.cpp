#include "render/CustomRenderPipeline.h"

#include "core/util/Random.h"
#include "engine/run/Loop.h"

using namespace engine;

static const PropertyId cameraColorTextureId("_CameraColorTexture"), cameraDepthTextureId("_CameraDepthTexture"),
    globalShadowDataId("_GlobalShadowData"), ditherTextureId("_DitherTexture"), ditherTextureSTId("_DitherTexture_ST");

static constexpr const char* shadowKeywords[] = {"_CASCADED_SHADOWS_HARD", "_CASCADED_SHADOWS_SOFT", "_SHADOWS_HARD",
                                                 "_SHADOWS_SOFT"};

std::unique_ptr<RenderPipeline> CustomRenderPipelineAsset::CreatePipeline() {
    const bool four = shadowCascades == ShadowCascades::Four;
    return std::make_unique<CustomRenderPipeline>(
        std::static_pointer_cast<CustomRenderPipelineAsset>(shared_from_this()), int(shadowCascades),
        four ? fourCascadesSplit : Vec3(twoCascadesSplit, 0, 0));
}

CustomRenderPipeline::CustomRenderPipeline(std::shared_ptr<CustomRenderPipelineAsset> asset, int cascades, Vec3 split)
    : PipeLineAsset(std::move(asset)) {
    const CustomRenderPipelineAsset& settings = *PipeLineAsset;
    PipeToUse = settings.WhichPipeline;
    Rendering::lightsUseLinearIntensity = true;
    EnableDynamicBatching = settings.dynamicBatching;
    EnableInstancing = settings.instancing;
    ditherTexture = settings.ditherTexture;
    defaultStack = settings.defaultStack;
    if (settings.ditherAnimationSpeed > 0) ConfigureDitherAnimation(settings.ditherAnimationSpeed);
    shadowDistance = settings.shadowDistance;
    shadowMapSize = int(settings.shadowMapSize);
    renderScale = settings.renderScale;
    shadowCascades = cascades;
    shadowCascadeSplit = split;
    globalShadowData.y = 1 / settings.shadowFadeRange;
    Rendering::SetAntiAliasing(int(settings.MSAA));
    msaaSamples = std::max(Rendering::AntiAliasing(), 1);
    allowHDR = settings.allowHDR;
}

void CustomRenderPipeline::SortCameras(std::vector<Camera*>& cameras) {
    // Depths that differ by less than 1 count as equal; such cameras keep their order.
    for (size_t i = 1; i < cameras.size(); ++i) {
        for (size_t k = i; k > 0 && int(cameras[k - 1]->depth - cameras[k]->depth) > 0; --k) {
            std::swap(cameras[k - 1], cameras[k]);
        }
    }
}

std::pair<bool, bool> CustomRenderPipeline::GetCameraClearFlag(CameraClear clear) {
    return {clear == CameraClear::Depth, clear == CameraClear::SolidColor};
}
void CustomRenderPipeline::RecordClear(CommandBuffer& buffer, const Camera& camera) const {
    const auto [depth, color] = GetCameraClearFlag(camera.clear);
    if (depth || color) buffer.ClearRenderTarget(depth, color, camera.backgroundColor);
}
void CustomRenderPipeline::Execute(RenderContext& context, CommandBuffer& buffer) const {
    context.ExecuteCommandBuffer(buffer);
    buffer.Clear();
}

void CustomRenderPipeline::Render(RenderContext& context, std::vector<Camera*>& cameras) {
    using enum PipeLineName;
    SortCameras(cameras);
    const bool plain = PipeToUse == Reference || PipeToUse == ReferenceWithLightweightForward;
    if (PipeToUse < Empty || PipeToUse > CustomWithOIT) return;
    if (PipeToUse != Empty && !plain) ConfigureDitherPattern(context);
    for (Camera* camera : cameras) {
        if (PipeToUse == Empty) {
            RenderClear(context, *camera);
        } else if (plain) {
            RenderReference(context, *camera);
        } else {
            RenderCustom(context, *camera);
        }
    }
}

void CustomRenderPipeline::RenderClear(RenderContext& context, Camera& camera) {
    CullParams params;
    if (!camera.GetCullingParameters(params)) return;
    context.SetupCameraProperties(camera);
    RecordClear(cmd, camera);
    Execute(context, cmd);
    context.Submit();
}

static DrawingSettings Drawing(const char* tag, SortCriteria criteria) {
    SortingSettings sorting;  // counts from the camera that draws
    sorting.criteria = criteria;
    return {tag, sorting};
}

void CustomRenderPipeline::RenderReference(RenderContext& context, Camera& camera) {
    CullParams params;
    if (!camera.GetCullingParameters(params)) return;
    context.Cull(params, cull);
    context.SetupCameraProperties(camera);
    RecordClear(cmd, camera);
    Execute(context, cmd);
    DrawingSettings drawing = Drawing("SRPDefaultUnlit", SortCriteria::CommonOpaque);
    if (PipeToUse == PipeLineName::ReferenceWithLightweightForward) drawing.SetPassTag(1, "LightweightForward");
    context.DrawRenderers(cull, drawing, FilteringSettings::Opaque());
    context.DrawSkybox(camera);
    drawing.sorting.criteria = SortCriteria::CommonTransparent;
    context.DrawRenderers(cull, drawing, FilteringSettings::Transparent());
    context.Submit();
}

void CustomRenderPipeline::RenderCustom(RenderContext& context, Camera& camera) {
    CullParams params;
    params.shadowDistance = shadowDistance;
    if (!camera.GetCullingParameters(params)) return;  // also keeps the distance within the camera's reach
    context.Cull(params, cull);
    const bool lit = !cull.visibleLights.empty();
    if (lit) ConfigureLights(cameraBuffer);
    const bool cascades = lit && mainLightExists, tiles = lit && shadowTileCount >= 1;
    for (size_t i = 0; i < 4; ++i) {
        if (!(i < 2 ? cascades : tiles)) cameraBuffer.DisableKeyword(shadowKeywords[i]);
    }
    if (cascades) RenderCascadedShadows(context);
    if (tiles) RenderShadows(context);
    context.SetupCameraProperties(camera);

    auto* own = camera.GetComponent<CustomPipelineCamera>();
    const auto& chosen = own ? own->PostProcessingStack() : defaultStack;
    CustomPostProcessingStack* stack = Live(chosen);
    const bool scaled = renderScale != 1 && !std::isnan(renderScale) && camera.type == CameraType::Game;
    const int width = scaled ? std::max(1, int(float(camera.PixelWidth()) * renderScale)) : camera.PixelWidth();
    const int height = scaled ? std::max(1, int(float(camera.PixelHeight()) * renderScale)) : camera.PixelHeight();
    const int samples = camera.allowMSAA ? msaaSamples : 1;
    const bool toTexture = scaled || samples > 1 || stack;
    const bool needsDepth = stack && stack->NeedsDepth();
    const bool directDepth = needsDepth && samples == 1, depthPrePass = needsDepth && samples > 1;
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
            cameraBuffer.GetTemporaryRT(cameraDepthTextureId, width, height, 24, FilterMode::Point,
                                        TargetFormat::Depth);
        }
        setTarget(LoadAction::DontCare);
    }
    RecordClear(cameraBuffer, camera);
    cameraBuffer.BeginSample("Render Camera");
    PublishLights(cameraBuffer);
    globalShadowData.z = 1 - params.shadowDistance * globalShadowData.y;
    cameraBuffer.SetGlobalVector(globalShadowDataId, globalShadowData);
    Execute(context, cameraBuffer);

    DrawingSettings drawing = Drawing("SRPDefaultUnlit", SortCriteria::CommonOpaque);
    if (PipeToUse == PipeLineName::CustomWithLightweightForward) drawing.SetPassTag(1, "LightweightForward");
    drawing.dynamicBatching = EnableDynamicBatching;
    drawing.instancing = EnableInstancing;
    drawing.perObjectData =
        uint32_t(PerObjectData::LightProbes) | uint32_t(PerObjectData::Lightmaps) | uint32_t(PerObjectData::ShadowMask);
    if (lit) drawing.perObjectData |= uint32_t(PerObjectData::LightIndices);
    context.DrawRenderers(cull, drawing, FilteringSettings::Opaque());
    context.DrawSkybox(camera);
    if (stack) {
        if (depthPrePass) {
            DrawingSettings depth = Drawing("DepthOnly", SortCriteria::CommonOpaque);
            depth.dynamicBatching = EnableDynamicBatching;
            depth.instancing = EnableInstancing;
            cameraBuffer.SetRenderTarget(cameraDepthTextureId, LoadAction::DontCare);
            cameraBuffer.ClearRenderTarget(true, false, Color::Clear);
            Execute(context, cameraBuffer);
            context.DrawRenderers(cull, depth, FilteringSettings::Opaque());
        }
        stack->RenderAfterOpaque(postProcessingBuffer, cameraColorTextureId, cameraDepthTextureId, width, height,
                                 samples, format);
        Execute(context, postProcessingBuffer);
        setTarget(LoadAction::Load);
        Execute(context, cameraBuffer);
    }
    drawing.sorting.criteria = SortCriteria::CommonTransparent;
    context.DrawRenderers(cull, drawing, FilteringSettings::Transparent());
    if (PipeToUse == PipeLineName::CustomWithApproximate) {
        DrawFashionPasses(context, camera, lit ? drawing.perObjectData : 0);
    }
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
    }
    cameraBuffer.EndSample("Render Camera");
    Execute(context, cameraBuffer);
    context.Submit();
    ReleaseShadowMaps();
}

void CustomRenderPipeline::DrawFashionPasses(RenderContext& context, const Camera& camera, uint32_t perObjectData) {
    DrawingSettings drawing("FashionDepthPrime", SortingSettings(camera));
    drawing.perObjectData = perObjectData;
    auto draw = [&](SortCriteria criteria, const FilteringSettings& what) {
        drawing.sorting = SortingSettings();
        drawing.sorting.criteria = criteria;
        context.DrawRenderers(cull, drawing, what);
    };
    using enum SortCriteria;
    if (PipeLineAsset->FashionDepthPass) {
        draw(CommonOpaque, FilteringSettings::Opaque());
        draw(CommonTransparent, FilteringSettings::Transparent());
    }
    drawing.SetPassTag(0, "FashionOpaque");
    if (PipeLineAsset->FashionOpaquePass) {
        draw(CommonOpaque, FilteringSettings::Opaque());
        draw(CommonOpaque, FilteringSettings::Transparent());
    }
    drawing.SetPassTag(0, "FashionTransparentBack");
    if (PipeLineAsset->FashionTransparentBackPass) draw(CommonOpaque, FilteringSettings::Transparent());
    drawing.SetPassTag(0, "FashionTransparentFront");
    if (PipeLineAsset->FashionTransparentFrontPass) draw(CommonTransparent, FilteringSettings::Transparent());
}

void CustomRenderPipeline::ConfigureDitherAnimation(float speed) {
    ditherAnimationFrameDuration = 1 / speed;
    // The same patterns at every start, and nobody else's chance changes.
    using CoreExtensions::Random;
    const auto before = Random::Current();
    Random::Seed(0);
    for (int i = 0; i < DitherFrames; ++i) {
        const float x = i & 1 ? -1 : 1, y = i & 2 ? -1 : 1;
        const float right = Random::Value(), up = Random::Value();
        ditherSTs[size_t(i)] = {x / 64, y / 64, right, up};
    }
    Random::Current() = before;
}

void CustomRenderPipeline::ConfigureDitherPattern(RenderContext& context) {
    const double now = Time::RealtimeSinceStartup();
    if (ditherSTIndex < 0) {
        ditherSTIndex = 0;
        lastDitherTime = now;
        cameraBuffer.SetGlobalTexture(ditherTextureId, ditherTexture);
        cameraBuffer.SetGlobalVector(ditherTextureSTId, {1 / 64.f, 1 / 64.f, 0, 0});
    } else if (ditherAnimationFrameDuration <= 0) {
        return;
    } else if (now - lastDitherTime >= double(ditherAnimationFrameDuration)) {
        lastDitherTime = now;
        ditherSTIndex = (ditherSTIndex + 1) % DitherFrames;
        cameraBuffer.SetGlobalVector(ditherTextureSTId, ditherSTs[size_t(ditherSTIndex)]);
    }
    Execute(context, cameraBuffer);
}

void CustomRenderPipeline::DrawDefaultPipeline(RenderContext& context, Camera& camera) {
    if (!errorMaterial) errorMaterial = std::make_shared<Material>(Shader::Find("Hidden/InternalErrorShader"));
    DrawingSettings drawing("ForwardBase", SortingSettings(camera));
    size_t tag = 1;
    for (const char* name : {"PrepassBase", "Always", "Vertex", "VertexLMRGBM", "VertexLM"}) {
        drawing.SetPassTag(tag++, name);
    }
    drawing.overrideMaterial = errorMaterial;
    context.DrawRenderers(cull, drawing, FilteringSettings::All());
}

void CustomRenderPipeline::ClearRenderState(CommandBuffer& buffer, RenderContext& context) {
    for (const char* keyword : shadowKeywords) buffer.DisableKeyword(keyword);
    buffer.DisableKeyword("_SUBTRACTIVE_LIGHTING");
    context.ExecuteCommandBuffer(buffer);
}
