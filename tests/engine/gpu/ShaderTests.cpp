/*
 * Checks that the game's shaders compile and are warmed up in time, then draws with them and
 * compares single pixels, or one whole frame, with what is expected. Plain and Disc make input
 * pictures; Read fetches a target's pixels and makes the screen active again. Some tests blit or
 * run a command buffer directly, while others build a scene with a camera and call
 * Rendering::DrawFrame. Screen size, ambient light and global shader values are shared, so a test
 * sets what it needs before drawing, and those that create scene objects end with Loop::Reset.
 */
#include "engine/base/Log.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

std::shared_ptr<Texture2D> Plain(const Color& c) {
    const uint8_t pixel[] = {uint8_t(c.r * 255), uint8_t(c.g * 255), uint8_t(c.b * 255), uint8_t(c.a * 255)};
    return Texture2D::FromPixels(1, 1, pixel);
}

// A disc of one colour in the middle of nothing.
std::shared_ptr<Texture2D> Disc(const Color& color, float radius, int size = 64) {
    std::vector<uint8_t> pixels;
    for (int i = 0; i < size * size; ++i) {
        // Distance of the pixel's centre from the picture's centre, in picture widths: with size
        // 64, column 0 lies at 0.5 / 64 - 0.5 = -0.49. A radius of 0.5 therefore reaches the
        // edges, while the corners, about 0.7 away, stay clear.
        float away = glm::length(Vec2(float(i % size) + 0.5f, float(i / size) + 0.5f) / float(size) - 0.5f);
        // The colour is the same outside the disc and just the opacity drops to 0, so filtering at
        // the rim mixes in no foreign colour.
        for (float part : {color.r, color.g, color.b, away < radius ? 1.f : 0.f}) pixels.push_back(uint8_t(part * 255));
    }
    auto texture = Texture2D::FromPixels(size, size, pixels);
    texture->wrapMode = WrapMode::Clamp;
    return texture;
}

std::shared_ptr<Texture2D> Read(const std::shared_ptr<RenderTexture>& target) {
    RenderTexture::SetActive(target);
    auto read = ReadScreen();
    RenderTexture::SetActive(nullptr);
    return read;
}

}  // namespace

TEST(Shaders, AllOfTheGameCompile) {
    std::string said;
    // The text is taken whatever its LogType, so a warning counts like an error. The listener
    // refers to said and must be removed before the test returns.
    Log::Listener listener = [&](const std::string& text, const std::string&, LogType) { said += text; };
    Log::AddMainListener(listener);
    Shader::CheckAll();
    Log::RemoveMainListener(listener);
    EXPECT_EQ(said, "");
}

// No tap may wait for a program. Skins come with bones and normal maps.
TEST(Shaders, WhatTheAvatarWearsIsWarmWhenTheGameHasLoaded) {
    Graphics::Resize(64, 64);
    Shader::WarmupAll();
    // Taken after the warm-up and compared after the frame: a program made while drawing raises
    // the count and fails the test.
    const int made = Shader::ProgramsMade();
    auto body = std::make_shared<Mesh>();
    body->SetVertices({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}});
    // All three corners hang with full weight on the first bone, which is enough to have the mesh
    // drawn as a skinned one.
    body->SetBoneWeights(std::vector<BoneWeight>(3, {{0, 0, 0, 0}, {1, 0, 0, 0}}));
    body->SetTriangles({0, 1, 2});
    for (const char* name : {"Trovale/Surface/Skin", "Trovale/Surface/Face", "Zedizor/Hair Shader",
                             "Trovale/Surface/Transparent/Cutout/Diffuse ThreePass", "Trovale/Surface/EyeLash",
                             "Trovale/Surface/Eye", "Trovale/Surface/Eye Masked", "Diffuse"}) {
        auto material = std::make_shared<Material>(Shader::Find(name));
        material->EnableKeyword("_NORMALMAP");
        auto& part = SceneObject::Create(name).AddComponent<SkinnedMeshRenderer>();
        part.sharedMesh = body;
        part.SetSharedMaterial(material);
    }
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    camera.GetTransform().SetLocalPosition({0, 0, -5});
    Rendering::DrawFrame();
    EXPECT_EQ(Shader::ProgramsMade(), made);
    Loop::Reset();
}

