/*
 * Stores the callback for shown values in a binder before the base registers it, and ends bindings
 * with a log line for each.
 */
#include "core/binding/NotifyPropertyBehaviour.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"

using namespace engine;

INotifyPropertyBase::Binder NotifyPropertyBehaviour::RegisterBind(Binder binder,
                                                                  ICustomBinding::ValueShown onValueChangedAction,
                                                                  bool runOnce) {
    if (!binder) return nullptr;
    binder->OnValueChangedAction = std::move(onValueChangedAction);
    return INotifyPropertyBase::RegisterBind(std::move(binder), runOnce);
}

void NotifyPropertyBehaviour::PrintBind() {
    EndBindings([](const NotifyBinder& binder) {
        const INotifyPropertyBase* notifier = binder.TargetClass;
        std::string type = notifier ? ReadableTypeName(typeid(*notifier).name()) : "";
        // Cuts off namespaces: ui::Popup becomes Popup; without a colon, npos + 1 wraps to 0 and
        // keeps all.
        Log::Line(type.substr(type.rfind(':') + 1) + "_" + binder.Hash.Text());
    });
}
