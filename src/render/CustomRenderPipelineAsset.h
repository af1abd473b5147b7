// The settings of the pipeline that the game ships: how finely, with which shadows and in which mode everything is
// drawn.
#pragma once

#include "render/ForwardPipeline.h"

class CustomRenderPipelineAsset : public engine::PipelineAsset, public ForwardPipelineSettings {
public:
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

    PipeLineName WhichPipeline = PipeLineName::Empty;
    // Read with every picture, in the mode CustomWithApproximate.
    bool FashionDepthPass = true, FashionOpaquePass = true, FashionTransparentBackPass = true,
         FashionTransparentFrontPass = true;

    std::unique_ptr<engine::RenderPipeline> CreatePipeline() override;
};
