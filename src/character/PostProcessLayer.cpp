#include "character/PostProcessLayer.h"

using namespace engine;

void PostProcessLayer::Describe(TypeBuilder<PostProcessLayer>& type) {
    type.Base<Component>();
    FIELDS(antialiasingMode);
}

int PostProcessLayer::SamplesOf(const Camera& camera, int samples) {
    if (!camera.allowMSAA) return 1;
    const auto* layer = camera.GetComponent<PostProcessLayer>();
    // Smooth pictures are drawn aside and cover what is there: not for a camera that draws over the others.
    const bool covers = camera.clear == CameraClear::Skybox || camera.clear == CameraClear::SolidColor;
    const bool smooth = covers && layer && layer->Enabled() && layer->antialiasingMode == AntialiasingMode::FourSamples;
    // A picture of its own, such as a photo, says itself how many it has.
    return smooth && !Live(camera.targetTexture) ? std::max(samples, 4) : samples;
}
