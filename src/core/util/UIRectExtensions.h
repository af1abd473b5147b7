// Moves the sides of a rectangle of the user interface.
#pragma once

#include "engine/ui/RectTransform.h"

namespace CoreExtensions {

struct UIRectExtensions {
    // The rectangle keeps its width: both sides move.
    static void Left(engine::RectTransform& rt, float left);
    static void Right(engine::RectTransform& rt, float right);  // from the right side inwards
    // One side alone: the upper or lower offset as given.
    static void Top(engine::RectTransform& rt, float top);
    static void Bottom(engine::RectTransform& rt, float bottom);
    // From the lower left corner in the world, with the rectangle's own size times `scale`.
    static engine::Rect GetWorldRect(const engine::RectTransform& rt, engine::Vec2 scale);
};

}  // namespace CoreExtensions
