/*
 * Drives coroutines one step at a time. Start runs the first step inside the call and keeps the
 * routine in a shared list; RunFrame and RunEndOfFrame then walk that list and resume the entries
 * that have reached what their last step asked for. Stopping merely marks an entry, and the next
 * frame pass takes it out and destroys its coroutine.
 */
#include "engine/run/Routine.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/run/Loop.h"
#include "engine/scene/Component.h"

namespace engine {

namespace {
struct StartedRoutine {
    uint64_t id;
    Ref<Component> owner;
    // Tells a routine that never had an owner from one whose owner is gone; `owner` is null for
    // both, but just the second must stop.
    bool owned;
    Routine routine;
    double wakeAt = 0;  // game time, while it waits for seconds
    bool stopped = false, busy = false;
};
// Entries stay in place while a pass runs; new ones are appended and wait for the next pass.
std::vector<std::unique_ptr<StartedRoutine>> routines;
uint64_t lastId = 0;

bool Wants(StartedRoutine& one, bool endOfFrame) {
    const Step& step = one.routine.Current();
    switch (step.kind) {
        case Step::Kind::EndOfFrame:
            return endOfFrame;
        case Step::Kind::Seconds:
            return !endOfFrame && Time::Game() >= one.wakeAt;
        case Step::Kind::Instruction:
            return !endOfFrame && (!step.instruction || step.instruction->IsDone());
        default:
            return !endOfFrame;
    }
}

void Advance(StartedRoutine& one) {
    one.busy = true;
    bool goesOn = false;
    // An exception leaves `goesOn` false, so a routine that throws is stopped like one that has
    // ended.
    Guarded([&] { goesOn = one.routine.Advance(); });
    one.busy = false;
    if (!goesOn) one.stopped = true;
    if (goesOn && one.routine.Current().kind == Step::Kind::Seconds) {
        // Seconds(0.5) reached at game time 10.0 gives 10.5; the first frame pass at or after that
        // resumes it.
        one.wakeAt = Time::Game() + one.routine.Current().number;
    }
}

void RunPass(bool endOfFrame) {
    // A step may start routines and so move the vector's storage; the index and the entry's own
    // heap address stay valid.
    size_t count = routines.size();
    for (size_t i = 0; i < count; ++i) {
        StartedRoutine* one = routines[i].get();
        if (!one->stopped && one->owned && !one->owner) one->stopped = true;
        if (!one->stopped && Wants(*one, endOfFrame)) Advance(*one);
    }
    if (endOfFrame) return;
    // Ended routines go here, outside of their own steps: their locals may stop other routines.
    std::vector<std::unique_ptr<StartedRoutine>> ended;
    for (auto& one : routines) {
        if (one->stopped) ended.push_back(std::move(one));
    }
    std::erase(routines, nullptr);
}
}  // namespace

RoutineHandle Routines::Start(Routine routine, Component* owner) {
    RoutineHandle handle;
    if (!routine) return handle;
    auto made = std::make_unique<StartedRoutine>();
    StartedRoutine* one = made.get();
    // Ids count from 1, so the 0 of a default handle matches no entry.
    one->id = handle.id_ = ++lastId;
    one->owner = owner;
    one->owned = owner != nullptr;
    one->routine = std::move(routine);
    routines.push_back(std::move(made));
    Advance(*one);
    return handle;
}

void Routines::Stop(const RoutineHandle& handle) {
    for (auto& one : routines) {
        if (one && one->id == handle.id_) one->stopped = true;
    }
}
void Routines::StopAll(const Component* owner) {
    for (auto& one : routines) {
        // Also takes entries whose owner is already gone; routines started without an owner are
        // left alone.
        if (one && one->owned && (one->owner == owner || !one->owner)) one->stopped = true;
    }
}
bool Routines::Running(const RoutineHandle& handle) {
    for (auto& one : routines) {
        if (one && one->id == handle.id_) return !one->stopped;
    }
    return false;
}
bool RoutineHandle::Running() const {
    return Routines::Running(*this);
}

void Routines::RunFrame() {
    RunPass(false);
}
void Routines::RunEndOfFrame() {
    RunPass(true);
}
void Routines::Clear() {
    // The list is emptied before the coroutines are destroyed at the end of the scope, so their
    // locals may still call Stop.
    auto gone = std::move(routines);
    routines.clear();
}

}  // namespace engine
