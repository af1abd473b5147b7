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
bool writing = false;

void Append(const std::string& file, const std::string& text) try {
    Files::CreateFolders(Files::Folder(file));
    FileStream(file, FileMode::Append).Write(text.data(), text.size());
} catch (const IoError&) {
}

// Goes on while lines come in, so that a burst of them wakes one thread once.
void WriteWaiting() {
    std::unique_lock hold(lock);
    while (!waiting.empty()) {
        auto lines = std::exchange(waiting, {});
        hold.unlock();
        for (auto& [file, text] : lines) Append(file, text);
        hold.lock();
    }
    writing = false;
}
}  // namespace

void AddLineToLocalCloud(const std::string& name, const std::string& line) {
    Append(LocalCloud(name), line + "\n");
}
void QueueLineForLocalCloud(const std::string& name, const std::string& line) {
    std::string file = LocalCloud(name);
    std::lock_guard hold(lock);
    waiting[file].append(line).append(1, '\n');
    if (!std::exchange(writing, true)) RunOnPool(WriteWaiting);
}
