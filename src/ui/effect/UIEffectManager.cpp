/*
 * Drives shared screen effects: panel tweens, button fades, tutorial frames with an optional mask,
 * forced clicks and a covering transition. Highlight gives a target its frame and perhaps the mask
 * at once, but shows and sizes them in PlaceHighlight two frames later, so that step checks again
 * that they still belong together. Frames and forced targets are kept in maps by the target's
 * instance id, while a single mask exists at a time. DisableHighlight, a closing panel and
 * OnUpdate each clear this state, the last for targets that vanished without a call.
 */
#include "ui/effect/UIEffectManager.h"

#include "engine/run/Tween.h"
#include "game/GameManager.h"
#include "ui/view/BaseView.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/BubbleText.h"

using namespace engine;

void UIEffectManager::Describe(TypeBuilder<UIEffectManager>& type) {
    type.Base<Component>();
    FIELDS(ButtonOpenCloseAnimator, buttonFadeIn, buttonFadeOut, HightlightObject, HighlightMask, HighlightMaskForDrag,
           UITransition, UITransitionRT, RootCanvasGroup);
}

// The first instance to be created wins; a later one destroys its own object and leaves Instance
// as it is.
void UIEffectManager::OnCreated() {
    if (!Instance) {
        Instance = this;
    } else if (Instance.Get() != this) {
        Destroy(&Owner());
    }
    if (UITransition && !UITransitionRT) UITransitionRT = &UITransition->GetRect();
}

static Tween MoveTo(RectTransform& target, Vec2 place, float seconds) {
    return Tween::To([&target] { return target.AnchoredPosition(); },
                     [&target](Vec2 at) { target.SetAnchoredPosition(at); }, place, seconds)
        .Target(&target);
}
// The pivot counts in sizes of the rectangle, so the way a panel travels grows with the panel.
// Each step reads the pivot anew and changes one axis, which leaves the other as it stands.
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

// Each case first puts the panel at its starting point, then tweens from there to the resting
// state: UpDown, for example, starts 800 above and reaches 0 in half a second.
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
    // Leaves before onTweenFinished is stored, so a caller that passes None has to finish closing
    // by itself.
    if (effect == PanelTweenEffect::None) return;
    // It takes no more input: a step of the tutorial that points into it is over.
    auto leaves = [&](const Target& one) { return one && one->IsChildOf(&view.GetTransform()); };
    if (highlightMask_ && leaves(highlightMask_->Target)) EndMask(highlightMask_->Target);
    // Walks over a copy, because StopForceClick erases from forced_ and would break the loop.
    for (auto& [id, forced] : std::map(forced_)) {
        if (leaves(forced)) StopForceClick(forced);
    }
    RectTransform& target = *view.TweenTarget;
    Tween tween = effect == PanelTweenEffect::UpDown      ? MoveTo(target, {0, 800}, 0.5f)
                  : effect == PanelTweenEffect::LeftRight ? PivotTo(target, 1, 2, 0.5f)
                                                          : ScaleTo(target, Vec3(0), 0.3f);
    tween.OnComplete(std::move(onTweenFinished));
}

void UIEffectManager::PlayFade(SceneObject& btn, const std::string& clip) {
    auto* player = btn.GetComponent<AnimationPlayer>();
    if (!player) player = &btn.AddComponent<AnimationPlayer>();
    // A button without the wanted clip receives all the clips of the shared animator at once, so
    // the opposite fade finds its clip later without copying again.
    if (!player->State(clip)) {
        for (auto& state : ButtonOpenCloseAnimator->States()) player->AddClip(state->clip, state->name);
    }
    player->Play(clip);
}

// The target must be set, since its id is read right away. Highlighting the same target again
// reuses its frame, as the map lookup only leads to a new one when the entry is empty.
void UIEffectManager::Highlight(Target target, bool setAsFirstSibling, std::optional<MaskParam> maskParam) {
    newest_ = target;
    Target& frame = highlights_[target->InstanceId()];
    if (!frame) frame = RectTransform::From(&Instantiate(HightlightObject->Owner()).GetTransform());
    frame->SetParent(target, false);
    if (setAsFirstSibling) frame->SetAsFirstSibling();
    if (maskParam && maskParam->withMask) {
        if (highlightMask_) EndMask(highlightMask_->Target);  // nobody could reach it any more
        Target& source = maskParam->forDrag ? HighlightMaskForDrag : HighlightMask;
        Transform& layer = UIViewController::Instance()->OverlayCamera().GetTransform();
        // The leading colons are needed: inside this class the plain name means the template
        // field, not the type.
        highlightMask_ = Instantiate(source->Owner(), &layer).GetComponent<::HighlightMask>();
        // A drag has to reach the target itself, so no button callbacks are set; the root groups
        // are switched off instead and the target stays live.
        if (maskParam->forDrag) {
            ForceClick(target, false);
        } else {
            highlightMask_->SetButtonCallback(maskParam->highlightCallback, maskParam->bgCallback);
        }
        highlightMask_->Target = target;
    }
    GameManager::Instance->DelayFrame(2, [self = Ref(this), frame, target, maskParam] {
        if (self) self->PlaceHighlight(frame, target, maskParam);
    });
    HideOrReshowOtherHightlight(target, false);
}

