/*
 * Steps the engine loop by hand with fixed time steps, so what an animation writes depends on the
 * number of frames and not on the clock. Animations come from code or from parsed XML, start by
 * Play or playOnEnable, and are judged by the state they leave in the scene. The loop is reached
 * through static calls, so it is reset after each test.
 */
#include "engine/run/Loop.h"
#include "engine/scene/Template.h"
#include "engine/ui/Ui.h"
#include "support/Allocations.h"
#include "support/Testing.h"
#include "ui/animation/AnimationProfile.h"
#include "ui/animation/Animations.h"
#include "ui/animation/OverLerp.h"

using namespace engine;
using namespace Common;

namespace {

struct AnimationTest : testing::Test {
    void SetUp() override {
        RegisterUiTypes();
        RegisterAnimationTypes();
    }
    void TearDown() override { Loop::Reset(); }
    void Frames(int count, double seconds = 0.25) {
        for (; count > 0; --count) Loop::Step(seconds);
    }
};

Quat About(float degrees) {
    return FromEuler({0, 0, degrees});
}

}  // namespace

TEST_F(AnimationTest, TheWayMayLeaveItsEnds) {
    // Outside 0 to 1 a float follows the straight line, but not without bound: a way of 3 gives
    // 20, as 2 would, and -4 gives -10, as -1 would.
    struct {
        float way, expected;
    } floats[] = {{0.25f, 2.5f}, {1.2f, 12}, {-0.2f, -2}, {3, 20}, {-4, -10}};
    for (auto [way, expected] : floats) EXPECT_FLOAT_EQ(OverLerp::Lerp(way, 0.f, 10.f), expected) << way;

    // Falling is no mirror of rising here: from 10 to 0, a way of 1.2 is expected at 2, where a
    // straight line gives -2, while -0.2 does follow the line to 12.
    struct {
        float way, start, end, expected;
    } vectors[] = {{0.5f, 0, 10, 5}, {1.2f, 10, 0, 2}, {-0.2f, 10, 0, 12}, {-0.2f, 0, 10, -2}};
    for (auto [way, start, end, expected] : vectors) {
        EXPECT_NEAR(OverLerp::Lerp(way, Vec3(start, 0, 0), Vec3(end, 0, 0)).x, expected, 1e-5) << way;
    }
    EXPECT_NEAR(ToEuler(OverLerp::Lerp(0.5f, About(0), About(90))).z, 45, 1e-3);
    EXPECT_NEAR(glm::length(OverLerp::Lerp(1.3f, About(0), About(90))), 1, 1e-5);
}

TEST_F(AnimationTest, GoesFromStartToEndAfterItsDelayAndStartsOver) {
    auto& object = SceneObject::Create("Card");
    auto& move = object.AddComponent<PositionAnimation>();
    move.properties = {{100, 0, 0}, {200, 0, 0}, AnimationCurve::Linear(0, 0, 1, 1)};
    move.duration = 1;
    move.initialDelay = 0.5f;
    auto x = [&] { return object.GetTransform().LocalPosition().x; };

    move.Play();
    // Play writes the start value at once, before a frame has run and in spite of the delay.
    EXPECT_FLOAT_EQ(x(), 100);
    std::vector<float> seen;
    // Eight frames make 2 s: 0.5 s of delay, then 1 s in steps of 25 from 100 to 200, with some to
    // spare.
    for (int i = 0; i < 8; ++i) {
        Frames(1);
        seen.push_back(x());
    }
    // Two frames of delay, then the value of a frame is set before its time counts.
    EXPECT_EQ(seen.front(), 100);
    EXPECT_EQ(seen.back(), 200);
    EXPECT_TRUE(std::is_sorted(seen.begin(), seen.end()));
    EXPECT_NE(std::find(seen.begin(), seen.end(), 150), seen.end());

    move.initialDelay = 0;
    move.Play();
    Frames(2);
    move.Play();  // the earlier pass writes no more
    EXPECT_FLOAT_EQ(x(), 100);
    move.Stop();
    // These 1.5 s outlast the duration of 1 s, so a pass that survived Stop would have moved x
    // away from 100.
    Frames(6);
    EXPECT_FLOAT_EQ(x(), 100);
}

