/*
 * Draws small scenes through the render pipelines and judges them by a few pixels, by the traced
 * steps of the stage's camera or by stored pictures. The fixture puts two cameras over each other
 * on a screen of 64x64 and installs shared settings. Seen draws a frame, leaves the stage's steps
 * in a member and returns two letters for two pixels, so the steps can be compared only after it
 * has run. Changed settings are announced with MarkChanged before the next frame. The last test
 * does without the fixture and opens the pipeline's own template.
 */
#include "character/PostProcessLayer.h"
#include "character/import/EfaAssetImporter.h"
#include "character/import/EfaLoader.h"
#include "character/material/MaterialSwitcher.h"
#include "engine/Engine.h"
#include "engine/base/Text.h"
#include "engine/gpu/FrameTrace.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "engine/scene/Template.h"
#include "render/CustomRenderPipelineAsset.h"
#include "render/OtherPipelines.h"
#include "render/PipelineSwitcher.h"
#include "support/Pictures.h"

using namespace engine;
using Kovrel::Efa::EfaAssetImporter;
using Kovrel::Efa::EfaLoader;

namespace {

using Settings = CustomRenderPipelineAsset;
using enum Settings::PipeLineName;

// A panel below, and the stage's camera above it with a red square in its middle.
class CustomPipeline : public testing::Test {
protected:
    void SetUp() override {
        Graphics::Resize(64, 64);
        Rendering::ambientLight = Color::White;
        Rendering::ambientIntensity = 1;
        // The panel's camera has the lower depth and is drawn first. Its blue square reaches 2
        // units each way where the camera shows only 1, so blue fills the screen until the stage
        // draws over it.
        AddCamera(0, 1).clear = CameraClear::SolidColor;
        AddSquare({0, 0, 1}, 2, 1).GetTransform().SetLocalPosition({0, 0, 1});
        stage = &AddCamera(2, 2);
        // Seen searches the trace for this name.
        stage->Owner().name = "Stage";
        AddSquare({1, 0, 0}, 0.5f, 2).GetTransform().SetLocalPosition({0, 0, 0.02f});  // within a dark stripe
        settings->WhichPipeline = Custom;
        Rendering::SetPipeline(settings);
    }
    void TearDown() override {
        // The pipeline and these settings are static and would otherwise reach the next test.
        Rendering::SetPipeline(nullptr);
        Rendering::lightsUseLinearIntensity = false;
        Rendering::SetAntiAliasing(1);
        Loop::Reset();
    }
    Camera& AddCamera(float depth, int layer) {
        auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
        camera.GetTransform().SetLocalPosition({0, 0, -10});
        // A size of 1 shows two units from top to bottom, so on 64 pixels a unit takes 32.
        camera.orthographic = true;
        camera.orthographicSize = 1;
        camera.depth = depth;
        // The camera sees a single layer, for example layer 2 through the mask 4. That keeps panel
        // and stage out of each other's pictures.
        camera.cullingMask = 1u << layer;
        // Green is used for no square, so a 'G' in Seen means that a camera's background is
        // showing.
        camera.backgroundColor = {0, 1, 0};
        return camera;
    }
    // Here half is half the side: 0.5 gives a square of one unit. The normals point towards -z,
    // where the cameras stand.
    static Renderer& AddSquare(Color color, float half, int layer) {
        auto mesh = std::make_shared<Mesh>();
        mesh->SetVertices({{-half, -half, 0}, {-half, half, 0}, {half, half, 0}, {half, -half, 0}});
        mesh->SetNormals(std::vector<Vec3>(4, {0, 0, -1}));
        mesh->SetTriangles({0, 1, 2, 0, 2, 3});
        auto& object = SceneObject::Create("Square");
        object.layer = layer;
        object.AddComponent<MeshFilter>().mesh = mesh;
        auto& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetSharedMaterial(Material::ByName("Diffuse"));
        renderer.GetMaterial()->SetColor("_Color", color);
        return renderer;
    }
    // One letter for the colour in the middle of the stage and one for that beside it.
    std::string Seen() {
        // The order matters, since full red would also pass the weaker test for 'r'. A red of 0.7
        // gives 'r', black gives '-', and white fits none of them and gives '?'.
        auto name = [](Color c) {
            return c.r > 0.9f && c.b < 0.1f   ? 'R'
                   : c.r > 0.5f && c.b < 0.1f ? 'r'
                   : c.g > 0.9f && c.b < 0.1f ? 'G'
                   : c.b > 0.9f && c.r < 0.1f ? 'B'
                   : c.r + c.g + c.b < 0.1f   ? '-'
                                              : '?';
        };
        const std::string frame = TraceFrame();
        // Only the stage's line is kept: it starts after the seven characters of "Stage: " and
        // ends before the line break.
        done = frame.substr(frame.find("Stage: ") + 7);
        done.erase(done.find('\n'));
        // The shorter words only keep the expected steps in the table readable.
        for (auto [word, shorter] : {std::pair("_CameraColorTexture", "colours"),
                                     {"_CameraDepthTexture", "depths"},
                                     {"_CustomPostProcessingStackTempTex", "spare"},
                                     {"_CustomPostProcessingStackResolvedTex", "resolved"},
                                     {"SRPDefaultUnlit", "draw"}}) {
            done = Replace(done, word, shorter);
        }
        auto picture = ReadScreen();
        // The stage's square covers pixels 16 to 48 in both directions, so 32 lies inside it and 4
        // well outside.
        return {name(picture->GetPixel(32, 32)), name(picture->GetPixel(4, 4))};
    }

