// An event that any thread may raise, join and leave: the loaders' reports about files that they read on the pool. A
// report that nobody listens to costs one look. On the main thread Event is the better choice.
#pragma once

#include <atomic>
#include <mutex>

#include "engine/base/Action.h"

namespace engine {

template <class... Args>
class SharedEvent {
public:
    void Add(const Action<Args...>& listener) {
        Change([&](auto& list) { list.push_back(listener); });
    }
    // Takes the last equal listener away. It may still be running on another thread.
    void Remove(const Action<Args...>& listener) {
        Change([&](auto& list) {
            auto found = std::find(list.rbegin(), list.rend(), listener);
            if (found != list.rend()) list.erase(std::next(found).base());
        });
    }
    // For who would have to prepare a report first.
    bool IsHeard() const { return heard_.load(std::memory_order_relaxed); }
    void operator()(Args... args) const {
        if (!IsHeard()) return;
        auto list = Listeners();
        for (auto& listener : *list) {
            try {
                listener(args...);
            } catch (...) {
                LogCaughtException();
            }
        }
    }

private:
    using List = std::vector<Action<Args...>>;
    std::shared_ptr<const List> Listeners() const {
        std::lock_guard hold(lock_);
        return list_;
    }
    template <class F>
    void Change(F&& change) {
        std::lock_guard hold(lock_);
        auto list = std::make_shared<List>(*list_);  // who raises it now keeps the old one
        change(*list);
        heard_ = !list->empty();
        list_ = std::move(list);
    }

    mutable std::mutex lock_;
    std::shared_ptr<const List> list_ = std::make_shared<List>();
    std::atomic<bool> heard_ = false;
};

}  // namespace engine
