// What the game's pipelines have in common: each camera gets lights, shadows and effects, off screen where size,
// samples or effects ask for it. They differ in what a camera clears and in which steps they add.
#pragma once

#include "render/CustomPostProcessingStack.h"
#include "render/PipelineLights.h"

struct ForwardPipelineSettings {
    enum class ShadowMapSize { _256 = 256, _512 = 512, _1024 = 1024, _2048 = 2048, _4096 = 4096 };
    enum class ShadowCascades { Zero = 0, Two = 2, Four = 4 };
    enum class MSAAMode { Off = 1, _2x = 2, _4x = 4, _8x = 8 };

    bool dynamicBatching = false, instancing = false;
    float renderScale = 1;
    MSAAMode MSAA = MSAAMode::Off;
    bool allowHDR = false;
    std::shared_ptr<CustomPostProcessingStack> defaultStack;
    std::shared_ptr<engine::Texture> ditherTexture;
    float ditherAnimationSpeed = 30;  // patterns a second
    bool supportLODCrossFading = true;
    ShadowMapSize shadowMapSize = ShadowMapSize::_1024;
    float shadowDistance = 100, shadowFadeRange = 1;
    ShadowCascades shadowCascades = ShadowCascades::Four;
    float twoCascadesSplit = 0.25f;
    engine::Vec3 fourCascadesSplit{0.067f, 0.2f, 0.467f};

    bool HasLODCrossFading() const { return supportLODCrossFading; }
    bool HasShadowCascades() const { return shadowCascades != ShadowCascades::Zero; }
};

class ForwardPipeline : public engine::RenderPipeline, protected PipelineLights {
public:
    explicit ForwardPipeline(const ForwardPipelineSettings& settings);

    static void SortCameras(std::vector<engine::Camera*>& cameras);
    // For trials: everything that only older shaders know, in the colour of errors.
    void DrawDefaultPipeline(engine::RenderContext& context, engine::Camera& camera);

protected:
    // Depth and colour.
    virtual std::pair<bool, bool> ClearsOf(engine::CameraClear clear) const;
    virtual CustomPostProcessingStack* StackOf(const engine::Camera& camera) const;
    // A second pass of the shaders that the main steps draw; none: only "SRPDefaultUnlit".
    virtual const char* SecondPass() const { return nullptr; }
    virtual void AfterTransparent(engine::RenderContext&, const engine::Camera&, uint32_t /*perObjectData*/) {}

    void RenderOrig(engine::RenderContext& context, engine::Camera& camera);
    void ConfigureDitherPattern(engine::RenderContext& context);
    void RecordClear(engine::CommandBuffer& buffer, const engine::Camera& camera) const;
    // For pictures without shadows: the pipeline before may have left its own switched on.
    static void ForgetShadows(engine::CommandBuffer& buffer);
    static void Execute(engine::RenderContext& context, engine::CommandBuffer& buffer);
    static engine::DrawingSettings Drawing(const char* tag, engine::SortCriteria criteria);
    // What the device can't do is lowered.
    void UseSamples(int samples);

    engine::CommandBuffer cameraBuffer{"Render Camera"}, postProcessingBuffer{"Post-Processing"};

private:
    static constexpr int DitherFrames = 16;
    void ConfigureDitherAnimation(float speed);
    bool PrepareLights(engine::RenderContext& context);
    engine::DrawingSettings Opaque(const char* tag) const;
    void RenderDepth(engine::RenderContext& context);

    bool EnableDynamicBatching, EnableInstancing, allowHDR;
    std::shared_ptr<CustomPostProcessingStack> defaultStack;
    float renderScale, shadowDistance;
    int msaaSamples = 1;

    std::shared_ptr<engine::Texture> ditherTexture;
    float ditherAnimationFrameDuration = 0;
    std::array<engine::Vec4, DitherFrames> ditherSTs{};
    double lastDitherTime = 0;
    int ditherSTIndex = -1;
    std::shared_ptr<engine::Material> errorMaterial;
};
