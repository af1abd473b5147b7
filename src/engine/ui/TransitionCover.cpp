/*
 * Show and Hide set a target, OnUpdate moves `covered_` towards it at an even pace, and Paint
 * turns that number into slanted ribbons. The easing and the delay between ribbons are applied in
 * Paint only, so `covered_` itself stays plain progress.
 */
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
    // The limits stop it exactly on the target, which the comparison above relies on to end the
    // repainting. With a duration of 0.45, a frame of 0.045 seconds moves it by 0.1.
    covered_ = target_ > covered_ ? std::min(target_, covered_ + step) : std::max(target_, covered_ - step);
    Repaint();
}

// Each ribbon grows from its left edge, a little after the one before; they open towards the right as well. It is
// darker towards its right edge, as cloth is in its folds.
void TransitionCover::Paint(const Painter& painter) const {
    if (covered_ <= 0 || ribbons < 1) return;
    Rect own = GetRect().LocalRect();
    Color from = Shown(painter), to = endColor.WithAlpha(endColor.a * from.a);
    painter.Clip(own);
    // At 1000 by 500 the lean is 90 and the ribbons share 1090. They begin at -90, so that their
    // top edge, shifted by 90, starts at 0 while the bottom edge still reaches 1000.
    float lean = own.height * 0.18f, width = (own.width + lean) / float(ribbons);
    constexpr float Late = 0.45f;  // of the time, for the last ribbon
    constexpr float Fold = 0.22f;
    const float soft = 1.5f / width;  // smooth edges, which also hide the seams
    for (int i = 0; i < ribbons; ++i) {
        float order = float(i) / float(std::max(1, ribbons - 1));
        float way = opening_ ? 1 - covered_ : covered_;
        // With more than one ribbon, the first is done at 0.55 of the way, while the last begins
        // at 0.45 and ends at 1.
        float grown = Evaluate(Ease::InOutCubic, Clamp01((way - order * Late) / (1 - Late)));
        float left = own.x - lean + width * float(i), start = opening_ ? grown : 0, end = opening_ ? 1 : grown;
        if (end <= start) continue;
        auto corner = [&](float share, bool top, float alpha) {
            float x = left + width * share;
            float along = Clamp01((x + lean / 2 - own.x) / own.width), light = 1 - Fold * Clamp01(share);
            Color color{(from.r + (to.r - from.r) * along) * light, (from.g + (to.g - from.g) * along) * light,
                        (from.b + (to.b - from.b) * along) * light, (from.a + (to.a - from.a) * along) * alpha};
            return QuadVertex{{top ? x + lean : x, top ? own.YMax() : own.y}, {}, PackColor(color)};
        };
        auto strip = [&](float a, float alphaA, float b, float alphaB) {
            const QuadVertex quad[4] = {corner(a, false, alphaA), corner(a, true, alphaA), corner(b, true, alphaB),
                                        corner(b, false, alphaB)};
            painter.quads.Add(nullptr, quad);
        };
        strip(start - soft, 0, start, 1);
        strip(start, 1, end, 1);
        strip(end, 1, end + soft, 0);
    }
    painter.quads.SetClip(painter.clip);
}

}  // namespace engine
