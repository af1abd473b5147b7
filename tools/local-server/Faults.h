// Bad days on demand: slow answers, errors and broken connections, for every path or for those that begin with a text.
// Tests and testers set them to see how the game gets through.
#pragma once

#include <condition_variable>
#include <mutex>
#include <string>
#include <vector>

#include "engine/base/Types.h"

namespace localserver {

struct Fault {
    DESCRIBED(Fault)
    std::string Path;    // "/actionVote"; empty: all
    double Delay = 0;    // seconds before the answer
    int Status = 0;      // of the answer, which then says nothing else
    int SentBytes = -1;  // the connection ends after so many bytes of the answer; 0: without a word
    int Times = -1;      // how many requests it hits; -1: all
};

class Faults {
public:
    void Set(std::vector<Fault> faults);  // whoever waits for an answer gets it now
    std::vector<Fault> Get() const;

    // The first fault for the path that still has to happen; waits out its delay.
    Fault Meet(std::string_view path);

private:
    mutable std::mutex lock_;
    std::condition_variable changed_;
    std::vector<Fault> faults_;
    int changes_ = 0;
};

}  // namespace localserver
