/*
 * Taps the screen to find out what highlights, masks, panels, the transition curtain and locks let
 * through to a few buttons. Whatever reacts appends a word to one shared string, which Tap returns
 * and empties, so an empty answer means that nothing reacted. Frames run between an effect and a
 * tap where the effect may take time; where a test leaves them out, the change has to hold at
 * once.
 */
#include "core/UserPreferenceService.h"
#include "game/GameManager.h"
#include "support/GameScene.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/effect/UILock.h"
#include "ui/view/BaseView.h"

using namespace engine;

namespace {

// Two buttons on the game's own scene.
struct EffectTest : GameScene {
    EffectTest() {
        first = MakeButton({300, 400}, "first ");
        second = MakeButton({700, 900}, "second ");
    }
    Ref<RectTransform> MakeButton(Vec2 at, const char* name) {
        auto& object =
            SceneObject::CreateWith<RectTransform>(name, &UIViewController::Instance()->UICamera().GetTransform());
        auto& rect = RectOf(object);
        // Equal anchors keep the size at 200 x 100 and make the position count from one corner of
        // the parent.
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetAnchoredPosition(at);
        rect.SetSizeDelta({200, 100});
        object.AddComponent<Image>();
        // The lambda keeps the pointer and not the text, so the name has to outlive the button, as
        // a literal does. Its trailing space separates the words of several reactions.
        object.AddComponent<Button>().onClick.Add([this, name] { tapped += name; });
        return &rect;
    }
    // The centre is worked out at each call, so a button that has moved is still hit in its
    // middle.
    std::string Tap(const Ref<RectTransform>& rect) { return Tap(rect->ScreenRect().Center()); }
    std::string Tap(Vec2 at) {
        Pointers::Down(1, at);
        Pointers::Up(1, at);
        return std::exchange(tapped, "");
    }
    static UIEffectManager& Effects() { return *UIEffectManager::Instance; }
    // The buttons start without children, so an active child is taken for a frame. This doesn't
    // hold for a button that was given children of its own.
    static bool Framed(const Ref<RectTransform>& rect) {
        for (Transform* child : rect->Children()) {
            if (child->Owner().Active()) return true;
        }
        return false;
    }

    std::string tapped;
    Ref<RectTransform> first, second;
};

}  // namespace

TEST_F(EffectTest, OnlyTheNewestFrameIsSeen) {
    Effects().Highlight(first, true);
    Frames(3);
    EXPECT_TRUE(Framed(first));
    Effects().Highlight(second, true);
    // Highlighting the same target twice must not add a second frame, which the child count of 1
    // checks.
    Effects().Highlight(second, true);
    Frames(3);
    EXPECT_FALSE(Framed(first));
    EXPECT_TRUE(Framed(second));
    EXPECT_EQ(second->ChildCount(), 1);
    // Ending the newest highlight brings back the frame below it; the call without a target then
    // ends that one too.
    Effects().DisableHighlight(second);
    Frames(1);
    EXPECT_TRUE(Framed(first));
    EXPECT_FALSE(Effects().IsHightlightTarget(second));
    Effects().DisableHighlight();
    Frames(1);
    EXPECT_FALSE(Framed(first));

    // No frame runs between these two, so the first must stay unseen even if it never had the time
    // to appear.
    Effects().Highlight(first, true);
    Effects().Highlight(second, true);  // at once
    Frames(3);
    EXPECT_FALSE(Framed(first));
}

TEST_F(EffectTest, AMaskLeavesOneControlToTap) {
    MaskParam mask;
    mask.withMask = true;
    mask.highlightCallback = [this] { tapped += "hole "; };
    mask.bgCallback = [this] { tapped += "dark "; };
    Effects().Highlight(first, false, mask);
    Effects().Highlight(second, false, mask);  // the earlier mask goes
    Frames(3);
    // The button lies in the dark now: only bgCallback runs, and its own click doesn't.
    EXPECT_EQ(Tap(first), "dark ");
    // The hole follows its target within a frame. A tap there runs highlightCallback in place of
    // the button's own click.
    second->SetAnchoredPosition({700, 1400});
    Frames(1);
    EXPECT_EQ(Tap(second), "hole ");
    Effects().DisableHighlight(second);
    Effects().DisableHighlight(first);
    Frames(1);
    EXPECT_EQ(Tap(first), "first ");

    Effects().Highlight(second, false, mask);
    Frames(3);
    DestroyNow(&second->Owner());  // the dark goes with its screen
    Frames(1);
    EXPECT_EQ(Tap(first), "first ");
}

