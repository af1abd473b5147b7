// The game's way to the file system. Whole files are replaced in one step: a killed process or a full disk leaves the
// old file or the new one, never a half. Everything that fails throws IoError with the path and the reason.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/DateTime.h"

namespace engine {

class Files {
public:
    static bool Exists(const std::string& path);  // a file
    static bool FolderExists(const std::string& path);
    static int64_t Size(const std::string& path);
    static std::string ReadText(const std::string& path);
    static std::vector<uint8_t> ReadBytes(const std::string& path);

    // Creates missing folders and replaces the file whole.
    static void Write(const std::string& path, std::string_view content);
    static void Write(const std::string& path, const std::vector<uint8_t>& content);
    static void Copy(const std::string& from, const std::string& to);  // keeps the write time
    static void Move(const std::string& from, const std::string& to);
    static bool Delete(const std::string& path);  // false when there was none
    static void DeleteFolder(const std::string& path);
    static void CreateFolders(const std::string& path);

    // Whether that many bytes more fit beside the files of the folder. One that can't be written isn't full for that.
    static bool HasRoom(const std::string& folder, int64_t bytes);

    static int64_t Room(const std::string& folder);  // bytes that are free there

    static DateTime WriteTime(const std::string& path);    // UTC
    static DateTime ArrivalTime(const std::string& path);  // on this device, whatever its write time says
    static void SetWriteTime(const std::string& path, const DateTime& time);

    // Every file below the folder, in order of names, as paths relative to it with "/". None for a missing folder.
    static std::vector<std::string> List(const std::string& folder);

    // Joined with one "/"; an absolute second part replaces the first.
    static std::string Join(std::string_view base, std::string_view part);
    static std::string Folder(std::string_view path);     // all before the last "/", "" when there is none
    static std::string Name(std::string_view path);       // all after it
    static std::string Extension(std::string_view path);  // ".png", as written
    // The place that a name from outside (a server's reply, an archive) has below the folder. None for a name that is
    // empty, absolute or leads out of the folder: nothing may be read, written or deleted by it.
    static std::optional<std::string> Below(std::string_view folder, std::string_view outsideName);
};

// A file that grows beside its place and takes it with Commit(). Without Commit nothing remains.
class ReplacingFile {
public:
    explicit ReplacingFile(std::string path);
    ~ReplacingFile();
    ReplacingFile(const ReplacingFile&) = delete;
    ReplacingFile& operator=(const ReplacingFile&) = delete;

    void Write(const void* data, size_t count);
    void Write(std::string_view text) { Write(text.data(), text.size()); }
    void SetWriteTime(const DateTime& time);  // as the last step before Commit
    void Commit();

private:
    [[noreturn]] void Fail(const char* what);

    std::string path_, growing_;
    int file_ = -1;
};

}  // namespace engine
