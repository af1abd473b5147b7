// The dark over the screen with a hole where the tutorial points: a tap in the hole goes on with the tutorial, one on
// the dark may help the player along.
#pragma once

#include "engine/ui/Button.h"

class HighlightMask : public engine::Component {
    DESCRIBED(HighlightMask)
public:
    engine::Ref<engine::RectTransform> Mask;        // the hole
    engine::Ref<engine::RectTransform> Background;  // the dark
    engine::Ref<engine::Button> MaskButton, BackgroundButton;
    engine::Ref<engine::RectTransform> Target;  // what is highlighted
    engine::Action<> MaskButtonCallback, BackgroundButtonCallback;

    void SetButtonCallback(engine::Action<> maskCb, engine::Action<> BgCb);
    // The words that go with the target stay bright: the mask shows a copy of them.
    void BringForward(engine::SceneObject& words);
    // The template calls these.
    void OnMaskBtnClicked();
    void OnBgBtnClicked();

    void OnLateUpdate() override;  // keeps the hole over its target

private:
    engine::Ref<engine::SceneObject> words_, copy_;
};
