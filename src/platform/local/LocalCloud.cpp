#include "platform/local/LocalCloud.h"

#include <mutex>

#include "engine/base/Errors.h"
#include "engine/base/OrderedMap.h"
#include "engine/file/Files.h"
#include "engine/file/Stream.h"
#include "engine/run/Threads.h"

using namespace engine;

namespace {
std::mutex lock;
OrderedMap<std::string, std::string> waiting;  // lines by file

void Append(const std::string& file, const std::string& text) try {
    Files::CreateFolders(Files::Folder(file));
    FileStream(file, FileMode::Append).Write(text.data(), text.size());
} catch (const IoError&) {
}

void WriteWaiting() {
    std::unique_lock hold(lock);
    auto lines = std::exchange(waiting, {});
    hold.unlock();
    for (auto& [file, text] : lines) Append(file, text);
}
}  // namespace

void AddLineToLocalCloud(const std::string& name, const std::string& line) {
    Append(LocalCloud(name), line + "\n");
}
void QueueLineForLocalCloud(const std::string& name, const std::string& line) {
    std::lock_guard hold(lock);
    if (waiting.empty()) RunOnPool(WriteWaiting);
    waiting[LocalCloud(name)] += line + "\n";
}
