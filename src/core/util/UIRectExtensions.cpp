/*
 * Shifts or resizes an interface rectangle through its two offsets: Left and Right go through
 * MoveX, which keeps the width, while Top and Bottom set one offset.
 */
#include "core/util/UIRectExtensions.h"

using namespace engine;

namespace CoreExtensions {

static void MoveX(RectTransform& rt, float by) {
    Vec2 min = rt.OffsetMin(), max = rt.OffsetMax();
    rt.SetOffsetMin({min.x + by, min.y});
    rt.SetOffsetMax({max.x + by, max.y});
}
void UIRectExtensions::Left(RectTransform& rt, float left) {
    if (left != rt.OffsetMin().x) MoveX(rt, left - rt.OffsetMin().x);
}
void UIRectExtensions::Right(RectTransform& rt, float right) {
    // An inset of 10 means an upper offset of -10: from -4, both sides move by -6.
    if (right != -rt.OffsetMax().x) MoveX(rt, -right - rt.OffsetMax().x);
}
void UIRectExtensions::Top(RectTransform& rt, float top) {
    rt.SetOffsetMax({rt.OffsetMax().x, top});
}
void UIRectExtensions::Bottom(RectTransform& rt, float bottom) {
    rt.SetOffsetMin({rt.OffsetMin().x, bottom});
}
Rect UIRectExtensions::GetWorldRect(const RectTransform& rt, Vec2 scale) {
    Rect local = rt.LocalRect();
    // Only the corner goes through the matrix.
    Vec3 corner = MultiplyPoint(rt.LocalToWorld(), {local.x, local.y, 0});
    return {corner.x, corner.y, local.width * scale.x, local.height * scale.y};
}

}  // namespace CoreExtensions
