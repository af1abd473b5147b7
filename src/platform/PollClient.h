// What the poll service wants to know of this phone, besides what the game tells it.
#pragma once

#include <string>

struct PollClient {
    static std::string DeviceId();
    static int NewSession();        // the number of this start; each call counts one
    static int DaysSinceInstall();  // whole days since the first call
};
