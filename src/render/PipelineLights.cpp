/*
 * Turns the visible lights in `cull` into arrays of sixteen places for shaders and draws the
 * shadows that go with them. For a picture with shadows ConfigureLights comes first: it writes the
 * arrays, counts the tiles and decides whether light 0 gets cascades, and both shadow passes build
 * on that. They record into shadowBuffer, which is handed to the context and emptied before each
 * draw of casters, so that the draw meets the right target and matrices. RenderShadows still
 * changes shadowData and so publishes it itself, while PublishLights sends the other light arrays.
 */
#include "render/PipelineLights.h"

using namespace engine;

namespace {

const PropertyId cascadedShadowsHardKeyword("_CASCADED_SHADOWS_HARD"),
    cascadedShadowsSoftKeyword("_CASCADED_SHADOWS_SOFT"), shadowsHardKeyword("_SHADOWS_HARD"),
    shadowsSoftKeyword("_SHADOWS_SOFT"), shadowmaskKeyword("_SHADOWMASK"),
    distanceShadowmaskKeyword("_DISTANCE_SHADOWMASK"), subtractiveLightingKeyword("_SUBTRACTIVE_LIGHTING");

// By the channel that a light was baked into, plus one.
constexpr float occlusionMasks[5][4] = {{-1, 0, 0, 0}, {1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

// The third column is the light's forward axis; negated, it points from a lit place towards the
// light.
Vec4 Backwards(const VisibleLight& light) {
    const Vec4 forward = light.localToWorld[2];
    return {-forward.x, -forward.y, -forward.z, forward.w};
}
// From the world to 0..1 across and into the shadow's picture.
Mat4 CalculateWorldToShadowMatrix(const Mat4& view, const Mat4& projection) {
    // Read from right to left: projection gives -1..1, halving gives -0.5..0.5, and the shift
    // gives 0..1, so -1 becomes 0 and 0 becomes 0.5, for depth as well.
    return glm::translate(Mat4(1), Vec3(0.5f)) * glm::scale(Mat4(1), Vec3(0.5f)) * projection * view;
}
Vec4 SizeData(int size) {
    return {1.f / float(size), 1.f / float(size), float(size), float(size)};
}
ShadowSettings Casters(const CullResults& cull, int light, const ShadowSplit& split) {
    return {&cull, light, {split.sphere, {}}};
}

}  // namespace

// Strength and softness, and one more tile counted. All zeros mean no shadow, either because the
// light has none or because nothing in view casts one; RenderShadows skips such lights by x.
Vec4 PipelineLights::ConfigureShadows(int index, const Light& light) {
    Bounds bounds;
    if (light.shadows == LightShadows::None || !cull.GetShadowCasterBounds(index, bounds)) return Vec4(0);
    ++shadowTileCount;
    return {light.shadowStrength, light.shadows == LightShadows::Soft ? 1 : 0, 0, 0};
}

void PipelineLights::Write(size_t at, const VisibleLight& light) {
    visibleLightColors[at] = {light.finalColor.r, light.finalColor.g, light.finalColor.b, light.finalColor.a};
    // For lights without a cone z = 0 and w = 1 stay, so that cosine * z + w is 1 at every angle.
    // A directional light also keeps x = 0, as it has no range.
    Vec4& attenuation = visibleLightAttenuations[at] = {0, 0, 0, 1};
    if (light.type == LightType::Directional) {
        visibleLightDirectionsOrPositions[at] = Backwards(light);
        return;
    }
    visibleLightDirectionsOrPositions[at] = light.localToWorld[3];
    // A range of 10 gives 0.01. The lower bound prevents a division by zero when the range is 0.
    attenuation.x = 1 / std::max(light.range * light.range, 0.00001f);
    if (light.type != LightType::Spot) return;
    visibleLightSpotDirections[at] = Backwards(light);
    // The factor is pi / 360: it halves the full cone angle and turns degrees into radians. A spot
    // of 60 degrees gives 30 to the side, with a cosine of about 0.866.
    const float outer = light.spotAngle * 0.008726646f, outerCos = std::cos(outer);
    const float innerCos = std::cos(std::atan(std::tan(outer) * 0.71875f));
    // Scale and offset make cosine * z + w run from 0 at the outer edge to 1 at the inner one. For
    // 60 degrees the cosines are about 0.866 and 0.924, so z is about 17.4 and w about -15. The
    // bound keeps z at 1000 or less for very narrow cones.
    attenuation.z = 1 / std::max(innerCos - outerCos, 0.001f);
    attenuation.w = -outerCos * attenuation.z;
}

void PipelineLights::ConfigureLights(CommandBuffer& cameraBuffer) {
    shadowTileCount = 0;
    mainLightExists = false;
    bool masked = false, subtractive = false;
    const int count = int(cull.visibleLights.size());
    for (int i = 0; i < std::min(count, maxVisibleLights); ++i) {
        const VisibleLight& light = cull.visibleLights[size_t(i)];
        const size_t at = size_t(i);
        const BakedLight& baked = light.light->baked;
        // The clamp keeps the row within 0..4: channel -1 takes the first row, channel 2 the
        // fourth, {0, 0, 1, 0}.
        const float* mask = occlusionMasks[std::clamp(baked.occlusionChannel, -1, 3) + 1];
        visibleLightOcclusionMasks[at] = {mask[0], mask[1], mask[2], mask[3]};
        if (baked.kind == BakedLight::Mixed) {
            // One mixed light of this mode is enough to turn the mask on for the whole picture.
            masked |= baked.mode == BakedLight::ShadowMask;
            if (baked.mode == BakedLight::Subtractive) {
                subtractive = true;
                cameraBuffer.SetGlobalColor("_SubtractiveShadowColor",
                                            Rendering::ToLinear(Rendering::subtractiveShadowColor));
            }
        }
        Write(at, light);
        Vec4 shadow(0);
        if (light.type == LightType::Directional) {
            shadow = ConfigureShadows(i, *light.light);
            // Marks the light as directional for RenderShadows, which later puts the tile's column
            // in the same place.
            shadow.z = 1;
            // Only the first light can have cascades. They are drawn into a picture of their own,
            // so the tile that ConfigureShadows has just counted is given back.
            if (i == 0 && shadow.x > 0 && shadowCascades >= 1) {
                mainLightExists = true;
                --shadowTileCount;
            }
        } else if (light.type == LightType::Spot) {
            shadow = ConfigureShadows(i, *light.light);
        } else {
            // Write sets no direction for a point light; without this the place would keep that of
            // an earlier spot.
            visibleLightSpotDirections[at] = Vec4(1);
        }
        shadowData[at] = shadow;
    }
    cameraBuffer.SetKeyword(shadowmaskKeyword, masked && !Rendering::distanceShadowMask);
    cameraBuffer.SetKeyword(distanceShadowmaskKeyword, masked && Rendering::distanceShadowMask);
    cameraBuffer.SetKeyword(subtractiveLightingKeyword, subtractive);
    ListLights(mainLightExists);
}

// Those with shadows of their own and those beyond the last place are in no object's list.
void PipelineLights::ListLights(bool withoutFirst) {
    std::vector<int> lights = cull.GetLightIndexMap();
    // Nothing to take out, so the map stays as it was made.
    if (!withoutFirst && lights.size() <= maxVisibleLights) return;
    // The place in the map is the light's index, and -1 takes it out. There is a first entry here,
    // since withoutFirst is true only when light 0 has cascades.
    if (withoutFirst) lights[0] = -1;
    for (size_t i = maxVisibleLights; i < lights.size(); ++i) lights[i] = -1;
    cull.SetLightIndexMap(std::move(lights));
}

void PipelineLights::ConfigurePlainLights() {
    size_t i = 0;
    for (; i < std::min<size_t>(cull.visibleLights.size(), maxVisibleLights); ++i) Write(i, cull.visibleLights[i]);
    // Black is enough to silence an unused place, so the other arrays may keep old values there.
    for (; i < maxVisibleLights; ++i) visibleLightColors[i] = Vec4(0);
    ListLights(false);
}

void PipelineLights::PublishPlainLights(CommandBuffer& cameraBuffer) const {
    static const PropertyId colors("_VisibleLightColors"), places("_VisibleLightDirectionsOrPositions"),
        attenuations("_VisibleLightAttenuations"), directions("_VisibleLightSpotDirections");
    cameraBuffer.SetGlobalVectorArray(colors, visibleLightColors);
    cameraBuffer.SetGlobalVectorArray(places, visibleLightDirectionsOrPositions);
    cameraBuffer.SetGlobalVectorArray(attenuations, visibleLightAttenuations);
    cameraBuffer.SetGlobalVectorArray(directions, visibleLightSpotDirections);
}
void PipelineLights::PublishLights(CommandBuffer& cameraBuffer) const {
    static const PropertyId masks("_VisibleLightOcclusionMasks");
    PublishPlainLights(cameraBuffer);
    cameraBuffer.SetGlobalVectorArray(masks, visibleLightOcclusionMasks);
}

// Only records the commands; the caller must run them. Returns null, with nothing recorded, when
// there is no texture to be had.
std::shared_ptr<RenderTexture> PipelineLights::SetShadowRenderTarget() {
    auto map = RenderTexture::GetTemporary(shadowMapSize, shadowMapSize, 16, TargetFormat::ShadowMap);
    if (!map) return nullptr;
    map->filterMode = FilterMode::Bilinear;
    map->wrapMode = WrapMode::Clamp;
    shadowBuffer.SetRenderTarget(map, LoadAction::DontCare);
    shadowBuffer.ClearRenderTarget(true, false, Color::Clear);
    return map;
}

Vec2 PipelineLights::ConfigureShadowTile(int tile, int split, float size) {
    // Tiles fill row by row: tile 5 in a split of 3 is column 2, row 1. The caller gets column and
    // row, not pixels.
    const Vec2 place(float(tile % split), float(tile / split));
    const Rect area(place.x * size, place.y * size, size, size);
    shadowBuffer.SetViewport(area);
    // A border stays clear, so that soft edges don't read the neighbour's.
    shadowBuffer.EnableScissorRect({area.x + 4, area.y + 4, size - 8, size - 8});
    return place;
}

// Call it only when mainLightExists, for it reads light 0 without asking. The picture is always
// cut two by two, even for fewer cascades, and there is room for four culling spheres, so
// shadowCascades must not exceed 4.
void PipelineLights::RenderCascadedShadows(RenderContext& context) {
    const float tileSize = float(shadowMapSize / 2);
    const Light& light = *cull.visibleLights[0].light;
    auto run = [&] {
        context.ExecuteCommandBuffer(shadowBuffer);
        // Emptied at once, or the next run would carry out the same commands again.
        shadowBuffer.Clear();
    };
    cascadedShadowMap = SetShadowRenderTarget();
    if (!cascadedShadowMap) {  // no memory: a picture without these shadows
        // Otherwise the keywords could still be on from an earlier picture.
        shadowBuffer.DisableKeyword(cascadedShadowsHardKeyword);
        shadowBuffer.DisableKeyword(cascadedShadowsSoftKeyword);
        return run();
    }
    shadowBuffer.BeginSample("Render Shadows");
    shadowBuffer.SetGlobalFloat("_ShadowBias", light.shadowBias);
    for (int i = 0; i < shadowCascades; ++i) {
        Mat4 view(1), projection(1);
        ShadowSplit split;
        cull.ComputeDirectionalShadow(0, i, shadowCascades, shadowCascadeSplit, int(tileSize), light.shadowNearPlane,
                                      view, projection, split);
        const Vec2 tile = ConfigureShadowTile(i, 2, tileSize);
        shadowBuffer.SetViewProjectionMatrices(view, projection);
        // Target, viewport and matrices must reach the context before the casters are drawn.
        run();
        const Vec4 sphere = split.sphere;
        // The radius is squared so that it can be compared with a squared distance, without a
        // root.
        cascadeCullingSpheres[size_t(i)] = {sphere.x, sphere.y, sphere.z, sphere.w * sphere.w};
        context.DrawShadows(Casters(cull, 0, split));
        // Shrinks 0..1 to a quarter of the picture and leaves depth alone. Cascade 3 lies at
        // column 1, row 1 and so covers 0.5..1 both ways.
        const Mat4 toTile = glm::translate(Mat4(1), Vec3(tile * 0.5f, 0)) * glm::scale(Mat4(1), Vec3(0.5f, 0.5f, 1));
        worldToShadowCascadeMatrices[size_t(i)] = toTile * CalculateWorldToShadowMatrix(view, projection);
    }
    shadowBuffer.DisableScissorRect();
    shadowBuffer.SetGlobalTexture("_CascadedShadowMap", TargetId(cascadedShadowMap));
    shadowBuffer.SetGlobalVectorArray("_CascadeCullingSpheres", cascadeCullingSpheres);
    shadowBuffer.SetGlobalMatrixArray("_WorldToShadowCascadeMatrices", worldToShadowCascadeMatrices);
    shadowBuffer.SetGlobalVector("_CascadedShadowMapSize", SizeData(shadowMapSize));
    shadowBuffer.SetGlobalFloat("_CascadedShadowStrength", light.shadowStrength);
    const bool hard = light.shadows == LightShadows::Hard;
    shadowBuffer.SetKeyword(cascadedShadowsHardKeyword, hard);
    shadowBuffer.SetKeyword(cascadedShadowsSoftKeyword, !hard);
    shadowBuffer.EndSample("Render Shadows");
    run();
}

void PipelineLights::RenderShadows(RenderContext& context) {
    // The smallest square grid that holds all tiles, up to 4 by 4 for sixteen lights. Five tiles
    // need a split of 3, which in a picture of 1024 makes them 341 wide.
    const int split = shadowTileCount <= 1 ? 1 : shadowTileCount <= 4 ? 2 : shadowTileCount <= 9 ? 3 : 4;
    const float tileSize = float(shadowMapSize / split), tileScale = 1 / float(split);
    globalShadowData.x = tileScale;
    auto run = [&] {
        context.ExecuteCommandBuffer(shadowBuffer);
        shadowBuffer.Clear();
    };
    shadowMap = SetShadowRenderTarget();
    if (!shadowMap) {
        shadowBuffer.DisableKeyword(shadowsHardKeyword);
        shadowBuffer.DisableKeyword(shadowsSoftKeyword);
        return run();
    }
    shadowBuffer.BeginSample("Render Shadows");
    run();
    int tile = 0;
    bool hard = false, soft = false;
    const int count = std::min(int(cull.visibleLights.size()), maxVisibleLights);
    for (int i = mainLightExists ? 1 : 0; i < count; ++i) {
        Vec4& data = shadowData[size_t(i)];
        if (data.x <= 0) continue;
        const Light& light = *cull.visibleLights[size_t(i)].light;
        Mat4 view, projection;
        ShadowSplit splitData;
        // Here z is still the mark for directional lights. They get one cascade that takes the
        // whole range.
        const bool known = data.z > 0
                               ? cull.ComputeDirectionalShadow(i, 0, 1, {1, 0, 0}, int(tileSize), light.shadowNearPlane,
                                                               view, projection, splitData)
                               : cull.ComputeSpotShadow(i, view, projection, splitData);
        if (!known) {
            // No matrices for this light: with strength 0 it counts as unshadowed when the array
            // is published below, and the next light takes the tile.
            data.x = 0;
            continue;
        }
        const Vec2 place = ConfigureShadowTile(tile, split, tileSize) * tileScale;
        // Column and row as parts of the picture: tile 3 in a split of 2 gives 0.5 and 0.5. This
        // overwrites the directional mark, so ConfigureLights must run again before the next call.
        data.z = place.x, data.w = place.y;
        shadowBuffer.SetViewProjectionMatrices(view, projection);
        shadowBuffer.SetGlobalFloat("_ShadowBias", light.shadowBias);
        run();
        context.DrawShadows(Casters(cull, i, splitData));
        // Unlike the cascades' matrices, this one leaves out the tile; its offset is in shadowData
        // and its scale in globalShadowData.x.
        worldToShadowMatrices[size_t(i)] = CalculateWorldToShadowMatrix(view, projection);
        ++tile;
        (data.y > 0 ? soft : hard) = true;
    }
    shadowBuffer.DisableScissorRect();
    shadowBuffer.SetGlobalTexture("_ShadowMap", TargetId(shadowMap));
    shadowBuffer.SetGlobalMatrixArray("_WorldToShadowMatrices", worldToShadowMatrices);
    shadowBuffer.SetGlobalVectorArray("_ShadowData", shadowData);
    shadowBuffer.SetGlobalVector("_ShadowMapSize", SizeData(shadowMapSize));
    // Hard and soft lights can share this picture, so both keywords may be on together.
    shadowBuffer.SetKeyword(shadowsHardKeyword, hard);
    shadowBuffer.SetKeyword(shadowsSoftKeyword, soft);
    shadowBuffer.EndSample("Render Shadows");
    run();
}

void PipelineLights::ReleaseShadowMaps() {
    for (auto* map : {&shadowMap, &cascadedShadowMap}) {
        // The member is emptied as its texture goes back, so a second call does nothing.
        if (*map) RenderTexture::ReleaseTemporary(std::exchange(*map, nullptr));
    }
}
