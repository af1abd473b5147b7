/*
 * Draws the cameras in the order of their depth, in the mode that the asset held when the pipeline
 * was made: just a clear, a short run of opaque things, sky and transparent things, or the full
 * path of the base class. That path calls back here for the clear flags, the second shader pass
 * and the steps after the transparent things. The short ways record into a buffer of their own,
 * run it before they draw, and submit once for each camera.
 */
#include "render/CustomRenderPipeline.h"

using namespace engine;

std::unique_ptr<RenderPipeline> CustomRenderPipelineAsset::CreatePipeline() {
    return std::make_unique<CustomRenderPipeline>(
        std::static_pointer_cast<CustomRenderPipelineAsset>(shared_from_this()));
}

// The base class reads the asset before it is moved into the member, and the mode is then copied
// from that member, so PipeLineAsset must stay declared ahead of PipeToUse. A later change of
// WhichPipeline shows only in a new pipeline.
CustomRenderPipeline::CustomRenderPipeline(std::shared_ptr<CustomRenderPipelineAsset> asset)
    : ForwardPipeline(*asset), PipeLineAsset(std::move(asset)), PipeToUse(PipeLineAsset->WhichPipeline) {
    UseSamples(int(PipeLineAsset->MSAA));
}

const char* CustomRenderPipeline::SecondPass() const {
    const bool two = PipeToUse == PipeLineName::ReferenceWithLightweightForward ||
                     PipeToUse == PipeLineName::CustomWithLightweightForward;
    return two ? "LightweightForward" : nullptr;
}

std::pair<bool, bool> CustomRenderPipeline::GetCameraClearFlag(CameraClear clear) {
    // Exact matches, not bits as in the base class: a solid colour leaves depth alone, depth
    // leaves colour alone, and the other kinds clear nothing.
    return {clear == CameraClear::Depth, clear == CameraClear::SolidColor};
}

void CustomRenderPipeline::Render(RenderContext& context, std::vector<Camera*>& cameras) {
    using enum PipeLineName;
    SortCameras(cameras);
    const bool plain = PipeToUse == Reference || PipeToUse == ReferenceWithLightweightForward;
    if (PipeToUse < Empty || PipeToUse > CustomWithOIT) return;
    // Once for each picture, not for each camera, so that all cameras in it share one pattern.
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

void CustomRenderPipeline::RenderReference(RenderContext& context, Camera& camera) {
    CullParams params;
    if (!camera.GetCullingParameters(params)) return;
    context.Cull(params, cull);
    context.SetupCameraProperties(camera);
    RecordClear(cmd, camera);
    ClearRenderState(cmd, context);
    // ClearRenderState runs the commands but leaves them in the buffer; without this the next
    // camera would repeat them.
    cmd.Clear();
    DrawingSettings drawing = Drawing("SRPDefaultUnlit", SortCriteria::CommonOpaque);
    if (SecondPass()) drawing.SetPassTag(1, SecondPass());
    context.DrawRenderers(cull, drawing, FilteringSettings::Opaque());
    context.DrawSkybox(camera);
    // Transparent things come after the sky because they blend with what is already behind them.
    drawing.sorting.criteria = SortCriteria::CommonTransparent;
    context.DrawRenderers(cull, drawing, FilteringSettings::Transparent());
    context.Submit();
}

void CustomRenderPipeline::AfterTransparent(RenderContext& context, const Camera& camera, uint32_t perObjectData) {
    if (PipeToUse != PipeLineName::CustomWithApproximate) return;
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
    // This replaces pass 0 of the same settings, so each tag has to be set before the draws that
    // belong to it.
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

void CustomRenderPipeline::ClearRenderState(CommandBuffer& buffer, RenderContext& context) {
    ForgetShadows(buffer);
    context.ExecuteCommandBuffer(buffer);
}
