// Gives the dispatcher its turn in every frame. One stands first in the game's first scene: the thread that wakes it is
// the main thread from then on.
#pragma once

#include "engine/scene/Component.h"

class UIThreadDispatcherRunner : public engine::Component {
    DESCRIBED(UIThreadDispatcherRunner)
public:
    bool UseDispatchThreshold = true;
    float DispatchThreshold = 0.05f;
    int YieldSliceCount = 5;
    bool PauseUpdate = false;

    void OnCreated() override;
    void OnUpdate() override;
    void OnPause(bool paused) override;
    void OnDestroyed() override;
};
