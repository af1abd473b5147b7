/*
 * Links an object that announces its members with those that listen. Bind and BindAction, called
 * on the announcer, file a binder in its table; RegisterBind, called on the listener, keeps the
 * same binder in registered_ so that the listener can end it later. OnPropertyChanged walks the
 * table and pushes the value to each listener still alive. In a binder, SelfClass is the listener
 * and TargetClass the announcer.
 */
#include "core/binding/INotifyPropertyBase.h"

#include "core/binding/BindingManager.h"
#include "engine/base/Common.h"

using namespace engine;

INotifyPropertyBase::~INotifyPropertyBase() {
    // The derived part is gone by now, so HoldThis is the base version and holds nothing.
    EndBindings(nullptr);
}

INotifyPropertyBase::Binder INotifyPropertyBase::Bind(INotifyPropertyBase* obj, const Member& propertyExpression,
                                                      const Member& bindTarget) {
    auto binder = std::make_shared<NotifyBinder>();
    binder->SelfClass = obj->RefToThis();
    binder->TargetClass = RefToThis();
    binder->Hash = propertyExpression.Name();
    binder->ListenObj = propertyExpression;
    binder->TargetObject = bindTarget;
    binder->TargetBinding = BindingManager::Instance().Find(bindTarget.Type());
    if (isView_) {
        binder->Released = propertyExpression;
        binder->ReleasedBinding = BindingManager::Instance().Find(propertyExpression.Type());
        // Runs before the binder is filed, so only earlier listeners hear it; the new one can get
        // its first value through runOnce in RegisterBind.
        OnPropertyChanged(propertyExpression);
    } else {
        binder->Released = bindTarget;
        binder->ReleasedBinding = binder->TargetBinding;
    }
    return AddToBindingList(std::move(binder));
}

INotifyPropertyBase::Binder INotifyPropertyBase::BindAction(INotifyPropertyBase* obj, const Member& source,
                                                            ICustomBinding::Callback action) {
    auto control = BindingManager::Instance().Find(source.Type());
    if (control) {
        // The control may outlive the listener; its event then does nothing.
        control->BindOnSelfChange(source.Get(), [listener = obj->RefToThis(), action](const Value& value) {
            if (!listener) return;
            auto held = listener->HoldThis();
            action(value);
        });
        if (!isView_) return nullptr;
    }
    auto binder = std::make_shared<NotifyBinder>();
    binder->SelfClass = obj->RefToThis();
    binder->TargetClass = RefToThis();
    binder->Hash = source.Name();
    binder->ListenObj = source;
    binder->Action = std::move(action);
    if (isView_) {
        binder->Released = source;
        binder->ReleasedBinding = std::move(control);
    }
    return AddToBindingList(std::move(binder));
}

INotifyPropertyBase::Binder INotifyPropertyBase::AddToBindingList(Binder binder) {
    bindObjectDict_.Add(binder);
    return binder;
}

INotifyPropertyBase::Binder INotifyPropertyBase::RegisterBind(Binder binder, bool runOnce) {
    if (!binder) throw ArgumentNullError("binder");
    registered_.push_back(binder);
    if (runOnce && binder->TargetClass) binder->TargetClass->OnPropertyChanged(binder->ListenObj);
    return binder;
}

// A control binding shows the value if the target's type has one; otherwise the callback gets it,
// or the plain member is set.
static void Push(const NotifyBinder& binder, const Member& source) {
    if (binder.TargetBinding) {
        binder.TargetBinding->OnValueChanged(binder.TargetObject.Get(), source.Get(), binder.OnValueChangedAction);
    } else if (binder.Action) {
        binder.Action(source.Get());
    } else {
        binder.TargetObject.Set(source.Get());
    }
}

void INotifyPropertyBase::OnPropertyChanged(MemberName hash, const Member& propertyExpression) {
    auto held = HoldThis();
    bindObjectDict_.Each(hash, [&propertyExpression](const NotifyBinder& binder) {
        if (auto* listener = binder.SelfClass.Get()) {
            auto heldListener = listener->HoldThis();
            Push(binder, propertyExpression);
        }
        return bool(propertyExpression);  // a listener may have destroyed the source
    });
}

void INotifyPropertyBase::RemoveBind(const Binder& binder) {
    if (binder->ReleasedBinding) binder->ReleasedBinding->OnUnRegister(binder->Released.Get());
    INotifyPropertyBase* listener = binder->SelfClass;
    // The binder passed in must not refer into registered_: this erase would leave it dangling
    // before Hash is read.
    if (listener) std::erase(listener->registered_, binder);
    bindObjectDict_.Remove(binder->Hash, listener);
}

void INotifyPropertyBase::EndBindings(const std::function<void(const NotifyBinder&)>& ended) {
    auto held = HoldThis();
    // Taking the list out first keeps the loop valid while RemoveBind erases from registered_.
    // With two bindings on one member, the first RemoveBind ends both in the table; the second
    // still releases its own control and finds no entry left.
    for (const Binder& binder : std::exchange(registered_, {})) {
        if (auto* notifier = binder->TargetClass.Get()) {
            notifier->RemoveBind(binder);
        } else if (binder->ReleasedBinding) {
            // The announcer's table went with it, so only the control is left to release.
            binder->ReleasedBinding->OnUnRegister(binder->Released.Get());
        }
        if (ended) ended(*binder);
    }
}
