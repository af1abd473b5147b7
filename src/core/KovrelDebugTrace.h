// Traces with tags, for hunting a fault in one part of the game. Builds with KOVREL_DEBUG_TRACE write them; in all
// others each call is nothing.
//
//   KovrelDebugTrace::TaggedError("PreferencesDB", "When close {0}", e.what());
#pragma once

#include <string>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/scene/Component.h"

namespace Kovrel {

enum class KovrelDebugTraceModes { Off = 0, OnlyIncluded, All };
enum class KovrelDebugTraceLevel { Diagnostic = 0, Warning, Error };

class KovrelDebugTrace {
public:
#ifdef KOVREL_DEBUG_TRACE
    static constexpr bool Enabled = true;
#else
    static constexpr bool Enabled = false;
#endif
    using Level = KovrelDebugTraceLevel;

    struct TraceData {
        KovrelDebugTraceLevel Level;
        std::string Tag, Message;
        std::exception_ptr Exception;
        engine::Ref<engine::Object> Context;
    };

    inline static KovrelDebugTraceModes Mode = KovrelDebugTraceModes::Off;
    inline static std::string DefaultTag = "KovrelDebug";
    inline static std::vector<std::string> IncludeTags, ExcludeTags, TagsHistory;

    template <class... Args>
    static void TaggedTrace(const std::string& tag, std::string_view format, const Args&... args) {
        if constexpr (Enabled) Tell(Level::Diagnostic, tag, format, args...);
    }
    template <class... Args>
    static void TaggedWarning(const std::string& tag, std::string_view format, const Args&... args) {
        if constexpr (Enabled) Tell(Level::Warning, tag, format, args...);
    }
    template <class... Args>
    static void TaggedError(const std::string& tag, std::string_view format, const Args&... args) {
        if constexpr (Enabled) Tell(Level::Error, tag, format, args...);
    }
    template <class... Args>
    static void Trace(std::string_view format, const Args&... args) {
        TaggedTrace(DefaultTag, format, args...);
    }
    template <class... Args>
    static void Warning(std::string_view format, const Args&... args) {
        TaggedWarning(DefaultTag, format, args...);
    }
    template <class... Args>
    static void Error(std::string_view format, const Args&... args) {
        TaggedError(DefaultTag, format, args...);
    }

    // An object as the last argument is what the record is about; the last one before it may be an exception.
    template <class... Args>
    static void Tell(KovrelDebugTraceLevel level, const std::string& tag, std::string_view format,
                     const Args&... args) {
        const engine::Object* objects[] = {nullptr, ObjectIn(args)...};
        std::exception_ptr exceptions[] = {nullptr, ExceptionIn(args)...};
        const engine::Object* context = objects[sizeof...(args)];
        size_t last = sizeof...(args) - (context ? 1 : 0);
        Trace(level, tag, engine::Format(format, Shown(args)...), exceptions[last], context);
    }
    // Warnings and errors are never filtered. While records are held back they wait for OutputDelayedMessages.
    static void Trace(KovrelDebugTraceLevel level, const std::string& tag, const std::string& message,
                      std::exception_ptr exception = nullptr, const engine::Object* context = nullptr);
    static bool CanShowTag(const std::string& tag);
    static void AddHistory(const std::string& tag);
    static void TraceMessage(const TraceData& record);
    static bool Delay() {
        return delay_;
    }
    static void SetDelay(bool delay);
    static void OutputDelayedMessages();

private:
    template <class A>
    static const engine::Object* ObjectIn(const A& arg) {
        if constexpr (std::is_base_of_v<engine::Object, A>) return &arg;
        return nullptr;
    }
    template <class A>
    static std::exception_ptr ExceptionIn(const A& arg) {
        if constexpr (std::is_base_of_v<std::exception, A>) return std::make_exception_ptr(engine::Error(arg.what()));
        return nullptr;
    }
    template <class A>
    static engine::Value Shown(const A& arg) {
        if constexpr (std::is_base_of_v<engine::Object, A>) {
            return arg.name;
        } else if constexpr (std::is_base_of_v<std::exception, A>) {
            return arg.what();
        } else {
            return engine::Value(arg);
        }
    }

    inline static bool delay_ = false;
    inline static std::vector<TraceData> delayed_;
};

// Put into a scene to set the trace in a development build; goes away in its first frame.
class KovrelDebugTraceDebugger : public engine::Component {
    DESCRIBED(KovrelDebugTraceDebugger)
public:
    KovrelDebugTraceModes Mode = KovrelDebugTraceModes::Off;
    bool Delay = false;
    std::vector<std::string> IncludeTags, ExcludeTags, TagsHistory;

    void OnCreated() override;
    void OnUpdate() override;
};

}  // namespace Kovrel
