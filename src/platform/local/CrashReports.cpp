// The crash reports as lines of a file in the player's cloud folder.
#include "platform/CrashReports.h"

#include "platform/local/LocalCloud.h"

static void Add(const std::string& line) {
    AddLineToLocalCloud("crash-reports.log", line);
}

void CrashReports::SetUserId(const std::string& userId) {
    Add("user: " + userId);
}
void CrashReports::Log(const std::string& line) {
    Add(line);
}
void CrashReports::RecordException(const std::exception& error) {
    Add(std::string("exception: ") + error.what());
}
