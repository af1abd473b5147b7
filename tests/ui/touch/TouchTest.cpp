/*
 * Plays made-up fingers to the drag detector and the hold recognizer and checks what they report.
 * The drag test calls Pointers directly, so a release is answered at once. The hold test queues
 * events in Input and needs Loop::Step both to deliver them and to let time pass. Pointers, Input
 * and Loop keep state outside the tests, so the fixture resets them after each one.
 */
#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/run/Loop.h"
#include "engine/ui/Image.h"
#include "engine/ui/Ui.h"
#include "support/Testing.h"
#include "ui/touch/GestureEvents.h"
#include "ui/touch/HoldPress.h"
#include "ui/touch/UIDragDetector.h"

using namespace engine;

namespace {

struct TouchTest : testing::Test {
    void SetUp() override {
        RegisterUiTypes();
        RegisterTouchTypes();
    }
    void TearDown() override {
        Loop::Reset();
        Pointers::Reset();
        Input::Reset();
    }
};

// Counts what it is told.
struct Held : Component {
    DESCRIBED(Held)
    void OnFingerHoldPress() { ++count; }
    int count = 0;
};
// Lists the method under the same name that the recognizer gets as its EventMessageName.
void Held::Describe(TypeBuilder<Held>& type) {
    type.Base<Component>();
    METHODS(OnFingerHoldPress);
}

}  // namespace

TEST_F(TouchTest, ReleasesBecomeAtMostOneSwipe) {
    auto& canvas = SceneObject::CreateWith<RectTransform>("Canvas").AddComponent<Canvas>();
    auto& object = SceneObject::CreateWith<RectTransform>("Backdrop", &canvas.GetRect());
    RectOf(object).SetSizeDelta({5000, 5000});
    object.AddComponent<Image>();
    auto& detector = object.AddComponent<UIDragDetector>();
    std::string said;
    detector.OnDragLeft.Add([&](float by) { said = "left " + NumberText(by); });
    detector.OnDragRight.Add([&](float by) { said = "right " + NumberText(by); });
    detector.OnDragUp.Add([&](float by) { said = "up " + NumberText(by); });
    detector.OnDragDown.Add([&](float by) { said = "down " + NumberText(by); });
    // Moves are steps, not positions, and y grows downwards. Where a swipe is expected, its number
    // is the last step along the winning axis: 20 and then 150 gives "right 150", not 170.
    struct {
        std::vector<Vec2> moves;
        const char* expected;
    } cases[] = {
        {{{150, 0}, {145, 0}, {5, 0}}, ""},  // slow at the end
        {{{20, 0}, {150, 0}}, "right 150"},
        {{{-30, 0}, {-120, 90}}, "left -120"},
        {{{0, 40}, {0, -60}, {0, 120}}, "down 120"},  // only the way since it turned back
        {{{0, -40}, {0, -30}, {0, -50}}, "up -50"},
        {{{0, 90}}, ""},
        {{}, ""},
    };
    for (auto& one : cases) {
        said.clear();
        Vec2 at(200, 300);
        Pointers::Down(1, at);
        for (Vec2 move : one.moves) Pointers::Move(1, at += move);
        Pointers::Up(1, at);
        EXPECT_EQ(said, one.expected);
        // The running total has to be back at 0 after a release, also when no swipe came of it.
        EXPECT_EQ(detector.getTotalDragY(), 0);
    }
}

TEST_F(TouchTest, AHeldFingerIsToldOnUntilItMovesOrItsTimeIsOver) {
    auto& object = SceneObject::Create("Stage");
    auto& recognizer = object.AddComponent<HoldPressRecognizer>();
    recognizer.EventMessageName = "OnFingerHoldPress";
    auto& forward = object.AddComponent<GestureForwardEvents>();
    forward.onFingerHoldPress = true;
    auto& other = SceneObject::Create("Avatar").AddComponent<Held>();
    forward.target = &other.Owner();
    int called = 0;
    // Adds 1 only when the listener is told about the very object that was pressed.
    GestureEventListener::Get(object).onFingerHoldPress = [&](SceneObject& on) { called += &on == &object; };

    Input::Push(PointerEvent{PointerEvent::Phase::Down, 1, {50, 50}});
    // Ten steps of 0.25 make 2.5, in which the hold is told four times, to the listener and to the
    // forwarding target alike.
    for (int i = 0; i < 10; ++i) Loop::Step(0.25);
    EXPECT_EQ(called, 4);
    EXPECT_EQ(other.count, 4);
    Input::Push(PointerEvent{PointerEvent::Phase::Up, 1, {50, 50}});
    Loop::Step(0.25);
    Input::Push(PointerEvent{PointerEvent::Phase::Down, 1, {50, 50}});
    Loop::Step(0.25);
    // The jump to x 900 ends this second hold, and coming back to 50 doesn't revive it, so the
    // whole press adds just one call.
    Input::Push(PointerEvent{PointerEvent::Phase::Move, 1, {900, 50}});
    Loop::Step(0.25);
    Input::Push(PointerEvent{PointerEvent::Phase::Move, 1, {50, 50}});
    Loop::Step(0.25);
    EXPECT_EQ(called, 5);

    // Two fingers that part stay where they were on average.
    Input::Reset();
    Loop::Step(0.25);
    recognizer.RequiredFingerCount = 2;
    for (int finger : {1, 2}) Input::Push(PointerEvent{PointerEvent::Phase::Down, finger, {500, 500}});
    Loop::Step(0.25);
    EXPECT_EQ(called, 6);
    for (int finger : {1, 2}) {
        // The fingers end at 100 and 900, whose middle is 500 as before.
        Input::Push(PointerEvent{PointerEvent::Phase::Move, finger, {finger == 1 ? 100 : 900, 500}});
    }
    Loop::Step(0.25);
    EXPECT_EQ(called, 6);
}
