/*
 * Lets a scene component take part in bindings, with a callback per binder for shown values and a
 * logged end of all that it registered.
 */
#include "ui/binding/NotifyPropertyBehaviour.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"

using namespace engine;

void NotifyPropertyBehaviour::Describe(TypeBuilder<NotifyPropertyBehaviour>& type) {
    type.Base<Component>();
}

INotifyPropertyBase::Binder NotifyPropertyBehaviour::RegisterBind(Binder binder,
                                                                  ICustomBinding::ValueShown onValueChangedAction,
                                                                  bool runOnce) {
    // BindAction gives null for a model's control; that passes quietly here, while the base
    // throws.
    if (!binder) return nullptr;
    binder->OnValueChangedAction = std::move(onValueChangedAction);
    return INotifyPropertyBase::RegisterBind(std::move(binder), runOnce);
}

// Ends the bindings as well as logging them. A line reads Type_Property, or _Property when the
// notifier is gone.
void NotifyPropertyBehaviour::PrintBind() {
    EndBindings([](const NotifyBinder& binder) {
        const INotifyPropertyBase* notifier = binder.TargetClass;
        Log::Line((notifier ? ReadableTypeName(typeid(*notifier).name()) : "") + "_" + binder.Hash.Text());
    });
}
