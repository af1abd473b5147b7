// Both sides of every binding: whoever announces changes of its members, and whoever listens and shows them.
// View-models, services and records do it as NotifyPropertyBase, views and other components as NotifyPropertyBehaviour.
//
//   RegisterBind(model.Bind(this, MEMBER(model, Title), MEMBER(*this, Title)), true);    shown now and on each change
//   RegisterBind(model.Bind(this, MEMBER(model, Coin), [this](int coin) { ... }), false);
//   RegisterBind(Bind(this, MEMBER(*this, YesBtn), &PopupView::OnYes), false);           a tap
//
// Only on the main thread.
#pragma once

#include "core/binding/BindingTable.h"
#include "core/binding/NotifyBinder.h"

class INotifyPropertyBase {
public:
    using Binder = BindingTable::Binder;

    // For tools that watch an object as a whole. Bindings don't need it, and the game never raises it.
    engine::Event<INotifyPropertyBase&, const std::string&> PropertyChanged;

    virtual ~INotifyPropertyBase();

    // Files a binding on a member of this object. `obj` is the listener; it passes the result to its RegisterBind.
    Binder Bind(INotifyPropertyBase* obj, const Member& propertyExpression, const Member& bindTarget);
    // `action` is a method of the listener or anything that can be called, with the new value or without. A button as
    // the member calls it on each tap.
    template <class Listener, class M, class F>
    requires(!std::is_base_of_v<Member, std::decay_t<F>>) Binder
        Bind(Listener* obj, const MemberOf<M>& propertyExpression, F action) {
        return BindAction(obj, propertyExpression, ToCallback<M>(obj, std::move(action)));
    }
    Binder AddToBindingList(Binder binder);

    // Remembers a binding that this object asked for, so that Close ends it. With `runOnce` the member's value is
    // announced now, to all who listen to it.
    Binder RegisterBind(Binder binder, bool runOnce);

    // Tells everybody who is bound to the member. An exception of a listener ends the call and reaches the caller.
    void OnPropertyChanged(const Member& propertyExpression) {
        OnPropertyChanged(propertyExpression.Name(), propertyExpression);
    }
    // The same under another name than the member's own.
    void OnPropertyChanged(std::string_view hash, const Member& propertyExpression) {
        OnPropertyChanged(MemberName(hash), propertyExpression);
    }

    // Ends all bindings of the binding's listener to the same member of this object.
    void RemoveBind(const Binder& binder);
    // Ends all bindings that this object asked for.
    void UnregisterBind() { EndBindings(nullptr); }
    virtual void Close() { UnregisterBind(); }

protected:
    // Views differ in three things: a new binding on a member of theirs first announces the member, a tap binding can
    // be ended, and what is released with a binding is the control that was listened to, not the one that showed the
    // value.
    explicit INotifyPropertyBase(bool isView) : isView_(isView) {}
    // Bindings belong to the object they were made with.
    INotifyPropertyBase(const INotifyPropertyBase& other) : isView_(other.isView_) {}
    INotifyPropertyBase& operator=(const INotifyPropertyBase&) { return *this; }

    virtual engine::Ref<INotifyPropertyBase> RefToThis() = 0;
    // Keeps the object in memory while it is called.
    virtual std::shared_ptr<void> HoldThis() { return nullptr; }

    // Ends the bindings that this object asked for, one by one.
    void EndBindings(const std::function<void(const NotifyBinder&)>& ended);

private:
    template <class M, class Listener, class F>
    static ICustomBinding::Callback ToCallback(Listener* obj, F action);
    Binder BindAction(INotifyPropertyBase* obj, const Member& source, ICustomBinding::Callback action);
    void OnPropertyChanged(MemberName hash, const Member& propertyExpression);

    const bool isView_;
    BindingTable bindObjectDict_;
    std::vector<Binder> registered_;
};

template <class M, class Listener, class F>
ICustomBinding::Callback INotifyPropertyBase::ToCallback(Listener* obj, F action) {
    if constexpr (std::is_member_function_pointer_v<F>) {
        if constexpr (std::is_invocable_v<F, Listener*>) {
            return [obj, action](const engine::Value&) { (obj->*action)(); };
        } else {
            return ToCallback<M>(obj, [obj, action](const M& value) { (obj->*action)(value); });
        }
    } else if constexpr (std::is_invocable_v<F&>) {
        return [action = std::move(action)](const engine::Value&) mutable { action(); };
    } else if constexpr (std::is_invocable_v<F&, const engine::Value&>) {
        return action;
    } else {
        return
            [action = std::move(action)](const engine::Value& value) mutable { binding::WithTyped<M>(value, action); };
    }
}
