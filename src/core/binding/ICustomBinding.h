// How one kind of control takes part in bindings: how it shows a value, what its own event is, and what it lets go when
// the binding ends. BindingManager knows one for each kind.
#pragma once

#include <functional>

#include "core/binding/Member.h"
#include "engine/base/Errors.h"

// A callback that may leave out what it is told: [this] { Fit(); }.
template <class... Args>
class BindingCallback : public std::function<void(Args...)> {
public:
    BindingCallback() = default;
    BindingCallback(std::nullptr_t) {}
    template <class F>
    requires(!std::is_base_of_v<std::function<void(Args...)>, std::decay_t<F>> && std::is_invocable_v<F&, Args...>)
        BindingCallback(F&& call)
        : std::function<void(Args...)>(std::forward<F>(call)) {}
    template <class F>
    requires(!std::is_invocable_v<F&, Args...> && std::is_invocable_v<F&>) BindingCallback(F&& call)
        : std::function<void(Args...)>([call = std::forward<F>(call)](Args...) mutable { call(); }) {}
};

class ICustomBinding {
public:
    using Callback = BindingCallback<const engine::Value& /*control*/>;
    using ValueShown = BindingCallback<const engine::Value& /*control*/, const engine::Value& /*value*/>;

    virtual ~ICustomBinding() = default;
    // Calls `action` with the control whenever its own event comes.
    virtual void BindOnSelfChange(const engine::Value& control, Callback action) = 0;
    virtual void OnValueChanged(const engine::Value& control, engine::Value value, const ValueShown& shown) = 0;
    virtual void OnUnRegister(const engine::Value& control) = 0;
};

// The same with the control's own type. A control that isn't there (any more) is left alone.
template <class Control>
class ControlBinding : public ICustomBinding {
public:
    virtual void BindOnSelfChange(Control&, Callback) {}
    virtual void OnValueChanged(Control&, engine::Value /*value*/, const ValueShown& /*shown*/ = nullptr) {}
    virtual void OnUnRegister(Control&) {}

    void BindOnSelfChange(const engine::Value& control, Callback action) final {
        if (Control* typed = Typed(control)) BindOnSelfChange(*typed, std::move(action));
    }
    void OnValueChanged(const engine::Value& control, engine::Value value, const ValueShown& shown) final {
        if (Control* typed = Typed(control)) OnValueChanged(*typed, std::move(value), shown);
    }
    void OnUnRegister(const engine::Value& control) final {
        if (Control* typed = Typed(control)) OnUnRegister(*typed);
    }

private:
    static Control* Typed(const engine::Value& control) {
        if (control.IsNone()) return nullptr;
        if constexpr (std::is_base_of_v<engine::Object, Control>) {
            if (auto* ref = Held<engine::Ref<Control>>(control)) return ref->Get();
        }
        if (auto* shared = Held<std::shared_ptr<Control>>(control)) return shared->get();
        throw engine::InvalidOperationError("This binding is for another kind of control.");
    }
};
