// The drawing layer beside the least that the graphics interface needs for the same picture.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <cstring>

#include "engine/base/Common.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "support/PlainQuads.h"

using namespace engine;

namespace {

constexpr int Columns = 100, Rows = 100;

std::shared_ptr<Texture2D> Noise(int size) {
    std::vector<uint8_t> pixels(size_t(size * size) * 4);
    uint32_t state = 1;
    for (uint8_t& byte : pixels) byte = uint8_t((state = state * 1664525u + 1013904223u) >> 24);
    return Texture2D::FromPixels(size, size, pixels);
}

// A flat camera over 1080 by 1920 units.
void MakeCamera() {
    Loop::Reset();
    Graphics::Resize(540, 960);
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    camera.GetTransform().SetLocalPosition({540, 960, -10});
    camera.orthographic = true;
    camera.orthographicSize = 960;
    camera.clear = CameraClear::SolidColor;
}

Rect PlaceOf(int i, int frame) {
    return {float(i % Columns) * 10.8f + float(frame & 1), float(i / Columns) * 19.2f, 10, 18};
}

void QuadsThroughTheBatch(benchmark::State& state) {
    MakeCamera();
    auto texture = Noise(64);
    auto& layer = SceneObject::Create("Layer").AddComponent<QuadRenderer>();
    int frame = 0;
    for (auto _ : state) {
        layer.quads.Clear();
        for (int i = 0; i < Columns * Rows; ++i) {
            layer.quads.Add(texture, PlaceOf(i, frame), {0, 0, 1, 1}, Color::White);
        }
        ++frame;
        Rendering::DrawFrame();
        glFinish();
    }
    state.counters["draws"] = double(layer.quads.DrawCount());
    Loop::Reset();
}
BENCHMARK(QuadsThroughTheBatch)->Unit(benchmark::kMillisecond)->UseRealTime();

void QuadsInOneHandWrittenDraw(benchmark::State& state) {
    MakeCamera();
    PlainQuads quads(Noise(64), size_t(Columns * Rows));
    int frame = 0;
    for (auto _ : state) {
        for (int i = 0; i < Columns * Rows; ++i) quads.Add(PlaceOf(i, frame), ~0u);
        ++frame;
        quads.Draw();
    }
}
BENCHMARK(QuadsInOneHandWrittenDraw)->Unit(benchmark::kMillisecond)->UseRealTime();

constexpr int Side = 1024;

void UploadThroughATexture(benchmark::State& state) {
    auto pixels = Noise(Side)->GetPixels32();
    Graphics::Facts();  // starts the device
    auto texture = std::make_shared<Texture2D>(Side, Side);
    texture->LoadRawTextureData(pixels);
    for (auto _ : state) {
        texture->Apply(false);
        glFinish();
    }
    state.SetBytesProcessed(state.iterations() * int64_t(pixels.size()));
}
BENCHMARK(UploadThroughATexture)->Unit(benchmark::kMicrosecond)->UseRealTime();

void UploadThroughThePlainCall(benchmark::State& state) {
    auto pixels = Noise(Side)->GetPixels32();
    GLuint texture;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    for (auto _ : state) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, Side, Side, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        glFinish();
    }
    state.SetBytesProcessed(state.iterations() * int64_t(pixels.size()));
    Graphics::Init();
}
BENCHMARK(UploadThroughThePlainCall)->Unit(benchmark::kMicrosecond)->UseRealTime();

// A figure of 20,000 points on 60 bones, four to a point.
struct Figure {
    static constexpr int Points = 20000, Bones = 60;
    Figure() {
        MakeCamera();
        std::vector<Vec3> points;
        std::vector<BoneWeight> weights;
        std::vector<int32_t> triangles;
        for (int i = 0; i < Points; ++i) {
            points.push_back({float(i % 100) * 5, float(i / 100) * 5, 0});
            int bone = i % (Bones - 3);
            weights.push_back({{bone, bone + 1, bone + 2, bone + 3}, {0.4f, 0.3f, 0.2f, 0.1f}});
            if (i % 100 < 99 && i + 101 < Points) {
                triangles.insert(triangles.end(), {i, i + 100, i + 101, i, i + 101, i + 1});
            }
        }
        mesh->SetVertices(points);
        mesh->SetNormals(std::vector<Vec3>(Points, {0, 0, -1}));
        mesh->SetBoneWeights(weights);
        mesh->SetBindposes(std::vector<Mat4>(Bones, Mat4(1)));
        mesh->SetTriangles(triangles);
        renderer = &SceneObject::Create("Figure").AddComponent<SkinnedMeshRenderer>();
        renderer->sharedMesh = mesh;
        renderer->SetSharedMaterial(std::make_shared<Material>(Shader::Find("Diffuse")));
        for (int i = 0; i < Bones; ++i) renderer->bones.push_back(&SceneObject::Create("Bone").GetTransform());
    }
    ~Figure() { Loop::Reset(); }
    std::shared_ptr<Mesh> mesh = std::make_shared<Mesh>();
    SkinnedMeshRenderer* renderer = nullptr;
};

void BakeAFigure(benchmark::State& state) {
    Figure figure;
    Mesh baked;
    for (auto _ : state) figure.renderer->BakeMesh(baked);
    state.SetItemsProcessed(state.iterations() * Figure::Points);
}
BENCHMARK(BakeAFigure)->Unit(benchmark::kMicrosecond);

void DrawAFigure(benchmark::State& state) {
    Figure figure;
    Graphics::Resize(32, 32);  // nearly no pixels: the points are what counts
    for (auto _ : state) {
        Rendering::DrawFrame();
        glFinish();
    }
    state.SetItemsProcessed(state.iterations() * Figure::Points);
}
BENCHMARK(DrawAFigure)->Unit(benchmark::kMicrosecond)->UseRealTime();

void DrawAStiffFigure(benchmark::State& state) {
    Figure figure;
    figure.mesh->SetBoneWeights({});
    Graphics::Resize(32, 32);
    for (auto _ : state) {
        Rendering::DrawFrame();
        glFinish();
    }
    state.SetItemsProcessed(state.iterations() * Figure::Points);
}
BENCHMARK(DrawAStiffFigure)->Unit(benchmark::kMicrosecond)->UseRealTime();

// What skinning can't go below: each point's data read once and its result written once.
void MoveTheDataOfAFigure(benchmark::State& state) {
    std::vector<BoneWeight> weights(Figure::Points), weightsCopy(Figure::Points);
    std::vector<Vec3> points(Figure::Points * 2), copy(Figure::Points * 2);
    for (auto _ : state) {
        std::memcpy(weightsCopy.data(), weights.data(), weights.size() * sizeof(BoneWeight));
        std::memcpy(copy.data(), points.data(), points.size() * sizeof(Vec3));
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * Figure::Points);
}
BENCHMARK(MoveTheDataOfAFigure)->Unit(benchmark::kMicrosecond);

}  // namespace
