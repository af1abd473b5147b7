/*
 * Drives the dispatcher from a scene component: creation marks the main thread and makes sure a
 * dispatcher exists, each update copies the settings and runs one turn, and destruction lets the
 * dispatcher go.
 */
#include "core/UIThreadDispatcherRunner.h"

#include "core/UIThreadDispatcher.h"
#include "engine/base/Log.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"

void UIThreadDispatcherRunner::Describe(engine::TypeBuilder<UIThreadDispatcherRunner>& type) {
    type.Base<Component>();
    FIELDS(UseDispatchThreshold, DispatchThreshold, YieldSliceCount, PauseUpdate);
}

void UIThreadDispatcherRunner::OnCreated() {
    engine::SetMainThread();
    // Takes over a dispatcher that early work has already made, with its tasks.
    UIThreadDispatcher::Instance();
}

void UIThreadDispatcherRunner::OnUpdate() {
    // Checked first, because Instance would make a new dispatcher after a Reset.
    if (PauseUpdate || !UIThreadDispatcher::Instantiated()) return;
    // Holding it matters, as the queues point back to it without owning it.
    auto dispatcher = UIThreadDispatcher::Instance();  // a task may end it
    dispatcher->UseDispatchThreshold = UseDispatchThreshold;
    dispatcher->DispatchThreshold = DispatchThreshold;
    dispatcher->YieldSliceCount = YieldSliceCount;
    dispatcher->CurrentFrame = engine::Time::Frame();
    dispatcher->ElapsedSecondsSinceLastFrame = engine::Time::UnscaledDelta();
    dispatcher->Run();
}

void UIThreadDispatcherRunner::OnPause(bool paused) {
    engine::Log::Line(paused ? "UIThreadDispatcher On Pause:True" : "UIThreadDispatcher On Pause:False");
    PauseUpdate = paused;
}

void UIThreadDispatcherRunner::OnDestroyed() {
    UIThreadDispatcher::Reset();
}
