#include "engine/base/Log.h"

#include "engine/base/Common.h"
#include "engine/base/Types.h"
#include "engine/run/Threads.h"

namespace engine {

namespace {
struct Output {
    std::recursive_mutex lock;
    Event<const std::string&, const std::string&, LogType> main, threaded;
    bool printed[5] = {true, true, true, true, true};  // by type
};
Output& TheOutput() {
    static Output* output = new Output;  // also messages of the last moments find it
    return *output;
}
thread_local bool inListener = false;
}  // namespace

void Log::Write(LogType type, std::string_view condition, std::string_view stackTrace) {
    Output& output = TheOutput();
    std::lock_guard hold(output.lock);
    static constexpr const char* Marks[] = {"error: ", "assert: ", "warning: ", "", "exception: "};
    if (output.printed[int(type)]) {
        fprintf(stderr, "%s%.*s\n", Marks[int(type)], int(condition.size()), condition.data());
    }
    if (inListener) return;
    inListener = true;
    std::string text(condition), trace(stackTrace);
    if (IsMainThread()) output.main(text, trace, type);
    output.threaded(text, trace, type);
    inListener = false;
}

void Log::Exception(const std::exception& e) {
    Write(LogType::Exception, ReadableTypeName(typeid(e).name()) + ": " + e.what());
}
void Log::Exception(std::exception_ptr e) {
    try {
        std::rethrow_exception(e);
    } catch (const std::exception& known) {
        Exception(known);
    } catch (...) {
        Write(LogType::Exception, "An exception of an unknown kind.");
    }
}
void LogCaughtException() {
    Log::Exception(std::current_exception());
}

void Log::AddMainListener(const Listener& listener) {
    std::lock_guard hold(TheOutput().lock);
    TheOutput().main.Add(listener);
}
void Log::RemoveMainListener(const Listener& listener) {
    std::lock_guard hold(TheOutput().lock);
    TheOutput().main.Remove(listener);
}
void Log::AddThreadedListener(const Listener& listener) {
    std::lock_guard hold(TheOutput().lock);
    TheOutput().threaded.Add(listener);
}
void Log::RemoveThreadedListener(const Listener& listener) {
    std::lock_guard hold(TheOutput().lock);
    TheOutput().threaded.Remove(listener);
}
void Log::SetPrinted(bool lines, bool warnings, bool errors, bool exceptions) {
    std::lock_guard hold(TheOutput().lock);
    auto& printed = TheOutput().printed;
    printed[int(LogType::Log)] = lines;
    printed[int(LogType::Warning)] = warnings;
    printed[int(LogType::Error)] = printed[int(LogType::Assert)] = errors;
    printed[int(LogType::Exception)] = exceptions;
}

}  // namespace engine