// Once the target has its final size.
void UIEffectManager::PlaceHighlight(const Target& frame, const Target& target,
                                     const std::optional<MaskParam>& maskParam) {
    if (!frame || !target) return;
    // If A and then B are highlighted within two frames, A's delayed call comes after newest_
    // became B, and its frame stays hidden while B still has one.
    if (newest_ == target || !IsHightlightTarget(newest_)) frame->Owner().SetActive(true);
    frame->Fill();
    frame->SetPivot(Vec2(0.5f));
    // A later Highlight may have replaced the mask during the wait; then it follows another target
    // and is left alone.
    if (!maskParam || !maskParam->withMask || !highlightMask_ || highlightMask_->Target != target) return;
    highlightMask_->Owner().SetActive(true);
    auto* bubble = target->Owner().GetComponentInChildren<BubbleText>();
    // Words given by the caller win over a bubble found below the target; with neither, nothing is
    // brought forward.
    Ref<SceneObject> words = maskParam->words || !bubble ? maskParam->words : Ref(&bubble->Owner());
    if (words && words->Active()) highlightMask_->BringForward(*words);
    // Puts the hole in place now, so the mask isn't seen at its template position first.
    highlightMask_->OnLateUpdate();
}

void UIEffectManager::DisableHighlight(Target target) {
    if (!target) {
        // Empties the map before the frames are destroyed, so no entry outlives its frame.
        for (auto& [id, frame] : std::exchange(highlights_, {})) {
            if (frame) Destroy(&frame->Owner());
        }
        return;
    }
    if (highlightMask_) EndMask(target);
    DestroyHightlight(target);
    HideOrReshowOtherHightlight(target, true);
}

// Needs highlightMask_ to be set, which the callers check. They may pass the mask's own Target
// field, so the mask is destroyed last, after the final use of `target`.
void UIEffectManager::EndMask(const Target& target) {
    if (target && forced_.contains(target->InstanceId())) StopForceClick(target);
    if (highlightMask_->Target == target) DestroyNow(&highlightMask_->Owner());
}

void UIEffectManager::DestroyHightlight(const Target& target) {
    auto frame = target ? highlights_.find(target->InstanceId()) : highlights_.end();
    if (frame == highlights_.end()) return;
    if (frame->second) Destroy(&frame->second->Owner());
    highlights_.erase(frame);
}

void UIEffectManager::HideOrReshowOtherHightlight(const Target& exclusiveKey, bool show) {
    for (auto& [id, frame] : highlights_) {
        if (frame && id != exclusiveKey->InstanceId()) frame->Owner().SetActive(show);
    }
}

// The root groups stop reacting but still block the pointer, so taps don't fall through to what
// lies behind. The target's own group ignores its parents and therefore stays usable.
void UIEffectManager::ForceClick(const Target& target, bool goDark) {
    forced_[target->InstanceId()] = target;
    for (auto& group : RootCanvasGroup) {
        if (goDark) group->SetAlpha(0.05f);
        group->interactable = false;
        group->blocksPointer = true;
    }
    auto* own = target->GetComponent<CanvasGroup>();
    if (!own) own = &target->Owner().AddComponent<CanvasGroup>();
    own->SetEnabled(true);
    own->interactable = own->blocksPointer = own->ignoreParentGroups = true;
}

// The target's group is disabled rather than removed, and ForceClick enables it again next time.
// Without a target or such a group nothing changes.
void UIEffectManager::StopForceClick(const Target& target) {
    auto* own = target ? target->GetComponent<CanvasGroup>() : nullptr;
    if (!own) return;
    FreeRootGroups();
    own->SetEnabled(false);
    forced_.erase(target->InstanceId());
}

void UIEffectManager::FreeRootGroups() {
    for (auto& group : RootCanvasGroup) {
        group->SetAlpha(1);
        group->interactable = group->blocksPointer = true;
    }
}

// A target that went away with its screen must not leave the game without input, or in the dark.
void UIEffectManager::OnUpdate() {
    if (highlightMask_ && !highlightMask_->Target) DestroyNow(&highlightMask_->Owner());
    std::erase_if(highlights_, [](auto& one) { return !one.second; });
    // StopForceClick can't help once the target is gone, so the root groups are freed here, in the
    // frame in which the last forced entry is dropped.
    if (std::erase_if(forced_, [](auto& one) { return !one.second; }) && forced_.empty()) FreeRootGroups();
}

void UIEffectManager::Transition(bool hideTop, bool hideButton, Action<> callBack) {
    constexpr float UntilSurelyCovered = 0.05f;
    auto views = UIViewController::Instance();
    Vec2 upper = UITransitionRT->OffsetMax(), lower = UITransitionRT->OffsetMin();
    // With hideTop the upper edge of the cover moves down by TopOffset: at 120 the offset is -120
    // and that strip stays uncovered. Without it the cover reaches its parent's edge; the lower
    // edge works likewise.
    UITransitionRT->SetOffsetMax({upper.x, hideTop ? -views->TopOffset() : 0});
    UITransitionRT->SetOffsetMin({lower.x, hideButton ? views->BottomOffset() : 0});
    UITransition->Show(true);
    GameManager::Instance->Delay(UITransition->duration + UntilSurelyCovered, [cover = UITransition, callBack] {
        if (!cover) return;  // the game is starting over, and nobody waits behind it
        // The opening is queued before callBack runs, which leaves five frames for the changes
        // made there to settle behind the cover.
        GameManager::Instance->DelayFrame(5, [cover] {
            if (cover) cover->Hide(true);
        });
        callBack();
    });
}
