// A step-by-step procedure on the main thread, written as a coroutine:
//
//   Routine HomeView::ShowCoins(int coins) {
//       co_await NextFrame();
//       co_await Seconds(0.5);
//       auto picture = co_await LoadPicture(path);   // a Task or a web request
//       ...
//   }
//   StartRoutine(ShowCoins(120));
//
// Arguments are copied into the routine; don't capture by reference in a lambda that becomes one. What is thrown inside
// ends the routine and reaches the log, or the caller of Advance when it is driven by hand.
#pragma once

#include <coroutine>
#include <exception>
#include <memory>
#include <utility>

namespace engine {

// Something to wait for that tells by itself when it is done. Waits of the game's own derive from it.
class Instruction {
public:
    virtual ~Instruction() = default;
    virtual bool IsDone() const { return true; }
};

// What a step hands to its driver.
struct Step {
    enum class Kind { NextFrame, EndOfFrame, Seconds, Instruction, Number };
    Kind kind = Kind::NextFrame;
    double number = 0;  // seconds, or the number
    std::shared_ptr<Instruction> instruction;
};
inline Step NextFrame() {
    return {};
}
inline Step EndOfFrame() {
    return {Step::Kind::EndOfFrame};
}  // after drawing: the picture can be read
inline Step Seconds(double gameSeconds) {
    return {Step::Kind::Seconds, gameSeconds};
}
inline Step Until(std::shared_ptr<Instruction> instruction) {
    return {Step::Kind::Instruction, 0, std::move(instruction)};
}
inline Step Number(double number) {
    return {Step::Kind::Number, number};
}

// Whatever can be awaited inside a routine without being a Step says how: see Task.h.
template <class T>
struct Awaited;

class Routine {
public:
    struct promise_type {
        Step current;
        std::exception_ptr error;

        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }
        std::suspend_always yield_value(Step step) {
            current = std::move(step);
            return {};
        }
        std::suspend_always await_transform(Step step) { return yield_value(std::move(step)); }
        template <class T>
        auto await_transform(T awaited) {
            return Awaited<T>(std::move(awaited), *this);
        }
    };

    Routine() = default;
    explicit Routine(std::coroutine_handle<promise_type> handle) : handle_(handle) {}
    Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Routine() {
        if (handle_) handle_.destroy();
    }

    // Runs the next step; false when the routine has ended. Throws what the routine threw.
    bool Advance() {
        if (!handle_ || handle_.done()) return false;
        handle_.promise().current = {};
        handle_.resume();
        if (handle_.promise().error) std::rethrow_exception(std::exchange(handle_.promise().error, nullptr));
        return !handle_.done();
    }
    const Step& Current() const { return handle_.promise().current; }
    bool Ended() const { return !handle_ || handle_.done(); }
    explicit operator bool() const { return handle_ != nullptr; }

private:
    std::coroutine_handle<promise_type> handle_;
};

class Component;

// Names a running routine; harmless once it has ended.
class RoutineHandle {
public:
    bool Running() const;
    bool operator==(const RoutineHandle&) const = default;

private:
    friend class Component;
    friend class Routines;
    uint64_t id_ = 0;
};

// Drives the routines of components; the loop calls the two Run operations.
class Routines {
public:
    static RoutineHandle Start(Routine routine, Component* owner);  // owner none: ends only by itself or by Stop
    static void Stop(const RoutineHandle& handle);
    static void StopAll(const Component* owner);
    static bool Running(const RoutineHandle& handle);
    static void RunFrame();
    static void RunEndOfFrame();
    static void Clear();
};

}  // namespace engine
