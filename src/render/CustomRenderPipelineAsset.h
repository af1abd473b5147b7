// The settings of the game's own pipeline: how finely, with which shadows and in which mode everything is drawn.
#pragma once

#include "render/CustomPostProcessingStack.h"

class CustomRenderPipelineAsset : public engine::PipelineAsset {
public:
    enum class ShadowMapSize { _256 = 256, _512 = 512, _1024 = 1024, _2048 = 2048, _4096 = 4096 };
    enum class ShadowCascades { Zero = 0, Two = 2, Four = 4 };
    enum class MSAAMode { Off = 1, _2x = 2, _4x = 4, _8x = 8 };
    enum class PipeLineName {
        Empty = 0,
        Reference,
        Custom,
        ReferenceWithLightweightForward,
        CustomWithLightweightForward,
        CustomWithApproximate,
        CustomWithWBOIT,
        CustomWithOIT
    };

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
    PipeLineName WhichPipeline = PipeLineName::Empty;
    // Read with every picture, in the mode CustomWithApproximate.
    bool FashionDepthPass = true, FashionOpaquePass = true, FashionTransparentBackPass = true,
         FashionTransparentFrontPass = true;

    std::unique_ptr<engine::RenderPipeline> CreatePipeline() override;
    bool HasLODCrossFading() const { return supportLODCrossFading; }
    bool HasShadowCascades() const { return shadowCascades != ShadowCascades::Zero; }
};
