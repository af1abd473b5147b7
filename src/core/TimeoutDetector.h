// A watchdog for work that may take too long: it tells on the console when the time is over and the work still runs.
// It only watches when it is forced to, so wrapping every dispatcher step in one costs next to nothing.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>

namespace Kovrel::Diagnostics {

class TimeoutDetector {
public:
    using Text = std::function<std::string()>;

    // `handler` hears each expiry, on the watchdog's thread.
    static TimeoutDetector Start(const char* eventName, Text context, int timeoutMs, bool repeat,
                                 std::function<void()> handler = nullptr, bool forceEnable = false);
    TimeoutDetector(TimeoutDetector&&) noexcept;
    ~TimeoutDetector();

    void Reset();  // counts from 0, with the full time
    void Stop();
    int Counter() const;

private:
    struct Timer;
    TimeoutDetector() = default;
    std::unique_ptr<Timer> timer_;  // only when it watches
};

}  // namespace Kovrel::Diagnostics
