/*
 * Draws a small scene through a pipeline installed from outside and compares the result with
 * stored pictures. The asset builds the pipeline and owns the list in which the pipeline notes the
 * cameras it meets and its own end, so the test can read the whole life of two pipelines
 * afterwards. Inside a frame, commands are recorded in a buffer and handed to the context in
 * portions, because the context's own drawing calls must find targets, matrices and lights already
 * set.
 */
#include "engine/base/Log.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

// The road of a full pipeline in short: a shadow picture of the sun, the scene into a target of many samples with half
// the size, then a copy to the camera's own place.
class ShadowPipeline : public RenderPipeline {
public:
    // The pipeline keeps a reference to the asset's list, so the asset has to outlive it, also for
    // the last entry made in Dispose.
    explicit ShadowPipeline(std::vector<std::string>& calls) : calls_(calls) {}
    void Render(RenderContext& context, std::vector<Camera*>& cameras) override {
        for (Camera* camera : cameras) {
            // The name is noted before the culling check, so a camera that is skipped there still
            // appears in the list.
            calls_.push_back(camera->Owner().name);
            CullParams params;
            if (!camera->GetCullingParameters(params)) continue;
            params.shadowDistance = 20;
            context.Cull(params, cull_);
            // The shadow map comes before SetupCameraProperties, because DrawSun sets the sun's
            // matrices and its own target; the camera's values have to replace them before the
            // scene is drawn. Without a visible light there is no map and the pointer stays null.
            auto shadows = cull_.visibleLights.empty() ? nullptr : DrawSun(context);
            context.SetupCameraProperties(*camera);
            // Half of the camera's size with 4 samples: on the 96 x 96 screen of the test this is
            // 48 x 48.
            buffer_.GetTemporaryRT("_CameraColorTexture", camera->PixelWidth() / 2, camera->PixelHeight() / 2, 24,
                                   FilterMode::Point, TargetFormat::Default, 4);
            // The old content needs no loading, since the next command clears both colour and
            // depth.
            buffer_.SetRenderTarget("_CameraColorTexture", LoadAction::DontCare);
            buffer_.ClearRenderTarget(true, true, camera->backgroundColor);
            SetLights();
            // Target, clearing and lights are still just recorded here; they must run before
            // DrawRenderers, or the scene would go to the wrong place.
            Run(context);
            DrawingSettings drawing("SRPDefaultUnlit", SortingSettings(*camera));
            drawing.perObjectData = uint32_t(PerObjectData::LightIndices);
            context.DrawRenderers(cull_, drawing, FilteringSettings::All());
            buffer_.Blit("_CameraColorTexture", TargetId::CameraTarget());
            buffer_.ReleaseTemporaryRT("_CameraColorTexture");
            // DrawSun switched this keyword on. It is global, so a following camera without a sun
            // would otherwise look for a shadow map.
            buffer_.DisableKeyword("_CASCADED_SHADOWS_HARD");
            Run(context);
            context.Submit();
            // The map goes back after Submit, as the drawing that reads it is handed over by then.
            RenderTexture::ReleaseTemporary(shadows);
        }
    }
    void Dispose() override { calls_.push_back("disposed"); }

private:
    static constexpr int Size = 256;

    // Clearing after the hand-over keeps the recorded commands from running again with the next
    // portion.
    void Run(RenderContext& context) {
        context.ExecuteCommandBuffer(buffer_);
        buffer_.Clear();
    }
    void SetLights() {
        std::array<Vec4, 16> colors{}, places{}, reaches{};
        for (size_t i = 0; i < cull_.visibleLights.size(); ++i) {
            auto& light = cull_.visibleLights[i];
            colors[i] = {light.finalColor.r, light.finalColor.g, light.finalColor.b, 1};
            // The third column of the matrix is the light's forward axis; turned round, it points
            // towards the light. The 0 in w marks a direction, not a position.
            places[i] = Vec4(-Vec3(light.localToWorld[2]), 0);
            reaches[i] = {0, 0, 0, 1};
        }
        buffer_.SetGlobalVectorArray("_VisibleLightColors", colors);
        buffer_.SetGlobalVectorArray("_VisibleLightDirectionsOrPositions", places);
        buffer_.SetGlobalVectorArray("_VisibleLightAttenuations", reaches);
    }
    std::shared_ptr<RenderTexture> DrawSun(RenderContext& context) {
        auto map = RenderTexture::GetTemporary(Size, Size, 16, TargetFormat::ShadowMap);
        ShadowSettings settings{&cull_, 0};
        Mat4 view, projection;
        // Fills the two matrices and settings.split. The split is needed twice later, by
        // DrawShadows and for the culling sphere, so this has to come first.
        EXPECT_TRUE(cull_.ComputeDirectionalShadow(0, 0, 1, {1, 0, 0}, Size, 0.2f, view, projection, settings.split));
        buffer_.SetRenderTarget(map);
        buffer_.ClearRenderTarget(true, false, Color::Clear);
        buffer_.SetViewProjectionMatrices(view, projection);
        buffer_.SetGlobalFloat("_ShadowBias", 0.05f);
        Run(context);
        context.DrawShadows(settings);
        // Moves clip space from -1..1 to 0..1, the range for looking up a texture: -1 becomes -0.5
        // + 0.5 = 0, and 1 becomes 1. The scaling stands on the right and so acts first.
        Mat4 half = glm::translate(Mat4(1), Vec3(0.5f)) * glm::scale(Mat4(1), Vec3(0.5f));
        std::array<Mat4, 5> toShadow{};
        toShadow[0] = half * projection * view;
        Vec4 sphere = settings.split.sphere;
        // The radius is passed squared: 5 would become 25.
        sphere.w *= sphere.w;
        std::array<Vec4, 4> spheres{sphere};
        buffer_.SetGlobalMatrixArray("_WorldToShadowCascadeMatrices", toShadow);
        buffer_.SetGlobalVectorArray("_CascadeCullingSpheres", spheres);
        buffer_.SetGlobalTexture("_CascadedShadowMap", TargetId(map));
        buffer_.SetGlobalFloat("_CascadedShadowStrength", 1);
        buffer_.SetGlobalVector("_GlobalShadowData", Vec4(0));
        buffer_.EnableKeyword("_CASCADED_SHADOWS_HARD");
        auto lights = cull_.GetLightIndexMap();
        // Light 0 is the one whose shadow was just drawn. Its entry becomes -1 before
        // DrawRenderers asks for the light indices of the objects.
        lights[0] = -1;
        cull_.SetLightIndexMap(lights);
        return map;
    }

