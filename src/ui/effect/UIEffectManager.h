// The effects that all screens share: how panels come and go, the frame and the dark mask that lead a new player from
// step to step, and the curtain between the game and the dress-up screen. One stands in the first scene.
#pragma once

#include <map>

#include "engine/anim/Player.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/TransitionCover.h"
#include "ui/effect/HighlightMask.h"
#include "ui/effect/PanelTweenEffect.h"

class BaseView;

// The options of one highlight.
struct MaskParam {
    bool withMask = false;
    bool isUILayerOverlay = false;             // where the target's screen lies
    engine::Action<> highlightCallback;        // a tap on the target, through the hole
    engine::Action<> bgCallback;               // a tap beside it
    bool forDrag = false;                      // the target is dragged: it alone reacts
    engine::Ref<engine::SceneObject> words{};  // its bubble, which stays bright; unless set, one below the target
};

class UIEffectManager : public engine::Component {
    DESCRIBED(UIEffectManager)
public:
    using Target = engine::Ref<engine::RectTransform>;
    inline static engine::Ref<UIEffectManager> Instance;

    // Set in the scene. The clips of the first one fade buttons; the next three are templates.
    engine::Ref<engine::AnimationPlayer> ButtonOpenCloseAnimator;
    std::string buttonFadeIn = "Button Open", buttonFadeOut = "Button Close";
    Target HightlightObject, HighlightMask, HighlightMaskForDrag;
    engine::Ref<engine::TransitionCover> UITransition;
    Target UITransitionRT;                                          // its rectangle unless set
    std::vector<engine::Ref<engine::CanvasGroup>> RootCanvasGroup;  // everything that force-click switches off

    // Moves the view's TweenTarget in, from where its effect begins.
    void OpenPanelTweenEffect(PanelTweenEffect effect, BaseView& view);
    // Moves it out again. `None` does nothing and doesn't call back.
    void ClosePanelTweenEffect(PanelTweenEffect effect, BaseView& view, std::function<void()> onTweenFinished);

    void PlayFadeIn(engine::SceneObject& btn) { PlayFade(btn, buttonFadeIn); }
    void PlayFadeOut(engine::SceneObject& btn) { PlayFade(btn, buttonFadeOut); }

    // A frame around a control, and with a mask nothing else to see or to touch. Only the newest frame is visible.
    void Highlight(Target target, bool setAsFirstSibling, std::optional<MaskParam> maskParam = {});
    void DisableHighlight(Target target = nullptr);  // none: all frames; a mask stays
    void DestroyHightlight(const Target& target);
    void HideOrReshowOtherHightlight(const Target& exclusiveKey, bool show);
    bool IsHightlightTarget(const Target& target) const { return target && highlights_.contains(target->InstanceId()); }
    template <class T>
    bool IsHightlightTarget(const T& component) const {
        return IsHightlightTarget(Target(engine::RectTransform::From(component)));
    }

    // Nothing but the target reacts until it is stopped, or the target is gone.
    void ForceClick(const Target& target, bool goDark);
    void StopForceClick(const Target& target);

    // Covers the screen, but for the HUD's bars where they are to stay, calls back when nothing can be seen any more,
    // and opens again.
    void Transition(bool hideTop, bool hideButton, engine::Action<> callBack);

    void OnCreated() override;
    void OnUpdate() override;

private:
    void PlayFade(engine::SceneObject& btn, const std::string& clip);
    void PlaceHighlight(const Target& frame, const Target& target, const std::optional<MaskParam>& maskParam);
    void EndMask(const Target& target);
    void FreeRootGroups();

    std::map<int64_t, Target> highlights_;  // frames by the target's id
    std::map<int64_t, Target> forced_;      // targets in force-click mode
    Target newest_;                         // whose frame is seen
    engine::Ref<::HighlightMask> highlightMask_;
};
