/*
 * Gathers pointer, key, text and wheel events during a frame and hands them out together. Each
 * Push puts its event in one queue; Deliver later empties that queue in order through the Hear
 * overloads, which update the held pointers and the key sets before they raise the matching Event.
 * The queries read this state, so they show what was delivered, not what still waits in the queue.
 */
#include "engine/device/Input.h"

#include <SDL2/SDL.h>

#include "engine/base/Common.h"
#include "engine/device/Window.h"
#include "engine/run/Loop.h"

namespace engine {

Event<const PointerEvent&> Input::OnPointer;
Event<const KeyEvent&> Input::OnKey;
Event<const std::string&> Input::OnText;
Event<const Vec2&, const Vec2&> Input::OnWheel;

namespace {

struct Wheel {
    Vec2 position, lines;
};
using Happening = std::variant<PointerEvent, KeyEvent, std::string, Wheel>;

std::vector<Happening> queue;
std::vector<PointerEvent> held;
std::set<KeyCode> down, wentDown, wentUp;
// With minus infinity, SinceTouch gives infinity until a pointer event has been heard.
constexpr double Never = -std::numeric_limits<double>::infinity();
double touched = Never;

void Hear(const PointerEvent& event) {
    auto at = std::find_if(held.begin(), held.end(), [&](auto& one) { return one.id == event.id; });
    if (event.phase == PointerEvent::Phase::Down) {
        // A second Down of a held id is dropped, as is a Move or an end of an id that isn't held,
        // so listeners get each press as Down, moves, end.
        if (at != held.end()) return;
        held.push_back(event);
    } else {
        if (at == held.end()) return;
        *at = event;
        if (event.phase != PointerEvent::Phase::Move) held.erase(at);
    }
    touched = Time::RealtimeSinceStartup();
    Input::OnPointer(event);
}
void Hear(const KeyEvent& event) {
    if (event.down) {
        // A repeated key is already in the set, so it doesn't count as going down again, yet OnKey
        // still hears it.
        if (down.insert(event.key).second) wentDown.insert(event.key);
    } else if (down.erase(event.key)) {
        wentUp.insert(event.key);
    }
    Input::OnKey(event);
}
void Hear(const std::string& text) {
    Input::OnText(text);
}
void Hear(const Wheel& wheel) {
    Input::OnWheel(wheel.position, wheel.lines);
}

void Deliver() {
    wentDown.clear();
    wentUp.clear();
    // The queue is emptied before the walk: what a listener pushes waits for the next delivery
    // instead of changing the list under the loop.
    for (auto& happening : std::exchange(queue, {})) std::visit([](auto& one) { Hear(one); }, happening);
}

void Queue(Happening happening) {
    if (queue.empty()) Loop::Add(Phase::Input, "Input", Deliver);
    queue.push_back(std::move(happening));
}

}  // namespace

void Input::Push(const PointerEvent& event) {
    // Screens report hundreds of moves a second; the last one of a frame is enough.
    if (event.phase == PointerEvent::Phase::Move && !queue.empty()) {
        // Just the newest entry is replaced, which keeps the order: moves of fingers 1, 2, 1 stay
        // three entries.
        auto* last = std::get_if<PointerEvent>(&queue.back());
        if (last && last->phase == event.phase && last->id == event.id) {
            *last = event;
            return;
        }
    }
    Queue(event);
}
void Input::Push(const KeyEvent& event) {
    Queue(event);
}
void Input::PushText(std::string text) {
    Queue(std::move(text));
}
void Input::PushWheel(const Vec2& position, const Vec2& lines) {
    Queue(Wheel{position, lines});
}

bool Input::IsDown(KeyCode key) {
    return down.contains(key);
}
bool Input::WentDown(KeyCode key) {
    return wentDown.contains(key);
}
bool Input::WentUp(KeyCode key) {
    return wentUp.contains(key);
}
const std::vector<PointerEvent>& Input::Pointers() {
    return held;
}
double Input::SinceTouch() {
    return Time::RealtimeSinceStartup() - touched;
}

void Input::BeginText(const Rect& field) {
    if (!Window::IsOpen()) return;
    // SDL counts from the top: in a window 1920 high, a field at y 100 with height 50 begins at
    // 1920 - 100 - 50 = 1770.
    SDL_Rect area{int(field.x), int(float(Window::Height()) - field.y - field.height), int(field.width),
                  int(field.height)};
    SDL_SetTextInputRect(&area);
    SDL_StartTextInput();
}
void Input::EndText() {
    if (Window::IsOpen()) SDL_StopTextInput();
}

// Listeners are dropped too, so whoever wants events afterwards must subscribe again.
void Input::Reset() {
    touched = Never;
    queue.clear();
    held.clear();
    down.clear();
    wentDown.clear();
    wentUp.clear();
    OnPointer.Clear();
    OnKey.Clear();
    OnText.Clear();
    OnWheel.Clear();
}

}  // namespace engine
