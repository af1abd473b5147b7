// The engine's log. Any thread may write; listeners run on the thread that logs.
// A listener that logs itself is safe: messages raised while it runs reach the output, but no listener.
#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "engine/base/Action.h"

namespace engine {

enum class LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

class Log {
public:
    using Listener = Action<const std::string& /*condition*/, const std::string& /*stackTrace*/, LogType>;

    static void Write(LogType type, std::string_view condition, std::string_view stackTrace = {});
    static void Line(std::string_view text) { Write(LogType::Log, text); }
    static void Warning(std::string_view text) { Write(LogType::Warning, text); }
    static void Error(std::string_view text) { Write(LogType::Error, text); }
    static void Exception(const std::exception& e);
    static void Exception(std::exception_ptr e);

    // Messages of the main thread only.
    static void AddMainListener(const Listener& listener);
    static void RemoveMainListener(const Listener& listener);
    // Messages of every thread, the main one included.
    static void AddThreadedListener(const Listener& listener);
    static void RemoveThreadedListener(const Listener& listener);

    // What is printed; listeners hear everything.
    static void SetPrinted(bool lines, bool warnings, bool errors = true, bool exceptions = true);
};

// Runs `call`; what leaves it as an exception goes to the log, and the caller goes on.
template <class F>
bool Guarded(F&& call) {
    try {
        call();
        return true;
    } catch (...) {
        Log::Exception(std::current_exception());
        return false;
    }
}

}  // namespace engine
