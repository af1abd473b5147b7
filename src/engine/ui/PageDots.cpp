/*
 * Draws a row of dots that follows a scrolling list. Moved turns the scroll offset into a
 * fractional page, place_, and Paint shares the highlight between the two nearest dots by it.
 */
#include "engine/ui/PageDots.h"

#include "engine/base/Common.h"
#include "engine/ui/VirtualScroll.h"

namespace engine {

void PageDots::Describe(TypeBuilder<PageDots>& type) {
    type.Base<Graphic>();
    FIELDS(list, currentColor, dotSize, gap);
}

void PageDots::OnStart() {
    if (!list) list = Owner().GetComponentInParent<VirtualScroll>();
    if (!list) return;
    list->onScrolled += Action<>(this, &PageDots::Moved);
    // Takes over the present state, without waiting for the first scroll.
    Moved();
}
void PageDots::OnDestroyed() {
    if (list) list->onScrolled -= Action<>(this, &PageDots::Moved);
}
void PageDots::SetPageCount(int count) {
    if (count == count_) return;
    count_ = count;
    ContentChanged();
}
void PageDots::Moved() {
    // The count comes first, as the page size below is divided by it. With 3 pages in 900 units a
    // page is 300, so offset 450 gives place 1.5; overscroll is clamped to the first or last page.
    SetPageCount(list->ItemCount());
    float page = count_ ? list->ContentSize() / float(count_) : 0;
    float place = page > 0 ? std::clamp(list->ScrollOffset() / page, 0.f, float(count_ - 1)) : 0;
    if (place == place_) return;
    place_ = place;
    Repaint();
}

// The extra dot and gap are the room of the highlight: 3 pages with dot and gap 16 ask for 4 * 32
// - 16 = 112.
void PageDots::Measure(Axis axis, LayoutSize& size) const {
    float asked = axis == Axis::Vertical ? dotSize : float(count_ + 1) * (dotSize + gap) - gap;
    size.preferred = std::max(size.preferred, asked);
}

// The current dot is twice as long; on the way to the next page the length goes over to the next dot.
void PageDots::Paint(const Painter& painter) const {
    if (count_ < 2) return;
    Rect own = GetRect().LocalRect();
    Vec2 center = own.Center();
    float x = center.x - (float(count_ + 1) * (dotSize + gap) - gap) / 2;
    Color plain = Shown(painter), current = currentColor.WithAlpha(currentColor.a * painter.alpha);
    for (int i = 0; i < count_; ++i) {
        // The shares of two neighbours add up to 1, so the row keeps its length. At place 0.25
        // with dot and gap 16, the first dot is 40 wide and the second 24.
        float near = std::max(0.f, 1 - std::abs(float(i) - place_)), width = dotSize + (dotSize + gap) * near;
        Color color{plain.r + (current.r - plain.r) * near, plain.g + (current.g - plain.g) * near,
                    plain.b + (current.b - plain.b) * near, plain.a + (current.a - plain.a) * near};
        painter.quads.AddRounded({x, center.y - dotSize / 2, width, dotSize}, dotSize / 2, color);
        x += width + gap;
    }
}

}  // namespace engine