TEST_F(AnimationTest, AProfileFromAFilePlaysItsGroupAndReportsItsEnd) {
    Template cell = Template::Parse(R"(
<node name="Cell">
  <AnimationProfile>
    <animationGroups name="Close" eventDelay="0.5">
      <animations>#Panel</animations>
      <animationEvent target="#Sound" method="Play"/>
    </animationGroups>
  </AnimationProfile>
  <node name="Panel"><CanvasGroup/>
    <CanvasFadeAnimation duration="0.25" startValue="1" endValue="0" bounceCurve="0 0, 0.5 1.2, 1 1" target="#Panel"/>
  </node>
  <node name="Sound"><SetActiveAnimation><target>#Icon</target></SetActiveAnimation></node>
  <node name="Icon" active="false" size="10 10"/>
</node>)",
                                    "cell.xml");
    SceneObject& object = *cell.Create();
    auto& profile = *object.GetComponent<AnimationProfile>();
    int first = 0, second = 0;
    profile.Play("Close", [&] { ++first; });
    Frames(1);
    // A name without a group still has its callback called, and the callback of the first call is
    // then dropped. The group already running is not undone: its fade and its event still take
    // effect within the 1.25 s.
    profile.Play("Unknown", [&] { ++second; });
    Frames(4);
    EXPECT_EQ(first, 0);
    EXPECT_EQ(second, 1);
    EXPECT_FLOAT_EQ(object.GetTransform().Find("Panel")->GetComponent<CanvasGroup>()->Alpha(), 0);
    EXPECT_TRUE(object.GetTransform().Find("Icon")->Owner().Active());
}

TEST_F(AnimationTest, APresetMovesItsTargetAndReportsOnce) {
    auto& object = SceneObject::Create("Stage");
    auto& group = object.AddComponent<Animation::TransformAnimationGroup>();
    group.target = &SceneObject::Create("Camera").GetTransform();
    Animation::TransformProperties face;
    face.duration = 0.5f;
    face.position.endValue = {0, 1, 2};
    face.scale.startValue = face.scale.endValue = Vec3(1);
    group.TransformProperties = {{"Face", face}};
    int ended = 0;
    group.Play("Body", [&] { ++ended; });
    group.Play("Face", [&] { ++ended; });
    Frames(8);
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(group.target->LocalPosition(), Vec3(0, 1, 2));
    // The callback belongs to one Play of the group, so playing the inner animation directly must
    // not call it again.
    group.transformAnimation->Play();
    Frames(8);
    EXPECT_EQ(ended, 1);
}

TEST_F(AnimationTest, RunningAnimationsTakeNothingFromTheHeap) {
    Template page = Template::Parse(R"(
<node name="Page"> <Canvas/>
  <node name="Card">
    <PositionAnimation playOnEnable="true" duration="0.3" loop="true">
      <properties endValue="9 8 0" bounceCurve="linear"/>
    </PositionAnimation>
    <ScaleAnimation playOnEnable="true" duration="0.3" loop="true">
      <properties endValue="2 2 2" bounceCurve="linear"/>
    </ScaleAnimation>
  </node>
  <node name="Ring" size="10">
    <RotationAnimation playOnEnable="true" duration="0.3" loop="true">
      <properties endValue="0 0 90" bounceCurve="linear"/>
    </RotationAnimation>
    <AnchorPositionAnimation playOnEnable="true" duration="0.3" loop="true">
      <properties endValue="7 0 0" bounceCurve="linear"/>
    </AnchorPositionAnimation>
  </node>
  <node name="Sign">
    <CanvasGroup/>
    <CanvasFadeAnimation playOnEnable="true" duration="0.3" loop="true" target="#." bounceCurve="linear"/>
  </node>
  <node name="Stage">
    <TransformAnimation playOnEnable="true" loop="true" target="#.">
      <properties duration="0.3"> <position endValue="1 2 3" bounceCurve="linear"/> </properties>
    </TransformAnimation>
  </node>
</node>)",
                                    "page.xml");
    Transform& ring = *page.Create()->GetTransform().Find("Ring");
    // A warm-up of 1.2 s, four times the duration, lets first starts and restarts of the loops do
    // their allocating before the count is taken.
    Frames(60, 0.02);
    float angle = ring.LocalEuler().z;
    int64_t before = allocations;
    // 0.3 s are 15 steps of 0.02 s, so 600 frames could end at the very angle they began with. One
    // frame more shifts the phase, and the changed angle then proves that the animations were
    // running while nothing was allocated.
    Frames(601, 0.02);
    EXPECT_EQ(allocations, before);
    EXPECT_NE(ring.LocalEuler().z, angle);
}
