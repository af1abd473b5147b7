// The base of all views, and of the few other components that bind controls or can be bound to.
#pragma once

#include "core/binding/INotifyPropertyBase.h"
#include "engine/scene/Component.h"

class NotifyPropertyBehaviour : public engine::Component, public INotifyPropertyBase {
public:
    NotifyPropertyBehaviour() : INotifyPropertyBase(true) {}

    // Without a binding nothing happens.
    Binder RegisterBind(Binder binder, bool runOnce) { return RegisterBind(std::move(binder), nullptr, runOnce); }
    // `onValueChangedAction` runs each time the control shows a new value: a picture that has arrived can be fitted.
    Binder RegisterBind(Binder binder, ICustomBinding::ValueShown onValueChangedAction, bool runOnce);

    // For the debug panel: ends all bindings that this view asked for and writes them to the log.
    void PrintBind();

protected:
    engine::Ref<INotifyPropertyBase> RefToThis() override { return {this, *this}; }
};
