#include "character/PostProcessLayer.h"

#include "engine/gpu/Graphics.h"

using namespace engine;

void PostProcessLayer::Describe(TypeBuilder<PostProcessLayer>& type) {
    type.Base<Component>();
    FIELDS(antialiasingMode);
}

int PostProcessLayer::SamplesOf(const Camera& camera, int samples) {
    if (!camera.allowMSAA) return 1;
    const auto* layer = camera.GetComponent<PostProcessLayer>();
    const bool smooth = layer && layer->Enabled() && layer->antialiasingMode == AntialiasingMode::FourSamples;
    // A picture of its own, such as a photo, says itself how many it has.
    return smooth && !Live(camera.targetTexture) ? std::max(samples, 4) : samples;
}

Rect PostProcessLayer::StairsOf(const Camera& camera) {
    const auto* layer = camera.GetComponent<PostProcessLayer>();
    if (!layer || !layer->Enabled() || Live(camera.targetTexture) || Graphics::AntiAliasing() > 1) return {};
    return camera.PixelRect();
}
