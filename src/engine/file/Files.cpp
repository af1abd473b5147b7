/*
 * Reads, writes, moves and lists files through the system's calls and throws IoError where a
 * failure isn't an answer in itself. Write and Copy go through ReplacingFile: its constructor
 * locks a growing file beside the target, Write fills it, and Commit gives it the final name, so
 * the target has its old content until the new one is complete. Without a Commit the destructor
 * removes the growing file. Join, Folder, Name, Extension and Below work on the text of a path and
 * don't touch the disk.
 */
#include "engine/file/Files.h"

#include <errno.h>
#include <fcntl.h>
#include <stdio.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <filesystem>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Stream.h"

namespace engine {

namespace fs = std::filesystem;

[[noreturn]] static void FailWith(const std::string& what, const std::string& path, const std::string& reason) {
    throw IoError("Can't " + what + " " + path + ": " + reason);
}

static void Check(const std::error_code& error, const std::string& what, const std::string& path) {
    if (error) FailWith(what, path, error.message());
}

bool Files::Exists(const std::string& path) {
    // stat follows links: a link to a folder is a folder here, and one that leads nowhere doesn't
    // exist.
    struct stat info;
    return stat(path.c_str(), &info) == 0 && !S_ISDIR(info.st_mode);
}

bool Files::FolderExists(const std::string& path) {
    struct stat info;
    return stat(path.c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}

int64_t Files::Size(const std::string& path) {
    struct stat info;
    if (stat(path.c_str(), &info) != 0) FailWith("read", path, strerror(errno));
    return info.st_size;
}

template <class Content>
static Content ReadWhole(const std::string& path) {
    FileStream file(path);
    Content content;
    // The length is only a first guess: system files say 0, and others may grow meanwhile.
    content.resize(size_t(file.Length()) + 1);
    size_t have = 0;
    while (size_t got = file.ReadFully(content.data() + have, content.size() - have)) {
        have += got;
        // Room left over means the end was reached. A file of 100 bytes gets a buffer of 101, so
        // one round is enough; a system file that says 0 starts with 1 byte and doubles from
        // there.
        if (have < content.size()) break;
        content.resize(content.size() * 2);
    }
    content.resize(have);
    return content;
}

std::string Files::ReadText(const std::string& path) {
    return ReadWhole<std::string>(path);
}
std::vector<uint8_t> Files::ReadBytes(const std::string& path) {
    return ReadWhole<std::vector<uint8_t>>(path);
}

void Files::Write(const std::string& path, std::string_view content) {
    ReplacingFile file(path);
    file.Write(content);
    file.Commit();
}

void Files::Write(const std::string& path, const std::vector<uint8_t>& content) {
    ReplacingFile file(path);
    file.Write(content.data(), content.size());
    file.Commit();
}

void Files::Copy(const std::string& from, const std::string& to) {
    FileStream source(from);
    ReplacingFile file(to);
    // Copying in pieces of 256 KiB keeps the memory use the same for large files.
    std::vector<uint8_t> piece(256 * 1024);
    while (size_t got = source.Read(piece.data(), piece.size())) file.Write(piece.data(), got);
    // After the last piece, because writing would set the time anew, and before Commit, so that
    // the file appears with its time already right.
    file.SetWriteTime(WriteTime(from));
    file.Commit();
}

void Files::Move(const std::string& from, const std::string& to) {
    CreateFolders(Folder(to));
    if (rename(from.c_str(), to.c_str()) == 0) return;
    // A rename can't cross from one file system to another. Then the file is copied, and the
    // source is deleted after the copy is complete.
    if (errno != EXDEV) FailWith("move", from, strerror(errno));
    Copy(from, to);
    Delete(from);
}

bool Files::Delete(const std::string& path) {
    if (unlink(path.c_str()) == 0) return true;
    // ENOTDIR means that a part of the path is a file, so there is nothing to delete here either.
    if (errno == ENOENT || errno == ENOTDIR) return false;
    FailWith("delete", path, strerror(errno));
}

void Files::DeleteFolder(const std::string& path) {
    std::error_code error;
    fs::remove_all(path, error);
    Check(error, "delete", path);
}

void Files::CreateFolders(const std::string& path) {
    // An empty path comes from Folder for a bare name and means the current folder.
    if (path.empty() || FolderExists(path)) return;
    std::error_code error;
    fs::create_directories(path, error);
    Check(error, "create", path);
}

// Reserves the bytes in a trial file and removes it again. Errors other than a full disk, a
// used-up quota or too large a file count as room, so true is no promise that a write will work.
bool Files::HasRoom(const std::string& folder, int64_t bytes) {
    std::string path = Join(folder, "room.part");
    int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    auto full = [](int error) { return error == ENOSPC || error == EDQUOT || error == EFBIG; };
    if (file < 0) return !full(errno);
    // This call returns its error and doesn't set errno.
    int error = posix_fallocate(file, 0, bytes);
    close(file);
    unlink(path.c_str());
    return !full(error);
}

int64_t Files::Room(const std::string& folder) {
    struct statvfs disk;
    if (statvfs(folder.c_str(), &disk) != 0) FailWith("read", folder, strerror(errno));
    // Blocks that ordinary programs may use, times their size: 1000 blocks of 4096 bytes are
    // 4,096,000 bytes.
    return int64_t(disk.f_bavail) * int64_t(disk.f_frsize);
}

static constexpr int64_t TicksTo1970 = 621355968000000000;

static DateTime TimeOf(const std::string& path, timespec stat::*time) {
    struct stat info;
    if (stat(path.c_str(), &info) != 0) FailWith("read", path, strerror(errno));
    // A tick is 100 nanoseconds, hence the division of the nanoseconds by 100.
    return DateTime(TicksTo1970 + int64_t((info.*time).tv_sec) * TimeSpan::PerSecond + (info.*time).tv_nsec / 100,
                    DateTime::Kind::Utc);
}
DateTime Files::WriteTime(const std::string& path) {
    return TimeOf(path, &stat::st_mtim);
}
DateTime Files::ArrivalTime(const std::string& path) {
    // The system sets this time itself when the file's content, name or rights change, so
    // SetWriteTime can't turn it back as it can the write time.
    return TimeOf(path, &stat::st_ctim);
}

static std::array<timespec, 2> FileTimes(const DateTime& time) {
    int64_t ticks = time.ToUtc().Ticks() - TicksTo1970;
    // The nanoseconds must not be negative, also before 1970. One tick before it, the fraction is
    // 9,999,999 and the second is -1, which together give that same moment.
    int64_t fraction = (ticks % TimeSpan::PerSecond + TimeSpan::PerSecond) % TimeSpan::PerSecond;
    timespec write{time_t((ticks - fraction) / TimeSpan::PerSecond), long(fraction * 100)};
    // UTIME_OMIT leaves the time of the last access alone.
    return {timespec{0, UTIME_OMIT}, write};
}

void Files::SetWriteTime(const std::string& path, const DateTime& time) {
    if (utimensat(AT_FDCWD, path.c_str(), FileTimes(time).data(), 0) != 0) {
        FailWith("set the time of", path, strerror(errno));
    }
}

std::vector<std::string> Files::List(const std::string& folder) {
    std::vector<std::string> files;
    // A missing folder has no files; that is no error.
    if (!FolderExists(folder)) return files;
    std::error_code error;
    for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
        std::error_code gone;
        if (!at->is_directory(gone)) files.push_back(at->path().lexically_relative(folder).generic_string());
    }
    Check(error, "list", folder);
    // The system lists entries in no fixed order; sorting gives the same list each time.
    std::sort(files.begin(), files.end());
    return files;
}

std::string Files::Join(std::string_view base, std::string_view part) {
    // A part that starts at the root replaces the base: "/a" and "/b" give "/b", while "/a" and
    // "b" give "/a/b".
    if (part.starts_with('/') || base.empty()) return std::string(part);
    std::string joined(base);
    if (!part.empty() && !base.ends_with('/')) joined += '/';
    return joined.append(part);
}

std::string Files::Folder(std::string_view path) {
    size_t slash = path.rfind('/');
    if (slash == std::string_view::npos) return {};
    // At least one character stays, so "/a" lies in "/"; "a/b" lies in "a".
    return std::string(path.substr(0, std::max<size_t>(slash, 1)));
}

std::string Files::Name(std::string_view path) {
    // Without a slash, npos + 1 wraps round to 0 and the whole path is the name.
    return std::string(path.substr(path.rfind('/') + 1));
}

std::string Files::Extension(std::string_view path) {
    // Folders are cut off first, or "v1.2/readme" would get an extension. Of "a.tar.gz" just ".gz"
    // counts.
    path = path.substr(path.rfind('/') + 1);
    size_t dot = path.rfind('.');
    return dot == std::string_view::npos ? std::string() : std::string(path.substr(dot));
}

// Resolves a name from outside to a path under the folder, or to none where it would climb out:
// "a/./b/../c.png" becomes "a/c.png" below it, while "a/../../x" gives none.
std::optional<std::string> Files::Below(std::string_view folder, std::string_view outsideName) {
    if (outsideName.empty() || outsideName.find('\0') != std::string_view::npos) return std::nullopt;
    std::string name = Replace(outsideName, "\\", "/");
    if (name.starts_with('/')) return std::nullopt;
    std::vector<std::string> parts;
    for (std::string& part : Split(name, "/", true)) {
        if (part == ".") continue;
        if (part != "..") {
            parts.push_back(std::move(part));
        } else if (parts.empty()) {
            return std::nullopt;
        } else {
            parts.pop_back();
        }
    }
    // A name such as "a/.." means the folder itself, not something in it.
    if (parts.empty()) return std::nullopt;
    return Join(folder, engine::Join(parts, "/"));
}

// The growing file has a fixed name, so that one left behind by a killed process is used up by the next write of the
// same file. The lock tells it from one that another thread or process is writing right now.
ReplacingFile::ReplacingFile(std::string path) : path_(std::move(path)) {
    Files::CreateFolders(Files::Folder(path_));
    for (int number = 0; file_ < 0;) {
        growing_ = path_ + (number == 0 ? ".part" : ".part" + std::to_string(number));
        file_ = open(growing_.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
        if (file_ < 0) FailWith("write", path_, strerror(errno));
        struct stat opened, named;
        bool ours = flock(file_, LOCK_EX | LOCK_NB) == 0;
        // Between opening and locking its writer may have finished and given the file its final name.
        bool still = ours && fstat(file_, &opened) == 0 && stat(growing_.c_str(), &named) == 0 &&
                     opened.st_ino == named.st_ino && opened.st_dev == named.st_dev;
        // Emptied after the lock is held and the name still leads to this very file, since before
        // that the bytes may be another writer's.
        if (still && ftruncate(file_, 0) == 0) return;
        close(file_);
        file_ = -1;
        // A locked file belongs to a busy writer, so the next name is tried: ".part", then
        // ".part1". If the file was renamed or removed meanwhile, the same name is tried again.
        if (!ours) ++number;
    }
}

ReplacingFile::~ReplacingFile() {
    if (file_ < 0) return;
    // Removed before closing, while the lock still keeps other writers off it.
    unlink(growing_.c_str());
    close(file_);
}

void ReplacingFile::Fail(const char* what) {
    // Taken first, because building the message could change errno.
    std::string reason = strerror(errno);
    FailWith(what, path_, reason);
}

void ReplacingFile::Write(const void* data, size_t count) {
    auto* bytes = static_cast<const char*>(data);
    while (count > 0) {
        ssize_t done = write(file_, bytes, count);
        // A signal came before anything was written. A shorter write than asked is no error
        // either; the loop goes on with the rest.
        if (done < 0 && errno == EINTR) continue;
        if (done <= 0) Fail("write");
        bytes += done;
        count -= size_t(done);
    }
}

void ReplacingFile::SetWriteTime(const DateTime& time) {
    if (futimens(file_, FileTimes(time).data()) != 0) Fail("set the time of");
}

void ReplacingFile::Commit() {
    // The content must be on the disk before the rename, or a power cut could leave the final name
    // on an incomplete file.
    if (fsync(file_) != 0) Fail("write");
    // The rename swaps the file in one step, so a reader finds the old content or the new. If it
    // fails, the file stays open and the destructor clears it away.
    if (rename(growing_.c_str(), path_.c_str()) != 0) Fail("replace");
    close(file_);
    // Tells the destructor that nothing is left to remove; further writes to this object would
    // fail.
    file_ = -1;
}

}  // namespace engine
