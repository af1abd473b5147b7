#include "platform/StreamingAssets.h"

#include "core/ProjectPath.h"
#include "engine/file/Files.h"

using engine::Files;

static std::string Place(const std::string& path) {
    return Files::Join(ProjectPath::StreamingAssetPath(), path);
}

bool StreamingAssets::DirectoryExists(const std::string& path) {
    return Files::FolderExists(Place(path));
}
bool StreamingAssets::FileExists(const std::string& path) {
    return Files::Exists(Place(path));
}
std::vector<std::string> StreamingAssets::GetFiles(const std::string& path) {
    auto files = Files::List(Place(path));
    for (auto& file : files) file = Files::Join(path, file);
    return files;
}
void StreamingAssets::Copy(const std::string& path, const std::string& to) {
    Files::Copy(Place(path), to);
}
