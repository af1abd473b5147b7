// One frame after the other. The order inside a frame never changes:
//
//   Deliver     finished web requests, finished tasks and posted work
//   Input       touches and keys
//   Start       start hooks of new components, in order of creation
//   Update      frame hooks, then routines, then tweens
//   Animate     clips pose the figures and fire their events
//   LateUpdate
//   Layout      what changed in the user interface
//   Render      all cameras, lowest depth first, unless the picture would look like the last one
//   EndOfFrame  routines that wait for the finished picture
//   Present
//   Destroy     deferred destruction, then the memory of destroyed objects
//
// Other folders of the engine hang their work into a phase; within a phase it runs in the order of adding.
#pragma once

#include <functional>

namespace engine {

enum class Phase { Deliver, Input, Start, Update, Animate, LateUpdate, Layout, Render, EndOfFrame, Present, Destroy };

class Loop {
public:
    // `name` replaces an earlier entry of that name, so that starting twice is harmless.
    static void Add(Phase phase, const char* name, std::function<void()> work);
    static void Remove(const char* name);

    // One frame that lasts `seconds` of real time. Tests and tools step by hand and never sleep.
    static void Step(double seconds);
    // Frames at the display's pace until Quit is called; returns the exit code. Without a display nobody waits for the
    // next picture: `free` runs go on at once with frames of one length, unless a server or a task is awaited.
    static int Run(int frames = 0, bool free = false);
    // Said by whoever waited for the display in this frame; else the loop waits by itself.
    static void HasWaited();
    static void Quit(int exitCode = 0);
    static bool Quitting();

    // The phone shows the game or hides it. While paused only Deliver runs.
    static void Pause(bool paused);
    static bool Paused();

    // Everything that a test may have left behind: objects, routines, tweens, posted work, time.
    static void Reset();
};

class Time {
public:
    static float Delta();  // game seconds of this frame
    static float UnscaledDelta();
    static double Game();  // scaled seconds since the start
    static double Unscaled();
    static int Frame();
    static float Scale();
    static void SetScale(float scale);
    // Seconds of the device's clock, counting also while the game is suspended. With a loop stepped by hand it follows
    // the steps, so tests can move it.
    static double RealtimeSinceStartup();
};

}  // namespace engine
