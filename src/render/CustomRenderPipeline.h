// The pipeline that the game ships. The panels, the backdrop and the avatar all go through it, the lowest camera first,
// and a camera above others leaves their picture where it is.
#pragma once

#include "render/CustomRenderPipelineAsset.h"

class CustomRenderPipeline : public ForwardPipeline {
public:
    using PipeLineName = CustomRenderPipelineAsset::PipeLineName;

    explicit CustomRenderPipeline(std::shared_ptr<CustomRenderPipelineAsset> asset);
    void Render(engine::RenderContext& context, std::vector<engine::Camera*>& cameras) override;

    // What a camera clears: depth, colour.
    static std::pair<bool, bool> GetCameraClearFlag(engine::CameraClear clear);

    void RenderClear(engine::RenderContext& context, engine::Camera& camera);
    void RenderReference(engine::RenderContext& context, engine::Camera& camera);
    void RenderCustom(engine::RenderContext& context, engine::Camera& camera) { RenderOrig(context, camera); }
    // Whoever drew before may have left shadows switched on.
    static void ClearRenderState(engine::CommandBuffer& buffer, engine::RenderContext& context);

private:
    std::pair<bool, bool> ClearsOf(engine::CameraClear clear) const override { return GetCameraClearFlag(clear); }
    const char* SecondPass() const override;
    void AfterTransparent(engine::RenderContext& context, const engine::Camera& camera,
                          uint32_t perObjectData) override;

    std::shared_ptr<CustomRenderPipelineAsset> PipeLineAsset;
    PipeLineName PipeToUse;
    engine::CommandBuffer cmd{"Reference"};
};
