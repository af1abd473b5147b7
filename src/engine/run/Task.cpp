/*
 * Brings failures that nobody looked at to the main thread, where a listener may claim them before
 * the log gets them.
 */
#include "engine/run/Task.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"

namespace engine {

static std::function<bool(std::exception_ptr)>& Listener() {
    static auto* listener = new std::function<bool(std::exception_ptr)>;
    return *listener;
}

void Tasks::SetUnobservedFailure(std::function<bool(std::exception_ptr)> listener) {
    Listener() = std::move(listener);
}

void Tasks::ReportUnobserved(std::exception_ptr error) {
    // The listener is looked up when the post runs, so one set in the meantime gets the failure.
    PostToMain([error] {
        if (!Listener() || !Listener()(error)) Log::Exception(error);
    });
}

}  // namespace engine
