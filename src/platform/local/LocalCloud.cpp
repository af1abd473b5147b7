#include "platform/local/LocalCloud.h"

#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "engine/file/Stream.h"

using namespace engine;

void AddLineToLocalCloud(const std::string& name, const std::string& line) try {
    std::string file = LocalCloud(name), text = line + "\n";
    Files::CreateFolders(Files::Folder(file));
    FileStream(file, FileMode::Append).Write(text.data(), text.size());
} catch (const IoError&) {
}
