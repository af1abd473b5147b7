// The crash reports as lines of a file in the player's cloud folder.
#include "platform/CrashReports.h"

#include "engine/file/Files.h"
#include "engine/file/Stream.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

static void Add(const std::string& line) {
    std::string file = LocalCloud("crash-reports.log");
    Files::CreateFolders(Files::Folder(file));
    std::string text = line + "\n";
    FileStream(file, FileMode::Append).Write(text.data(), text.size());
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
