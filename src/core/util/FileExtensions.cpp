#include "core/util/FileExtensions.h"

#include "core/ProjectPath.h"
#include "engine/file/Files.h"

using engine::Files;

namespace CoreExtensions {

void FileExtensions::CreateDirectoryIfNotExists(const std::string& folder) {
    Files::CreateFolders(Files::Folder(folder));
}
void FileExtensions::SaveTo(const std::string& data, const std::string& path) {
    if (!data.empty() && !path.empty()) Files::Write(path, data);
}
void FileExtensions::SaveTo(const Bytes& data, const std::string& path) {
    if (!data.empty() && !path.empty()) Files::Write(path, data);
}
std::optional<std::string> FileExtensions::LoadFrom_AsString(const std::string& path) {
    if (!Files::Exists(path)) return std::nullopt;
    return Files::ReadText(path);
}
std::optional<FileExtensions::Bytes> FileExtensions::LoadFrom_AsBytes(const std::string& path) {
    if (!Files::Exists(path)) return std::nullopt;
    return Files::ReadBytes(path);
}

static std::string FileIn(const std::string& root, const std::string& filename, const std::string& folderName) {
    return filename.empty() ? "" : Files::Join(Files::Join(root, folderName), filename);
}
std::string FileExtensions::PersistentFile(const std::string& filename, const std::string& folderName) {
    return FileIn(ProjectPath::PersistentDataPath(), filename, folderName);
}
std::string FileExtensions::DataFile(const std::string& filename, const std::string& folderName) {
    return FileIn(ProjectPath::DataPath(), filename, folderName);
}

}  // namespace CoreExtensions
