#include "platform/StreamingAssets.h"

#include "core/ProjectPath.h"
#include "engine/file/Files.h"

using engine::Files;

static std::string PackedPath(const std::string& path) {
    return Files::Join(ProjectPath::StreamingAssetPath(), path);
}

bool StreamingAssets::DirectoryExists(const std::string& path) {
    return Files::FolderExists(PackedPath(path));
}
bool StreamingAssets::FileExists(const std::string& path) {
    return Files::Exists(PackedPath(path));
}
std::vector<std::string> StreamingAssets::GetFiles(const std::string& path) {
    auto files = Files::List(PackedPath(path));
    for (auto& file : files) file = Files::Join(path, file);
    return files;
}
void StreamingAssets::Copy(const std::string& path, const std::string& to) {
    const std::string packed = PackedPath(path);
    if (Files::Exists(packed) && Files::Exists(to) && Files::WriteTime(packed) <= Files::WriteTime(to)) return;
    Files::Copy(packed, to);
}
