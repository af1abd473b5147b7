/*
 * Follows the fingers from frame to frame and sends the hold message while they stay put. OnUpdate
 * averages their positions and moves the state on; Recognize compares them with the fingers stored
 * at the start and decides whether the hold lasts. Once it is over, it takes an empty screen or a
 * disabling to make it ready again.
 */
#include "ui/touch/HoldPress.h"

#include "core/AndroidBridge.h"
#include "engine/run/Loop.h"

using namespace engine;

void HoldPressRecognizer::Describe(TypeBuilder<HoldPressRecognizer>& type) {
    type.Base<Component>();
    FIELDS(Duration, MoveTolerance, RequiredFingerCount, EventMessageName);
}

void HoldPressRecognizer::OnUpdate() {
    auto& fingers = Input::Pointers();
    if (fingers.empty()) {
        state_ = State::Ready;
        return;
    }
    Vec2 position(0);
    for (auto& finger : fingers) position += finger.position / float(fingers.size());
    if (state_ == State::Ready && int(fingers.size()) == RequiredFingerCount) {
        gesture_ = {position, position, Time::Unscaled()};
        begin_ = fingers;
        state_ = State::InProgress;
    }
    gesture_.Position = position;
    // Also runs in the frame of the start, so with a Duration above 0 the first message goes out
    // at once.
    if (state_ == State::InProgress) state_ = Recognize(fingers);
}

HoldPressRecognizer::State HoldPressRecognizer::Recognize(const std::vector<PointerEvent>& fingers) {
    constexpr float PixelsPerCentimetre = 160 / 2.54f;  // at density 1
    // Duration limits how long the messages go on; it is no wait before the first.
    if (fingers.size() != begin_.size() || Time::Unscaled() - gesture_.StartTime >= Duration) return State::Over;
    // Two fingers that part are no hold, though their middle stays.
    float moved = 0;
    for (size_t i = 0; i < fingers.size(); ++i) {
        if (fingers[i].id != begin_[i].id) return State::Over;
        moved += glm::distance(fingers[i].position, begin_[i].position) / float(fingers.size());
    }
    // At density 2 the default 0.5 cm allows a mean distance of about 63 pixels from the start.
    if (moved > MoveTolerance * PixelsPerCentimetre * AndroidBridge::Current().Density()) return State::Over;
    Owner().SendMessage(EventMessageName, Value::Of(gesture_));
    return State::InProgress;
}
