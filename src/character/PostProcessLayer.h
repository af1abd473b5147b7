// Sits beside the stage's camera and says how smooth the avatar's outline is drawn: the finest hair and every strap
// show stairs without it.
#pragma once

#include "engine/gpu/Camera.h"

class PostProcessLayer : public engine::Component {
    DESCRIBED(PostProcessLayer)
public:
    enum class AntialiasingMode { None, FourSamples };
    AntialiasingMode antialiasingMode = AntialiasingMode::None;

    // How many the camera draws for each pixel when the pipeline's settings ask for `samples`.
    static int SamplesOf(const engine::Camera& camera, int samples);
    // The pixels in which she stands when each is drawn with one sample only: her outline has to be smoothed there
    // afterwards. Empty when it needn't.
    static engine::Rect StairsOf(const engine::Camera& camera);
};
