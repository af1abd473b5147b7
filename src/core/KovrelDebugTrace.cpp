/*
 * Makes a record of each message, filters diagnostics by mode and tag, and then either holds the
 * record back or passes it to the log. The settings are static and shared by all callers; a
 * component in the scene can fill them in a development build.
 */
#include "core/KovrelDebugTrace.h"

#include "core/AppMode.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

namespace Kovrel {

static bool Has(const std::vector<std::string>& tags, const std::string& tag) {
    return std::find(tags.begin(), tags.end(), tag) != tags.end();
}

// Exclusion wins over everything else, even over the default tag and the mode All. With
// OnlyIncluded the default tag passes without being listed.
bool KovrelDebugTrace::CanShowTag(const std::string& tag) {
    if (Mode == KovrelDebugTraceModes::Off || Has(ExcludeTags, tag)) return false;
    return tag == DefaultTag || Mode == KovrelDebugTraceModes::All || Has(IncludeTags, tag);
}

void KovrelDebugTrace::AddHistory(const std::string& tag) {
    if (!Has(TagsHistory, tag)) TagsHistory.push_back(tag);
}

void KovrelDebugTrace::Trace(KovrelDebugTraceLevel level, const std::string& tag, const std::string& message,
                             std::exception_ptr exception, const Object* context) {
    // Noted before the filter, so the history also names tags that are hidden at the moment.
    if constexpr (Enabled) AddHistory(tag);
    if (level == Level::Diagnostic && !CanShowTag(tag)) return;
    // The level's number is the index, so the names must keep the order of the enum. Tag "Net",
    // level Warning and message "lost" give "Net:Warning:lost".
    static constexpr const char* Names[] = {"Diagnostic", "Warning", "Error"};
    TraceData record{level, tag, tag + ":" + Names[int(level)] + ":" + message, exception,
                     const_cast<Object*>(context)};
    if (delay_) {
        delayed_.push_back(std::move(record));
    } else if constexpr (Enabled) {
        TraceMessage(record);
    }
}

void KovrelDebugTrace::TraceMessage(const TraceData& record) {
    const std::string text = record.Message + (record.Context ? " (" + record.Context->name + ")" : "");
    switch (record.Level) {
        case Level::Diagnostic:
            return Log::Line(text);
        case Level::Warning:
            return Log::Warning(text);
        case Level::Error:
            // An attached exception is logged in place of the text.
            return record.Exception ? Log::Exception(record.Exception) : Log::Error(text);
    }
}

void KovrelDebugTrace::SetDelay(bool delay) {
    if (delay_ == delay) return;
    delay_ = delay;
    if (!delay) OutputDelayedMessages();
}

void KovrelDebugTrace::OutputDelayedMessages() {
    // The list is emptied before writing starts, so a record that arrives meanwhile can't change
    // the list being walked.
    auto records = std::exchange(delayed_, {});
    if constexpr (Enabled) {
        for (const TraceData& record : records) TraceMessage(record);
    }
}

void KovrelDebugTraceDebugger::Describe(TypeBuilder<KovrelDebugTraceDebugger>& type) {
    type.Base<Component>();
    FIELDS(Mode, Delay, IncludeTags, ExcludeTags, TagsHistory);
}

void KovrelDebugTraceDebugger::OnCreated() {
    if (!AppMode::IsDevelopmentBuild) return;
    KovrelDebugTrace::Mode = Mode;
    // Turning the delay off writes the held records at once. They were filtered when they were
    // made, so the tag lists set below don't affect them.
    KovrelDebugTrace::SetDelay(Delay);
    KovrelDebugTrace::IncludeTags = IncludeTags;
    KovrelDebugTrace::ExcludeTags = ExcludeTags;
    KovrelDebugTrace::TagsHistory = TagsHistory;
}

void KovrelDebugTraceDebugger::OnUpdate() {
    Destroy(this);
}

}  // namespace Kovrel
