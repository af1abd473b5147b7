// For developers: how smoothly the game runs and how much memory it holds, in a corner of the screen. The application
// object shows it in developer mode.
#pragma once

#include "engine/ui/Text.h"

class PerformanceText : public engine::Component {
    DESCRIBED(PerformanceText)
public:
    engine::Ref<engine::Text> Line;

    void OnUpdate() override;

private:
    int frames_ = 0;
    float seconds_ = 0, longest_ = 0;  // since the line was last written
};
