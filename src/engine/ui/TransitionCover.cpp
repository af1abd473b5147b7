#include "engine/ui/TransitionCover.h"

#include "engine/base/Common.h"
#include "engine/run/Loop.h"
#include "engine/run/Tween.h"

namespace engine {

void TransitionCover::Describe(TypeBuilder<TransitionCover>& type) {
    type.Base<Graphic>();
    FIELDS(duration, ribbons, endColor);
}

void TransitionCover::Show(bool restart) {
    if (restart) covered_ = 0;
    target_ = 1;
    opening_ = false;
    Repaint();
}
void TransitionCover::Hide(bool restart) {
    if (restart) covered_ = 1;
    target_ = 0;
    opening_ = true;
    Repaint();
}
void TransitionCover::OnUpdate() {
    if (covered_ == target_) return;
    float step = Time::UnscaledDelta() / std::max(0.01f, duration);
    covered_ = target_ > covered_ ? std::min(target_, covered_ + step) : std::max(target_, covered_ - step);
    Repaint();
}

// Each ribbon grows from its left edge, a little after the one before; they open towards the right as well.
void TransitionCover::Paint(const Painter& painter) const {
    if (covered_ <= 0 || ribbons < 1) return;
    Rect own = GetRect().LocalRect();
    Color from = Shown(painter), to = endColor.WithAlpha(endColor.a * from.a);
    if (covered_ >= 1) {
        uint32_t a = PackColor(from), b = PackColor(to);
        const QuadVertex all[4] = {{{own.x, own.y}, {}, a},
                                   {{own.x, own.YMax()}, {}, a},
                                   {{own.XMax(), own.YMax()}, {}, b},
                                   {{own.XMax(), own.y}, {}, b}};
        painter.quads.Add(nullptr, all);
        return;
    }
    painter.Clip(own);
    float lean = own.height * 0.18f, width = (own.width + lean) / float(ribbons);
    constexpr float Late = 0.45f;  // of the time, for the last ribbon
    for (int i = 0; i < ribbons; ++i) {
        float order = float(i) / float(std::max(1, ribbons - 1));
        float way = opening_ ? 1 - covered_ : covered_;
        float grown = Evaluate(Ease::InOutCubic, Clamp01((way - order * Late) / (1 - Late)));
        float left = own.x - lean + width * float(i), start = opening_ ? grown : 0, end = opening_ ? 1 : grown;
        if (end <= start) continue;
        auto corner = [&](float share, bool top) {
            float x = left + width * share;
            float along = Clamp01((x + lean / 2 - own.x) / own.width);
            Color color{from.r + (to.r - from.r) * along, from.g + (to.g - from.g) * along,
                        from.b + (to.b - from.b) * along, from.a + (to.a - from.a) * along};
            return QuadVertex{{top ? x + lean : x, top ? own.YMax() : own.y}, {}, PackColor(color)};
        };
        // A hair wider, so that no line shows between two of them.
        if (end >= 1) end += 1 / width;
        const QuadVertex ribbon[4] = {corner(start, false), corner(start, true), corner(end, true), corner(end, false)};
        painter.quads.Add(nullptr, ribbon);
    }
    painter.quads.SetClip(painter.clip);
}

}  // namespace engine
