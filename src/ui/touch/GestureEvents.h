// What fingers do on an object in the scene, for code that wants callbacks, and for objects that are touched in place
// of others.
#pragma once

#include "engine/scene/SceneObject.h"

class GestureEventListener : public engine::Component {
    DESCRIBED(GestureEventListener)
public:
    using VoidDelegate = engine::Action<engine::SceneObject&>;
    VoidDelegate onFingerDrag, onFingerPinch, onFingerTwist, onFingerTap, onFingerHoldPress, onFingerUp, onFingerDown;

    // Added when the object has none.
    static GestureEventListener& Get(engine::SceneObject& go);

private:
    template <VoidDelegate GestureEventListener::*Delegate>
    void Tell() {
        (this->*Delegate)(Owner());
    }
};

// Sends the messages that are switched on to another object, whether it listens or not.
class GestureForwardEvents : public engine::Component {
    DESCRIBED(GestureForwardEvents)
public:
    engine::Ref<engine::SceneObject> target;
    bool onFingerDrag = false, onFingerPinch = false, onFingerTwist = false, onFingerTap = false;
    bool onFingerLongPress = false, onFingerHoldPress = false, onFingerUp = false, onFingerDown = false;

private:
    void Forward(bool wanted, const char* message, const engine::Value& event);
#define FORWARDED(Name, Flag)        \
    void Name(engine::Value event) { \
        Forward(Flag, #Name, event); \
    }
    FORWARDED(OnFingerDrag, onFingerDrag)
    FORWARDED(OnFingerPinch, onFingerPinch)
    FORWARDED(OnFingerTwist, onFingerTwist)
    FORWARDED(OnFingerTap, onFingerTap)
    FORWARDED(OnFingerLongPress, onFingerLongPress)
    FORWARDED(OnFingerHoldPress, onFingerHoldPress)
    FORWARDED(OnFingerUp, onFingerUp)
    FORWARDED(OnFingerDown, onFingerDown)
#undef FORWARDED
};

void RegisterTouchTypes();
