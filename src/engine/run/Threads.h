// The main thread, the task pool and the way back from it.
#pragma once

#include <functional>

namespace engine {

// The thread that runs the frames; until Loop says otherwise, the thread that asked first.
bool IsMainThread();
void SetMainThread();

// Runs on the pool. What it throws goes to the log. For results use Task.
void RunOnPool(std::function<void()> work);
// Runs at the start of a later frame, in the order of posting; never inside the call. From any thread.
void PostToMain(std::function<void()> work);
// Runs what was posted before the call; the loop does this once a frame.
void RunPosted();
// Waits until the pool has nothing to do; for tests and the end of the program.
void WaitForPool();

// While one lives, something outside of the frames is awaited: a server, or work on another thread. Runs that needn't
// keep the display's pace then don't race ahead of it. Requests and the pool hold one by themselves.
class BackgroundWork {
public:
    BackgroundWork();
    BackgroundWork(const BackgroundWork&) : BackgroundWork() {}
    BackgroundWork& operator=(const BackgroundWork&) { return *this; }
    ~BackgroundWork();
    static bool Any();
};
// Waits until none is left, but no longer than `seconds`.
void WaitForBackground(double seconds);

}  // namespace engine
