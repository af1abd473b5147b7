// Tells the makers of failures on players' phones, and whose phone it was.
#pragma once

#include "platform/CrashReports.h"

class FirebaseCrashlyticsService {
public:
    void Init(const std::string& userId) { CrashReports::SetUserId(userId); }  // once the profile is there
    void Log(const std::string& text) { CrashReports::Log(text); }
    void LogException(const std::exception& error) { CrashReports::RecordException(error); }
};
