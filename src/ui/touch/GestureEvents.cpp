/*
 * Brings finger gestures, which arrive as named messages, to the code that wants them.
 * GestureEventListener ties each name to one of its own callbacks, while GestureForwardEvents
 * sends messages on to the object in target. RegisterTouchTypes registers both, together with the
 * drag detector and the hold recognizer.
 */
#include "ui/touch/GestureEvents.h"

#include "ui/touch/HoldPress.h"
#include "ui/touch/UIDragDetector.h"

using namespace engine;

void GestureEventListener::Describe(TypeBuilder<GestureEventListener>& type) {
    type.Base<Component>();
    using Self = GestureEventListener;
    // Tell takes the callback as a template argument, so one template supplies the method for each
    // message; the string is the name it is registered under.
    type.Method<&Self::Tell<&Self::onFingerDrag>>("OnFingerDrag");
    type.Method<&Self::Tell<&Self::onFingerPinch>>("OnFingerPinch");
    type.Method<&Self::Tell<&Self::onFingerTwist>>("OnFingerTwist");
    type.Method<&Self::Tell<&Self::onFingerTap>>("OnFingerTap");
    type.Method<&Self::Tell<&Self::onFingerHoldPress>>("OnFingerHoldPress");
    type.Method<&Self::Tell<&Self::onFingerUp>>("OnFingerUp");
    type.Method<&Self::Tell<&Self::onFingerDown>>("OnFingerDown");
}

// Adds a listener only if the object has none, so repeated calls share one and its callbacks.
GestureEventListener& GestureEventListener::Get(SceneObject& go) {
    auto* listener = go.GetComponent<GestureEventListener>();
    return listener ? *listener : go.AddComponent<GestureEventListener>();
}

void GestureForwardEvents::Describe(TypeBuilder<GestureForwardEvents>& type) {
    type.Base<Component>();
    FIELDS(target, onFingerDrag, onFingerPinch, onFingerTwist, onFingerTap, onFingerLongPress, onFingerHoldPress,
           onFingerUp, onFingerDown);
    METHODS(OnFingerDrag, OnFingerPinch, OnFingerTwist, OnFingerTap, OnFingerLongPress, OnFingerHoldPress, OnFingerUp,
            OnFingerDown);
}

void GestureForwardEvents::Forward(bool wanted, const char* message, const Value& event) {
    // Without a target the message is dropped silently.
    if (wanted && target) target->SendMessage(message, event);
}

void RegisterTouchTypes() {
    RegisterTypes<UIDragDetector, HoldPressRecognizer, GestureEventListener, GestureForwardEvents>();
}
