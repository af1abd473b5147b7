/*
 * Owns the SDL window and turns what SDL reports into calls on Input and Loop and into the
 * window's own events. Open starts the video subsystem, fits the size to the screen, creates the
 * window and registers PumpEvents, which hands each waiting event to Take. On the way, positions
 * become pixels from the lower left and SDL's finger ids become small pointer ids. The size is
 * kept apart from the window, so it can be read and set without one.
 */
#include "engine/device/Window.h"

#include <SDL2/SDL.h>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/device/Input.h"
#include "engine/run/Loop.h"

namespace engine {

Event<int, int> Window::OnResized;
Event<> Window::OnUncovered;
Event<> Window::OnDeviceLost;

namespace {

SDL_Window* window = nullptr;
int width = 1080, height = 1920;
std::vector<SDL_FingerID> fingers;  // the place is the pointer's id - 1

void TakeSize() {
    int wide = 0, high = 0;
    SDL_GetWindowSizeInPixels(window, &wide, &high);
    // An empty size keeps the last real one. An unchanged size raises nothing, so the event that
    // follows a SetSize doesn't announce the same size twice.
    if (wide <= 0 || high <= 0 || (wide == width && high == height)) return;
    width = wide;
    height = high;
    Window::OnResized(width, height);
}

// The system counts in points from the upper left.
Vec2 Pixels(float x, float y) {
    int wide = 0, high = 0;
    SDL_GetWindowSize(window, &wide, &high);
    // With a window of 540 x 960 points and 1080 x 1920 pixels, the point (100, 100) becomes x =
    // 200 and y = 1920 - 200 = 1720. The max avoids a division by zero.
    return {x * float(width) / float(std::max(wide, 1)), float(height) - y * float(height) / float(std::max(high, 1))};
}

// Gives a finger the lowest free place and keeps it there until it lifts. With fingers 1 and 2
// down, lifting the first frees place 0, so the next new finger is 1 again while the other stays
// 2. A finger that is neither known nor new gives -1.
int IdOf(SDL_FingerID finger, bool isNew) {
    constexpr SDL_FingerID Free = -1;
    auto at = std::find(fingers.begin(), fingers.end(), finger);
    if (at == fingers.end() && isNew) {
        at = std::find(fingers.begin(), fingers.end(), Free);
        if (at == fingers.end()) at = fingers.insert(at, Free);
        *at = finger;
    }
    return at == fingers.end() ? -1 : int(at - fingers.begin()) + 1;
}

void OnFinger(const SDL_TouchFingerEvent& touch) {
    int id = IdOf(touch.fingerId, touch.type == SDL_FINGERDOWN);
    if (id < 0) return;
    // SDL gives fingers as fractions of the window from the top: (0.25, 0.25) in 1080 x 1920 is x
    // = 270, y = 1440.
    Vec2 position{touch.x * float(width), (1 - touch.y) * float(height)};
    auto phase = touch.type == SDL_FINGERDOWN ? PointerEvent::Phase::Down
                 : touch.type == SDL_FINGERUP ? PointerEvent::Phase::Up
                                              : PointerEvent::Phase::Move;
    // The place is freed for the next finger, while this Up still goes out with the old id.
    if (phase == PointerEvent::Phase::Up) fingers[size_t(id - 1)] = -1;
    Input::Push(PointerEvent{phase, id, position});
}

KeyCode KeyOf(SDL_Keycode code) {
    switch (code) {
        case SDLK_AC_BACK:
            return KeyCode::Escape;
        case SDLK_KP_ENTER:
            return KeyCode::Enter;
        case SDLK_LEFT:
            return KeyCode::Left;
        case SDLK_RIGHT:
            return KeyCode::Right;
        case SDLK_UP:
            return KeyCode::Up;
        case SDLK_DOWN:
            return KeyCode::Down;
        case SDLK_HOME:
            return KeyCode::Home;
        case SDLK_END:
            return KeyCode::End;
        case SDLK_LSHIFT:
        case SDLK_RSHIFT:
            return KeyCode::Shift;
        case SDLK_LCTRL:
        case SDLK_RCTRL:
            return KeyCode::Control;
        default:
            break;
    }
    // SDL names letter keys by their small letter, KeyCode by the capital: 'd' is 100, and 100 -
    // 97 + 65 = 68 is 'D'.
    if (code >= 'a' && code <= 'z') return KeyCode(code - 'a' + 'A');
    // Below 128 both use the same numbers, such as 8 for Backspace and 27 for Escape. Other keys
    // become None, which Take doesn't pass on.
    return code > 0 && code < 128 ? KeyCode(code) : KeyCode::None;
}

// May run twice in a row, as when an event for the background and one for minimizing both come:
// the second Cancelled finds no held pointer in Input and is dropped there.
void Hide(bool hidden) {
    if (hidden) {
        // Push just queues, so the list of held pointers doesn't change during this walk.
        for (PointerEvent pointer : Input::Pointers()) {
            pointer.phase = PointerEvent::Phase::Cancelled;
            Input::Push(pointer);
        }
        // Later moves of these fingers get no id and are ignored until they touch down anew.
        fingers.clear();
    }
    Loop::Pause(hidden);
    if (!hidden) Window::OnUncovered();
}

void Take(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT:
            Loop::Quit();
            break;
        case SDL_APP_WILLENTERBACKGROUND:
            Hide(true);
            break;
        case SDL_APP_DIDENTERFOREGROUND:
            Hide(false);
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) Hide(true);
            if (event.window.event == SDL_WINDOWEVENT_RESTORED) Hide(false);
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) TakeSize();
            if (event.window.event == SDL_WINDOWEVENT_EXPOSED) Window::OnUncovered();
            break;
        case SDL_RENDER_DEVICE_RESET:
            Window::OnDeviceLost();
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            OnFinger(event.tfinger);
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button != SDL_BUTTON_LEFT) break;
            // Outside the window the release would be lost.
            SDL_CaptureMouse(event.type == SDL_MOUSEBUTTONDOWN ? SDL_TRUE : SDL_FALSE);
            Input::Push(
                PointerEvent{event.type == SDL_MOUSEBUTTONDOWN ? PointerEvent::Phase::Down : PointerEvent::Phase::Up, 0,
                             Pixels(float(event.button.x), float(event.button.y))});
            break;
        case SDL_MOUSEMOTION:
            // The mouse counts as a pointer while its left button is held; plain hovering isn't
            // reported.
            if (!(event.motion.state & SDL_BUTTON_LMASK)) break;
            Input::Push(
                PointerEvent{PointerEvent::Phase::Move, 0, Pixels(float(event.motion.x), float(event.motion.y))});
            break;
        case SDL_MOUSEWHEEL: {
            int x = 0, y = 0;
            // The place of the mouse is asked for here, since the wheel's own numbers tell just
            // how far it turned.
            SDL_GetMouseState(&x, &y);
            Input::PushWheel(Pixels(float(x), float(y)), {event.wheel.preciseX, event.wheel.preciseY});
            break;
        }
        case SDL_KEYDOWN:
        case SDL_KEYUP: {
            KeyCode key = KeyOf(event.key.keysym.sym);
            // KMOD_GUI is the Command key on Apple keyboards, so shortcuts work with it as with
            // Control.
            bool control = event.key.keysym.mod & (KMOD_CTRL | KMOD_GUI), shift = event.key.keysym.mod & KMOD_SHIFT;
            if (key != KeyCode::None) {
                Input::Push(KeyEvent{event.type == SDL_KEYDOWN, key, event.key.repeat != 0, control, shift});
            }
            break;
        }
        case SDL_TEXTINPUT:
            Input::PushText(event.text.text);
            break;
        default:
            break;
    }
}

