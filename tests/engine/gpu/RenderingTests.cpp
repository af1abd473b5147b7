/*
 * Draws small scenes and reads single pixels back to check depth, blending, masks, skinning,
 * smoothing, smaller texture levels, a new device, drawing on demand and bad input. The fixture
 * gives a 64 x 64 screen and a flat camera; a test adds squares, draws a frame and asks for the
 * colour at a place between -1 and 1. Pipeline, scene and smoothing are shared by the whole
 * program, so the fixture sets them back after a test.
 */
#include <SDL2/SDL.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/device/Window.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

constexpr const char* Pictures = "tests/engine/gpu/pictures/";

// A square in the plane z = 0 with sides of twice half. Its normals point to -z, where the cameras
// of the fixture stand.
std::shared_ptr<Mesh> Square(float half = 1) {
    auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices({{-half, -half, 0}, {-half, half, 0}, {half, half, 0}, {half, -half, 0}});
    mesh->SetNormals(std::vector<Vec3>(4, {0, 0, -1}));
    mesh->SetUv({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    mesh->SetTriangles({0, 1, 2, 0, 2, 3});
    return mesh;
}

// A small screen with one flat camera that sees from -1 to 1.
class Rendered : public testing::Test {
protected:
    void SetUp() override {
        Graphics::Resize(64, 64);
        // White ambient light without any lamp shows a material in its plain colour, so pixels can
        // be compared with it exactly.
        Rendering::ambientLight = Color::White;
        camera = &AddCamera(0);
        camera->clear = CameraClear::SolidColor;
        camera->backgroundColor = Color::Black;
    }
    void TearDown() override {
        Rendering::SetPipeline(nullptr);
        Loop::Reset();
        Graphics::SetAntiAliasing(1);
    }

    // Without a layer the camera keeps its default mask; layer 3 gives the mask 8 and so shows
    // that layer alone. The camera stands at z = -10, so a smaller z is nearer.
    Camera& AddCamera(float depth, int layer = -1) {
        auto& added = SceneObject::Create("Camera").AddComponent<Camera>();
        added.GetTransform().SetLocalPosition({0, 0, -10});
        added.orthographic = true;
        added.orthographicSize = 1;
        added.depth = depth;
        if (layer >= 0) added.cullingMask = 1u << layer;
        return added;
    }
    std::shared_ptr<Material> MakeMaterial(const char* shader, const Color& color) {
        auto material = std::make_shared<Material>(Shader::Find(shader));
        material->SetColor("_Color", color);
        return material;
    }
    MeshRenderer& AddSquare(std::shared_ptr<Material> material, Vec3 place, float half = 1, int layer = 0) {
        auto& object = SceneObject::Create("Square");
        object.layer = layer;
        object.AddComponent<MeshFilter>().mesh = Square(half);
        auto& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetSharedMaterial(std::move(material));
        renderer.GetTransform().SetLocalPosition(place);
        return renderer;
    }
    // The colour at a place between -1 and 1.
    Color At(float x, float y) {
        // Turns -1..1 into pixels: 0.25 on a screen 64 wide gives 1.25 / 2 * 64 = 40. A value of 1
        // would give 64, one beyond the last pixel.
        return ReadScreen()->GetPixel(int((x + 1) / 2 * float(Graphics::Width())),
                                      int((y + 1) / 2 * float(Graphics::Height())));
    }

    Camera* camera = nullptr;
};

const Color Red{1, 0, 0}, Green{0, 1, 0}, Blue{0, 0, 1};

}  // namespace

TEST_F(Rendered, NearThingsCoverFarOnesAndLaterCamerasEarlierOnes) {
    AddSquare(MakeMaterial("Diffuse", Red), {0, 0, 1}, 0.5f);
    AddSquare(MakeMaterial("Diffuse", Green), {0.5f, 0, 3}, 0.5f);
    AddSquare(MakeMaterial("Diffuse", Blue), {0, 0.5f, 5}, 0.25f, 3);
    // Bit 0 is layer 0, so the blue square on layer 3 is left to the second camera.
    camera->cullingMask = 1;
    Camera& second = AddCamera(1, 3);
    // Keeps the colours of the first camera but forgets its depths; otherwise the red square at z
    // = 1 would hide the blue one at z = 5.
    second.clear = CameraClear::Depth;
    Rendering::DrawFrame();
    EXPECT_EQ(At(0.25f, 0), Red) << "the nearer square";
    EXPECT_EQ(At(0.75f, 0), Green);
    EXPECT_EQ(At(0, 0.4f), Blue) << "farther away, but drawn by the later camera";
    EXPECT_EQ(At(-0.75f, 0.75f), Color::Black);
    // Now the second camera draws first, and the clearing of the main camera wipes its blue square
    // away.
    second.depth = -1;
    Rendering::DrawFrame();
    EXPECT_EQ(At(0, 0.4f), Red);
}

TEST_F(Rendered, ACameraKeepsToItsRectangle) {
    AddSquare(MakeMaterial("Diffuse", Red), {0, 0, 0}, 2);
    Camera& lower = AddCamera(1, 5);
    // The lower half of the screen: 64 x 32 pixels with the middle at y = 16, which is -0.5 for
    // At.
    lower.rect = {0, 0, 1, 0.5f};
    lower.clear = CameraClear::SolidColor;
    lower.backgroundColor = Green;
    AddSquare(MakeMaterial("Diffuse", Blue), {0, 0, 0}, 0.5f, 5);
    camera->cullingMask = 1;
    Rendering::DrawFrame();
    EXPECT_EQ(At(0, 0.5f), Red);
    EXPECT_EQ(At(-0.9f, -0.5f), Green);
    EXPECT_EQ(At(0, -0.5f), Blue) << "its middle is the middle of the rectangle";
    lower.rect = {0, 0, 1080, 1920};
    EXPECT_EQ(lower.PixelRect(), (Rect{0, 0, 64, 64})) << "pixels given as fractions are cut to the target";
}

TEST_F(Rendered, BlendsByQueueAndThenFromBackToFront) {
    // Colours at half strength, so the result tells in which order they were laid on each other.
    auto glass = [&](Color color, int queue) {
        auto material = MakeMaterial("Transparent/Diffuse TwoSided", color.WithAlpha(0.5f));
        material->SetRenderQueue(queue);
        return material;
    };
    AddSquare(glass(Red, -1), {0, 0, 1});
    AddSquare(glass(Green, -1), {0, 0, 2});
    Rendering::DrawFrame();
    // Green first gives 0.5 on black; red over it gives red 0.5 and halves green to 0.25. The
    // other order would swap the two numbers.
    EXPECT_NEAR(At(0, 0).r, 0.5f, 0.01f);
    EXPECT_NEAR(At(0, 0).g, 0.25f, 0.01f);
    AddSquare(glass(Blue, 9000), {0, 0, 5});
    Rendering::DrawFrame();
    // The blue square is the farthest. Sorted by distance alone it would come first and be halved
    // twice, to 0.125.
    EXPECT_NEAR(At(0, 0).b, 0.5f, 0.01f) << "a queue beyond the last one is drawn last";
}

TEST_F(Rendered, AMaskThatIsMissingHidesNothing) {
    // Alpha is 255 in both texels, so it is the colour of the mask that hides the left half and
    // leaves the right one.
    const uint8_t half[] = {0, 0, 0, 255, 255, 255, 255, 255};
    auto mask = Texture2D::FromPixels(2, 1, half);
    // Without blending between the two texels the border lies sharply in the middle.
    mask->filterMode = FilterMode::Point;
    auto cloth = MakeMaterial("Transparent/Cutout/Diffuse TwoSided", Red);
    auto& square = AddSquare(cloth, {0, 0, 0});
    Rendering::DrawFrame();
    EXPECT_EQ(At(-0.5f, 0), Red);
    cloth->SetTexture("_Alpha", mask);
    Rendering::DrawFrame();
    EXPECT_EQ(At(-0.5f, 0), Color::Black);
    EXPECT_EQ(At(0.5f, 0), Red);
    MaterialPropertyBlock block;
    block.SetColor("_Color", Green);
    square.SetPropertyBlock(block);
    // Emptied after it was given to the renderer: if the renderer kept a reference, the square
    // would turn red again.
    block.Clear();
    Destroy(mask);
    Rendering::DrawFrame();
    EXPECT_EQ(At(-0.5f, 0), Green) << "the renderer's own copy of the block, and the default mask again";
    // An empty block takes the green away, and the material's own red counts again.
    square.SetPropertyBlock(block);
    Rendering::DrawFrame();
    EXPECT_EQ(At(-0.5f, 0), Red);
}

TEST_F(Rendered, BonesBendASkin) {
    // A band of three rows: the upper bone turns, the middle follows both.
    auto band = std::make_shared<Mesh>();
    std::vector<Vec3> points;
    std::vector<BoneWeight> weights;
    std::vector<int32_t> triangles;
    for (int row = 0; row <= 8; ++row) {
        // Nine rows from -0.8 to 0.8. The share of the upper bone grows from row 2 to row 6: row 2
        // gives 0, row 4 gives 0.5, row 6 gives 1, and Clamp01 holds the ends.
        float y = -0.8f + 0.2f * float(row), upper = Clamp01((float(row) - 2) / 4);
        points.insert(points.end(), {{-0.2f, y, 0}, {0.2f, y, 0}});
        weights.insert(weights.end(), 2, {{0, 1, 0, 0}, {1 - upper, upper, 0, 0}});
        int at = row * 2;
        // A row adds two points, so row 3 starts at point 6 and its two triangles use points 6 to
        // 9. The last row has none above it to join.
        if (row < 8) triangles.insert(triangles.end(), {at, at + 2, at + 3, at, at + 3, at + 1});
    }
    band->SetVertices(points);
    band->SetNormals(std::vector<Vec3>(points.size(), {0, 0, -1}));
    band->SetBoneWeights(weights);
    // Both bones rest at the origin without a turn, so the band is unbent until the upper bone is
    // turned.
    band->SetBindposes({Mat4(1), Mat4(1)});
    band->SetTriangles(triangles);
    auto& lower = SceneObject::Create("Lower").GetTransform();
    auto& upper = SceneObject::Create("Upper", &lower).GetTransform();
    auto& figure = SceneObject::Create("Figure").AddComponent<SkinnedMeshRenderer>();
    figure.GetTransform().SetLocalPosition({50, 0, 0});  // plays no part
    figure.sharedMesh = band;
    figure.bones = {&lower, &upper};
    figure.SetSharedMaterial(MakeMaterial("Diffuse", Red));
    upper.SetLocalEuler({0, 0, 60});
    Rendering::DrawFrame();
    auto bent = ReadScreen();
    EXPECT_TRUE(LooksLike(*bent, std::string(Pictures) + "bent-band.png"));

    auto& baked = SceneObject::Create("Baked");
    // The same place as the figure: baked points are relative to the figure, so an object standing
    // elsewhere would show the shape elsewhere.
    baked.GetTransform().SetLocalPosition({50, 0, 0});
    auto mesh = std::make_shared<Mesh>();
    figure.BakeMesh(*mesh);
    baked.AddComponent<MeshFilter>().mesh = mesh;
    baked.AddComponent<MeshRenderer>().SetSharedMaterial(figure.SharedMaterial());
    figure.SetEnabled(false);
    Rendering::DrawFrame();
    EXPECT_TRUE(LooksLike(*ReadScreen(), std::string(Pictures) + "bent-band.png")) << "the baked shape";

    baked.SetActive(false);
    figure.SetEnabled(true);
    // The weights still name bone 1, which is now off the list and destroyed. Its points follow
    // the figure itself, so the figure has to come back from x = 50 to be seen.
    figure.bones = {&lower};
    figure.GetTransform().SetLocalPosition({0, 0, 0});
    DestroyNow(&upper.Owner());
    Rendering::DrawFrame();
    EXPECT_EQ(At(0, 0.7f), Red) << "a missing bone stays with the figure";
}

// Phones take the device away when the game sleeps long.
TEST_F(Rendered, EverythingComesBackOnAnotherDevice) {
    auto cloth = MakeMaterial("Transparent/Cutout/Diffuse TwoSided", Color::White);
    auto bytes = std::make_shared<const std::vector<uint8_t>>(std::vector<uint8_t>{0, 255, 0, 255});
    auto print = std::make_shared<Texture2D>(1, 1);
    print->LoadRawTextureData(bytes);
    // Gives the data to the device and drops the readable copy, so the texture must find its
    // pixels elsewhere when the device changes. The mesh below is given away in the same manner.
    print->Apply(false, true);
    cloth->SetMainTexture(print);
    AddSquare(cloth, {0, 0, 0}).GetComponent<MeshFilter>()->mesh->UploadMeshData(true);
    auto readable = MakeMaterial("Diffuse", Color::White);
    const uint8_t red[] = {255, 0, 0, 255};
    readable->SetMainTexture(Texture2D::FromPixels(1, 1, red));
    AddSquare(readable, {0, 0.5f, -1}, 0.3f);
    auto photographed = MakeMaterial("Diffuse", Color::White);
    auto photo = Texture2D::FromPixels(1, 1, red);
    // Has to live until the last frame is drawn, because the photo is read from this folder again.
    TestFolder folder;
    Files::Write(folder.File("photo.png"), photo->EncodeToPng());
    // The photo holds no pixels in memory from here on, which the loop checks with RawData, also
    // after it was drawn.
    photo->LeaveInFile(folder.File("photo.png"));
    photographed->SetMainTexture(photo);
    AddSquare(photographed, {0, 0, -1}, 0.1f);
    // The first round draws on the device at hand; the second must bring back textures, meshes and
    // shaders on the new one made at the end of the first.
    for (int device = 0; device < 2; ++device) {
        Rendering::DrawFrame();
        EXPECT_EQ(At(0, -0.5f), Green) << "given to the device for good";
        EXPECT_EQ(At(0, 0.5f), Red);
        EXPECT_EQ(At(0, 0), Red);
        EXPECT_TRUE(photo->RawData().empty());
        // In a real window a new context is made current before Init, so none of the old objects
        // exist in it.
        if (Window::IsOpen()) SDL_GL_CreateContext(static_cast<SDL_Window*>(Window::NativeHandle()));
        Graphics::Init({Window::NativeHandle(), 64, 64});
        Graphics::Resize(64, 64);
    }
}

// Lashes and eyes stand in one queue: the nearer ones come last also when a pipeline names only the order.
TEST_F(Rendered, AnOrderWithoutAPlaceCountsFromTheCamera) {
    struct Plainest : RenderPipeline {
        void Render(RenderContext& context, std::vector<Camera*>& cameras) override {
            CullParams params;
            CullResults seen;
            cameras[0]->GetCullingParameters(params);
            context.Cull(params, seen);
            context.SetupCameraProperties(*cameras[0]);
            // Made without a camera, so the order carries no place to measure from; the camera set
            // up above has to supply it.
            SortingSettings order;
            order.criteria = SortCriteria::CommonTransparent;
            context.DrawRenderers(seen, {"SRPDefaultUnlit", order}, FilteringSettings::Transparent());
            context.Submit();
        }
    };
    struct Settings : PipelineAsset {
        std::unique_ptr<RenderPipeline> CreatePipeline() override { return std::make_unique<Plainest>(); }
    };
    auto settings = std::make_shared<Settings>();
    settings->name = "Plainest";
    // Makes the asset known by its name, so that the conversion from the text "Plainest" finds it.
    PipelineAsset::Share(settings);
    std::shared_ptr<PipelineAsset> named;
    ASSERT_TRUE(Convert<std::shared_ptr<PipelineAsset>>::From(named, Value("Plainest")));
    Rendering::SetPipeline(named);
    // From the camera at z = -10 green is 5 away and red 7, so green comes last and stays on top.
    // Measured from the origin it would be 5 and 3, and red would win.
    AddSquare(MakeMaterial("Transparent/Diffuse TwoSided", Green), {0, 0, -5});  // the nearer one
    AddSquare(MakeMaterial("Transparent/Diffuse TwoSided", Red), {0, 0, -3});
    Rendering::DrawFrame();
    EXPECT_EQ(At(0, 0), Green);
}

TEST_F(Rendered, ManySamplesSmoothTheEdges) {
    Graphics::SetAntiAliasing(8);
    // The device may offer fewer than the 8 samples asked for, so only the limits are checked.
    EXPECT_GT(Graphics::AntiAliasing(), 1);
    EXPECT_LE(Graphics::AntiAliasing(), Graphics::Facts().maxSamples);
    // Turned by 20 degrees, the edges cut through pixels instead of running along them, which
    // leaves half-covered ones to smooth.
    AddSquare(MakeMaterial("Diffuse", Color::White), {0, 0, 0}, 0.5f).GetTransform().SetLocalEuler({0, 0, 20});
    Rendering::DrawFrame();
    auto pixels = ReadScreen()->GetPixels32();
    int between = 0;
    // Neither black nor white means partly covered. The sides are 32 pixels long, 128 together, so
    // more than 60 such pixels are a modest demand.
    for (size_t i = 0; i < pixels.size(); i += 4) between += pixels[i] > 20 && pixels[i] < 235;
    EXPECT_GT(between, 60);
}

TEST_F(Rendered, TheSmoothestFilterShowsTheMeanOfASmallPicture) {
    constexpr int Side = 256;  // four times as fine as the screen
    auto stripes = [](bool light) {
        std::vector<uint8_t> pixels;
        // One column in four is light, as Side can be divided by 4; the mean is a quarter, the
        // 0.25 expected below.
        for (int i = 0; i < Side * Side; ++i) pixels.insert(pixels.end(), 4, light || i % 4 == 0 ? 255 : 0);
        return pixels;
    };
    auto texture = Texture2D::FromPixels(Side, Side, stripes(false));
    auto material = MakeMaterial("Diffuse", Color::White);
    material->SetMainTexture(texture);
    AddSquare(material, {0, 0, 0});
    auto seen = [&] {
        Rendering::DrawFrame();
        return At(0, 0).r;
    };
    EXPECT_TRUE(seen() < 0.1f || seen() > 0.4f) << "single texels, as every other filter takes them";
    // The change of filter alone must bring smaller levels into use, though the texture reports a
    // single one.
    texture->filterMode = FilterMode::Trilinear;
    EXPECT_NEAR(seen(), 0.25f, 0.02f);
    EXPECT_EQ(texture->MipCount(), 1) << "its own data stay as they are";
    // Smaller levels made from the stripes are out of date now; if they were kept, the result
    // would stay at 0.25.
    texture->SetPixels32(stripes(true));
    texture->Apply();
    EXPECT_NEAR(seen(), 1, 0.02f);
}

TEST_F(Rendered, OnlyAPictureThatLooksDifferentIsDrawn) {
    auto texture = Texture2D::FromPixels(2, 1, std::vector<uint8_t>(8, 255));
    // Has no pixels of its own in memory; the second square shows it, so a Blit into it must count
    // as a visible change.
    auto drawnByHand = std::make_shared<RenderTexture>(8, 8);
    auto cloth = MakeMaterial("Diffuse", Red), print = MakeMaterial("Diffuse", Color::White);
    cloth->SetMainTexture(texture);
    print->SetMainTexture(drawnByHand);
    auto& square = AddSquare(cloth, {0, 0, 0}, 0.5f);
    AddSquare(print, {0.5f, 0, 1}, 0.5f);
    auto& place = square.GetTransform();
    MaterialPropertyBlock block;
    block.SetColor("_Color", Green);
    const uint8_t dark[] = {9, 9, 9, 255};
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"a place",
         [&] {
             // A tenth of a unit is 3.2 pixels on this screen.
             place.SetLocalPosition({0.1f, 0, 0});
         }},
        {"a colour", [&] { cloth->SetColor("_Color", Blue); }},
        {"a colour of one object", [&] { square.SetPropertyBlock(block); }},
        {"a part of a picture", [&] { texture->UpdateArea(1, 0, 1, 1, dark); }},
        {"a whole picture", [&] { texture->SetPixels32(std::vector<uint8_t>(8, 50)), texture->Apply(); }},
        {"a picture drawn by hand", [&] { Graphics::Blit(texture, drawnByHand); }},
        {"a shape", [&] { square.GetComponent<MeshFilter>()->mesh->SetVertices(Square(0.4f)->Vertices()); }},
        {"the camera", [&] { camera->orthographicSize = 1.1f; }},
        {"what lies behind", [&] { camera->backgroundColor = Green; }},
        {"an object less", [&] { square.Owner().SetActive(false); }},
        {"the screen", [&] { Graphics::Resize(60, 64); }},
    };
    // Gives the engine three steps to draw what changed and come to rest, so that the next change
    // starts from a still picture.
    auto settle = [] {
        for (int i = 0; i < 3; ++i) Loop::Step(0.1);
    };
    settle();
    for (auto& [what, change] : changes) {
        EXPECT_TRUE(Rendering::IsStill()) << "before " << what;
        // Nothing is stepped between the change and the question: IsStill has to notice it at
        // once. The changes add up, and the square is hidden near the end, after those that need
        // it.
        change();
        EXPECT_FALSE(Rendering::IsStill()) << what;
        settle();
    }
    place.SetLocalPosition(place.LocalPosition() + Vec3(1e-7f));
    EXPECT_TRUE(Rendering::IsStill()) << "nobody sees a tremble";
}