    std::shared_ptr<Settings> settings = std::make_shared<Settings>();
    Camera* stage = nullptr;
    std::string done;  // for the stage, in the last picture
};

}  // namespace

TEST_F(CustomPipeline, EveryModeLeavesThePanelsBelowWhereTheCameraSaysSo) {
    struct Case {
        Settings::PipeLineName mode;
        CameraClear clear;
        float scale;
        Settings::MSAAMode samples;
        int stack;  // 0 none, 1 copies, 2 blurs twice, 3 darkens stripes by their distance
        const char *seen, *done;
    };
    using enum CameraClear;
    using enum Settings::MSAAMode;
    // The letters tell what became of the panel: "RB" keeps its blue, "RG" has the stage's green
    // over it, and "R-" is black where an off-screen picture was copied over everything. Empty
    // gives "GG" because the mode holds for the panel's camera too, whose square is then missing.
    // Texture sizes follow from scale and samples: 0.5 and _4x make 32x32x4. A scale of NAN must
    // take the same steps as 1, without any texture.
    const Case cases[] = {
        {Empty, Depth, 1, Off, 0, "GG", "clear depth"},
        {Reference, Depth, 1, Off, 0, "RB", "clear depth draw 1 draw 0"},
        {ReferenceWithLightweightForward, SolidColor, 1, Off, 0, "RG", "clear colour draw 1 draw 0"},
        {Custom, Depth, 1, Off, 0, "RB", "clear depth draw 1 draw 0"},
        {Custom, Nothing, 1, Off, 0, "RB", "draw 1 draw 0"},
        {Custom, SolidColor, 1, Off, 0, "RG", "clear colour draw 1 draw 0"},
        {Custom, Skybox, 1, Off, 0, "RG", "draw 1 sky draw 0"},
        // What is drawn off screen takes the place of what lies below.
        {Custom, Depth, 0.5f, Off, 0, "R-", "+colours 32x32x1 >colours clear depth draw 1 draw 0 colours>camera"},
        {Custom, Depth, 1, _4x, 0, "R-", "+colours 64x64x4 >colours clear depth draw 1 draw 0 colours>camera"},
        {Custom, SolidColor, 0.5f, _4x, 2, "RG",
         "+colours 32x32x4 >colours clear colour draw 1 >colours draw 0 +resolved 32x32x1 >resolved pass 0 +spare "
         "32x32x1 >spare pass 1 >camera pass 1"},
        {Custom, SolidColor, 1, Off, 1, "RG",
         "+colours 64x64x1 >colours clear colour draw 1 >colours draw 0 >camera pass 0"},
        {Custom, SolidColor, 1, Off, 2, "RG",
         "+colours 64x64x1 >colours clear colour draw 1 >colours draw 0 +spare 64x64x1 >spare pass 1 >camera pass 1"},
        {Custom, SolidColor, 1, Off, 3, "rG",
         "+colours 64x64x1 +depths 64x64x1 >colours clear colour draw 1 +spare 64x64x1 >spare pass 2 >colours pass 0 "
         ">colours draw 0 >camera pass 0"},
        {Custom, SolidColor, 1, _4x, 3, "rG",
         "+colours 64x64x4 +depths 64x64x1 >colours clear colour draw 1 >depths clear depth DepthOnly 1 +spare 64x64x1 "
         ">spare pass 2 >colours pass 0 >colours draw 0 >camera pass 0"},
        {Custom, SolidColor, NAN, Off, 0, "RG", "clear colour draw 1 draw 0"},
        {CustomWithLightweightForward, Depth, 1, Off, 0, "RB", "clear depth draw 1 draw 0"},
        {CustomWithApproximate, Depth, 1, Off, 0, "RB",
         "clear depth draw 1 draw 0 FashionDepthPrime 0 FashionDepthPrime 0 FashionOpaque 0 FashionOpaque 0 "
         "FashionTransparentBack 0 FashionTransparentFront 0"},
        {CustomWithWBOIT, Depth, 1, Off, 0, "RB", "clear depth draw 1 draw 0"},
        {CustomWithOIT, Depth, 1, Off, 0, "RB", "clear depth draw 1 draw 0"},
    };
    for (const Case& one : cases) {
        settings->WhichPipeline = one.mode;
        settings->renderScale = one.scale;
        settings->MSAA = one.samples;
        // Without a stack the camera component gets a null pointer. Kind 1 keeps the stack's
        // defaults, which the table expects to end in a single copy, pass 0.
        auto stack = one.stack ? std::make_shared<CustomPostProcessingStack>() : nullptr;
        if (one.stack == 2) stack->blurStrength = 2;
        if (one.stack == 3) stack->depthStripes = true;
        auto& own = stage->Owner().AddComponent<CustomPipelineCamera>();
        own.postProcessingStack = stack;
        // The settings object stays the same from case to case, so the new values have to be
        // announced before Seen draws.
        settings->MarkChanged();
        stage->clear = one.clear;
        EXPECT_EQ(Seen(), one.seen) << EnumText(one.mode) << " " << EnumText(one.clear) << " " << one.scale << " "
                                    << int(one.samples) << " " << one.stack;
        EXPECT_EQ(done, one.done);
        // The component goes at once, so the next case adds its own to a camera that has none.
        DestroyNow(&own);
    }
}

