/*
 * Runs the blink as one tween sequence in which both pictures fill and empty together.
 */
#include "ui/CameraShutter.h"

#include "engine/run/Tween.h"
#include "engine/ui/Image.h"

using namespace engine;

void CameraShutter::Describe(TypeBuilder<CameraShutter>& type) {
    // The cast picks the overload without arguments, as the bare name would be ambiguous.
    type.Base<Component>().Method<static_cast<void (CameraShutter::*)()>(&CameraShutter::DoShut)>("DoShut");
    FIELDS(ShutterLeft, ShutterRight, CloseSpeed, HoldTime, OpenSpeed, ShutterValue);
}

void CameraShutter::DoShut(std::function<void()> closeCallback, std::function<void()> completeCallback) {
    Sequence sequence;
    auto move = [&](float at, float to, float seconds) {
        for (const auto& image : {ShutterLeft, ShutterRight}) sequence.Insert(at, FillTo(image, to, seconds));
    };
    // With the default times the pictures close until 0.15 s, stay shut until 0.2 s and are open
    // at 0.4 s.
    const float opens = CloseSpeed + HoldTime;
    move(0, ShutterValue, CloseSpeed);
    if (closeCallback) sequence.InsertCallback(opens, std::move(closeCallback));
    move(opens, 0, OpenSpeed);
    if (completeCallback) sequence.OnComplete(std::move(completeCallback));
    sequence.Target(this);
}