// No device makes smaller levels for packed pictures: they come with the file, or the picture is drawn without.
TEST_F(Rendered, APackedPictureIsDrawnFromItsOwnSmallerLevels) {
    if (!Graphics::SupportsFormat(TextureFormat::ETC2_RGB)) GTEST_SKIP() << "The device takes no ETC2.";
    constexpr int Side = 256;  // four times as fine as the screen
    auto level = [](int side, std::initializer_list<uint8_t> color) {
        std::vector<uint8_t> blocks;
        // A block covers 4 x 4 texels, and a level smaller than that still takes a whole one: side
        // 256 needs 64 * 64 = 4096 blocks, side 2 needs 1.
        for (int i = 0; i < std::max(1, side / 4) * std::max(1, side / 4); ++i) {
            blocks.insert(blocks.end(), color);
            blocks.insert(blocks.end(), {2, 0, 0, 0, 0});
        }
        return std::make_shared<const std::vector<uint8_t>>(blocks);
    };
    const auto top = level(Side, {0xf8, 0, 0});
    std::vector<Texture2D::Bytes> smaller;
    // Eight levels, from 128 down to 1, in another colour than the top one, so the pixel tells
    // which level was read.
    for (int side = Side / 2; side > 0; side /= 2) smaller.push_back(level(side, {0, 0xf8, 0}));
    auto material = MakeMaterial("Diffuse", Color::White);
    AddSquare(material, {0, 0, 0});
    for (bool alone : {true, false}) {
        auto texture = std::make_shared<Texture2D>(Side, Side, TextureFormat::ETC2_RGB);
        // Alone, the top level has to serve and gives red. With the others at hand, four texels to
        // a pixel lead to a smaller level and so to green.
        texture->LoadRawTextureData(top, alone ? std::vector<Texture2D::Bytes>{} : smaller);
        texture->Apply(false, true);
        texture->filterMode = FilterMode::Trilinear;
        material->SetMainTexture(texture);
        Rendering::DrawFrame();
        EXPECT_GT(alone ? At(0, 0).r : At(0, 0).g, 0.9f);
        EXPECT_LT(alone ? At(0, 0).g : At(0, 0).r, 0.1f);
    }
}

