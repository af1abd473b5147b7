/*
 * Keeps the list of faults under one lock and hands a request the first one that fits its path; a
 * new list wakes whoever still waits out a delay.
 */
#include "local-server/Faults.h"

#include <chrono>

using namespace engine;

namespace localserver {

void Fault::Describe(TypeBuilder<Fault>& type) {
    FIELDS(Path, Delay, Status, SentBytes, Times);
}

void Faults::Set(std::vector<Fault> faults) {
    std::lock_guard hold(lock_);
    faults_ = std::move(faults);
    ++changes_;
    changed_.notify_all();
}
std::vector<Fault> Faults::Get() const {
    std::lock_guard hold(lock_);
    return faults_;
}

Fault Faults::Meet(std::string_view path) {
    std::unique_lock hold(lock_);
    auto found = std::find_if(faults_.begin(), faults_.end(),
                              [&](const Fault& fault) { return fault.Times != 0 && path.starts_with(fault.Path); });
    if (found == faults_.end()) return {};
    if (found->Times > 0) --found->Times;
    Fault fault = *found;
    // The wait lets go of the lock, so other requests and Set go on meanwhile; Set may replace the
    // list, hence the copy.
    changed_.wait_for(hold, std::chrono::duration<double>(std::clamp(fault.Delay, 0.0, 3600.0)),
                      [this, now = changes_] { return changes_ != now; });
    return fault;
}

}  // namespace localserver
