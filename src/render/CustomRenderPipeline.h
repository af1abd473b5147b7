// The game's own pipeline: draws every camera with lights, shadows and effects, off screen where size, samples or
// effects ask for it. The panels, the backdrop and the avatar all go through it, the lowest camera first.
#pragma once

#include "render/CustomRenderPipelineAsset.h"
#include "render/PipelineLights.h"

class CustomRenderPipeline : public engine::RenderPipeline, PipelineLights {
public:
    using PipeLineName = CustomRenderPipelineAsset::PipeLineName;

    // `cascades` and `split` are those of the settings' choice of two or four.
    CustomRenderPipeline(std::shared_ptr<CustomRenderPipelineAsset> asset, int cascades, engine::Vec3 split);
    void Render(engine::RenderContext& context, std::vector<engine::Camera*>& cameras) override;

    static void SortCameras(std::vector<engine::Camera*>& cameras);
    // What a camera clears: depth, colour.
    static std::pair<bool, bool> GetCameraClearFlag(engine::CameraClear clear);

    void RenderClear(engine::RenderContext& context, engine::Camera& camera);
    void RenderReference(engine::RenderContext& context, engine::Camera& camera);
    void RenderCustom(engine::RenderContext& context, engine::Camera& camera);
    // For trials: everything that only older shaders know, in the colour of errors.
    void DrawDefaultPipeline(engine::RenderContext& context, engine::Camera& camera);
    // Whoever drew before may have left shadows switched on.
    static void ClearRenderState(engine::CommandBuffer& buffer, engine::RenderContext& context);

private:
    static constexpr int DitherFrames = 16;

    void ConfigureDitherAnimation(float speed);
    void ConfigureDitherPattern(engine::RenderContext& context);
    void RecordClear(engine::CommandBuffer& buffer, const engine::Camera& camera) const;
    void Execute(engine::RenderContext& context, engine::CommandBuffer& buffer) const;
    void DrawFashionPasses(engine::RenderContext& context, const engine::Camera& camera, uint32_t perObjectData);

    std::shared_ptr<CustomRenderPipelineAsset> PipeLineAsset;
    PipeLineName PipeToUse;
    bool EnableDynamicBatching, EnableInstancing, allowHDR;
    std::shared_ptr<CustomPostProcessingStack> defaultStack;
    float renderScale, shadowDistance;
    int msaaSamples;

    std::shared_ptr<engine::Texture> ditherTexture;
    float ditherAnimationFrameDuration = 0;
    std::array<engine::Vec4, DitherFrames> ditherSTs{};
    double lastDitherTime = 0;
    int ditherSTIndex = -1;

    engine::CommandBuffer cameraBuffer{"Render Camera"}, postProcessingBuffer{"Post-Processing"}, cmd{"Reference"};
    std::shared_ptr<engine::Material> errorMaterial;
};