TEST(Shaders, ALayerLiesTurnedWhereItWasPut) {
    const uint8_t halves[] = {255, 0, 0, 255, 0, 0, 255, 255};  // red left of blue
    auto tattoo = Texture2D::FromPixels(2, 1, halves);
    tattoo->wrapMode = WrapMode::Clamp;
    tattoo->filterMode = FilterMode::Point;
    // As her face is composed: the grain that hides the few steps of its colours leaves even ones alone.
    auto target = RenderTexture::GetTemporary(32, 32, 0, TargetFormat::RGB565);
    for (const char* name : {"Avatar/Layer", "Avatar/Layer ETC1"}) {
        // A new material for each shader, so that the mask set at the end of the first round is
        // absent from the second.
        auto material = std::make_shared<Material>(Shader::Find(name));
        material->SetTexture("_Layer_1", tattoo);
        // Half as large as the skin, in its upper right quarter, turned by a quarter.
        material->SetTextureScale("_Layer_1", {2, 2});
        // A coordinate u becomes 2u - 1, so the layer's 0 to 1 falls on 0.5 to 1 of the skin,
        // pixels 16 to 31. Pixel (8, 8), at 0.27, lands at -0.47, outside the layer.
        material->SetTextureOffset("_Layer_1", {-1, -1});
        material->SetFloat("_Rotation", glm::radians(90.f));
        Graphics::Blit(Plain({0, 1, 0}), target, material);
        auto drawn = Read(target);
        EXPECT_EQ(drawn->GetPixel(8, 8), Color(0, 1, 0)) << "the skin";
        // These two pixels fall at heights 0.28 and 0.78 of the layer. Red lies beside blue in the
        // picture, so they differ only if the layer is turned. The next check runs along one row
        // and would fail without the turn for the same reason.
        EXPECT_NE(drawn->GetPixel(24, 20), drawn->GetPixel(24, 28)) << "one half above the other";
        EXPECT_EQ(drawn->GetPixel(20, 20), drawn->GetPixel(28, 20));
        material->SetTexture("_Layer_1A", Plain({0, 0, 0}));
        Graphics::Blit(Plain({0, 1, 0}), target, material);
        EXPECT_EQ(Read(target)->GetPixel(24, 24), Color(0, 1, 0)) << "covered by its mask";
    }
    RenderTexture::ReleaseTemporary(target);
}

TEST(Shaders, EffectsReadThePipelinesPictures) {
    const uint8_t light[] = {255, 255, 255, 255, 0, 0, 0, 255};
    auto source = Texture2D::FromPixels(2, 1, light);
    source->wrapMode = WrapMode::Clamp;
    auto triangle = std::make_shared<Mesh>();
    // The corners at -1 and 3 reach beyond the target, so this one triangle covers the whole
    // square from -1 to 1 without a seam.
    triangle->SetVertices({{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}});
    triangle->SetTriangles({0, 1, 2});
    auto stack = std::make_shared<Material>(Shader::Find("Hidden/CustomPipeline/PostEffectStack"));
    auto target = RenderTexture::GetTemporary(2, 1);
    Shader::SetGlobalFloat("_ReinhardModifier", 0);
    // Red of the left pixel, which is white in the source and has a black neighbour that the blur
    // lets in. The last value agrees with the Reinhard curve x / (1 + x), which turns 1 into 0.5.
    const float expected[] = {1, 0.75f, 1, 0.5f};  // copy, blur, stripes far away, softer lights
    for (int pass = 0; pass < 4; ++pass) {
        CommandBuffer buffer;
        buffer.SetGlobalTexture("_MainTex", source);
        buffer.SetRenderTarget(target);
        buffer.DrawMesh(triangle, Mat4(1), stack, 0, pass);
        RenderContext().ExecuteCommandBuffer(buffer);
        EXPECT_NEAR(Read(target)->GetPixel(0, 0).r, expected[pass], 0.13f) << pass;
    }
    // A global texture outlasts the material and the buffers of this test, so it is unset here.
    Shader::SetGlobalTexture("_MainTex", nullptr);
    RenderTexture::ReleaseTemporary(target);
}