// The others clear colour as well where a camera clears depth: nothing of the panels is left.
TEST_F(CustomPipeline, TheOtherPipelinesDrawTheStageToo) {
    // Both are the same kind of asset; the flag alone sends the second through the reference
    // renderer.
    auto light = std::make_shared<CustomLWRPAsset>(), reference = std::make_shared<CustomLWRPAsset>();
    reference->UseReferenceRenderer = true;
    const std::shared_ptr<PipelineAsset> all[] = {light, reference, std::make_shared<SuperPipelineAsset>(),
                                                  std::make_shared<SimplePipelineAsset>()};
    // This is the setting that tells the pipelines apart: with it the Custom mode gives "RB".
    stage->clear = CameraClear::Depth;
    for (auto& asset : all) {
        Rendering::SetPipeline(asset);
        EXPECT_EQ(Seen(), "RG");
    }
}

// As four samples do, where the device can afford only one.
TEST_F(CustomPipeline, HerOutlineIsSmoothOnTheScreen) {
    // The board is turned by 20 degrees so that its edges run across the pixel rows; upright edges
    // could fall between pixels and show no steps to smooth.
    auto& board = AddSquare(Color::White, 0.6f, 2);
    board.GetTransform().SetLocalPosition({0, 0, -1});
    board.GetTransform().SetLocalEuler({0, 0, 20});
    stage->backgroundColor = Color::Black;
    stage->clear = CameraClear::SolidColor;
    auto between = [&] {
        // Called only to draw a new frame; the letters aren't needed.
        Seen();
        auto pixels = ReadScreen()->GetPixels32();
        int count = 0;
        // One byte in four is read, so each pixel counts once. A hard edge between black and white
        // gives only 0 or 255, and what lies from 21 to 234 has been blended.
        for (size_t i = 0; i < pixels.size(); i += 4) count += pixels[i] > 20 && pixels[i] < 235;
        return count;
    };
    // No blended pixel without the layer, so those counted next must come from it.
    EXPECT_EQ(between(), 0);
    auto& layer = stage->Owner().AddComponent<PostProcessLayer>();
    EXPECT_GT(between(), 60);
    // Also where the stage fills only a part of the screen.
    stage->rect = {0.25f, 0, 1, 0.75f};
    // The stage is smaller now and its outline shorter, so fewer blended pixels are asked for.
    EXPECT_GT(between(), 30);
    // Switching the layer off has to bring the hard edge back, even with the smaller rectangle.
    layer.SetEnabled(false);
    EXPECT_EQ(between(), 0);
}

