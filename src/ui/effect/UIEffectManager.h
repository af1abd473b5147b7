// The effects that all screens share. One stands in the first scene.
#pragma once

#include "engine/ui/RectTransform.h"
#include "ui/effect/PanelTweenEffect.h"

class BaseView;

class UIEffectManager : public engine::Component {
    DESCRIBED(UIEffectManager)
public:
    inline static engine::Ref<UIEffectManager> Instance;

    // Moves the view's TweenTarget in, from where its effect begins.
    void OpenPanelTweenEffect(PanelTweenEffect effect, BaseView& view);
    // Moves it out again. `None` does nothing and doesn't call back.
    void ClosePanelTweenEffect(PanelTweenEffect effect, BaseView& view, std::function<void()> onTweenFinished);

    void OnCreated() override;
};
