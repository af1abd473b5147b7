// Elements that are made one at a time while somebody reads them. Each reading starts anew at the source; what goes
// wrong shows at the step where it happens.
//
//   for (auto& look : LINQEnumerableExtensions::TakeUntil(looks, IsOld)) ...
#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace CoreExtensions {

template <class T>
class Sequence {
public:
    // One walk through the elements. The steps are written as a coroutine that yields them.
    class Reading {
    public:
        struct promise_type {
            std::optional<T> current;
            std::exception_ptr error;
            Reading get_return_object() { return Reading(std::coroutine_handle<promise_type>::from_promise(*this)); }
            std::suspend_always initial_suspend() noexcept { return {}; }
            std::suspend_always final_suspend() noexcept { return {}; }
            std::suspend_always yield_value(T value) {
                current.emplace(std::move(value));
                return {};
            }
            void return_void() {}
            void unhandled_exception() { error = std::current_exception(); }
        };
        explicit Reading(std::coroutine_handle<promise_type> steps) : steps_(steps) {}
        Reading(Reading&& other) noexcept : steps_(std::exchange(other.steps_, nullptr)) {}
        Reading& operator=(Reading&&) = delete;
        ~Reading() {
            if (steps_) steps_.destroy();
        }
        bool MoveNext() {
            if (steps_.done()) return false;
            steps_.resume();
            if (steps_.promise().error) std::rethrow_exception(std::exchange(steps_.promise().error, nullptr));
            return !steps_.done();
        }
        const T& Current() const { return *steps_.promise().current; }

    private:
        std::coroutine_handle<promise_type> steps_;
    };

    explicit Sequence(std::function<Reading()> read) : read_(std::move(read)) {}
    Reading Read() const { return read_(); }

    struct End {};
    class Iterator {
    public:
        using value_type = T;
        explicit Iterator(Reading reading) : reading_(std::make_shared<Reading>(std::move(reading))) { ++*this; }
        const T& operator*() const { return reading_->Current(); }
        Iterator& operator++() {
            more_ = reading_->MoveNext();
            return *this;
        }
        friend bool operator==(const Iterator& at, End) { return !at.more_; }

    private:
        std::shared_ptr<Reading> reading_;
        bool more_ = false;
    };
    Iterator begin() const { return Iterator(Read()); }
    End end() const { return {}; }

    std::vector<T> ToList() const {
        std::vector<T> all;
        for (const T& one : *this) all.push_back(one);
        return all;
    }

private:
    std::function<Reading()> read_;
};

// What a list, a set or another sequence holds.
template <class Source>
using ElementOf = std::decay_t<decltype(*std::declval<const Source&>().begin())>;

// A sequence whose readings run `steps`, a function that yields, with copies of the arguments.
template <class T, class F, class... Args>
Sequence<T> Lazily(F steps, Args... arguments) {
    return Sequence<T>([=]() -> typename Sequence<T>::Reading { return steps(arguments...); });
}

}  // namespace CoreExtensions