TEST(Shaders, AnEyeWearsItsLens) {
    Graphics::Resize(96, 96);
    Rendering::ambientLight = Color::White;
    auto ball = std::make_shared<Mesh>();
    std::vector<Vec3> points;
    std::vector<Vec2> uv;
    std::vector<int32_t> triangles;
    constexpr int Steps = 24;
    for (int i = 0; i <= Steps; ++i) {
        for (int k = 0; k <= Steps; ++k) {
            Vec2 at = Vec2(float(k), float(i)) / float(Steps);
            // The angles run from -90 to 90 degrees both ways, which gives the half of a unit ball
            // that faces the camera at z = -5. The middle of the grid becomes (0, 0, -1).
            Vec2 turn = (at - 0.5f) * glm::radians(180.f);
            points.push_back(
                {std::sin(turn.x) * std::cos(turn.y), std::sin(turn.y), -std::cos(turn.x) * std::cos(turn.y)});
            uv.push_back(at);
            // Points are stored row by row, 25 to a row, so the one above is 25 further on. The
            // first square gives the triangles 0, 25, 26 and 0, 26, 1. The last row and column
            // have points but start no square.
            int corner = i * (Steps + 1) + k, above = corner + Steps + 1;
            if (i < Steps && k < Steps) {
                triangles.insert(triangles.end(), {corner, above, above + 1, corner, above + 1, corner + 1});
            }
        }
    }
    ball->SetVertices(points);
    // On a unit ball around the origin each point is its own normal.
    ball->SetNormals(points);
    ball->SetUv(uv);
    ball->SetTriangles(triangles);

    auto eye = std::make_shared<Material>(Shader::Find("Trovale/Surface/Eye Masked"));
    eye->SetTexture("_MainTex", Plain({0.95f, 0.93f, 0.92f}));
    eye->SetTexture("_PupilTex", Disc({1, 1, 1}, 0.18f));
    eye->SetColor("_Color", {0.35f, 0.55f, 0.3f});
    auto& object = SceneObject::Create("Eye");
    object.AddComponent<MeshFilter>().mesh = ball;
    object.AddComponent<MeshRenderer>().SetSharedMaterial(eye);
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    camera.GetTransform().SetLocalPosition({0, 0, -5});
    // Seen from a distance of 5, the ball reaches about 42 of the 48 pixels from the middle to the
    // edge, so pixel (10, 48), tested below, still lies on it.
    camera.fieldOfView = 26;
    camera.clear = CameraClear::SolidColor;
    camera.backgroundColor = {0.9f, 0.75f, 0.65f};
    Rendering::DrawFrame();
    EXPECT_TRUE(LooksLike(*ReadScreen(), "tests/engine/gpu/pictures/eye.png"));

    // As lenses are worn: twice as small as their picture, about the middle.
    eye->SetTexture("_ContactLensTex", Disc({0.2f, 0.3f, 0.8f}, 0.5f));
    eye->SetTextureScale("_ContactLensTex", {2, 2});
    // 2u - 0.5 stretches the range 0.25 to 0.75 over the whole lens and leaves 0.5 in place. Pixel
    // (10, 48) is at about u = 0.21, which becomes -0.08, just beside the lens.
    eye->SetTextureOffset("_ContactLensTex", {-0.5f, -0.5f});
    Rendering::DrawFrame();
    auto worn = ReadScreen();
    // The lens has 0.8 of blue to 0.3 of green, a ratio of 2.7, whereas the eye's own colour has
    // more green than blue.
    EXPECT_GT(worn->GetPixel(48, 44).b, worn->GetPixel(48, 44).g * 2);
    EXPECT_NEAR(worn->GetPixel(10, 48).b, worn->GetPixel(10, 48).r, 0.1f) << "beside the lens";
    Loop::Reset();
}

// Phones keep pieces whose folds lie in red and green. Later ones have them in opacity and grey.
TEST(Shaders, FoldsLookTheSameInOldAndNewPieces) {
    Graphics::Resize(16, 16);
    Rendering::ambientLight = Color(0.2f, 0.2f, 0.2f);
    auto cloth = std::make_shared<Mesh>();
    cloth->SetVertices({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
    cloth->SetNormals(std::vector<Vec3>(4, {0, 0, -1}));
    cloth->SetTangents(std::vector<Vec4>(4, {1, 0, 0, 1}));
    // Just the lower two thirds of the texture are laid on the cloth. The upper third holds the
    // relief that seen() puts there.
    cloth->SetUv({{0, 0}, {0, 2 / 3.f}, {1, 2 / 3.f}, {1, 0}});
    cloth->SetTriangles({0, 1, 2, 0, 2, 3});
    auto material = std::make_shared<Material>(Shader::Find("Trovale/Surface/Transparent/Cutout/Diffuse ThreePass"));
    auto& object = SceneObject::Create("Cloth");
    object.AddComponent<MeshFilter>().mesh = cloth;
    object.AddComponent<MeshRenderer>().SetSharedMaterial(material);
    auto& light = SceneObject::Create("Light").AddComponent<Light>();
    // The light falls aslant, so a fold that tilts the surface changes its brightness.
    light.GetTransform().SetLocalRotation(FromEuler({20, 50, 0}));
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    camera.GetTransform().SetLocalPosition({0, 0, -5});
    camera.orthographic = true;
    camera.orthographicSize = 1;
    // Gives the cloth a picture with this relief and returns the green of a pixel in the middle of
    // the screen. The texture is 16 wide and 24 high: 16 rows of opaque grey, then 8 rows of
    // relief above them.
    auto seen = [&](std::array<uint8_t, 4> relief) {
        constexpr size_t Side = 16;
        std::vector<uint8_t> pixels(Side * Side * 4, 180);
        for (size_t i = 0; i < Side * Side; ++i) pixels[i * 4 + 3] = 255;
        for (size_t i = 0; i < Side * Side / 2; ++i) pixels.insert(pixels.end(), relief.begin(), relief.end());
        material->SetMainTexture(Texture2D::FromPixels(Side, Side * 3 / 2, pixels));
        Rendering::DrawFrame();
        return ReadScreen()->GetPixel(8, 8).g;
    };
    // The newer form has the fold as 150 in grey and 180 in opacity. The older one below carries
    // the same pair as 150 in green and 180 in red.
    const float flat = seen({128, 128, 128, 128}), now = seen({150, 150, 150, 180});
    // The relief must have a visible effect, or a shader that ignored it would pass the two
    // comparisons below.
    EXPECT_GT(std::abs(now - flat), 0.03f);
    EXPECT_NEAR(seen({128, 128, 255, 255}), flat, 0.01f);
    EXPECT_NEAR(seen({180, 150, 240, 255}), now, 0.01f);
    Loop::Reset();
}
