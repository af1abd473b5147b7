// Brings touches to controls. The uppermost graphic under the finger decides: the event goes to the nearest component,
// from there upwards, that handles its kind. Who took the finger's "down" keeps it until it is lifted, also outside.
#pragma once

#include "engine/ui/Canvas.h"

namespace engine {

// A finger on the screen, or the mouse. All places and distances are pixels of the screen, y up.
struct Touch {
    int id = 0;
    Vec2 position{0};
    Vec2 start{0};    // where it went down
    Vec2 delta{0};    // since this handler last heard of it
    double time = 0;  // of the down, in seconds of real time
};

// The side of a component that touches talk to.
class PointerHandler {
public:
    enum Kind : uint32_t { Press = 1, Click = 2, Drag = 4, Wheel = 8 };
    virtual ~PointerHandler() = default;
    virtual uint32_t PointerKinds() const = 0;  // those it handles; the others go on to who is above

    // A finger came down on something inside. Who says yes keeps it from being a tap: it stopped a running list.
    virtual bool Catches(const Touch&) { return false; }
    virtual void OnPointerDown(const Touch&) {}
    virtual void OnPointerUp(const Touch&) {}  // also when the touch was broken off or became somebody's drag
    // Down and up on the same object, without a drag in between.
    virtual void OnPointerClick(const Touch&) {}
    // Asked when a drag begins; who says no leaves it to the next one above.
    virtual bool TakesDrag(const Touch&) const { return true; }
    virtual void OnBeginDrag(const Touch&) {}
    virtual void OnDrag(const Touch&) {}
    virtual void OnEndDrag(const Touch&) {}
    virtual void OnWheel(const Touch&, Vec2 /*lines*/) {}
};

class Pointers {
public:
    // Screen pixels that a finger moves before it drags, on a screen of reference size.
    static constexpr float DragThreshold = 12;

    static void Down(int id, Vec2 position);
    static void Move(int id, Vec2 position);
    static void Up(int id, Vec2 position);
    static void Cancel(int id);
    static void Wheel(Vec2 position, Vec2 lines);
    static void Reset();
    // Listens to the device; the first layer calls it.
    static void Start();

    // The control that hears an event of this kind at the graphic; none when there is none or it may not react.
    static PointerHandler* HandlerAt(const Graphic* hit, uint32_t kind, Component** component = nullptr);
};

}  // namespace engine
