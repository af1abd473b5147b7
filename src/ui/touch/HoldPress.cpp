#include "ui/touch/HoldPress.h"

#include "engine/device/Input.h"
#include "engine/run/Loop.h"
#include "platform/AndroidBridge.h"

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
        state_ = State::InProgress;
    }
    if (state_ == State::InProgress) state_ = Recognize(fingers.size(), position);
}

HoldPressRecognizer::State HoldPressRecognizer::Recognize(size_t fingers, Vec2 position) {
    constexpr float PixelsPerCentimetre = 160 / 2.54f;  // at density 1
    gesture_.Position = position;
    if (int(fingers) != RequiredFingerCount || Time::Unscaled() - gesture_.StartTime >= Duration) return State::Over;
    float pixels = MoveTolerance * PixelsPerCentimetre * AndroidBridge::Current().Density();
    if (glm::distance(position, gesture_.StartPosition) > pixels) return State::Over;
    Owner().SendMessage(EventMessageName, Value::Of(gesture_));
    return State::InProgress;
}
