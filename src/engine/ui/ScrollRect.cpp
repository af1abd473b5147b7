/*
 * Scrolls content inside a viewport by drag, wheel, inertia or a set position. Room measures on
 * each axis how far the content may go both ways, and the other methods work out a shift from it
 * that MoveContent applies. Drags add up their shifts in pulled_, which OnLateUpdate turns into
 * velocity_ once a frame; after the release the same method lets the content run on, slows it and
 * brings it back from beyond an end. Changes of place are reported only from OnLateUpdate, so
 * several moves within a frame give one event.
 */
#include "engine/ui/ScrollRect.h"

#include "engine/base/Common.h"
#include "engine/run/Loop.h"

namespace engine {

void ScrollRect::Describe(TypeBuilder<ScrollRect>& type) {
    type.Base<Component>();
    FIELDS(content, viewport, horizontal, vertical, inertia, elastic, deceleration, onValueChanged);
    PROPERTIES(HorizontalPosition, VerticalPosition);
}

// x: units that the content may move towards the left or down, y: towards the right or up. Negative where it has been
// pulled past its end.
Vec2 ScrollRect::Room(Axis axis) const {
    // No content means no room either way, so NormalizedPosition falls back to its default place.
    if (!content) return Vec2(0);
    int i = int(axis);
    // Both rectangles are taken in the viewport's own coordinates, or their edges could not be
    // compared.
    Rect view = GetViewport().LocalRect(), inner = GetViewport().FromOther(*content);
    float viewMin = view.Position()[i], viewMax = viewMin + view.Size()[i];
    float min = inner.Position()[i], max = min + inner.Size()[i];
    // What is smaller than the area stays at its start: left, or up.
    if (max - min <= viewMax - viewMin) {
        // The two rooms cancel out, which marks content with nothing to scroll. In a view from 0
        // to 100, content from 20 to 60 gives {-40, 40} vertically, and OnLateUpdate reads the
        // negative side as 40 units to go up.
        float off = axis == Axis::Vertical ? viewMax - max : viewMin - min;
        return {-off, off};
    }
    // A view from 0 to 100 with content from -150 to 150 gives {50, 150}: 50 down until the upper
    // edges meet, 150 up until the lower ones do.
    return {max - viewMax, viewMin - min};
}

void ScrollRect::MoveContent(Vec2 by) {
    if (content && by != Vec2(0)) content->SetAnchoredPosition(content->AnchoredPosition() + by);
}

Vec2 ScrollRect::NormalizedPosition() const {
    // Left and top, for an axis whose rooms add up to nothing; dividing by that sum would give no
    // usable number.
    Vec2 place{0, 1};
    for (int i = 0; i < 2; ++i) {
        Vec2 room = Room(Axis(i));
        if (room.x + room.y > 0.01f) place[i] = room.y / (room.x + room.y);
    }
    return place;
}
void ScrollRect::SetPosition(Axis axis, float position) {
    Vec2 room = Room(axis), by{0};
    by[int(axis)] = room.y - position * (room.x + room.y);
    velocity_[int(axis)] = 0;
    MoveContent(by);
}
void ScrollRect::SetHorizontalPosition(float position) {
    SetPosition(Axis::Horizontal, position);
}
void ScrollRect::SetVerticalPosition(float position) {
    SetPosition(Axis::Vertical, position);
}

bool ScrollRect::Catches(const Touch&) {
    // Read before StopMovement clears it. Content slower than 60 units a second counts as standing
    // still.
    bool running = glm::length(velocity_) > 60;
    StopMovement();
    return running;
}
bool ScrollRect::TakesDrag(const Touch& touch) const {
    Vec2 way = glm::abs(touch.position - touch.start);
    // An equal way on both axes counts as vertical.
    return way.x > way.y ? horizontal : vertical;
}
void ScrollRect::OnBeginDrag(const Touch& touch) {
    dragging_ = true;
    velocity_ = Vec2(0);
    // From where the touch began, not where it is now, so the first OnDrag also covers the way
    // made before the drag was recognised.
    grabbed_ = GetViewport().FromScreen(touch.start);
    pulled_ = Vec2(0);
}

// The further the content is past its end, the less it follows.
static float Resist(float past, float view) {
    // Comes ever closer to the view's size without reaching it: with a view of 100, a pull of 100
    // past the end shows as 100 * (1 - 1 / 1.55), about 35.5.
    return view <= 0 ? 0 : (1 - 1 / (past * 0.55f / view + 1)) * view;
}
static float Unresist(float shown, float view) {
    // The inverse of Resist, 35.5 gives about 100 again. Close to the full view the formula would
    // divide by zero, hence the fixed large result from 99 % on.
    return shown >= view * 0.99f ? view * 100 : (1 / (1 - shown / view) - 1) * view / 0.55f;
}

void ScrollRect::OnDrag(const Touch& touch) {
    if (!dragging_) return;
    Vec2 at = GetViewport().FromScreen(touch.position), way = at - grabbed_, by{0};
    grabbed_ = at;
    // A number that is not finite would otherwise end up in the content's position and stay there.
    if (!std::isfinite(way.x + way.y)) return;
    for (Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        int i = int(axis);
        if (!Scrolls(axis) || way[i] == 0) continue;
        Vec2 room = Room(axis);
        float view = ViewportSize(axis);
        // As if there were no end, then what that looks like with one.
        float low = room.x < 0 ? -Unresist(-room.x, view) : room.x,
              high = room.y < 0 ? -Unresist(-room.y, view) : room.y;
        // A positive way uses up the room on the high side and frees as much on the low side. With
        // a view of 100, 10 units of room and a way of 110, high becomes -100 and the content
        // moves 10 + 35.5.
        low += way[i], high -= way[i];
        if (high < 0) {
            by[i] = room.y + (elastic ? Resist(-high, view) : 0);
        } else if (low < 0) {
            by[i] = -room.x - (elastic ? Resist(-low, view) : 0);
        } else {
            by[i] = way[i];
        }
    }
    // Adds what the content really moved, not the finger's way, so the speed at the release
    // matches what was seen.
    pulled_ += by;
    MoveContent(by);
}
void ScrollRect::OnEndDrag(const Touch&) {
    dragging_ = false;
    if (!inertia) velocity_ = Vec2(0);
}
void ScrollRect::OnWheel(const Touch&, Vec2 lines) {
    constexpr float Line = 90;
    Vec2 by{0};
    for (Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        int i = int(axis);
        if (!Scrolls(axis)) continue;
        // Where only the horizontal axis scrolls, the ordinary vertical wheel moves it too.
        float wish = axis == Axis::Vertical ? -lines.y * Line : (vertical ? lines.x : lines.x + lines.y) * Line;
        // Negative rooms count as 0 in the clamp below: the wheel can't push further out, and the
        // lower bound stays at or under the upper one, as std::clamp demands.
        Vec2 room = Room(axis);
        by[i] = std::clamp(wish, -std::max(0.f, room.x), std::max(0.f, room.y));
    }
    velocity_ = Vec2(0);
    MoveContent(by);
}

void ScrollRect::OnLateUpdate() {
    float seconds = Time::UnscaledDelta();
    // The drag's speed is divided by this time.
    if (seconds <= 0) return;
    // Stirred comes last and is not asked while the area is dragged or runs, so the versions it
    // remembers are from the last look at rest.
    if (!dragging_ && velocity_ == Vec2(0) && !Stirred()) return;
    if (dragging_) {
        // The speed at the release is that of the last few frames.
        velocity_ = glm::mix(velocity_, pulled_ / seconds, std::min(1.f, seconds * 15));
        // Emptied each frame, so a resting finger lets the speed fade: at 60 frames a second a
        // quarter of it goes per frame (15 / 60), and a release after a pause hardly throws the
        // content.
        pulled_ = Vec2(0);
    } else {
        Vec2 by{0};
        for (Axis axis : {Axis::Horizontal, Axis::Vertical}) {
            int i = int(axis);
            Vec2 room = Room(axis);
            // Back from beyond the end, quickly and without swinging.
            float past = room.y < -0.01f ? room.y : room.x < -0.01f ? -room.x : 0;
            // The exponent makes the return independent of the frame rate, about a fifth of the
            // way per frame at 60 a second. The last half unit goes in one step, or it would never
            // quite arrive.
            if (past != 0) {
                velocity_[i] = 0;
                by[i] = std::abs(past) < 0.5f || !elastic ? past : past * (1 - std::exp(-14 * seconds));
                continue;
            }
            // Decay alone never reaches 0, so a crawl under 8 units a second ends here and the
            // early return above can take effect.
            if (!Scrolls(axis) || std::abs(velocity_[i]) < 8) {
                velocity_[i] = 0;
                continue;
            }
            by[i] = velocity_[i] * seconds;
            // A power of the time, so the frame rate doesn't matter: with 0.12 about 35 % of the
            // speed is left after half a second.
            velocity_[i] *= std::pow(deceleration, seconds);
            float over = by[i] > 0 ? by[i] - room.y : -by[i] - room.x;
            if (over > 0) {
                // An elastic area overshoots by at most 8 % of the view; the next frame finds the
                // content past its end and starts the way back.
                float shown = elastic ? std::min(over, ViewportSize(axis) * 0.08f) : 0;
                by[i] = by[i] > 0 ? room.y + shown : -room.x - shown;
                velocity_[i] = 0;
            }
        }
        MoveContent(by);
    }
    Vec2 place = NormalizedPosition();
    // Also reached when only the content's or viewport's size changed, since that shifts the place
    // as well.
    if (place == lastPlace_) return;
    lastPlace_ = place;
    onValueChanged(place);
}
// Whether anything was moved or sized since the last look.
bool ScrollRect::Stirred() {
    // Missing content counts as version 0.
    uint32_t now[2] = {content ? content->Version() : 0, GetViewport().Version()};
    if (now[0] == seen_[0] && now[1] == seen_[1]) return false;
    std::copy(now, now + 2, seen_);
    return true;
}
void ScrollRect::OnDisabled() {
    // Drag events that still arrive are ignored until the next OnBeginDrag.
    dragging_ = false;
    velocity_ = Vec2(0);
}

}  // namespace engine
