// Fingers held still on the screen. The recognizer tells its object about them by the message "OnHoldPress", step by
// step while they are held.
#pragma once

#include "engine/device/Input.h"
#include "engine/scene/SceneObject.h"

struct HoldPressGesture {
    engine::Vec2 Position{0}, StartPosition{0};  // averages of the fingers, in pixels
    double StartTime = 0;
};

class HoldPressRecognizer : public engine::Component {
    DESCRIBED(HoldPressRecognizer)
public:
    float Duration = 1;         // seconds
    float MoveTolerance = 0.5;  // centimetres
    int RequiredFingerCount = 1;
    std::string EventMessageName = "OnHoldPress";

    void OnUpdate() override;
    void OnDisabled() override { state_ = State::Ready; }

private:
    enum class State { Ready, InProgress, Over };  // over until the fingers are lifted
    State Recognize(const std::vector<engine::PointerEvent>& fingers);
    State state_ = State::Ready;
    HoldPressGesture gesture_;
    std::vector<engine::PointerEvent> begin_;  // the fingers as they came
};
