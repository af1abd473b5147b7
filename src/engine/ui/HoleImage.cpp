/*
 * Paints a rectangle as strips around a cut-out, and decides from the same cut-out which touches
 * it takes. Hole() works it out afresh on each call, in the local coordinates of this rectangle,
 * so that what is painted and what is caught follow the target as it moves. With a corner radius,
 * Paint then lays soft edges and filled corners over the straight cut.
 */
#include "engine/ui/HoleImage.h"

#include "engine/base/Common.h"

namespace engine {

void HoleImage::Describe(TypeBuilder<HoleImage>& type) {
    type.Base<Graphic>();
    PROPERTIES(CornerRadius);
    FIELDS(hole);
}

void HoleImage::SetCornerRadius(float radius) {
    cornerRadius_ = radius;
    Repaint();
}
Rect HoleImage::Hole() const {
    Rect own = GetRect().LocalRect();
    // An empty cut at the upper left corner: in Paint the first three strips come out empty, and
    // the last one covers the whole rectangle.
    if (!hole || !hole->Owner().Active()) return {own.x, own.YMax(), 0, 0};
    Rect cut = own.Intersect(GetRect().FromOther(*hole));
    return {cut.x, cut.y, std::max(0.f, cut.width), std::max(0.f, cut.height)};
}
bool HoleImage::Catches(Vec2 position) const {
    return !Hole().Contains(position);
}

void HoleImage::Paint(const Painter& painter) const {
    Rect own = GetRect().LocalRect(), cut = Hole();
    Color color = Shown(painter);
    auto fill = [&](float x, float y, float right, float top) {
        // A strip without width or height is left out, as when the hole touches an edge.
        if (right > x && top > y) painter.quads.Add(nullptr, {x, y, right - x, top - y}, {0, 0, 1, 1}, color);
    };
    fill(own.x, cut.YMax(), own.XMax(), own.YMax());
    fill(own.x, cut.y, cut.x, cut.YMax());
    fill(cut.XMax(), cut.y, own.XMax(), cut.YMax());
    fill(own.x, own.y, own.XMax(), cut.y);

    // Round corners: thin wedges between the corner and its arc, and a soft inner edge all around.
    float radius = std::min(cornerRadius_, std::min(cut.width, cut.height) / 2);
    if (radius <= 0) return;
    constexpr int Steps = 10;
    constexpr float Smooth = 1;
    uint32_t solid = PackColor(color), clear = PackColor(color.WithAlpha(0));
    auto side = [&](Vec2 from, Vec2 to, Vec2 inward) {
        const QuadVertex edge[4] = {
            {from, {}, solid}, {from + inward, {}, clear}, {to + inward, {}, clear}, {to, {}, solid}};
        painter.quads.Add(nullptr, edge);
    };
    side({cut.x + radius, cut.y}, {cut.XMax() - radius, cut.y}, {0, Smooth});
    side({cut.x + radius, cut.YMax()}, {cut.XMax() - radius, cut.YMax()}, {0, -Smooth});
    side({cut.x, cut.y + radius}, {cut.x, cut.YMax() - radius}, {Smooth, 0});
    side({cut.XMax(), cut.y + radius}, {cut.XMax(), cut.YMax() - radius}, {-Smooth, 0});
    for (int corner = 0; corner < 4; ++corner) {
        // The two bits of the number give the signs: 0 is the lower left corner, 3 the upper
        // right.
        Vec2 out{corner & 1 ? 1.f : -1.f, corner & 2 ? 1.f : -1.f};
        Vec2 tip = cut.Center() + cut.Size() / 2.f * out, center = tip - out * radius;
        auto arc = [&](int step, float reach) {
            // Ten steps of 9 degrees make the quarter circle; `out` mirrors it into each corner.
            float angle = glm::half_pi<float>() * float(step) / Steps;
            return center + out * Vec2(std::cos(angle), std::sin(angle)) * reach;
        };
        for (int step = 0; step < Steps; ++step) {
            Vec2 a = arc(step, radius), b = arc(step + 1, radius);
            // A triangle given as a quad, with the tip as both first and last vertex.
            const QuadVertex wedge[4] = {{tip, {}, solid}, {a, {}, solid}, {b, {}, solid}, {tip, {}, solid}};
            const QuadVertex edge[4] = {{a, {}, solid},
                                        {arc(step, radius - Smooth), {}, clear},
                                        {arc(step + 1, radius - Smooth), {}, clear},
                                        {b, {}, solid}};
            painter.quads.Add(nullptr, wedge);
            painter.quads.Add(nullptr, edge);
        }
    }
}

}  // namespace engine
