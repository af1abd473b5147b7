#include "character/OrthographicCameraSetup.h"
#include "engine/Engine.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "io/ScreenCapturer.h"
#include "render/PipelineSwitcher.h"
#include "support/Testing.h"

using namespace engine;

namespace {

// The stage of the game, with a red board of one unit in place of her.
struct StageCamera : testing::Test {
    void SetUp() override {
        Graphics::Resize(100, 200);
        RegisterEngineTypes();
        RegisterRenderTypes();
        RegisterTypes<OrthographicCameraSetup, Kovrel::ScreenCapturer>();
        Scene::NameLayer(1, "AvatarBackground");
        auto* object = Template::Open("style/Stage.xml").Create();
        stage = object->GetComponent<OrthographicCameraSetup>();
        her = &SceneObject::Create("Her", stage->CharacterRoot.Get()).GetTransform();
        her->SetLocalPosition(Vec3(0));
        object->SetActive(true);
        Loop::Step(0.01);
    }
    void TearDown() override { Loop::Reset(); }
    void Play(float seconds) {
        for (float t = 0; t < seconds; t += 0.05f) Loop::Step(0.05);
    }

    OrthographicCameraSetup* stage = nullptr;
    Transform* her = nullptr;
};

}  // namespace

TEST_F(StageCamera, ZoomsAndPansHerAndTellsWhenItIsDone) {
    struct {
        int zoom, pan;  // a pan of -1: only the zoom
        float height, size;
        int told;
    } steps[] = {{1, -1, -2.15f, 2.2f, 1}, {1, 1, -1.075f, 2.2f, 1}, {1, 2, 0, 2.2f, 1}, {1, 0, -2.15f, 2.2f, 1},
                 {2, -1, -5, 4, 1},        {2, 1, -5, 4, 0},         {0, -1, 0, 1, 1},   {0, 2, 0, 1, 0}};
    for (auto& step : steps) {
        int told = 0;
        if (step.pan < 0) {
            stage->SetZoom(
                step.zoom, [&] { ++told; }, 0);
        } else {
            stage->SetPan(step.zoom, step.pan, [&] { ++told; });
        }
        Play(0.6f);
        EXPECT_NEAR(her->LocalPosition().y, step.height, 1e-4f) << step.zoom << " " << step.pan;
        EXPECT_NEAR(her->LocalScale().x, step.size, 1e-4f) << step.zoom << " " << step.pan;
        EXPECT_EQ(told, step.told) << step.zoom << " " << step.pan;
    }
}

// The dress-up screen begins like this, and waits for the first answer too.
TEST_F(StageCamera, AMovementThatIsOvertakenIsFinishedFirst) {
    std::string told;
    stage->SetZoom(
        1, [&] { told += "zoom "; }, 0);
    stage->SetPan(1, 1, [&] { told += "pan "; });
    EXPECT_EQ(told, "zoom ");
    EXPECT_NEAR(her->LocalScale().x, 2.2f, 1e-4f);
    Play(0.6f);
    EXPECT_EQ(told, "zoom pan ");
    EXPECT_NEAR(her->LocalPosition().y, -1.075f, 1e-4f);
}

TEST_F(StageCamera, ShortOfAHeadlineAndButtonsSheStandsSmaller) {
    auto reach = [&] { return std::pair(MultiplyPoint(her->LocalToWorld(), {0, 1.8f, 0}).y, her->Position().y); };
    stage->SetZoom(0);
    stage->LeaveRoom(true);
    Play(0.6f);
    EXPECT_LT(reach().first, 0.76f);
    EXPECT_GT(reach().second, -0.9f);
    stage->SetZoom(0);  // of another screen
    Play(0.6f);
    EXPECT_NEAR(reach().first, 0.85f, 1e-4f);
    EXPECT_NEAR(reach().second, -0.95f, 1e-4f);
}

TEST_F(StageCamera, FollowsHerHeadOnlyWhileItIsNear) {
    Transform& head = SceneObject::Create("Head", her).GetTransform();
    head.SetLocalPosition({0.1f, 1.5f, 0});
    stage->CharacterTongue = &head;
    Transform& camera = stage->Camera->GetTransform();
    stage->SetZoom(2);
    Play(0.1f);
    EXPECT_GT(camera.Position().x, 0);
    EXPECT_LE(camera.Position().x, 0.16f);  // one unit in a second
    stage->StandStill();                    // for a photo
    EXPECT_NEAR(camera.Position().x, 0.4f, 1e-3f);
    Play(1);
    EXPECT_NEAR(camera.Position().x, 0.4f, 1e-3f);
    stage->SetZoom(0);
    EXPECT_EQ(camera.Position(), Vec3(0, 0, -10));
    Play(1);
    EXPECT_EQ(camera.Position().x, 0);
}

// A panel covers 0.4 of the screen: she stands in the middle of the rest.
TEST_F(StageCamera, HerPictureHangsOverTheEdgeBesideAPanel) {
    stage->Camera->rect = {-0.4f, 0, 1, 1};
    EXPECT_EQ(stage->Camera->WorldToScreen(Vec3(0)), Vec3(30, 100, 10));
    EXPECT_EQ(stage->Camera->WorldToScreen({0, 1, 0}).y, 200);
    EXPECT_EQ(stage->Camera->WorldToScreen({0.1f, 0, 0}).x, 40);
}

TEST_F(StageCamera, APhotoBeforeWhiteAndBlackLeavesNoTrace) {
    auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices({{-.2f, -1, 0}, {-.2f, 2, 0}, {.2f, 2, 0}, {.2f, -1, 0}});
    mesh->SetColors(std::vector<Color>(4, {1, 0, 0, 1}));
    mesh->SetTriangles({0, 1, 2, 0, 2, 3});
    her->Owner().AddComponent<MeshFilter>().mesh = mesh;
    her->Owner().AddComponent<MeshRenderer>().SetSharedMaterial(Material::ByName("UI/Default"));
    Camera& camera = *stage->Camera;
    const Color before = camera.backgroundColor;
    std::string seen;
    auto shoot = [&](int size) {
        seen.clear();
        stage->TakeSnapShotWith2Textures(
            size, size,
            [&](auto white, auto black) {
                for (auto& photo : {white, black}) {
                    for (int x : {photo->Width() / 2, 1}) {
                        const auto pixels = photo->GetPixels32();
                        const uint8_t* at = &pixels[size_t((photo->Height() / 2 * photo->Width() + x) * 4)];
                        seen += at[0] < 99 ? "black " : at[1] < 99 ? "red " : "white ";
                    }
                }
            },
            [&] { seen += "failed "; });
        Play(0.2f);
        EXPECT_EQ(camera.clear, CameraClear::Depth);
        EXPECT_EQ(camera.backgroundColor, before);
        EXPECT_EQ(camera.targetTexture, nullptr);
        EXPECT_EQ(RenderTexture::Active(), nullptr);
    };
    shoot(64);
    EXPECT_EQ(seen, "red white red black ");
    shoot(0);
    EXPECT_EQ(seen, "failed ");
    shoot(1 << 20);  // more than any device can make
    EXPECT_EQ(seen, "failed ");
}
