// Light and shadow of one camera's picture: the visible lights as the arrays that shaders read, the main light's
// shadows in up to four cascades, those of the others in tiles of a second picture. The base of pipelines that light
// the avatar.
#pragma once

#include "engine/gpu/RenderPipeline.h"

class PipelineLights {
protected:
    static constexpr int maxVisibleLights = 16;
    using Vectors = std::array<engine::Vec4, maxVisibleLights>;

    // After `cull` has been filled. What else belongs to the picture is written into the camera's buffer.
    void ConfigureLights(engine::CommandBuffer& cameraBuffer);
    void PublishLights(engine::CommandBuffer& cameraBuffer) const;
    void RenderCascadedShadows(engine::RenderContext& context);
    void RenderShadows(engine::RenderContext& context);
    void ReleaseShadowMaps();
    // Without shadows and baked light; places after the last light are dark.
    void ConfigurePlainLights();
    void PublishPlainLights(engine::CommandBuffer& cameraBuffer) const;

    engine::CullResults cull;
    bool mainLightExists = false;  // the first light has cascades
    int shadowTileCount = 0;       // lights with a tile

    int shadowMapSize = 1024, shadowCascades = 4;
    engine::Vec3 shadowCascadeSplit{0};
    engine::Vec4 globalShadowData{0};  // scale of a tile, 1 / range of fading, where fading ends

private:
    // Colour, place or direction, reach and cone; the direction of a spot.
    void Write(size_t at, const engine::VisibleLight& light);
    void ListLights(bool withoutFirst);
    engine::Vec4 ConfigureShadows(int index, const engine::Light& light);
    std::shared_ptr<engine::RenderTexture> SetShadowRenderTarget();
    engine::Vec2 ConfigureShadowTile(int tile, int split, float size);

    Vectors visibleLightColors{}, visibleLightDirectionsOrPositions{}, visibleLightAttenuations{},
        visibleLightSpotDirections{}, visibleLightOcclusionMasks{};
    Vectors shadowData{};  // strength, soft, column and row of the tile
    std::array<engine::Mat4, maxVisibleLights> worldToShadowMatrices{};
    std::array<engine::Mat4, 5> worldToShadowCascadeMatrices{};
    std::array<engine::Vec4, 4> cascadeCullingSpheres{};
    std::shared_ptr<engine::RenderTexture> shadowMap, cascadedShadowMap;
    engine::CommandBuffer shadowBuffer{"Render Shadows"};
};
