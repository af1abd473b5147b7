// A file that one process holds at a time. However that process ends, the next one can have it.
#pragma once

#include <string>

namespace engine {

class HeldFile {
public:
    explicit HeldFile(const std::string& path, bool wait = false);  // until nobody else has it
    ~HeldFile();
    HeldFile(const HeldFile&) = delete;
    HeldFile& operator=(const HeldFile&) = delete;

    bool IsTaken() const { return taken_; }  // by another process

private:
    int file_ = -1;
    bool taken_ = false;
};

}  // namespace engine
