// What the makers get to read when the game fails on a player's phone.
#pragma once

#include <exception>
#include <string>

struct CrashReports {
    static void SetUserId(const std::string& userId);
    static void Log(const std::string& line);
    static void RecordException(const std::exception& error);  // one that the game survived
};
