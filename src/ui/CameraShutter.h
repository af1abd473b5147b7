// The blink of a camera: two pictures close over the screen and open again. A button of a scene may start it.
#pragma once

#include <functional>

#include "engine/scene/Component.h"

namespace engine {
class Image;
}

class CameraShutter : public engine::Component {
    DESCRIBED(CameraShutter)
public:
    engine::Ref<engine::Image> ShutterLeft, ShutterRight;          // shown by their fill amount
    float CloseSpeed = 0.15f, HoldTime = 0.05f, OpenSpeed = 0.2f;  // seconds
    float ShutterValue = 1;                                        // how much of each picture the closed shutter shows

    // `closeCallback` when it is about to open again, `completeCallback` when it is open.
    void DoShut(std::function<void()> closeCallback, std::function<void()> completeCallback);
    void DoShut() { DoShut(nullptr, nullptr); }
};
