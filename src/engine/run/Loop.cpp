#include "engine/run/Loop.h"

#include <time.h>

#include <atomic>

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/run/Routine.h"
#include "engine/run/Threads.h"
#include "engine/run/Tween.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {
struct Entry {
    Phase phase;
    std::string name;
    std::function<void()> work;
};
struct Clock {
    float delta = 0, unscaledDelta = 0, scale = 1;
    double game = 0, unscaled = 0;
    int frame = 0;
};
std::vector<Entry> entries;
Clock clock_;
std::atomic<bool> quitting = false;  // also by a signal
std::atomic<int> exitCode = 0;
bool paused = false, live = false, waited = false;

double DeviceSeconds() {
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}
const double startedAt = DeviceSeconds();

void RunEntries(Phase phase) {
    for (size_t i = 0; i < entries.size(); ++i) {
        if (entries[i].phase != phase) continue;
        auto work = entries[i].work;  // it may remove itself
        Guarded(work);
    }
}
}  // namespace

void Loop::Add(Phase phase, const char* name, std::function<void()> work) {
    for (Entry& entry : entries) {
        if (entry.name != name) continue;
        entry = {phase, name, std::move(work)};
        return;
    }
    entries.push_back({phase, name, std::move(work)});
}
void Loop::Remove(const char* name) {
    std::erase_if(entries, [&](const Entry& entry) { return entry.name == name; });
}

void Loop::Step(double seconds) {
    clock_.unscaledDelta = float(seconds);
    clock_.unscaled += seconds;
    if (!paused) {
        clock_.delta = clock_.unscaledDelta * clock_.scale;
        clock_.game += seconds * clock_.scale;
        ++clock_.frame;
    }
    RunPosted();
    RunEntries(Phase::Deliver);
    if (paused) return;
    Scene::SwitchScene();
    RunEntries(Phase::Input);
    Scene::RunStarts();
    RunEntries(Phase::Start);
    Scene::RunUpdates();
    RunEntries(Phase::Update);
    Routines::RunFrame();
    Tweens::Run(clock_.delta, clock_.unscaledDelta);
    RunEntries(Phase::Animate);
    Scene::RunLateUpdates();
    RunEntries(Phase::LateUpdate);
    RunEntries(Phase::Layout);
    RunEntries(Phase::Render);
    Routines::RunEndOfFrame();
    RunEntries(Phase::EndOfFrame);
    RunEntries(Phase::Present);
    RunEntries(Phase::Destroy);
    Scene::RunDestruction();
}

int Loop::Run(int frames, bool free) {
    constexpr double Frame = 1.0 / 60, Shortest = 1.0 / 250, Asleep = 60;
    SetMainThread();
    quitting = false;
    exitCode = 0;
    live = !free;
    double last = DeviceSeconds();
    for (int count = 0; !quitting && (frames == 0 || count < frames); ++count) {
        if (free) {
            Step(Frame);
            WaitForBackground(Frame);
            continue;
        }
        double now = DeviceSeconds();
        // Nobody tells a game that its computer sleeps: it was gone, and has come back.
        if (now - last > Asleep && !paused) {
            Pause(true);
            Pause(false);
        }
        // A long stop (a debugger, a sleeping phone) must not throw every animation to its end.
        waited = false;
        Step(std::min(now - last, 0.25));
        last = now;
        // The window's swap waits for the display, and nobody else may: two clocks would meet only now and then. A swap
        // that doesn't wait, of a hidden window say, must not burn the battery.
        double took = DeviceSeconds() - now;
        if (took < (waited ? Shortest : Frame))
            std::this_thread::sleep_for(std::chrono::duration<double>(Frame - took));
    }
    Scene::Quit();
    live = false;
    return exitCode;
}
void Loop::HasWaited() {
    waited = true;
}
void Loop::Quit(int code) {
    quitting = true;
    exitCode = code;
}
bool Loop::Quitting() {
    return quitting;
}

void Loop::Pause(bool pause) {
    if (paused == pause) return;
    if (pause) {
        Scene::Pause(true);
        RunPosted();  // no frame may follow: what was just stored gets on its way
    }
    paused = pause;
    if (!pause) Scene::Pause(false);
}
bool Loop::Paused() {
    return paused;
}

void Loop::Reset() {
    paused = false;
    Scene::Clear();
    Routines::Clear();
    Tweens::Clear();
    WaitForPool();
    RunPosted();
    clock_ = {};
    quitting = false;
}

float Time::Delta() {
    return clock_.delta;
}
float Time::UnscaledDelta() {
    return clock_.unscaledDelta;
}
double Time::Game() {
    return clock_.game;
}
double Time::Unscaled() {
    return clock_.unscaled;
}
int Time::Frame() {
    return clock_.frame;
}
float Time::Scale() {
    return clock_.scale;
}
void Time::SetScale(float scale) {
    clock_.scale = scale;
}
double Time::RealtimeSinceStartup() {
    return live ? DeviceSeconds() - startedAt : clock_.unscaled;
}

}  // namespace engine
