#include "render/CustomPostProcessingStack.h"

using namespace engine;

static const PropertyId mainTexId("_MainTex"), depthTexId("_DepthTex"), modifierId("_ReinhardModifier"),
    edgesTexId("_EdgesTex"), tempTexId("_CustomPostProcessingStackTempTex"),
    resolvedTexId("_CustomPostProcessingStackResolvedTex");

void CustomPipelineCamera::Describe(TypeBuilder<CustomPipelineCamera>& type) {
    type.Base<Component>();
    FIELDS(postProcessingStack);
}

void CustomPostProcessingStack::InitializeStatic() {
    if (Live(fullScreenTriangle)) return;
    // One triangle larger than the screen: no seam runs through the picture.
    fullScreenTriangle = std::make_shared<Mesh>();
    fullScreenTriangle->name = "Custom Post-Processing Stack Full-Screen Triangle";
    fullScreenTriangle->SetVertices({{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}});
    fullScreenTriangle->SetTriangles({0, 1, 2});
    fullScreenTriangle->UploadMeshData(true);
    material = std::make_shared<Material>(Shader::Find("Hidden/CustomPipeline/PostEffectStack"));
    material->name = "Custom Post-Processing Stack Material";
}

void CustomPostProcessingStack::Blit(CommandBuffer& buffer, const TargetId& source, const TargetId& target, Pass pass) {
    buffer.SetGlobalTexture(mainTexId, source);
    buffer.SetRenderTarget(target, LoadAction::DontCare);
    buffer.DrawMesh(fullScreenTriangle, Mat4(1), material, 0, pass);
}

void CustomPostProcessingStack::RenderAfterOpaque(CommandBuffer& buffer, PropertyId color, PropertyId depth, int width,
                                                  int height, int, TargetFormat format) {
    InitializeStatic();
    if (!depthStripes) return;
    buffer.BeginSample("Depth Stripes");
    buffer.GetTemporaryRT(tempTexId, width, height, 0, FilterMode::Point, format);
    buffer.SetGlobalTexture(depthTexId, TargetId(depth));
    Blit(buffer, color, tempTexId, DepthStripes);
    Blit(buffer, tempTexId, color, Copy);
    buffer.ReleaseTemporaryRT(tempTexId);
    buffer.EndSample("Depth Stripes");
}

void CustomPostProcessingStack::RenderAfterTransparent(CommandBuffer& buffer, PropertyId color, PropertyId, int width,
                                                       int height, int samples, TargetFormat) {
    const TargetId camera = TargetId::CameraTarget();
    if (blurStrength < 1) return toneMapping ? ToneMap(buffer, color, camera) : Blit(buffer, color, camera, Copy);
    if (samples <= 1 && !toneMapping) return BlurImage(buffer, color, width, height);
    buffer.GetTemporaryRT(resolvedTexId, width, height);
    toneMapping ? ToneMap(buffer, color, resolvedTexId) : Blit(buffer, color, resolvedTexId, Copy);
    BlurImage(buffer, resolvedTexId, width, height);
    buffer.ReleaseTemporaryRT(resolvedTexId);
}

void CustomPostProcessingStack::SmoothEdges(CommandBuffer& buffer, const Rect& pixels) {
    constexpr float Reach = 24;  // how far along an edge the effect looks
    InitializeStatic();
    const float width = float(Graphics::Width()), height = float(Graphics::Height());
    const float left = std::max(pixels.x - Reach, 0.f), bottom = std::max(pixels.y - Reach, 0.f);
    const Rect seen{left, bottom, std::min(pixels.XMax() + Reach, width) - left,
                    std::min(pixels.YMax() + Reach, height) - bottom};
    buffer.BeginSample("Edges");
    buffer.GetTemporaryRT(edgesTexId, int(width), int(height));
    buffer.CopyArea(TargetId::CameraTarget(), edgesTexId, seen);
    buffer.SetGlobalTexture(mainTexId, edgesTexId);
    buffer.SetViewport({0, 0, width, height});
    buffer.EnableScissorRect(pixels);
    buffer.ClearRenderTarget(true, false, Color::Clear);
    for (Pass pass : {EdgeMarks, Edges}) buffer.DrawMesh(fullScreenTriangle, Mat4(1), material, 0, pass);
    buffer.ReleaseTemporaryRT(edgesTexId);
    buffer.EndSample("Edges");
}

void CustomPostProcessingStack::ToneMap(CommandBuffer& buffer, const TargetId& source, const TargetId& target) const {
    buffer.BeginSample("Tone Mapping");
    buffer.SetGlobalFloat(modifierId, 1 / (toneMappingRange * toneMappingRange));
    Blit(buffer, source, target, ToneMapping);
    buffer.EndSample("Tone Mapping");
}

void CustomPostProcessingStack::BlurImage(CommandBuffer& buffer, PropertyId image, int width, int height) const {
    buffer.BeginSample("Blur");
    if (blurStrength == 1) {
        Blit(buffer, image, TargetId::CameraTarget(), Blur);
    } else {
        buffer.GetTemporaryRT(tempTexId, width, height);
        int left = blurStrength;
        for (; left > 2; left -= 2) {
            Blit(buffer, image, tempTexId, Blur);
            Blit(buffer, tempTexId, image, Blur);
        }
        if (left == 2) Blit(buffer, image, tempTexId, Blur);
        Blit(buffer, left == 2 ? tempTexId : image, TargetId::CameraTarget(), Blur);
        buffer.ReleaseTemporaryRT(tempTexId);
    }
    buffer.EndSample("Blur");
}
