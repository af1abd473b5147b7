// Fingers, mouse, keys and typed text, as the interface and the screens hear them. Positions are pixels of the window
// with the origin at the lower left. What happened since the last frame arrives in the frame's input phase, in order.
//
// Scripts and tests play by Input::Push: nothing tells their events from those of a player.
#pragma once

#include <string>
#include <vector>

#include "engine/base/Action.h"
#include "engine/base/Math.h"

namespace engine {

struct PointerEvent {
    enum class Phase { Down, Move, Up, Cancelled };  // Cancelled: the system took the finger away, as for a call
    Phase phase = Phase::Down;
    int id = 0;  // the mouse is 0, fingers are 1 and up; a number is free again after Up or Cancelled
    Vec2 position{};
};

// Letters and digits are keys by their capital character: KeyCode('D').
enum class KeyCode : int {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Enter = 13,
    Escape = 27,  // also the phone's "back"
    Space = 32,
    Delete = 127,
    Left = 256,
    Right,
    Up,
    Down,
    Home,
    End,
    Shift,
    Control,
};

struct KeyEvent {
    bool down = true;
    KeyCode key = KeyCode::None;
    bool repeated = false;
    bool control = false, shift = false;
};

class Input {
public:
    static Event<const PointerEvent&> OnPointer;
    static Event<const KeyEvent&> OnKey;
    static Event<const std::string&> OnText;
    static Event<const Vec2&, const Vec2&> OnWheel;  // position, and how far in lines

    static void Push(const PointerEvent& event);
    static void Push(const KeyEvent& event);
    static void PushText(std::string text);
    static void PushWheel(const Vec2& position, const Vec2& lines);

    // State in this frame.
    static bool IsDown(KeyCode key);
    static bool WentDown(KeyCode key);
    static bool WentUp(KeyCode key);
    static const std::vector<PointerEvent>& Pointers();  // those that are held, where they are now
    static double SinceTouch();                          // seconds

    // Typed text is wanted, or not any more: phones show and hide their keyboard, the field's area stays visible.
    static void BeginText(const Rect& field);
    static void EndText();

    // Forgets everything, as at a restart.
    static void Reset();
};

}  // namespace engine
