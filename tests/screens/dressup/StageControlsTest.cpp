#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "character/import/CharacterComponent.h"
#include "engine/gpu/Graphics.h"
#include "engine/scene/Bodies.h"
#include "screens/dressup/StageControls.h"
#include "support/GameScene.h"

using namespace engine;

namespace {

// A screen with nothing but a panel at its right edge.
struct Fitting : UIView<BaseViewModel>, StageControls {
    Fitting() : StageControls(static_cast<BaseView&>(*this)) {}
    using StageControls::ConnectStage;
    using StageControls::PlaceCamera;
    bool IsExpanded() const override { return expanded; }
    void OnZoomFinished(bool initial) override { told += initial ? "first " : "zoomed "; }
    void OnPositionerMoved(float shown) override { told += shown > 0 ? "in " : "out "; }
    std::string told;
    bool expanded = true;
};

struct StageControlsTest : GameScene {
    StageControlsTest() {
        Graphics::Resize(540, 960);
        Open<DressupBackgroundView>();
        Frames(2);
        backdrop = UIViewController::Instance()->GetView<DressupBackgroundView>();
        CharacterManager::Instance->ShowCharacter(true);
        stage = CharacterManager::Instance->OrthographicCameraSetup.Get();
        auto& object = SceneObject::CreateWith<RectTransform>(
            "Fitting", &UIViewController::Instance()->OverlayCamera().GetTransform());
        view = &object.AddComponent<Fitting>();
        auto& panel = RectOf(SceneObject::CreateWith<RectTransform>("Panel", &object.GetTransform()));
        auto& covered = RectOf(SceneObject::CreateWith<RectTransform>("Covered", &object.GetTransform()));
        covered.SetSize({540, 1920});
        panel.SetOffsetMax({0, 0});
        view->RightPanelLayoutGroupRect = &panel;
        view->Positioner = &covered;
        view->PanelWidth = 540;
        view->ConnectStage(backdrop);
    }
    float Turn() const {
        return CharacterManager::Instance->MainCharacter()->CharacterComponent->GetTransform().LocalEuler().y;
    }

    Ref<DressupBackgroundView> backdrop;
    OrthographicCameraSetup* stage = nullptr;
    Fitting* view = nullptr;
};

}  // namespace

TEST_F(StageControlsTest, ZoomAndPanMoveHerAndHerWallTogether) {
    auto& wall = *backdrop->ZoomObject;
    const Vec2 start = wall.OffsetMin();
    Frames(15);
    EXPECT_EQ(view->told, "first ");
    view->OnDragDown(0);  // all of her is seen already
    EXPECT_EQ(view->PanLevel(), 0);
    view->NextZoomLevel();
    Frames(15);
    EXPECT_EQ(view->told, "first zoomed ");
    EXPECT_NEAR(wall.LocalScale().x, 2.2f, 1e-4f);
    EXPECT_NEAR(wall.OffsetMin().y, -240, 1e-2f);
    for (float expected : {0.f, 240.f, 240.f}) {
        view->OnDragDown(0);
        Frames(15);
        EXPECT_NEAR(wall.OffsetMin().y, expected, 1e-2f);
        EXPECT_NEAR(wall.OffsetMax().y, expected, 1e-2f);
    }
    view->NextZoomLevel();
    view->NextZoomLevel();
    EXPECT_EQ(view->ZoomLevel(), 0);
    view->SetZoomLevel(2);
    Frames(5);  // half way: the rest is jumped over
    view->SetZoomLevel(0);
    EXPECT_NEAR(wall.LocalScale().x, 4, 1e-4f);
    Frames(15);
    EXPECT_EQ(wall.OffsetMin(), start);
    EXPECT_NEAR(stage->CharacterRoot->Child(0)->LocalScale().x, 1, 1e-4f);
}

TEST_F(StageControlsTest, FingersTurnHer) {
    auto& detector = *backdrop->DragDetector;
    const float width = detector.GetComponent<BoxCollider>()->size.x, before = Turn();
    auto away = [&] { return std::remainder(Turn() - before, 360.f); };
    detector.OnDraging(Vec2(width / 4, 0));
    EXPECT_NEAR(away(), -45, 0.01f);
    view->lerpRotateCharacter(width / 2, width);  // once round
    Frames(5);
    detector.OnPressDown();
    const float held = Turn();
    Frames(20);
    EXPECT_EQ(Turn(), held);
    view->lerpRotateCharacter(width / 8, width);
    Frames(25);
    EXPECT_NEAR(Turn(), held + 90, 0.01f);
}

TEST_F(StageControlsTest, SheStandsInTheMiddleOfWhatThePanelLeavesFree) {
    auto middle = [&] { return stage->Camera->WorldToScreen(Vec3(0)).x; };
    view->PlaceCamera();
    EXPECT_NEAR(middle(), 135, 1);
    EXPECT_EQ(stage->Camera->PixelRect().XMax(), 540);  // she isn't cut off above a low panel
    view->ToggleExpand(true);                           // it is as it should be
    view->ToggleExpand(false);
    Frames(15);
    EXPECT_NEAR(middle(), 270, 1);
    int done = 0;
    view->expanded = false;
    view->ToggleExpand(true, [&] { ++done; });
    EXPECT_EQ(done, 0);
    view->expanded = true;
    view->ToggleExpand(true, [&] { ++done; });
    Frames(15);
    EXPECT_EQ(done, 1);
    EXPECT_NEAR(middle(), 135, 1);
    EXPECT_EQ(view->told, "out first in ");
}

// Her elbow and her feet, too.
TEST_F(StageControlsTest, OnALongScreenSheFitsBesideThePanel) {
    float elbow = 0;  // with her hands on her hips
    auto size = [&](int height) {
        Graphics::Resize(540, height);
        view->Positioner->SetSize({540, 2.f * float(height)});
        Frames(2);
        view->PlaceCamera();
        view->SetZoomLevel(0);
        Frames(15);
        const Transform& her = *stage->CharacterRoot;
        elbow = stage->Camera->WorldToScreen(MultiplyPoint(her.LocalToWorld(), {-.3f, 1.2f, 0})).x;
        const Vec3 feet = her.Position(), head = MultiplyPoint(her.LocalToWorld(), {0, 1.7f, 0});
        return stage->Camera->WorldToScreen(head).y - stage->Camera->WorldToScreen(feet).y;
    };
    const float usual = size(960);
    EXPECT_GT(elbow, 0);
    EXPECT_NEAR(size(1200), usual, usual * 0.01f);
    EXPECT_GT(elbow, 0);
    view->ToggleExpand(false);
    Frames(15);
    EXPECT_GT(size(1200), usual * 1.2f);
}
