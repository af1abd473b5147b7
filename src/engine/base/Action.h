// Callbacks with an identity, and events that call them in order.
//
//   clicked.Add({this, &PopupView::OnYes});      the same object and method can be removed again
//   Action<> close = [this] { ... };             a lambda is equal to copies of the same Action only
//
// An action made from an object never keeps it alive and does nothing once the object is gone.
#pragma once

#include <cstring>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Ref.h"

namespace engine {

void LogCaughtException();

template <class... Args>
class Action {
public:
    Action() = default;
    Action(std::nullptr_t) {}

    template <class F>
    requires(!std::is_same_v<std::decay_t<F>, Action> && std::is_invocable_v<F&, Args...>) Action(F&& call) {
        if constexpr (requires { static_cast<bool>(call); }) {
            if (!static_cast<bool>(call)) return;
        }
        call_ = std::make_shared<const std::function<void(Args...)>>(std::forward<F>(call));
    }

    template <class T, class C, class R>
    requires std::is_base_of_v<C, T> Action(T* object, R (C::*method)(Args...)) : object_(object) {
        static_assert(sizeof method <= sizeof method_);
        std::memcpy(method_, &method, sizeof method);
        call_ = std::make_shared<const std::function<void(Args...)>>([held = HoldWeakly(object), method](Args... args) {
            if (auto alive = held.lock()) ((*alive).*method)(std::forward<Args>(args)...);
        });
    }

    explicit operator bool() const { return call_ != nullptr; }
    void operator()(Args... args) const {
        if (!call_) return;
        auto held = call_;  // the call may replace this very action
        (*held)(std::forward<Args>(args)...);
    }

    friend bool operator==(const Action& a, const Action& b) {
        if (a.object_ || b.object_)
            return a.object_ == b.object_ && !std::memcmp(a.method_, b.method_, sizeof a.method_);
        return a.call_ == b.call_;
    }

private:
    template <class...>
    friend class Event;
    std::shared_ptr<const std::function<void(Args...)>> call_;
    const void* object_ = nullptr;
    unsigned char method_[2 * sizeof(void*)] = {};
};

// Listeners are called in the order of adding; one that was added twice is called twice. While the event is raised
// listeners may be added (they hear the next raise), removed (they are not called any more) and destroyed, and so
// may the event itself. An exception ends that listener's call only.
template <class... Args>
class Event {
public:
    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    void Add(Action<Args...> listener) {
        if (!listener) return;
        if (!list_) list_ = std::make_shared<List>();
        list_->entries.push_back(std::move(listener));
    }
    // Wired by a view template or scene file: stays when the run-time listeners are cleared.
    void AddWired(Action<Args...> listener) {
        if (!listener) return;
        if (!wired_) wired_ = std::make_shared<List>();
        wired_->entries.push_back(std::move(listener));
    }
    Event& operator+=(Action<Args...> listener) {
        Add(std::move(listener));
        return *this;
    }
    // Takes the last equal listener away; an unknown one changes nothing.
    bool Remove(const Action<Args...>& listener) {
        if (!list_ || !listener) return false;
        for (size_t i = list_->entries.size(); i-- > 0;) {
            if (!(list_->entries[i] == listener)) continue;
            if (list_->raising) {
                list_->Leave(list_->entries[i]);
            } else {
                list_->entries.erase(list_->entries.begin() + std::ptrdiff_t(i));
            }
            return true;
        }
        return false;
    }
    Event& operator-=(const Action<Args...>& listener) {
        Remove(listener);
        return *this;
    }
    // Takes all run-time listeners away.
    void Clear() {
        if (!list_) return;
        if (list_->raising) {
            for (auto& entry : list_->entries) list_->Leave(entry);
        } else {
            list_->entries.clear();
        }
    }
    size_t Count() const {
        size_t count = 0;
        if (list_) {
            for (auto& entry : list_->entries) count += entry ? 1 : 0;
        }
        return count;
    }
    explicit operator bool() const { return Count() > 0; }

    void operator()(Args... args) const { Raise(args...); }
    void Raise(Args... args) const {
        auto wired = wired_, list = list_;
        if (wired) Call(wired, args...);
        if (list) Call(list, args...);
    }

private:
    struct List {
        std::vector<Action<Args...>> entries;
        std::vector<Action<Args...>> left;  // while it was raised: one of them may still run
        int raising = 0;
        void Leave(Action<Args...>& entry) {
            if (entry) left.push_back(std::exchange(entry, nullptr));
        }
    };
    static void Call(const std::shared_ptr<List>& list, Args... args) {
        ++list->raising;
        for (size_t i = 0, count = list->entries.size(); i < count; ++i) {
            const auto* call = list->entries[i].call_.get();
            if (!call) continue;
            try {
                (*call)(args...);
            } catch (...) {
                LogCaughtException();
            }
        }
        if (--list->raising == 0 && !list->left.empty()) {
            std::erase_if(list->entries, [](const auto& entry) { return !entry; });
            auto left = std::move(list->left);
            list->left.clear();
        }
    }

    std::shared_ptr<List> wired_, list_;
};

}  // namespace engine
