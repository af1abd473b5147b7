// The window that the game is played in. Tests, tools and `--headless` run without one: then only its size counts.
// The window feeds Input, pauses the game while it is hidden, and ends it when it is closed.
#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Action.h"

namespace engine {

class Window {
public:
    // `flags` are those of Graphics::WindowFlags(). The size is cut down to fit the screen, keeping its shape.
    // Throws NotSupportedError where there is no display.
    static void Open(const std::string& title, int width, int height, uint32_t flags);
    static void Close();
    static bool IsOpen();
    static void* NativeHandle();  // for the graphics device; none without a window

    // In pixels.
    static int Width();
    static int Height();
    static void SetSize(int width, int height);
    static Event<int, int> OnResized;
    static Event<> OnUncovered;   // what was seen in it may be gone
    static Event<> OnDeviceLost;  // the phone slept long: all that the graphics device held is gone
};

}  // namespace engine
