#include "core/ComponentSingleton.h"
#include "core/InspectorAttributes.h"
#include "core/util/MovementExtensions.h"
#include "core/util/SceneObjectExtensions.h"
#include "core/util/ShapeExtensions.h"
#include "core/util/ToggleExtensions.h"
#include "core/util/UIRectExtensions.h"
#include "engine/run/Loop.h"
#include "support/Testing.h"

using namespace CoreExtensions;
using namespace engine;
using Objects = SceneObjectExtensions;

namespace {

struct SceneSteps : testing::Test {
    void TearDown() override { Loop::Reset(); }
    static SceneObject& Add(SceneObject& parent, const char* name) {
        return SceneObject::Create(name, &parent.GetTransform());
    }
};

TEST_F(SceneSteps, PartsAreFoundByName) {
    SceneObject& row = SceneObject::Create("Row");
    SceneObject& left = Add(row, "Left");
    SceneObject& deep = Add(left, "Tick");
    SceneObject& later = Add(row, "Tick");
    Add(row, "TickCrossContainer");
    EXPECT_EQ(Objects::FindChild(row, "Tick"), &deep);
    EXPECT_EQ(Objects::FindChild(row, "Row"), nullptr);
    EXPECT_EQ(Objects::FindChild(row, "tick"), nullptr);
    EXPECT_EQ(Objects::GetChildrenWithName(row, "tick"), (std::vector{&later.GetTransform()}));
    EXPECT_EQ(Objects::FindChildren(row, "Tick").size(), 3u);
    EXPECT_EQ(Objects::FindChildren(row, "").size(), 4u);
    EXPECT_EQ(Objects::ToStringParentHierarchy(&deep), "Row > Left > Tick");

    row.SetActive(false);
    deep.SetActive(false);
    Objects::ActivateAndParent(&deep);
    EXPECT_TRUE(deep.Active());
    Objects::SetLayer(row, 7);
    EXPECT_EQ(deep.layer, 7);
    EXPECT_EQ(Objects::GetCollisionMask(row), -1);
    LayerCollisions::Set(3, 7, false);
    EXPECT_EQ(Objects::GetCollisionMask(row), ~(1 << 3));
    LayerCollisions::Set(3, 7, true);
    Objects::DestroyChildrenImmediate(row);
    EXPECT_TRUE(Objects::Children(row).empty());
}

struct IPriced {
    virtual ~IPriced() = default;
};
struct Shoe : Component, IPriced {};

TEST_F(SceneSteps, ComponentsAreFoundByClassAndByInterface) {
    SceneObject& shelf = SceneObject::Create("Shelf");
    SceneObject &first = Add(shelf, "First"), &second = Add(shelf, "Second");
    first.tag = second.tag = "product";
    Shoe& shoe = Objects::DefaultComponent<Shoe>(second);
    EXPECT_EQ(&Objects::DefaultComponent<Shoe>(second), &shoe);
    EXPECT_EQ(Objects::GetComponentsInChildrenWithTag<Shoe>(shelf, "product"), (std::vector<Shoe*>{nullptr, &shoe}));
    EXPECT_EQ(Objects::GetChildrenComponent<Shoe>(shelf), (std::vector{&shoe}));
    EXPECT_EQ(Objects::GetInterface<IPriced>(second), &shoe);
    second.SetActive(false);
    EXPECT_EQ(Objects::GetInterfaceInChildren<IPriced>(shelf), nullptr);
    EXPECT_EQ(Objects::GetInterfacesInChildren<IPriced>(shelf).size(), 1u);

    std::vector<std::string> said;
    Log::Listener listener = [&](const std::string& text, const std::string&, LogType) { said.push_back(text); };
    Log::AddMainListener(listener);
    EXPECT_EQ(Objects::GetInterface<Shoe>(second), nullptr);
    EXPECT_EQ(Objects::GetComponentOnObject<Shoe>(first, false), nullptr);
    EXPECT_EQ(Objects::GetComponentOnObject<Shoe>(first, true), nullptr);
    EXPECT_EQ(Objects::GetComponentOnObjectOrParent<Shoe>(first, true), nullptr);
    Log::RemoveMainListener(listener);
    EXPECT_EQ(said, (std::vector<std::string>{TypeOf<Shoe>().fullName + " is not an interface",
                                              "Unable to find component 'Shoe' on object 'First'",
                                              "Unable to find component 'Shoe' on object (or parent) 'First'"}));
}

TEST_F(SceneSteps, ThingsMoveAndTurn) {
    SceneObject &mover = SceneObject::Create("Mover"), &goal = SceneObject::Create("Goal");
    goal.GetTransform().SetPosition({0, 0, 4});
    MovementExtensions::MoveTowards_NoPhysics(mover, goal, 3);
    EXPECT_FLOAT_EQ(MathExtensions::DistanceTo(mover, goal), 1);
    MovementExtensions::MoveTowards_NoPhysics(mover, goal, 3);
    EXPECT_EQ(mover.GetTransform().Position(), Vec3(0, 0, 4));
    mover.GetTransform().SetLocalEuler({60, 10, 20});
    TransformExtensions::SetLocalRotationY(mover.GetTransform(), 90);
    EXPECT_NEAR(glm::distance(mover.GetTransform().Forward(), Vec3(1, 0, 0)), 0, 1e-5);
    EXPECT_NEAR(glm::distance(mover.GetTransform().Up(), Vec3(0, 1, 0)), 0, 1e-5);

    // Falling over to the right, it is pushed back to the left, and not at all when it only spins.
    auto& body = SceneObject::Create("Body").AddComponent<RigidBody>();
    body.angularVelocity = {0, 0, -0.5f};
    RigidbodyExtensions::StabilizePitchAndRoll(body, 1, 2);
    EXPECT_GT(body.torque.z, 0.4f);
    body.torque = {0, 0, 0};
    body.angularVelocity = {0, 3, 0};
    RigidbodyExtensions::StabilizeRoll(body, 1, 2);
    EXPECT_NEAR(glm::length(body.torque), 0, 1e-5);
}

TEST_F(SceneSteps, RectanglesKeepTheirWidthWhenOneSideMoves) {
    auto& rect = static_cast<RectTransform&>(SceneObject::CreateWith<RectTransform>("Panel").GetTransform());
    rect.SetOffsetMin({10, 20});
    rect.SetOffsetMax({110, 220});
    UIRectExtensions::Left(rect, 0);
    EXPECT_EQ(rect.OffsetMax(), Vec2(100, 220));
    UIRectExtensions::Right(rect, 30);
    EXPECT_EQ(rect.OffsetMin(), Vec2(-130, 20));
    EXPECT_EQ(rect.OffsetMax(), Vec2(-30, 220));
    UIRectExtensions::Top(rect, -5);
    UIRectExtensions::Bottom(rect, -50);
    EXPECT_EQ(rect.OffsetMin(), Vec2(-130, -50));
    EXPECT_EQ(rect.OffsetMax(), Vec2(-30, -5));
}

TEST_F(SceneSteps, SettingAToggleIsHeardOnce) {
    SceneObject& tabs = SceneObject::CreateWith<RectTransform>("Tabs");
    auto& group = tabs.AddComponent<ToggleGroup>();
    group.allowSwitchOff = true;
    auto add = [&](const char* name) -> Toggle& {
        auto& toggle = SceneObject::CreateWith<RectTransform>(name, &tabs.GetTransform()).AddComponent<Toggle>();
        toggle.SetGroup(&group);
        return toggle;
    };
    Toggle &shoes = add("Shoes"), &hats = add("Hats");
    hats.SetIsOn(true);
    std::string heard;
    shoes.onValueChanged.Add([&](bool on) { heard += on ? "shoes " : "no-shoes "; });
    hats.onValueChanged.Add([&](bool on) { heard += on ? "hats " : "no-hats "; });
    struct Case {
        bool on, sendCallback;
        const char* heard;
    };
    for (auto [on, sendCallback, expected] :
         {Case{true, true, "no-hats shoes "}, Case{true, true, "shoes "}, Case{true, false, ""},
          Case{false, false, "no-shoes "}, Case{false, true, "no-shoes "}, Case{true, false, "shoes "}}) {
        ToggleExtensions::Set(shoes, on, sendCallback);
        EXPECT_EQ(std::exchange(heard, ""), expected) << on << sendCallback;
    }
}

TEST(Shapes, ColoursAndRectangles) {
    for (auto [hsv, rgb] :
         {std::pair{HSV(0, 0, 0.5f, 0.2f), Color(0.5f, 0.5f, 0.5f)}, std::pair{HSV(0, 1, 1), Color(1, 0, 0)},
          std::pair{HSV(1, 1, 1), Color(1, 0, 0)}, std::pair{HSV(0.5f, 1, 1, 0.2f), Color(0, 1, 1, 0.2f)},
          std::pair{HSV(0.75f, 0.5f, 1), Color(0.75f, 0.5f, 1)}, std::pair{HSV(0.2f, 1, 0), Color::Black}}) {
        EXPECT_EQ(hsv.ToRGB(), rgb) << hsv.H << " " << hsv.S;
    }
    Rect rect{0, 0, 10, 10};
    EXPECT_TRUE(RectExtensions::Intersects(rect, Rect{10, 10, 5, 5}));
    EXPECT_FALSE(RectExtensions::Intersects(rect, std::vector<Rect>{{11, 0, 5, 5}, {0, -6, 5, 5}}));
}

TEST(InspectorAttributes, KeepTheirLimits) {
    EXPECT_EQ(PreviewTextureAttribute(900).expire, 9'000'000'000);
    EXPECT_EQ(LabelSearchAttribute("label", -1).limit, INT32_MAX);
    EXPECT_EQ(LabelSearchAttribute("label", 0).limit, 0);
    EXPECT_FALSE(PasswordAttribute(8, false).useMask);
    EXPECT_EQ(PasswordAttribute(8, 20).maxLength, 20);
}

struct Weather : ComponentSingleton<Weather> {
    int inits = 0;
    void Init() override { ++inits; }
};

TEST_F(SceneSteps, ASingletonIsMadeOnceAndStays) {
    Weather* weather = Weather::Instance();
    EXPECT_TRUE(Weather::IsTemporaryInstance());
    EXPECT_EQ(weather->Owner().name, "_Weather");
    SceneObject& other = SceneObject::Create("Other");
    other.AddComponent<Weather>();
    EXPECT_EQ(other.GetComponent<Weather>(), nullptr);
    Scene::LoadNow([] {});
    EXPECT_EQ(Weather::Instance(), weather);
    EXPECT_EQ(weather->inits, 1);
}

}  // namespace
