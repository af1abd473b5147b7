// How long a player waits on a second start, from the program's first moment to the frame of the game, and for what.
// The bar itself takes two seconds: one to its middle, one after the last task. Besides those only the network and the
// disk should count.
#include <benchmark/benchmark.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "Game.h"
#include "core/ProjectPath.h"
#include "core/Settings.h"
#include "core/UserPreferenceService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/StartView.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

namespace {

using Clock = std::chrono::steady_clock;

double Milliseconds(Clock::time_point from) {
    return std::chrono::duration<double, std::milli>(Clock::now() - from).count();
}

struct Start {
    benchmark::State& state;
    Clock::time_point begun = Clock::now();
    std::map<std::string, Clock::time_point> running{};
    bool pictured = false, opened = false;

    template <class F>
    void Step(const char* name, F&& step) {
        auto from = Clock::now();
        step();
        state.counters[name] = Milliseconds(from);
    }

    // Each task tells when it starts; whether it has ended is seen after each frame.
    void Watch() {
        if (UIViewController::Instance()->GetView<HUDView>()) {
            opened = true;
            return Loop::Quit();
        }
        auto view = UIViewController::Instance()->GetView<StartView>();
        if (!view || !view->Loader) return;
        if (running.empty()) {
            for (auto& [id, task] : view->Loader->LoadObjectList) {
                running[id] = {};
                task->Todo = [this, id = id, todo = task->Todo](StartLoader& loader) {
                    running[id] = Clock::now();
                    todo(loader);
                };
            }
        }
        auto open = view->Loader->OpenTasks();
        for (auto& [id, from] : running) {
            if (from == Clock::time_point() || std::find(open.begin(), open.end(), id) != open.end()) continue;
            state.counters[id] = Milliseconds(from);
            from = {};
        }
        if (!pictured && view->LoadingImage->GetTexture()) {
            pictured = true;
            state.counters["until the picture"] = Milliseconds(begun);
        }
    }

    void Play(const std::string& folder, const std::string& address) {
        Step("settings, style", [&] {
            SetUpGame();
            std::string settings = Files::ReadText(Content::File("settings.json"));
            Files::Write(folder + "/settings.json", Replace(settings, "http://127.0.0.1:3737/", address));
            Settings::Open(folder + "/settings.json");
            ProjectPath::SetFolders(folder + "/player");
        });
        // So small that a machine without a graphics chip keeps up with sixty frames a second.
        Step("graphics", [] { Graphics::Init({nullptr, 108, 192}); });
        Step("templates", [] {
            for (const std::string& file : Files::List(Content::File("views"))) {
                if (file.ends_with(".xml")) Template::Open("views/" + file);
            }
        });
        Step("scene", [] { Scene::LoadFile("scene.xml"); });
        Step("first frame", [] { Loop::Step(1.0 / 60); });
        Loop::Add(Phase::EndOfFrame, "watch", [this] { Watch(); });
        Loop::Run(60 * 30);
        if (!opened) state.SkipWithError("The game has not started.");
    }
};

void SecondStart(benchmark::State& state) {
    std::string folder =
        (std::filesystem::temp_directory_path() / ("kovrel-start-" + std::to_string(getpid()))).string();
    std::string programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    std::string server = programs + "/local-server --port 0 --state " + folder + "/server --parent ";
    FILE* answers = popen(("exec " + server + std::to_string(getpid())).c_str(), "r");
    char address[100] = {};
    if (!answers || !fgets(address, sizeof address, answers)) return state.SkipWithError("There is no local server.");
    address[strcspn(address, "\n")] = 0;
    Log::SetPrinted(false, false, false);
    setenv("SDL_AUDIODRIVER", "dummy", 0);

    // The first start is another process's, so that ours begins as cold as a player's.
    if (pid_t first = fork(); first == 0) {
        Start(state).Play(folder, address);
        ServiceManager::Clear();
        ServiceManager::Instance()->UserPreferenceService->SetString("UserId", "returning");
        ServiceManager::Instance()->UserPreferenceService->Close();
        _exit(0);
    } else {
        waitpid(first, nullptr, 0);
    }
    for (auto _ : state) {
        Start start{state};
        start.Step("program", [&] { (void)!system((programs + "/kovrel --help > /dev/null").c_str()); });
        start.Play(folder, address);
        state.SetIterationTime(Milliseconds(start.begun) / 1000);
    }
    std::filesystem::remove_all(folder);
}

BENCHMARK(SecondStart)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
