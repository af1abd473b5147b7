// Effects over the picture of one camera: stripes of depth after the opaque things, softer lights and blur at the end.
// A camera with a CustomPipelineCamera has a stack of its own, or none; the others take that of the pipeline's
// settings.
#pragma once

#include "engine/gpu/RenderPipeline.h"

class CustomPostProcessingStack : public engine::Asset {
public:
    enum Pass { Copy = 0, Blur, DepthStripes, ToneMapping, EdgeMarks, Edges };

    int blurStrength = 0;  // how many times
    bool depthStripes = false;
    bool toneMapping = false;
    float toneMappingRange = 100;

    bool NeedsDepth() const { return depthStripes; }

    // Both only write steps down. The ids are those of the caller's temporary targets; the last effect draws into the
    // camera's own target.
    void RenderAfterOpaque(engine::CommandBuffer& buffer, engine::PropertyId color, engine::PropertyId depth, int width,
                           int height, int samples, engine::TargetFormat format);
    void RenderAfterTransparent(engine::CommandBuffer& buffer, engine::PropertyId color, engine::PropertyId depth,
                                int width, int height, int samples, engine::TargetFormat format);

    // Stairs along outlines become soft, in the camera's own target and within these pixels of it. For devices that
    // can't afford more than one sample for each pixel.
    static void SmoothEdges(engine::CommandBuffer& buffer, const engine::Rect& pixels);

private:
    static void InitializeStatic();
    static void Blit(engine::CommandBuffer& buffer, const engine::TargetId& source, const engine::TargetId& target,
                     Pass pass);
    void ToneMap(engine::CommandBuffer& buffer, const engine::TargetId& source, const engine::TargetId& target) const;
    void BlurImage(engine::CommandBuffer& buffer, engine::PropertyId image, int width, int height) const;

    static inline std::shared_ptr<engine::Mesh> fullScreenTriangle;
    static inline std::shared_ptr<engine::Material> material;
};

class CustomPipelineCamera : public engine::Component {
    DESCRIBED(CustomPipelineCamera)
public:
    std::shared_ptr<CustomPostProcessingStack> postProcessingStack;
    const std::shared_ptr<CustomPostProcessingStack>& PostProcessingStack() const { return postProcessingStack; }
};
