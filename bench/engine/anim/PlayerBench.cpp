// A figure that dances: five clips of different layers on 80 bones, beside the bare reading of the same curves.
#include <benchmark/benchmark.h>

#include "engine/anim/Player.h"
#include "engine/base/Common.h"
#include "engine/run/Loop.h"

using namespace engine;

namespace {

constexpr int Layers = 5, Bones = 80, Keys = 30;
constexpr const char* Turns[] = {"localRotation.x", "localRotation.y", "localRotation.z", "localRotation.w"};

AnimationCurve CurveOf(int seed) {
    std::vector<Key> keys;
    // The keys stand a tenth of a second apart, from 0 to 2.9 seconds. The seed shifts the sine,
    // so that the curves differ.
    for (int i = 0; i < Keys; ++i) keys.push_back({float(i) / 10, std::sin(float(i * 7 + seed))});
    return AnimationCurve(std::move(keys));
}
std::string PathOf(int bone) {
    std::string path;
    // The path begins at the first bone of the chain of ten: bone 23 gives
    // "Bone20/Bone21/Bone22/Bone23". It must match the hierarchy that PoseAFigure builds, because
    // the curves are bound by these paths.
    for (int i = bone / 10 * 10; i <= bone; ++i) path += (path.empty() ? "Bone" : "/Bone") + std::to_string(i);
    return path;
}

}  // namespace

static void PoseAFigure(benchmark::State& state) {
    Transform& figure = SceneObject::Create("Figure").GetTransform();
    // Eight chains of ten bones, each hanging from the figure itself, with every bone the child of
    // the one before.
    for (int i = 0; i < Bones; i += 10) {
        Transform* above = &figure;
        for (int k = i; k < i + 10; ++k) {
            above = &SceneObject::Create("Bone" + std::to_string(k), above).GetTransform();
        }
    }
    auto& player = figure.Owner().AddComponent<AnimationPlayer>();
    for (int layer = 0; layer < Layers; ++layer) {
        std::string name = "Layer" + std::to_string(layer);
        auto clip = std::make_shared<AnimationClip>(name);
        clip->wrapMode = ClipWrap::Loop;
        // Each layer takes every fifth bone, layer 2 for example 2, 7, 12 up to 77. That makes 16
        // bones and 64 curves a clip, and no bone is moved by two layers.
        for (int bone = layer; bone < Bones; bone += Layers) {
            for (int i = 0; i < 4; ++i) clip->SetCurve(PathOf(bone), Turns[i], CurveOf(bone * 4 + i));
        }
        player.AddClip(clip, name);
        player.State(name)->layer = layer;
        player.Play(name);
    }
    for (auto _ : state) player.Advance(1 / 60.f);
    state.SetItemsProcessed(state.iterations() * Bones);
    Loop::Reset();
}
BENCHMARK(PoseAFigure)->Unit(benchmark::kMicrosecond);

static void ReadTheCurvesOnly(benchmark::State& state) {
    std::vector<AnimationCurve> curves;
    // One number for each curve, handed to Evaluate and kept between the rounds, so that no curve
    // meets another's.
    std::vector<int> near(Bones * 4);
    for (int i = 0; i < Bones * 4; ++i) curves.push_back(CurveOf(i));
    float time = 0, sum = 0;
    for (auto _ : state) {
        // Starts again once it has passed 2.8, so the time stays below the last key at 2.9.
        time = time > 2.8f ? 0 : time + 1 / 60.f;
        for (size_t i = 0; i < curves.size(); ++i) sum += curves[i].Evaluate(time, near[i]);
    }
    benchmark::DoNotOptimize(sum);
    // Counted in bones, four curves each, so that the rate can be set beside that of PoseAFigure.
    state.SetItemsProcessed(state.iterations() * Bones);
}
BENCHMARK(ReadTheCurvesOnly)->Unit(benchmark::kMicrosecond);
