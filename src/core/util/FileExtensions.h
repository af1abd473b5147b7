// Whole files below the player's folder and the game's content. Empty data and empty names write nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace CoreExtensions {

struct FileExtensions {
    using Bytes = std::vector<uint8_t>;

    static void CreateDirectoryIfNotExists(const std::string& folder);  // the folder of a file's path
    static void SaveTo(const std::string& data, const std::string& path);
    static void SaveTo(const Bytes& data, const std::string& path);
    template <class Data>
    static void SaveToPersistentDataPath(const Data& data, const std::string& folderName, const std::string& filename) {
        if (!filename.empty()) SaveTo(data, PersistentFile(filename, folderName));
    }
    template <class Data>
    static void SaveToDataPath(const Data& data, const std::string& folderName, const std::string& filename) {
        if (!filename.empty()) SaveTo(data, DataFile(filename, folderName));
    }

    // None for an empty name and a missing file.
    static std::optional<std::string> LoadFrom_AsString(const std::string& path);
    static std::optional<Bytes> LoadFrom_AsBytes(const std::string& path);
    static std::optional<std::string> LoadFromPeristantDataPath_AsString(const std::string& filename,
                                                                         const std::string& folderName = {}) {
        return LoadFrom_AsString(PersistentFile(filename, folderName));
    }
    static std::optional<Bytes> LoadFromPeristantDataPath_AsBytes(const std::string& filename,
                                                                  const std::string& folderName = {}) {
        return LoadFrom_AsBytes(PersistentFile(filename, folderName));
    }
    static std::optional<std::string> LoadFromDataPath_AsString(const std::string& filename,
                                                                const std::string& folderName = {}) {
        return LoadFrom_AsString(DataFile(filename, folderName));
    }
    static std::optional<Bytes> LoadFromDataPath_AsBytes(const std::string& filename,
                                                         const std::string& folderName = {}) {
        return LoadFrom_AsBytes(DataFile(filename, folderName));
    }

private:
    static std::string PersistentFile(const std::string& filename, const std::string& folderName);
    static std::string DataFile(const std::string& filename, const std::string& folderName);
};

}  // namespace CoreExtensions
