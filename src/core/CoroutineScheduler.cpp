/*
 * Keeps a list of routines and runs one endless routine of its own that advances them once per
 * frame. Instance() and OnStart() both start that runner, and a start while it is running does
 * nothing.
 */
#include "core/CoroutineScheduler.h"

#include "core/TimeoutDetector.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

static Ref<CoroutineScheduler> instance;

CoroutineScheduler& CoroutineScheduler::Instance() {
    if (!instance) {
        instance = &SceneObject::Create("CustomScheduler").AddComponent<CoroutineScheduler>();
        instance->StartRunner();
    }
    return *instance;
}

void CoroutineScheduler::OnStart() {
    StartRunner();
    if (!instance) instance = this;
}

void CoroutineScheduler::AddRoutine(Routine routine, CallSite from) {
    routines_.push_back(std::make_shared<CoroutineStruct>(CoroutineStruct{std::move(routine), from}));
}

void CoroutineScheduler::StartRunner() {
    if (!cr_.Running()) cr_ = StartRoutine(Runner());
}

Routine CoroutineScheduler::Runner() {
    while (true) {
        for (size_t i = 0; i < routines_.size(); ++i) {
            // A routine may add another one while it advances, which can move the vector's
            // storage, so the loop goes by index and holds its own pointer. The newcomer gets its
            // first step in this same pass.
            auto entry = routines_[i];
            auto watch = Kovrel::Diagnostics::TimeoutDetector::Start(
                "CoroutineScheduler", [entry] { return entry->From.Text(); }, 33, false);
            bool goesOn = false;
            if (!Guarded([&] { goesOn = entry->Routine.Advance(); }) || !goesOn) entry->Routine = {};
        }
        std::erase_if(routines_, [](const auto& entry) { return entry->Routine.Ended(); });
        co_await NextFrame();
    }
}
