// What the server remembers of itself: its clock, which can run ahead of the real one, and its token. Contests, the
// time host and everything else on the server live by this one clock.
#pragma once

#include <mutex>
#include <string>

#include "engine/base/DateTime.h"

namespace localserver {

class ServerState {
public:
    explicit ServerState(std::string folder);

    const std::string& Folder() const { return folder_; }
    const engine::DateTime& Begun() const { return begun_; }  // the first start with this folder
    const std::string& Token() const { return token_; }

    engine::DateTime Now() const;
    double HoursAhead() const;
    void SetHoursAhead(double hours);

private:
    void Save();

    std::string folder_, token_;
    engine::DateTime begun_;
    mutable std::mutex lock_;
    double hoursAhead_ = 0;
};

}  // namespace localserver