// In the first phase of the frame, which also runs while the game is paused: else it would never hear that it is shown.
void PumpEvents() {
    // The window is checked before each poll, so a listener that closes it ends the loop.
    SDL_Event event;
    while (window && SDL_PollEvent(&event)) Take(event);
}

}  // namespace

void Window::Open(const std::string& title, int wide, int high, uint32_t flags) {
    // Opening again replaces the former window.
    Close();
    // Otherwise SDL also makes mouse events out of touches and touches out of mouse events, and
    // one finger would arrive as two pointers.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // The back button then comes as the key SDLK_AC_BACK, which KeyOf turns into Escape, instead
    // of leaving the app.
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        throw NotSupportedError(std::string("There is no screen to open a window on: ") + SDL_GetError());
    }
    // Without a screen the library draws where nobody sees it, unless it was told to.
    std::string_view driver = SDL_GetCurrentVideoDriver();
    if ((driver == "offscreen" || driver == "dummy" || driver == "evdev") && !getenv("SDL_VIDEODRIVER")) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw NotSupportedError("There is no screen to open a window on.");
    }
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) == 0) {
        constexpr int Frame = 40;  // title bar and borders
        // One factor for both sides keeps the shape, and the 1 keeps small windows from growing.
        // For 1080 x 1920 on a usable 1920 x 1000 it is (1000 - 40) / 1920 = 0.5, which gives 540
        // x 960.
        float fit = std::min({1.f, float(room.w) / float(wide), float(room.h - Frame) / float(high)});
        wide = std::max(1, int(float(wide) * fit));
        high = std::max(1, int(float(high) * fit));
    }
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, wide, high,
                              flags | SDL_WINDOW_RESIZABLE);
    if (!window) {
        // Copied first, because the next SDL call may change the error text.
        std::string reason = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw NotSupportedError("The window can't be opened: " + reason);
    }
    // On desktops SDL starts with text input on; here it waits for Input::BeginText.
    SDL_StopTextInput();
    TakeSize();
    Loop::Add(Phase::Deliver, "Window", PumpEvents);
}

void Window::Close() {
    if (!window) return;
    // The pump goes first, so that no frame polls for a window that is gone.
    Loop::Remove("Window");
    SDL_DestroyWindow(std::exchange(window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    if (SDL_WasInit(0) == 0) SDL_Quit();  // frees the rest, unless sound still runs
}

bool Window::IsOpen() {
    return window != nullptr;
}
void* Window::NativeHandle() {
    return window;
}
int Window::Width() {
    return width;
}
int Window::Height() {
    return height;
}

void Window::SetSize(int wide, int high) {
    if (window) {
        SDL_SetWindowSize(window, wide, high);
        // The system may grant another size than the one asked for, so the real one is read back.
        TakeSize();
    } else if (wide != width || high != height) {
        width = wide;
        height = high;
        OnResized(width, height);
    }
}

}  // namespace engine