TEST_F(CustomPipeline, MovingThingsAreNotCutByTheLastPicture) {
    // In the table above, Custom lists no clear step for Skybox, so this is the case where depths
    // of an earlier frame could stay behind.
    stage->clear = CameraClear::Skybox;
    auto& near = AddSquare({0, 0, 1}, 0.5f, 2);
    near.GetTransform().SetLocalPosition({0, 0, -5});
    EXPECT_EQ(Seen(), "BG");
    // The near square leaves the view sideways. If its depth at -5 were still there, the red
    // square behind it would fail the depth test and the middle would not turn red.
    near.GetTransform().SetLocalPosition({5, 0, -5});
    EXPECT_EQ(Seen(), "RG");
}

TEST_F(CustomPipeline, LampsThrowShadowsHardAndSoft) {
    Graphics::Resize(128, 128);
    // A little ambient light keeps the shadows from being plain black, so the pictures also show
    // what lies inside them.
    Rendering::ambientLight = {0.25f, 0.25f, 0.25f, 1};
    auto& floor = AddSquare(Color::White, 3, 3);
    // Only the table is meant to throw shadows, and the floor to catch them.
    floor.castShadows = false;
    auto& table = AddSquare({1, 0.3f, 0.3f}, 0.5f, 3);
    table.GetTransform().SetLocalPosition({0, 0, -1});
    // Layer 3 belongs to this camera alone. With depth 5 and a solid background it covers both the
    // panel and the stage.
    Camera& camera = AddCamera(5, 3);
    camera.clear = CameraClear::SolidColor;
    camera.orthographicSize = 2;
    camera.farPlane = 20;
    auto lamp = [](LightType type, Vec3 place, Vec3 at, LightShadows shadows) {
        auto& light = SceneObject::Create("Lamp").AddComponent<Light>();
        light.type = type;
        light.GetTransform().SetLocalPosition(place);
        // The lamp has to be in its place before it is turned, since the direction depends on
        // where it stands.
        light.GetTransform().LookAt(at);
        light.shadows = shadows;
        light.range = 20;
        light.spotAngle = 60;
        // The sun shines equally strong everywhere, while the spot's light weakens on its way of
        // about 6.5 units to the middle and needs a higher number.
        light.intensity = type == LightType::Directional ? 0.5f : 12;
        return &light;
    };
    auto* sun = lamp(LightType::Directional, {-3, 3, -4}, {0, 0, 0}, LightShadows::Soft);
    lamp(LightType::Spot, {4, 1, -5}, {0, 0, 0}, LightShadows::Hard);
    // The camera stands 10 units from the floor and 9 from the table, so both lie well within this
    // distance.
    settings->shadowDistance = 20;
    settings->shadowFadeRange = 5;
    settings->MarkChanged();
    Rendering::DrawFrame();
    EXPECT_TRUE(LooksLike(*ReadScreen(), "tests/render/pictures/shadows.png"));
    // The sun still shines but throws no shadow, which leaves the hard one of the spot. Zero
    // cascades must not take that away.
    sun->shadows = LightShadows::None;
    settings->shadowCascades = Settings::ShadowCascades::Zero;
    settings->MarkChanged();
    Rendering::DrawFrame();
    EXPECT_TRUE(LooksLike(*ReadScreen(), "tests/render/pictures/one-shadow.png"));
}

