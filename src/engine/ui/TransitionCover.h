// Slanted ribbons that close over the screen like a curtain while the game goes to another place, and open again there.
// It takes all touches for as long as it is seen.
#pragma once

#include "engine/ui/Graphic.h"

namespace engine {

class TransitionCover : public Graphic {
    DESCRIBED(TransitionCover)
public:
    float duration = 0.45f;  // seconds until everything is covered
    int ribbons = 7;
    // The colour at the far end; it begins with the graphic's own.
    Color endColor;

    // With `restart` it begins with the open screen, without where it is. Hide likewise from the covered one.
    void Show(bool restart = true);
    void Hide(bool restart = true);
    // 0: nothing is covered, 1: everything.
    float Covered() const { return covered_; }

    void Paint(const Painter& painter) const override;
    bool Catches(Vec2) const override { return covered_ > 0; }
    void OnUpdate() override;

private:
    float covered_ = 0, target_ = 0;
    bool opening_ = false;
};

}  // namespace engine
