// Darkens its rectangle but for one hole: the tutorial points at a control with it. Touches in the hole go to what is
// below, all others stop here; with `pointerTarget` off none does, so that a drag across the dark still arrives.
#pragma once

#include "engine/ui/Graphic.h"

namespace engine {

class HoleImage : public Graphic {
    DESCRIBED(HoleImage)
public:
    // Anywhere on the same layer; none: no hole.
    Ref<RectTransform> hole;
    float CornerRadius() const { return cornerRadius_; }
    void SetCornerRadius(float radius);

    void Paint(const Painter& painter) const override;
    bool Catches(Vec2 position) const override;

private:
    Rect Hole() const;
    float cornerRadius_ = 0;
};

}  // namespace engine