TEST(PipelineOfTheScene, BringsTheAvatarsShaders) {
    RegisterEngineTypes();
    RegisterRenderTypes();
    // Starts from 1 so that the 0.5 found after the first step can only have come from the scene.
    Rendering::ambientIntensity = 1;
    auto* pipeline = Template::Open("style/StagePipeline.xml").Create();
    // Nothing in this test sets a pipeline: creating the template must have done it.
    EXPECT_EQ(Rendering::Pipeline()->name, "Stage");
    EXPECT_EQ(EfaLoader::DefaultFaceShader, "Trovale/Surface/Face");
    EXPECT_EQ(EfaLoader::DefaultHairShader, "Zedizor/Hair Shader");
    Loop::Step(0.02);
    EXPECT_EQ(Rendering::ambientIntensity, 0.5f);

    // A dress that is worn already changes too, and keeps its place among the others.
    auto& avatar = SceneObject::Create("Avatar");
    auto& dress = SceneObject::Create("Dress", &avatar.GetTransform()).AddComponent<MaterialComponent>();
    dress.EfaMaterialType = Kovrel::Efa::EFAMaterialType::EFA_DefaultMaterial;
    dress.Material = Material::ByName("Diffuse");
    dress.RenderQueue = 3100;
    auto* shaders = pipeline->GetComponent<MaterialSwitcher>();
    // The dress is a child of this root, which is how the switcher can reach it.
    shaders->AvatarRoot = &avatar;
    auto* switcher = pipeline->GetComponent<PipelineSwitcher>();
    switcher->UpdateMaterialShaders();
    EXPECT_EQ(dress.Material->GetShader()->name, "Trovale/Surface/Transparent/Cutout/Diffuse ThreePass");
    // The queue was set on the component and not on the material; it has to survive the change of
    // shader.
    EXPECT_EQ(dress.Material->RenderQueue(), 3100);
    switcher->pipelineType = PipelineSwitcher::PipelineType::None;
    // Setting the type alone isn't relied on: OnValidate is called to apply it, which must remove
    // the pipeline and give the dress the other shader.
    switcher->OnValidate();
    EXPECT_EQ(Rendering::Pipeline(), nullptr);
    EXPECT_EQ(dress.Material->GetShader()->name, "Transparent/Cutout/Diffuse TwoSided");
    EXPECT_EQ(EfaAssetImporter::DefaultAlphaCutOffB, 0.25f);
    // The default shaders and the ambient intensity are static and outlast this test, so they are
    // set again for those that follow.
    EfaLoader::InitDefaultShadersLit();
    Rendering::ambientIntensity = 1;
    Loop::Reset();
}
