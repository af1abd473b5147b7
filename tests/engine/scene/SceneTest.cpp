/*
 * Checks the life of scene objects: the order of their hooks, immediate and deferred destruction,
 * copying, scene changes and placement under a parent. Tracer components write each hook with
 * their name into one shared trace, which is cleared before each test and again by Frame, so that
 * Frame returns just what happened within its one step. Hooks that run at once, outside a step,
 * must therefore be read before Frame is called.
 */
#include "engine/base/Log.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "support/Testing.h"

using namespace engine;

namespace {
std::string trace;

struct Tracer : Component {
    DESCRIBED(Tracer)
    Ref<SceneObject> partner;
    Event<> pressed;
    int value = 0;
    void Note(const char* what) { trace += name + what + " "; }
    void OnCreated() override { Note(".created"); }
    void OnEnabled() override { Note(".enabled"); }
    void OnStart() override { Note(".start"); }
    void OnUpdate() override { Note(".update"); }
    void OnLateUpdate() override { Note(".late"); }
    void OnDisabled() override { Note(".disabled"); }
    void OnDestroyed() override { Note(".destroyed"); }
    void Vanish() {
        // The component's own name is read after its object was destroyed, so its memory has to
        // last until this call returns.
        DestroyNow(&Owner());
        trace += "[" + name + " can finish] ";
    }
};
void Tracer::Describe(TypeBuilder<Tracer>& type) {
    type.Base<Component>();
    FIELDS(partner, pressed, value);
    METHODS(Vanish);
}

Tracer& Add(const char* name, Transform* parent = nullptr) {
    Tracer& tracer = SceneObject::Create(name, parent).AddComponent<Tracer>();
    // The name is set only after AddComponent has returned. A hook that runs inside that call
    // can't show it yet, which is why tests clear the trace or build inside Scene::Building.
    tracer.name = name;
    return tracer;
}

struct SceneTest : testing::Test {
    void SetUp() override { trace.clear(); }
    void TearDown() override { Loop::Reset(); }
    std::string Frame() {
        trace.clear();
        Loop::Step(0.1);
        return trace;
    }
};
}  // namespace

TEST_F(SceneTest, HooksRunInTheirFixedOrder) {
    {
        // While this lives, no hook runs. At its end all active components are created first and
        // only then enabled, parents before children, and by then they have their names.
        Scene::Building building;
        Tracer& parent = Add("a");
        Add("b", &parent.GetTransform());
        SceneObject& sleeping = SceneObject::Create("sleeping");
        sleeping.SetActive(false);
        Add("c", &sleeping.GetTransform());
        EXPECT_EQ(trace, "");
    }
    EXPECT_EQ(trace, "a.created b.created a.enabled b.enabled ");
    EXPECT_EQ(Frame(), "a.start b.start a.update b.update a.late b.late ");
    Ref<SceneObject> sleeping = &Scene::Roots().back()->GetTransform().Child(0)->Owner();
    // "c" is created and enabled right here, outside the step, so Frame clears those two notes and
    // shows only its start and updates.
    Scene::Roots().back()->SetActive(true);
    EXPECT_EQ(Frame(), "c.start a.update b.update c.update a.late b.late c.late ");
    // Destroy only marks the object: it can still be found, but gets no more updates, and its
    // hooks run after the late updates of the next step. The whole tree is disabled before any
    // part of it is destroyed.
    Destroy(Scene::Find("a"));
    EXPECT_TRUE(Scene::Find("a"));
    EXPECT_EQ(Frame(), "c.update c.late a.disabled b.disabled a.destroyed b.destroyed ");
    EXPECT_FALSE(Scene::Find("a"));
    Scene::Roots().back()->SetActive(false);
    EXPECT_EQ(Frame(), "");
    Ref<SceneObject> never = &Add("d").Owner();
    trace.clear();
    DestroyNow(never);
    EXPECT_EQ(trace, "d.disabled d.destroyed ");
    EXPECT_FALSE(never);
}

TEST_F(SceneTest, AnObjectThatWasNeverActiveIsStillDestroyed) {
    SceneObject& closed = SceneObject::Create("closed");
    closed.SetActive(false);
    Add("x", &closed.GetTransform());
    // "x" was never created or enabled as far as its hooks go, so OnDestroyed has to cope with an
    // object whose OnCreated never ran.
    DestroyNow(&closed);
    EXPECT_EQ(trace, "x.destroyed ");
}

