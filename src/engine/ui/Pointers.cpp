/*
 * Follows each finger from down to up and tells the controls below it what happens. Down picks who
 * is pressed and who may be clicked, Move turns the touch into a drag once it has gone far enough,
 * and End closes it for both Up and Cancel. The state lives in the shared list fingers. Handlers
 * run in the middle of this and may change that list, so fingers are copied or looked up again
 * around such calls.
 */
#include "engine/ui/Pointers.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/device/Input.h"
#include "engine/run/Loop.h"
#include "engine/ui/Graphic.h"

namespace engine {

namespace {

struct Finger {
    Touch touch;
    Ref<Graphic> hit;
    Ref<Component> pressed, clicked, dragged;
    Vec2 grip{0};          // where it went down on what is clicked, in its own units
    Vec2 heard{0};         // the last position that the dragged one knows
    bool decided = false;  // who gets the drag, if anybody
};
// Adding or erasing can invalidate pointers and references into it, such as those from Find.
std::vector<Finger> fingers;

Finger* Find(int id) {
    auto found = std::find_if(fingers.begin(), fingers.end(), [&](auto& one) { return one.touch.id == id; });
    return found == fingers.end() ? nullptr : &*found;
}

// The finger is copied: a handler may end it, or begin another.
void Tell(const Ref<Component>& target, void (PointerHandler::*call)(const Touch&), Touch touch) {
    if (auto* handler = dynamic_cast<PointerHandler*>(target.Get())) Guarded([&] { (handler->*call)(touch); });
}

// Walks from the graphic to the root and returns the first running handler of the kind that accept
// agrees to. A handler in a group that doesn't react ends the search with null, so the event
// doesn't fall through to a control above it.
template <class Accept>
Component* Search(const Graphic* hit, uint32_t kind, Accept accept) {
    for (const Transform* at = hit ? &hit->GetTransform() : nullptr; at; at = at->Parent()) {
        for (auto& component : at->Owner().Components()) {
            auto* handler = dynamic_cast<PointerHandler*>(component.get());
            if (!handler || !component->Alive() || !component->Running() || !(handler->PointerKinds() & kind)) continue;
            RectTransform* rect = RectTransform::From(at);
            if (rect && !CanvasGroup::Reacts(*rect)) return nullptr;
            if (accept(*handler)) return component.get();
        }
    }
    return nullptr;
}
Component* Search(const Graphic* hit, uint32_t kind) {
    return Search(hit, kind, [](PointerHandler&) { return true; });
}

void BeginDrag(Finger& finger) {
    float threshold = Pointers::DragThreshold;
    // On a canvas of scale 2 the finger has to go 24 pixels instead of 12.
    if (Canvas* canvas = finger.hit ? finger.hit->GetRect().GetCanvas() : nullptr) threshold *= canvas->Scale();
    if (finger.decided || glm::distance(finger.touch.position, finger.touch.start) < threshold) return;
    // Set before anyone is asked, so that a drag nobody takes is not offered again with each move.
    finger.decided = true;
    finger.touch.delta = finger.touch.position - finger.touch.start;
    Component* taker = Search(finger.hit, PointerHandler::Drag,
                              [&](PointerHandler& handler) { return handler.TakesDrag(finger.touch); });
    if (!taker) return;
    finger.dragged = taker;
    // The first OnDrag thus includes the way to the threshold: down at x 100 and now at 113 gives
    // a delta of 13.
    finger.heard = finger.touch.start;
    finger.clicked = nullptr;
    // Copies from here on, as a handler may change fingers and leave the reference dangling.
    Touch touch = finger.touch;
    Ref<Component> pressed = finger.pressed, dragged = taker;
    // Where the same component is pressed and dragged, it stays pressed and hears OnPointerUp when
    // the touch ends.
    if (pressed.Get() != taker) {
        finger.pressed = nullptr;
        Tell(pressed, &PointerHandler::OnPointerUp, touch);
    }
    Tell(dragged, &PointerHandler::OnBeginDrag, touch);
}

// No position means a broken-off touch: OnPointerUp and OnEndDrag are still told, but there is no
// click.
void End(int id, std::optional<Vec2> position) {
    Finger* found = Find(id);
    if (!found) return;
    // Delivers the last stretch, which may even begin the drag. Its handlers may end this finger,
    // hence the second Find.
    if (position) Pointers::Move(id, *position);
    found = Find(id);
    if (!found) return;
    Finger finger = *found;
    // Erased before the handlers are told, so a Cancel of this id from one of them finds nothing
    // to end twice.
    fingers.erase(fingers.begin() + (found - fingers.data()));
    Tell(finger.pressed, &PointerHandler::OnPointerUp, finger.touch);
    if (finger.dragged) {
        finger.touch.delta = Vec2(0);
        Tell(finger.dragged, &PointerHandler::OnEndDrag, finger.touch);
    } else if (position && finger.clicked) {
        // What moved on under the finger is still what she pressed: a popup that was opening, say.
        Vec2 now = *position;
        if (auto* rect = RectTransform::From(*finger.clicked)) {
            // Shifts the point by as much as the gripped spot has moved on the screen. Down at y
            // 200, the spot now at 230 and the finger lifted at 203 gives 233.
            now += Vec2(MultiplyPoint(rect->LocalToWorld(), {finger.grip, 0})) - finger.touch.start;
        }
        if (Search(Canvas::HitAll(now), PointerHandler::Click) != finger.clicked.Get()) return;
        // Of two buttons at once the first one counts.
        for (Finger& other : fingers) other.clicked = nullptr;
        Tell(finger.clicked, &PointerHandler::OnPointerClick, finger.touch);
    }
}

}  // namespace

PointerHandler* Pointers::HandlerAt(const Graphic* hit, uint32_t kind, Component** component) {
    Component* found = Search(hit, kind);
    if (component) *component = found;
    return dynamic_cast<PointerHandler*>(found);
}

void Pointers::Down(int id, Vec2 position) {
    // An id that is still down is ended first, so two entries never share one.
    Cancel(id);
    Finger finger;
    finger.touch = {id, position, position, Vec2(0), Time::Unscaled()};
    finger.hit = Canvas::HitAll(position);
    bool caught = false;
    // Always answering false leads the search on to the handlers further up, and Catches stands
    // before the || so that each one reached is asked.
    Search(finger.hit, PointerHandler::Drag, [&](PointerHandler& handler) {
        caught = handler.Catches(finger.touch) || caught;
        return false;
    });
    // A caught touch presses and clicks nothing but can still become a drag.
    if (!caught) {
        finger.pressed = Search(finger.hit, PointerHandler::Press);
        finger.clicked = Search(finger.hit, PointerHandler::Click);
        if (auto* rect = finger.clicked ? RectTransform::From(*finger.clicked) : nullptr) {
            finger.grip = rect->FromScreen(position);
        }
    }
    fingers.push_back(finger);
    Tell(finger.pressed, &PointerHandler::OnPointerDown, finger.touch);
}

void Pointers::Move(int id, Vec2 position) {
    Finger* finger = Find(id);
    if (!finger || finger->touch.position == position) return;
    finger->touch.position = position;
    if (!finger->decided) BeginDrag(*finger);
    finger = Find(id);
    if (!finger || !finger->dragged) return;
    finger->touch.delta = position - finger->heard;
    finger->heard = position;
    Tell(finger->dragged, &PointerHandler::OnDrag, finger->touch);
}

void Pointers::Up(int id, Vec2 position) {
    End(id, position);
}
void Pointers::Cancel(int id) {
    End(id, std::nullopt);
}
void Pointers::Wheel(Vec2 position, Vec2 lines) {
    Ref<Component> target = Search(Canvas::HitAll(position), PointerHandler::Wheel);
    if (auto* handler = dynamic_cast<PointerHandler*>(target.Get())) {
        // The wheel has no finger in the list; its touch carries id -1 and starts where it is.
        Guarded([&] { handler->OnWheel({-1, position, position, Vec2(0), Time::Unscaled()}, lines); });
    }
}
void Pointers::Start() {
    // Static, so that Remove below is given the same action that an earlier Start added, and a
    // second Start doesn't double the events.
    static const Action<const PointerEvent&> onPointer = [](const PointerEvent& event) {
        switch (event.phase) {
            case PointerEvent::Phase::Down:
                return Down(event.id, event.position);
            case PointerEvent::Phase::Move:
                return Move(event.id, event.position);
            case PointerEvent::Phase::Up:
                return Up(event.id, event.position);
            case PointerEvent::Phase::Cancelled:
                return Cancel(event.id);
        }
    };
    static const Action<const Vec2&, const Vec2&> onWheel = [](Vec2 position, Vec2 lines) { Wheel(position, lines); };
    Input::OnPointer.Remove(onPointer);
    Input::OnPointer.Add(onPointer);
    Input::OnWheel.Remove(onWheel);
    Input::OnWheel.Add(onWheel);
}
// Forgets the touches without telling their handlers.
void Pointers::Reset() {
    fingers.clear();
}

}  // namespace engine