TEST_F(Rendered, OnDemandTheNewestPictureIsRead) {
    auto material = MakeMaterial("Diffuse", Red);
    AddSquare(material, {0, 0, 0});
    auto target = RenderTexture::GetTemporary(8, 8, 24);
    AddCamera(1).targetTexture = target;
    // From here on a frame is drawn when somebody asks for its pixels; the reads below must show
    // the colour set last and not an older picture.
    Graphics::DrawOnDemand(true);
    for (const Color& color : {Green, Blue}) {
        material->SetColor("_Color", color);
        Loop::Step(0.1);
        EXPECT_EQ(At(0, 0), color);
        Loop::Step(0.1);
        // ReadScreen reads the active target, so the texture is made active for this read and
        // taken away again before At asks for the screen.
        RenderTexture::SetActive(target);
        EXPECT_EQ(ReadScreen()->GetPixel(4, 4), color) << "the texture of a camera";
        RenderTexture::SetActive(nullptr);
    }
    // The fixture doesn't set this back, so the test has to do it itself.
    Graphics::DrawOnDemand(false);
}

TEST_F(Rendered, WhatIsMissingIsSeenAndSaid) {
    std::vector<std::string> said;
    Log::Listener listener = [&](const std::string& text, const std::string&, LogType) { said.push_back(text); };
    Log::AddMainListener(listener);
    // Names are compared with their case: "Diffuse" is found in the other tests.
    EXPECT_FALSE(Shader::Find("diffuse"));
    EXPECT_THROW(Material(nullptr), ArgumentNullError);
    AddSquare(nullptr, {0, 0, 0});
    Texture2D huge(1 << 30, 1 << 30);
    // A size that can't be made leaves a small texture of 8 in its place, while the render texture
    // below comes back as null.
    EXPECT_EQ(huge.Width(), 8);
    EXPECT_FALSE(RenderTexture::GetTemporary(1 << 20, 16));
    Mesh mesh;
    mesh.SetVertices({{0, 0, 0}});
    // Two normals for one point don't fit, nor do triangles that name points 1 and 2.
    mesh.SetNormals({{0, 0, 1}, {0, 0, 1}});
    mesh.SetTriangles({0, 1, 2});
    EXPECT_EQ(said.size(), 5u);
    // The points are exchanged first and the triangles last; in between nothing may be read beyond the end.
    auto shrinking = Square(0.2f);
    SceneObject::Create("Shrinking").AddComponent<MeshFilter>().mesh = shrinking;
    Scene::Find("Shrinking")->AddComponent<MeshRenderer>();
    // One point is left while the triangles still name points 0 to 3; the frame below has to cope
    // with that.
    shrinking->SetVertices({{0, 0, 0}});
    // The listener writes into a local list, so it must go before the test ends.
    Log::RemoveMainListener(listener);
    Rendering::DrawFrame();
    Color seen = At(0, 0);
    // Much red and blue with hardly any green: the square without a material is drawn in a glaring
    // colour instead of being left out.
    EXPECT_GT(seen.r, 0.9f);
    EXPECT_LT(seen.g, 0.1f);
    EXPECT_GT(seen.b, 0.8f);
}
