// One binding: which member of whom is watched, and where its value goes. Both sides know it and neither keeps the
// other alive.
#pragma once

#include "core/binding/ICustomBinding.h"
#include "core/binding/Member.h"

class INotifyPropertyBase;

struct NotifyBinder {
    engine::Ref<INotifyPropertyBase> SelfClass;    // who asked for the binding and owns the target
    engine::Ref<INotifyPropertyBase> TargetClass;  // who announces the changes
    MemberName Hash;                               // of the watched member
    Member ListenObj;                              // the watched member itself

    // One of the two.
    Member TargetObject;
    ICustomBinding::Callback Action;

    // How values are shown, when the target is a control.
    std::shared_ptr<ICustomBinding> TargetBinding;
    // Told when the control shows the value; pictures take their time.
    ICustomBinding::ValueShown OnValueChangedAction;
    // The control that is released with the binding, and how.
    std::shared_ptr<ICustomBinding> ReleasedBinding;
    Member Released;
};