TEST_F(SceneTest, AWiredEventMayDestroyItsOwnObject) {
    Tracer& button = Add("button");
    button.Wire("pressed", button, "Vanish");
    Ref<Tracer> ref = &button;
    trace.clear();
    button.pressed();
    EXPECT_EQ(trace, "button.disabled button.destroyed [button can finish] ");
    EXPECT_FALSE(ref);
    // The object before the dot is evaluated before the arguments, so "other" exists when
    // FindComponent looks for a Tracer. The button is gone by then.
    EXPECT_THROW(Add("other").Wire("pressed", *Scene::FindComponent<Tracer>(), "Nothing"), std::exception);
}

TEST_F(SceneTest, ACopyPointsToItsOwnParts) {
    Tracer& card = Add("card");
    Tracer& icon = Add("icon", &card.GetTransform());
    Tracer& outside = Add("outside");
    card.partner = &icon.Owner();
    icon.partner = &outside.Owner();
    card.value = 7;
    icon.Wire("pressed", card, "Vanish");
    icon.GetTransform().SetLocalPosition({1, 2, 3});
    // References into the copied tree are turned to the matching parts of the copy, those that
    // lead outside stay as they are. The wired event follows the same rule: pressing the copied
    // icon destroys the copied card and leaves the first one alive.
    SceneObject& copy = Instantiate(card.Owner());
    Tracer* copied = copy.GetComponent<Tracer>();
    Tracer* copiedIcon = copy.GetTransform().Child(0)->GetComponent<Tracer>();
    EXPECT_EQ(copied->partner.Get(), &copiedIcon->Owner());
    EXPECT_EQ(copiedIcon->partner.Get(), &outside.Owner());
    EXPECT_EQ(copied->value, 7);
    EXPECT_EQ(copiedIcon->GetTransform().Position(), Vec3(1, 2, 3));
    Ref<SceneObject> alive = &copy;
    copiedIcon->pressed();
    EXPECT_FALSE(alive);
    EXPECT_TRUE(card.Alive());
}

TEST_F(SceneTest, ANewSceneStartsWhenTheOldOneIsGone) {
    Add("old");
    Add("kept").Owner().keepAcrossScenes = true;
    Frame();
    // The change takes place in the next step: the old objects go before the new ones are created,
    // and the new ones start and update in that same frame. "kept" shows no note of being disabled
    // or destroyed.
    Scene::Load([] { Add("new"); });
    EXPECT_EQ(
        Frame(),
        "old.disabled old.destroyed new.created new.enabled new.start kept.update new.update kept.late new.late ");
}

TEST_F(SceneTest, AFailingHookStopsNobodyElse) {
    struct Failing : Component {
        void OnUpdate() override { throw std::runtime_error("expected by the test"); }
    };
    // Made first, so that its exception comes before the update of "next".
    SceneObject::Create("failing").AddComponent<Failing>();
    Add("next");
    EXPECT_EQ(Frame(), "next.start next.update next.late ");
}

TEST_F(SceneTest, PlacementIsKeptOrTakenAlong) {
    Transform& parent = SceneObject::Create("parent").GetTransform();
    Transform& child = SceneObject::Create("child").GetTransform();
    parent.SetLocalPosition({10, 0, 0});
    parent.SetLocalEuler({0, 90, 0});
    parent.SetLocalScale(Vec3(2));
    child.SetLocalPosition({1, 2, 3});
    child.SetParent(&parent, true);
    EXPECT_LT(glm::length(child.Position() - Vec3(1, 2, 3)), 1e-4);
    // To look the same under a parent scaled by 2, the child's own scale becomes 1 / 2.
    EXPECT_LT(glm::length(child.LocalScale() - Vec3(0.5f)), 1e-4);
    child.SetParent(nullptr, true);
    // With false the local values stay and the child moves in the world. With true its local
    // position would have become (-1.5, 1, -4.5).
    child.SetParent(&parent, false);
    EXPECT_LT(glm::length(child.LocalPosition() - Vec3(1, 2, 3)), 1e-4);
    // Turning right by 90 degrees about y brings forward to the right: left-handed.
    EXPECT_LT(glm::length(parent.Forward() - Vec3(1, 0, 0)), 1e-4);
    // All three angles lie between 0 and 360 and must come back so: 300 may not return as -60.
    EXPECT_LT(glm::length(ToEuler(FromEuler({20, 130, 300})) - Vec3(20, 130, 300)), 1e-2);
}
