/*
 * Three more pipelines on the steps of ForwardPipeline, each made by its asset. The first sorts
 * its cameras and draws them on the full path or a short one; the second takes the full path in
 * the order given; the third has a path of its own, with plain lights and no shadows. The short
 * paths share one order: cull, set up the camera, record and execute the state, draw, submit.
 */
#include "render/OtherPipelines.h"

#include "engine/base/Log.h"

using namespace engine;

std::unique_ptr<RenderPipeline> CustomLWRPAsset::CreatePipeline() {
    return std::make_unique<CustomLWRP>(*this);
}

// The asset is only read here and not kept, so a change to it shows in the next pipeline. The base
// class doesn't apply the samples itself, hence the call below.
CustomLWRP::CustomLWRP(const CustomLWRPAsset& asset)
    : ForwardPipeline(asset), UseReferenceRenderer(asset.UseReferenceRenderer) {
    Log::Line("Create new pipeline");
    UseSamples(int(asset.MSAA));
}

void CustomLWRP::Render(RenderContext& context, std::vector<Camera*>& cameras) {
    SortCameras(cameras);
    // Only the full path gets the dither pattern, once for all cameras.
    if (!UseReferenceRenderer) ConfigureDitherPattern(context);
    for (Camera* camera : cameras) {
        UseReferenceRenderer ? RenderReference(context, *camera) : RenderOrig(context, *camera);
    }
}

void CustomLWRP::RenderReference(RenderContext& context, Camera& camera) {
    CullParams params;
    if (!camera.GetCullingParameters(params)) return;
    context.Cull(params, cull);
    context.SetupCameraProperties(camera);
    RecordClear(cameraBuffer, camera);
    // Goes into the same buffer as the clear, so that both are in force before the first draw.
    // This path draws no shadows, and keywords left on would make shaders look for them.
    ForgetShadows(cameraBuffer);
    Execute(context, cameraBuffer);
    // Only opaque things and the sky are drawn on this path; transparent ones are left out.
    context.DrawRenderers(cull, Drawing("SRPDefaultUnlit", SortCriteria::CommonOpaque), FilteringSettings::Opaque());
    context.DrawSkybox(camera);
    context.Submit();
}

std::unique_ptr<RenderPipeline> SuperPipelineAsset::CreatePipeline() {
    // Copied one by one; what isn't named keeps its default: a render scale of 1, no HDR, no
    // default stack.
    ForwardPipelineSettings settings;
    settings.dynamicBatching = dynamicBatching, settings.instancing = instancing;
    settings.shadowMapSize = shadowMapSize;
    settings.shadowDistance = shadowDistance, settings.shadowFadeRange = shadowFadeRange;
    settings.shadowCascades = shadowCascades;
    settings.twoCascadesSplit = twoCascadesSplit, settings.fourCascadesSplit = fourCascadesSplit;
    return std::make_unique<SuperPipeline>(settings);
}

void SuperPipeline::Render(RenderContext& context, std::vector<Camera*>& cameras) {
    for (Camera* camera : cameras) RenderOrig(context, *camera);
}

void SuperPipeline::RenderReference(RenderContext& context, Camera& camera) {
    CullParams params;
    if (!camera.GetCullingParameters(params)) return;
    context.Cull(params, cull);
    context.SetupCameraProperties(camera);
    // Always depth and never colour, whatever the camera asks for.
    cameraBuffer.ClearRenderTarget(true, false, Color::Clear);
    ForgetShadows(cameraBuffer);
    Execute(context, cameraBuffer);
    DrawingSettings drawing = Drawing("BasicPass", SortCriteria::CommonOpaque);
    // Pass 0 is BasicPass and this is pass 1, so shaders that have either of them are drawn.
    drawing.SetPassTag(1, "SRPDefaultUnlit");
    context.DrawRenderers(cull, drawing, FilteringSettings::Opaque());
    context.DrawSkybox(camera);
    context.Submit();
}

std::unique_ptr<RenderPipeline> SimplePipelineAsset::CreatePipeline() {
    return std::make_unique<SimplePipeline>(*this);
}

// The base class keeps its own batching and instancing flags private and gets defaults here;
// Render below uses the two of this class.
SimplePipeline::SimplePipeline(const SimplePipelineAsset& asset)
    : ForwardPipeline(ForwardPipelineSettings()),
      EnableDynamicBatching(asset.dynamicBatching),
      EnableInstancing(asset.instancing) {}

void SimplePipeline::Render(RenderContext& context, std::vector<Camera*>& cameras) {
    for (Camera* camera : cameras) Render(context, *camera);
}

void SimplePipeline::Render(RenderContext& context, Camera& camera) {
    CullParams params;
    if (!camera.GetCullingParameters(params)) return;
    context.Cull(params, cull);
    context.SetupCameraProperties(camera);
    RecordClear(cameraBuffer, camera);
    // Known only after Cull. It decides both whether lights are configured and whether light
    // indices are asked for with each object.
    const bool lit = !cull.visibleLights.empty();
    if (lit) {
        Log::Line("Visible Lights:" + std::to_string(cull.visibleLights.size()));
        ConfigurePlainLights();
    }
    PublishPlainLights(cameraBuffer);
    ForgetShadows(cameraBuffer);
    // Lights and keywords have to reach the context before the draws, which don't wait for this
    // buffer.
    Execute(context, cameraBuffer);
    DrawingSettings drawing = Drawing("SRPDefaultUnlit", SortCriteria::CommonOpaque);
    drawing.dynamicBatching = EnableDynamicBatching;
    drawing.instancing = EnableInstancing;
    if (lit) drawing.perObjectData = uint32_t(PerObjectData::LightIndices);
    context.DrawRenderers(cull, drawing, FilteringSettings::Opaque());
    context.DrawSkybox(camera);
    // The same settings serve again with only the order changed, so batching, instancing and light
    // indices also hold for the transparent things.
    drawing.sorting.criteria = SortCriteria::CommonTransparent;
    context.DrawRenderers(cull, drawing, FilteringSettings::Transparent());
    context.Submit();
}
