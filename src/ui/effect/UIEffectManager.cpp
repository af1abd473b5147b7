#include "ui/effect/UIEffectManager.h"

#include "engine/run/Tween.h"
#include "ui/view/BaseView.h"

using namespace engine;

void UIEffectManager::Describe(TypeBuilder<UIEffectManager>& type) {
    type.Base<Component>();
}

void UIEffectManager::OnCreated() {
    if (!Instance) {
        Instance = this;
    } else if (Instance.Get() != this) {
        Destroy(&Owner());
    }
}

static Tween MoveTo(RectTransform& target, Vec2 place, float seconds) {
    return Tween::To([&target] { return target.AnchoredPosition(); },
                     [&target](Vec2 at) { target.SetAnchoredPosition(at); }, place, seconds)
        .Target(&target);
}
static Tween PivotTo(RectTransform& target, int axis, float pivot, float seconds) {
    return Tween::To([&target, axis] { return target.Pivot()[axis]; },
                     [&target, axis](float to) {
                         Vec2 moved = target.Pivot();
                         moved[axis] = to;
                         target.SetPivot(moved);
                     },
                     pivot, seconds)
        .Target(&target);
}
static Tween ScaleTo(RectTransform& target, Vec3 scale, float seconds) {
    return Tween::To([&target] { return target.LocalScale(); }, [&target](Vec3 to) { target.SetLocalScale(to); }, scale,
                     seconds)
        .Target(&target);
}

void UIEffectManager::OpenPanelTweenEffect(PanelTweenEffect effect, BaseView& view) {
    if (effect == PanelTweenEffect::None) return;
    RectTransform& target = *view.TweenTarget;
    switch (effect) {
        case PanelTweenEffect::None:
            break;
        case PanelTweenEffect::UpDown:
            target.SetAnchoredPosition({0, 800});
            MoveTo(target, {0, 0}, 0.5f);
            break;
        case PanelTweenEffect::LeftRight:
            target.SetPivot({2, 0.5f});
            PivotTo(target, 0, 0.5f, 0.5f);
            break;
        case PanelTweenEffect::Pop:
            target.SetLocalScale(Vec3(0));
            ScaleTo(target, Vec3(1), 0.3f).Ease(Ease::InOutCirc);
            break;
    }
}

void UIEffectManager::ClosePanelTweenEffect(PanelTweenEffect effect, BaseView& view,
                                            std::function<void()> onTweenFinished) {
    if (effect == PanelTweenEffect::None) return;
    RectTransform& target = *view.TweenTarget;
    Tween tween = effect == PanelTweenEffect::UpDown      ? MoveTo(target, {0, 800}, 0.5f)
                  : effect == PanelTweenEffect::LeftRight ? PivotTo(target, 1, 2, 0.5f)
                                                          : ScaleTo(target, Vec3(0), 0.3f);
    tween.OnComplete(std::move(onTweenFinished));
}
