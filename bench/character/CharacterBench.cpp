// What a tap on a product costs on the main thread: making a garment, reshaping the face, laying make-up over the skin.
#include <benchmark/benchmark.h>

#include <chrono>

#include "../../tests/assets/SampleFigure.h"
#include "assets/efa/archive/EfaBundle.h"
#include "assets/efa/archive/EfaWriter.h"
#include "character/binding/MorphComponent.h"
#include "character/import/EfaAssetImporter.h"
#include "character/import/EfaLoader.h"
#include "character/material/TattooRenderer.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/run/Loop.h"
#include "engine/scene/SceneObject.h"

using namespace engine;
using namespace Kovrel::Efa;

// --- A garment of 14,641 points and 28,800 triangles, without textures

static void GarmentImported(benchmark::State& state) {
    Graphics::Resize(64, 64);
    EfaLoader::DefaultShader = "Transparent/Cutout/Diffuse TwoSided";
    MemoryStream file;
    EfaWriter archive(file);
    archive.Add("dress.fob", sample::Figure(120, 120).Write());
    archive.Finish();
    EfaBundle bundle("dress.efa");
    MemoryStream written(file.Bytes());
    bundle.Preload(written);
    for (auto _ : state) {
        EfaAssetImporter importer;
        importer.Import(bundle);
        state.PauseTiming();
        DestroyNow(importer.EfaRootObject().Get());
        Loop::Step(.02);  // frees its memory
        state.ResumeTiming();
    }
}
BENCHMARK(GarmentImported)->Unit(benchmark::kMicrosecond);

// --- Pieces of the wardrobe as the game wears them, without their pictures: the hair that everybody begins with and
// the fullest dress. A frame of a phone that is ten times slower leaves them 1,600 microseconds.

static std::unique_ptr<EfaBundle> Piece(int64_t id) {
    const std::string file = PROJECT_FOLDER
                             "/build/play/assets/wardrobe/newest/3DPackages/Material/texture_c_hd_pvretc2." +
                             std::to_string(id) + ".efa";
    if (!Files::Exists(file)) return nullptr;
    auto bundle = std::make_unique<EfaBundle>("piece.efa");
    MemoryStream bytes(Files::ReadBytes(file));
    bundle->Preload(bytes);
    return bundle;
}
static void PieceImported(benchmark::State& state) {
    Graphics::Resize(64, 64);
    EfaLoader::DefaultShader = EfaLoader::DefaultHairShader = "Transparent/Cutout/Diffuse TwoSided";
    auto piece = Piece(state.range(0));
    if (!piece) return state.SkipWithError("the wardrobe isn't made");
    auto options = std::make_shared<EfaAssetImporter::ImportOptions>();
    options->IgnoreTexture = options->MakeNonReadable = true;
    double least = 1;
    for (auto _ : state) {
        EfaAssetImporter importer;
        const auto from = std::chrono::steady_clock::now();
        importer.Import(*piece, options);
        const double took = std::chrono::duration<double>(std::chrono::steady_clock::now() - from).count();
        state.SetIterationTime(took);
        least = std::min(least, took);
        DestroyNow(importer.EfaRootObject().Get());
        Loop::Step(.02);  // frees its memory
    }
    state.counters["least"] = least * 1e6;  // what other programs on the machine disturb least
}
BENCHMARK(PieceImported)->Arg(4)->Arg(19)->Unit(benchmark::kMicrosecond)->UseManualTime();

// --- A face of 4,158 points and 40 sliders, each of which moves a tenth of them

constexpr size_t Points = 4158, Sliders = 40;

static std::vector<Vec3> Moved(size_t from) {
    std::vector<Vec3> points(Points, Vec3(1));
    for (size_t i = from; i < std::min(from + Points / 10, Points); ++i) points[i].x = 2;
    return points;
}
// One slider is drawn, or another face is chosen.
static void FaceReshaped(benchmark::State& state) {
    SceneObject& object = SceneObject::Create("Face");
    auto& renderer = object.AddComponent<SkinnedMeshRenderer>();
    renderer.sharedMesh = std::make_shared<Mesh>();
    renderer.sharedMesh->SetVertices(std::vector<Vec3>(Points, Vec3(1)));
    auto& face = object.AddComponent<MorphComponent>();
    face.Renderer = &renderer;
    face.BaseVertices = std::make_shared<std::vector<Vec3>>(Points, Vec3(1));
    for (size_t i = 0; i < Sliders; ++i) {
        auto channel = std::make_shared<MorphChannel>();
        channel->Name = std::to_string(i);
        channel->TargetPercentages = {50, 100};
        for (size_t k = 0; k < 2; ++k)
            channel->Targets.push_back({std::make_shared<std::vector<Vec3>>(Moved(i * 100 + k))});
        face.AddMorphChannel(channel);
    }
    OrderedMap<std::string, float> values;
    for (int i = 0; i < state.range(0); ++i) values.Set(std::to_string(i), 0);
    for (auto _ : state) {
        for (auto& [name, value] : values) value = value < 100 ? value + 1 : 0;
        face.ApplyMorph(values);
    }
    DestroyNow(&object);
}
static void FaceAddedByHand(benchmark::State& state) {
    std::vector<std::vector<Vec3>> shapes;
    for (size_t i = 0; i < Sliders; ++i) shapes.push_back(Moved(i * 100));
    std::vector<Vec3> result(Points);
    for (auto _ : state) {
        for (auto& shape : shapes) {
            for (size_t i = 0; i < Points; ++i) result[i] += shape[i] * 0.5f;
        }
        benchmark::DoNotOptimize(result.data());
    }
}
BENCHMARK(FaceReshaped)->Arg(1)->Arg(Sliders)->Unit(benchmark::kMicrosecond);
BENCHMARK(FaceAddedByHand)->Unit(benchmark::kMicrosecond);

// --- Five layers of 512 x 512 over the skin; the second way leaves them on the device until the end

static void MakeUpComposed(benchmark::State& state) {
    Graphics::Resize(64, 64);
    SceneObject& object = SceneObject::Create("Compositor");
    object.SetActive(false);
    auto& compositor = object.AddComponent<TattooRenderer>();
    compositor.RGBA_Shader = "Avatar/Layer";
    compositor.RGB_A_Shader = "Avatar/Layer ETC1";
    object.SetActive(true);
    compositor.SetRTQuality(ShaderBinaryBlend::Quality::R512, ShaderBinaryBlend::Colorbits::ARGB, true);
    compositor.SetUsePingPong(state.range(0) != 0);
    LayerProperties layer;
    layer.Texture = Texture2D::FromPixels(512, 512, std::vector<uint8_t>(512 * 512 * 4, 128));
    for (auto _ : state) {
        compositor.ResetRendererMaterial();
        compositor.PreRenderSetup("head", false);
        for (int i = 0; i < 5; ++i) compositor.RenderLayer(layer);
        engine::Destroy(compositor.GetClonedTexture(false, "head"));
        compositor.PostRenderTeardown();
    }
    DestroyNow(&object);
}
BENCHMARK(MakeUpComposed)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
