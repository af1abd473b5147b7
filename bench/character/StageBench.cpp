// What a player waits for on the avatar's stage: the first picture of her after the start, and each tap on a product
// whose file is on the device already.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <filesystem>

#include "character/AssetEfaManager.h"
#include "character/CharacterManager.h"
#include "character/import/EfaLoader.h"
#include "data/Category.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/Shader.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "services/AppDataService.h"
#include "view-shot/Room.h"

using namespace engine;
using DB::Category;
using Kovrel::KVS::Ask::Catalogue;

namespace {

using Clock = std::chrono::steady_clock;
double Milliseconds(Clock::time_point from, Clock::time_point to = Clock::now()) {
    return std::chrono::duration<double, std::milli>(to - from).count();
}

// The middle of what each step took, which other programs on the machine disturb least.
struct Steps : std::map<std::string, std::vector<double>> {
    void Tell(benchmark::State& state) {
        for (auto& [name, times] : *this) {
            std::ranges::nth_element(times, times.begin() + std::ptrdiff_t(times.size() / 2));
            state.counters[name] = times[times.size() / 2];
        }
    }
};

struct Stage {
    Stage() {
        Log::SetPrinted(false, false, false);
        Graphics::Init({nullptr, 108, 192});  // the processor draws here, and its pixels aren't what is measured
        OpenRoom(folder);
        Loop::Step(1.0 / 60);
        Kovrel::Efa::EfaLoader::PrewarmShaders();
    }
    ~Stage() {
        CloseRoom();
        std::filesystem::remove_all(folder);
    }
    std::string folder =
        (std::filesystem::temp_directory_path() / ("kovrel-stage-" + std::to_string(getpid()))).string();
};

void FirstDressedFrame(benchmark::State& state) {
    for (auto _ : state) {
        Stage stage;
        auto& cache = *AssetEfaManager::Instance;
        cache.PreLoadBody(), cache.PreLoadHead();  // as the start does
        for (auto& product : CharacterManager::Instance->DefaultItems()) {
            cache.Prepare(CharacterManager::FileOf(product), [](bool) {});
        }
        WaitForBackground(10);
        auto from = Clock::now();
        CharacterManager::Instance->Rehearse();
        state.counters["rehearsed"] = Milliseconds(from);
        Loop::Step(1.0 / 60);
        const int made = Shader::ProgramsMade();
        from = Clock::now();
        CharacterManager::Instance->ShowCharacter(true);
        Loop::Step(1.0 / 60);
        state.SetIterationTime(Milliseconds(from) / 1000);
        state.counters["programs"] = Shader::ProgramsMade() - made;
        from = Clock::now();
        Loop::Step(1.0 / 60);
        state.counters["next frame"] = Milliseconds(from);
    }
}
BENCHMARK(FirstDressedFrame)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

// One dress after the other, each for the first time. All but "read" is time of the main thread.
void TapOnACachedProduct(benchmark::State& state) {
    Stage stage;
    CharacterManager::Instance->ShowCharacter(true);
    for (int i = 0; i < 5; ++i) Loop::Step(1.0 / 60);
    Clock::time_point begun, delivered, drawing, drawn;
    Loop::Add(Phase::Input, "delivered", [&] { delivered = Clock::now(); });
    Loop::Add(Phase::Layout, "drawing", [&] { drawing = Clock::now(); });
    Loop::Add(Phase::EndOfFrame, "drawn", [&] { drawn = Clock::now(); });
    auto dresses = Catalogue()->GetProdcutByCategoryId(Category::DressesId);
    size_t next = 0;
    Steps steps;
    for (auto _ : state) {
        bool worn = false;
        auto& dress = dresses.at(next++);
        auto tapped = Clock::now();
        CharacterManager::Instance->WearProduct(dress, [&] { worn = true; });
        steps["tap"].push_back(Milliseconds(tapped));
        double read = 0;
        for (bool last = false; !last;) {
            last = worn;
            begun = Clock::now();
            Loop::Step(1.0 / 60);
            if (worn && !last) {
                steps["worn"].push_back(Milliseconds(begun, delivered));
                steps["posed"].push_back(Milliseconds(delivered, drawing));
                steps["drawn"].push_back(Milliseconds(drawing, drawn));
            } else if (!worn) {
                auto from = Clock::now();
                WaitForBackground(1.0 / 60);
                read += Milliseconds(from);
            }
        }
        steps["read"].push_back(read);
    }
    steps.Tell(state);
    for (const char* name : {"delivered", "drawing", "drawn"}) Loop::Remove(name);
}
BENCHMARK(TapOnACachedProduct)->Iterations(30)->Unit(benchmark::kMillisecond)->UseRealTime();

// The same tap without reading: what making and wearing one dress consists of.
void PartsOfATap(benchmark::State& state) {
    Stage stage;
    auto& her = *CharacterManager::Instance;
    her.ShowCharacter(true);
    auto character = her.MainCharacter();
    auto dress = Catalogue()->GetProdcutByCategoryId(Category::DressesId).at(3);
    her.WearProduct(dress);
    for (int i = 0; i < 30; ++i) Loop::Step(1.0 / 60), WaitForBackground(0.1);
    Steps steps;
    auto step = [&](const char* name, auto&& work) {
        auto from = Clock::now();
        work();
        steps[name].push_back(Milliseconds(from));
    };
    auto& controller = *character->EquipmentController;
    for (auto _ : state) {
        step("off", [&] { controller.UnequipItem(dress, false); });
        step("on", [&] { controller.EquipItem(dress, false); });
        step("heels", [&] { controller.AdjustHeelHeight(); });
        step("pose", [&] { character->PlayAnimation(character->ExpressionId, character->PoseId); });
        step("history", [&] { character->InsertHistoryNode(); });
        Loop::Step(1.0 / 60);
    }
    steps.Tell(state);
}
BENCHMARK(PartsOfATap)->Iterations(30)->Unit(benchmark::kMillisecond)->UseRealTime();

// A display of sixty pictures a second whose swap waits, as a phone's does. Nothing else may wait: then no picture
// stands twice, and a frame takes 16.67 ms.
void FramePacedByTheSwap(benchmark::State& state) {
    Loop::Reset();
    constexpr auto Picture = std::chrono::nanoseconds(1000000000 / 60);
    auto shown = Clock::now(), last = shown;
    int missed = 0;
    Steps steps;
    Loop::Add(Phase::Present, "display", [&] {
        for (shown += Picture; shown < Clock::now(); ++missed) shown += Picture;
        std::this_thread::sleep_until(shown);
        steps["frame"].push_back(Milliseconds(std::exchange(last, Clock::now())));
    });
    for (auto _ : state) Loop::Run(300);
    steps.Tell(state);
    state.counters["missed"] = missed;
    Loop::Remove("display");
}
BENCHMARK(FramePacedByTheSwap)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