    std::vector<std::string>& calls_;
    CullResults cull_;
    CommandBuffer buffer_;
};

class ShadowPipelineAsset : public PipelineAsset {
public:
    std::unique_ptr<RenderPipeline> CreatePipeline() override { return std::make_unique<ShadowPipeline>(calls); }
    std::vector<std::string> calls;
};

std::shared_ptr<Mesh> Floor(float half) {
    auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices({{-half, 0, -half}, {-half, 0, half}, {half, 0, half}, {half, 0, -half}});
    mesh->SetNormals(std::vector<Vec3>(4, {0, 1, 0}));
    mesh->SetTriangles({0, 1, 2, 0, 2, 3});
    return mesh;
}

}  // namespace

TEST(Pipeline, AnInstalledOneDrawsEveryCameraWithShadowsAndATargetOfItsOwn) {
    Graphics::Resize(96, 96);
    Rendering::ambientLight = {0.3f, 0.3f, 0.4f, 1};
    auto add = [](const char* name, Vec3 place, float half, Color color) {
        auto& object = SceneObject::Create(name);
        object.GetTransform().SetLocalPosition(place);
        object.AddComponent<MeshFilter>().mesh = Floor(half);
        auto material = std::make_shared<Material>(Shader::Find("Transparent/Cutout/Diffuse TwoSided"));
        material->SetColor("_Color", color);
        object.AddComponent<MeshRenderer>().SetSharedMaterial(material);
    };
    add("Floor", {0, 0, 0}, 3, {0.9f, 0.8f, 0.7f});
    add("Table", {0, 1, 0}, 0.8f, {0.9f, 0.3f, 0.3f});
    auto& sun = SceneObject::Create("Sun").AddComponent<Light>();
    sun.GetTransform().SetLocalEuler({60, 40, 0});
    auto& camera = SceneObject::Create("Near").AddComponent<Camera>();
    camera.GetTransform().SetLocalPosition({0, 4, -6});
    camera.GetTransform().LookAt({0, 0.3f, 0});
    camera.fieldOfView = 50;
    camera.backgroundColor = {0.5f, 0.7f, 0.9f};
    auto& farther = SceneObject::Create("Empty").AddComponent<Camera>();
    // The lower depth puts this camera first, which is why "Empty" stands before "Near" in the
    // list.
    farther.depth = -5;
    farther.rect = {0, 0, 0, 0};

    auto asset = std::make_shared<ShadowPipelineAsset>();
    Rendering::SetPipeline(asset);
    Rendering::DrawFrame();
    EXPECT_TRUE(LooksLike(*ReadScreen(), "tests/engine/gpu/pictures/shadow.png"));
    // Counts pixels whose red is below 80. Steps of 4 bytes visit the red of each pixel; the
    // background's red is about 127, so it doesn't count.
    auto dark = [] {
        auto pixels = ReadScreen()->GetPixels32();
        int sum = 0;
        for (size_t i = 0; i < pixels.size(); i += 4) sum += pixels[i] < 80;
        return sum;
    };
    EXPECT_GT(dark(), 100);
    Scene::Find("Floor")->GetComponent<Renderer>()->receiveShadows = false;
    // Makes the next frame dispose of the pipeline and build a new one from the same asset, hence
    // the "disposed" between the two rounds of cameras.
    asset->MarkChanged();
    Rendering::DrawFrame();
    EXPECT_EQ(dark(), 0);
    // Ends the second pipeline as well. The frame drawn after it adds no names, since the engine's
    // own pipeline knows nothing of the list.
    Rendering::SetPipeline(nullptr);
    Rendering::DrawFrame();
    EXPECT_EQ(asset->calls, (std::vector<std::string>{"Empty", "Near", "disposed", "Empty", "Near", "disposed"}));
    EXPECT_TRUE(LooksLike(*ReadScreen(), "tests/engine/gpu/pictures/no-shadow.png")) << "the engine's own pipeline";
    Loop::Reset();
}
