/*
 * Checks how clips move the parts of a figure: curve values, layers, cross-fades, events at set
 * times, and targets that appear or vanish during play. The fixture builds a figure with an arm, a
 * player and a listener; a test adds clips through Add, advances the loop in fixed steps through
 * Run, and compares positions and heard events with values worked out by hand.
 */
#include "engine/anim/Player.h"
#include "engine/run/Loop.h"
#include "support/Testing.h"

using namespace engine;

namespace {

class EndListener : public Component {
    DESCRIBED(EndListener)
public:
    // Clip events name this method by the text "EndClip", and the description below makes it
    // reachable that way. With restart set, it moves the clip's time back from inside the clip's
    // own event.
    void EndClip(std::shared_ptr<AnimationEvent> event) {
        ended.push_back(event->state->name);
        parameter = event->objectParameter;
        if (restart) event->state->time = 0;
    }
    std::vector<std::string> ended;
    std::shared_ptr<Object> parameter;
    bool restart = false;
};
void EndListener::Describe(TypeBuilder<EndListener>& type) {
    METHODS(EndClip);
}

class ClipPlayer : public testing::Test {
protected:
    void SetUp() override {
        figure = &SceneObject::Create("Figure");
        arm = &SceneObject::Create("Arm", &figure->GetTransform()).GetTransform();
        player = &figure->AddComponent<AnimationPlayer>();
        listener = &figure->AddComponent<EndListener>();
    }
    void TearDown() override { Loop::Reset(); }

    // Moves the arm to x within a second, and holds it there.
    AnimationState& Add(const std::string& name, float x, int layer, const char* path = "Arm") {
        auto clip = std::make_shared<AnimationClip>(name);
        clip->wrapMode = ClipWrap::ClampForever;
        clip->SetCurve(path, "localPosition.x", AnimationCurve::Linear(0, 0, 1, x));
        player->AddClip(clip, name);
        player->State(name)->layer = layer;
        return *player->State(name);
    }
    void Run(float seconds) {
        // Adding 0.5 rounds to the nearest number of 0.1 s steps: 0.3 gives 3 steps, 3.55 gives
        // 36.
        for (int i = 0; i < int(seconds * 10 + 0.5f); ++i) Loop::Step(0.1);
    }
    float X() const { return arm->LocalPosition().x; }

    SceneObject* figure = nullptr;
    Transform* arm = nullptr;
    AnimationPlayer* player = nullptr;
    EndListener* listener = nullptr;
};

}  // namespace

TEST(AnimationCurve, EasesThroughItsKeysAndHoldsItsEnds) {
    // The keys are given out of order on purpose. Between keys the curve eases with flat tangents:
    // at 0.25 it is 4 * (3 * 0.0625 - 2 * 0.015625) = 0.625, not the 1 of a straight line.
    AnimationCurve curve({{2, 10}, {0, 0}, {1, 4}});
    const std::pair<float, float> cases[] = {{-1, 0}, {0, 0},    {0.25f, 0.625f}, {0.5f, 2},
                                             {1, 4},  {1.5f, 7}, {2, 10},         {9, 10}};
    // Carried from one call to the next, and must not change any result.
    int near = 0;
    for (auto [time, value] : cases) {
        EXPECT_NEAR(curve.Evaluate(time), value, 1e-5f) << time;
        EXPECT_NEAR(curve.Evaluate(time, near), value, 1e-5f) << time;
    }
    // The slopes beside key 1 are 4 and 6, so its smoothed tangent is 5.
    curve.SmoothTangents(1, 0);
    EXPECT_NEAR(curve.Keys()[1].outTangent, 5, 1e-5f);
}

TEST_F(ClipPlayer, TheHigherLayerWinsAndWhatStopsLeavesItsPose) {
    Add("walk", 2, 1);
    Add("wave", 8, 4);
    EXPECT_FALSE(player->Play("run"));
    player->Play("walk");
    Run(0.5f);
    EXPECT_NEAR(X(), 1, 0.001f);
    player->Play("wave");
    Run(1);
    EXPECT_NEAR(X(), 8, 0.001f);
    EXPECT_TRUE(player->IsPlaying("walk")) << "another layer";
    player->Stop("wave");
    player->Stop("walk");
    Run(0.3f);
    EXPECT_NEAR(X(), 8, 0.001f);
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(ClipPlayer, CrossFadesWithinALayer) {
    Add("stand", 2, 1);
    Add("sit", 6, 1);
    player->Play("stand");
    Run(2);
    // Past its end the clip holds 6 from the start of the fade, so halfway through the mix is (2 +
    // 6) / 2 = 4.
    player->State("sit")->time = 5;
    player->CrossFade("sit", 1);
    Run(0.5f);
    EXPECT_NEAR(X(), 4, 0.01f);
    Run(0.6f);
    EXPECT_NEAR(X(), 6, 0.001f);
    EXPECT_FALSE(player->IsPlaying("stand"));
}

TEST_F(ClipPlayer, AnEndBeyondTheClipComesOnceAndMayStartItAgain) {
    auto parameter = std::make_shared<AnimationClip>("any object");
    AnimationState& state = Add("pose", 1, 1);
    state.clip->AddEvent({2.05f, "EndClip", parameter});
    player->Play("pose");
    Run(2);
    EXPECT_TRUE(listener->ended.empty());
    Run(3);
    EXPECT_EQ(listener->ended, std::vector<std::string>{"pose"});
    EXPECT_EQ(listener->parameter, parameter);
    state.time = 0;
    listener->restart = true;
    // The event at 2.05 s falls due at step 21 and, after the restart, at step 42 of 43. With the
    // earlier one that makes three.
    Run(4.3f);
    EXPECT_EQ(listener->ended.size(), 3u);

    AnimationState& loop = Add("dance", 1, 2);
    loop.wrapMode = ClipWrap::Loop;
    loop.clip->AddEvent({1, "EndClip"});
    listener->ended.clear();
    // Left playing, "pose" would reach its event again during the next run and spoil the count.
    player->Stop("pose");
    player->Play("dance");
    // 36 steps are three rounds of 1 s and 0.6 s of the fourth.
    Run(3.55f);
    EXPECT_EQ(listener->ended.size(), 3u);
    EXPECT_NEAR(X(), 0.6f, 0.01f);
}

TEST_F(ClipPlayer, FindsPartsThatComeLaterAndPlaysWhenShown) {
    Add("hat", 3, 1, "Arm/Hat");
    figure->SetActive(false);
    player->Play("hat");
    // Time spent hidden must not count: only the 0.5 s and 0.1 s after showing do, hence 3 * 0.6 =
    // 1.8 below.
    Run(1);
    figure->SetActive(true);
    Run(0.5f);
    auto& hat = SceneObject::Create("Hat").GetTransform();
    hat.SetParent(arm, false);
    Run(0.1f);
    EXPECT_NEAR(hat.LocalPosition().x, 1.8f, 0.01f);
    // Target and clip vanish while the state plays; the last steps only have to get through.
    DestroyNow(&hat.Owner());
    Destroy(player->State("hat")->clip);
    Run(0.2f);
}