TEST_F(EffectTest, ADraggedTargetAloneReactsUntilItIsGone) {
    MaskParam mask;
    // With forDrag and no callbacks the target's own button gets the tap and the other one gets
    // nothing. Ending the highlight frees the other at once, without a frame.
    mask.withMask = mask.forDrag = true;
    Effects().Highlight(first, false, mask);
    Frames(3);
    EXPECT_EQ(Tap(first), "first ");
    EXPECT_EQ(Tap(second), "");
    Effects().DisableHighlight(first);
    EXPECT_EQ(Tap(second), "second ");

    Effects().Highlight(first, false, mask);
    mask.forDrag = false;
    mask.highlightCallback = [this] { tapped += "hole "; };
    Effects().Highlight(second, false, mask);  // the next step begins before the drag was done
    Frames(3);
    EXPECT_EQ(Tap(second), "hole ");
    Effects().DisableHighlight(second);

    // The forced target is destroyed without being released first, and the other button must work
    // again a frame later.
    Effects().ForceClick(first, true);
    EXPECT_EQ(Tap(first), "first ");
    DestroyNow(&first->Owner());
    Frames(1);
    EXPECT_EQ(Tap(second), "second ");
}

TEST_F(EffectTest, PanelsGrowFromNothingAndTakeNoInputWhenTheyLeave) {
    auto third = MakeButton({300, 1500}, "third ");
    // One button sits in the panel and the third outside it, so the taps below tell whether
    // closing blocks the panel alone.
    second->SetParent(first);
    Ref<BaseView> view = &first->Owner().AddComponent<BaseView>();
    view->TweenTarget = first;
    view->PanelTweenEffect = PanelTweenEffect::Pop;
    view->OnCreated();
    EXPECT_EQ(first->LocalScale().x, 0);
    Frames(3);
    // The scale goes from 0 over about 0.5 after three frames to 1 after seven.
    EXPECT_NEAR(first->LocalScale().x, 0.5, 0.01);
    Frames(4);
    EXPECT_EQ(first->LocalScale().x, 1);

    MaskParam mask;
    mask.withMask = true;
    mask.highlightCallback = [this] { tapped += "hole "; };
    Effects().Highlight(second, false, mask);
    Frames(3);
    Effects().ForceClick(second, false);
    // The mask is still on when the panel starts to close. With no frame in between, the button
    // inside must be dead and the one outside must react.
    view->Close(nullptr, false);
    EXPECT_EQ(Tap(second), "");
    EXPECT_EQ(Tap(third), "third ");
    Frames(7);
    EXPECT_FALSE(view);
}

TEST_F(EffectTest, TheCurtainCallsWhenNothingIsSeen) {
    UIViewController::Instance()->SetTopBottomOffSet(120, 90);
    TransitionCover& curtain = *Effects().UITransition;
    // A value of -1 means that the callback hasn't run; otherwise it holds how much was covered at
    // that moment, which must be all of it.
    float covered = -1;
    Effects().Transition(true, false, [&] { covered = curtain.Covered(); });
    // The top offset of 120 lowers the upper edge, while the bottom offset of 90 leaves the lower
    // edge at 0.
    EXPECT_EQ(Effects().UITransitionRT->OffsetMax().y, -120);
    EXPECT_EQ(Effects().UITransitionRT->OffsetMin().y, 0);
    Frames(1);
    EXPECT_EQ(Tap(first), "");
    Frames(12);
    EXPECT_EQ(covered, 1);
    Frames(30);
    EXPECT_EQ(curtain.Covered(), 0);
    EXPECT_EQ(Tap(first), "first ");
}

TEST_F(EffectTest, LockedFeaturesTellHowToOpenThem) {
    auto& lock = first->Owner().AddComponent<UILock>();
    lock.TargetButton = first->GetComponent<Button>();
    lock.TargetImage = first->GetComponent<Image>();
    lock.LockColor = Color::Black;
    auto tell = [this](const char* what) { return [this, what] { tapped += what; }; };
    // A callback passed along with false is never heard. Locking again while locked keeps the
    // first callback, so the tap says "locked " and not "late ".
    lock.SetLock(false, tell("never "));
    lock.SetLock(true, tell("locked "));
    lock.SetLock(true, tell("late "));
    Frames(3);
    EXPECT_EQ(Tap(first), "locked ");
    EXPECT_EQ(lock.TargetImage->GetColor(), Color::Black);
    lock.SetLock(false, nullptr);
    EXPECT_EQ(Tap(first), "first ");
    EXPECT_EQ(lock.TargetImage->GetColor(), Color::White);

    // With this preference off, SetLock(true) leaves the button's own click working.
    ServiceManager::Instance()->UserPreferenceService->SetBool(UserPreferenceTag::CanFeatureLock, false);
    lock.SetLock(true, tell("locked "));
    EXPECT_EQ(Tap(first), "first ");
}
