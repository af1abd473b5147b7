// Pipelines that a scene may name in place of the game's own: a lighter one with the same light and effects, one
// without effects, and the smallest, which has lights and nothing else.
#pragma once

#include "render/ForwardPipeline.h"

class CustomLWRPAsset : public engine::PipelineAsset, public ForwardPipelineSettings {
public:
    bool UseReferenceRenderer = false;  // opaque things and sky, without light
    std::unique_ptr<engine::RenderPipeline> CreatePipeline() override;
};

class CustomLWRP : public ForwardPipeline {
public:
    explicit CustomLWRP(const CustomLWRPAsset& asset);
    void Render(engine::RenderContext& context, std::vector<engine::Camera*>& cameras) override;
    void RenderReference(engine::RenderContext& context, engine::Camera& camera);

private:
    bool UseReferenceRenderer;
};

class SuperPipelineAsset : public engine::PipelineAsset {
public:
    using ShadowMapSize = ForwardPipelineSettings::ShadowMapSize;
    using ShadowCascades = ForwardPipelineSettings::ShadowCascades;

    bool dynamicBatching = false, instancing = false;
    ShadowMapSize shadowMapSize = ShadowMapSize::_1024;
    float shadowDistance = 100, shadowFadeRange = 1;
    ShadowCascades shadowCascades = ShadowCascades::Four;
    float twoCascadesSplit = 0.25f;
    engine::Vec3 fourCascadesSplit{0.067f, 0.2f, 0.467f};

    std::unique_ptr<engine::RenderPipeline> CreatePipeline() override;
};

class SuperPipeline : public ForwardPipeline {
public:
    using ForwardPipeline::ForwardPipeline;
    // In the order given.
    void Render(engine::RenderContext& context, std::vector<engine::Camera*>& cameras) override;
    void Render(engine::RenderContext& context, engine::Camera& camera) { RenderOrig(context, camera); }
    // For trials: opaque things and sky, also those with a "BasicPass".
    void RenderReference(engine::RenderContext& context, engine::Camera& camera);

private:
    CustomPostProcessingStack* StackOf(const engine::Camera&) const override { return nullptr; }
};

class SimplePipelineAsset : public engine::PipelineAsset {
public:
    bool dynamicBatching = false, instancing = false;
    std::unique_ptr<engine::RenderPipeline> CreatePipeline() override;
};

class SimplePipeline : public ForwardPipeline {
public:
    explicit SimplePipeline(const SimplePipelineAsset& asset);
    // In the order given.
    void Render(engine::RenderContext& context, std::vector<engine::Camera*>& cameras) override;
    void Render(engine::RenderContext& context, engine::Camera& camera);

private:
    bool EnableDynamicBatching, EnableInstancing;
};
