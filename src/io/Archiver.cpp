/*
 * Packs through a neighbour file that gets the final name at the end, and unpacks zip archives on
 * the pool. The form of Compress that takes strings does the work; the forms that take objects
 * check for null and pass the names on. Both forms of Decompress lead to Unpack, which does its
 * work on a pool thread and posts its callbacks to the main thread.
 */
#include "io/Archiver.h"

#include <filesystem>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/file/Files.h"
#include "engine/run/Threads.h"
#include "io/compression/Gzip.h"
#include "io/compression/ZipArchive.h"

namespace fs = std::filesystem;
using namespace engine;

// Every file, and the folders that have none.
static void PackFolder(const std::string& folder, const std::vector<fs::path>& found, Stream& to) {
    ZipWriter writer(to);
    for (const fs::path& path : found) {
        // Names are stored relative to the packed folder and with forward slashes: from "a/b", the
        // file "a/b/c/d.txt" becomes "c/d.txt".
        const std::string name = path.lexically_relative(folder).generic_string();
        if (!fs::is_directory(path)) {
            FileStream file(path.string());
            writer.Add(name, file);
        } else if (fs::is_empty(path)) {
            // The slash at the end marks a folder in a zip archive. Folders that hold something
            // need no entry, since the names of their files already contain them.
            writer.Add(name + "/", {});
        }
    }
    writer.Finish();
}

void Archiver::Compress(const std::string& source, const std::string& destination, bool replaceExisting) {
    if (source.empty()) throw ArgumentError("Source path is null or empty.", "source");
    if (destination.empty()) throw ArgumentError("Destination path is null or empty.", "destination");
    const bool folder = Files::FolderExists(source);
    if (!folder && !Files::Exists(source)) throw IoError("There is no file " + source);
    if (Files::Extension(destination) != Extension)
        throw ArgumentError("Destination path is not valid. You need to specify the name of a zip file, instead.",
                            "destination");
    // Leaves quietly and before the destination is looked at: "old.zip" as a single source throws
    // nothing, even when the destination exists and may not be replaced.
    if (!folder && (Files::Extension(source) == Extension || Files::Name(source).starts_with('.'))) return;
    if (!replaceExisting && Files::Exists(destination)) throw IoError("There is a file already: " + destination);

    // Listed before the archive grows, which may lie in the same folder.
    std::vector<fs::path> found;
    if (folder)
        for (auto& entry : fs::recursive_directory_iterator(source)) found.push_back(entry.path());
    // The order in which a folder is walked isn't fixed; sorted, the same files give the same
    // order of entries.
    std::sort(found.begin(), found.end());
    // The destination isn't touched until the archive is complete, so an older file there survives
    // a failure half way.
    const std::string growing = destination + ".part";
    try {
        FileStream to(growing, FileMode::Create);
        if (folder) {
            PackFolder(source, found, to);
        } else {
            FileStream from(source);
            GzipCompress(from, to);
        }
        // Closed before the move, so that the last bytes are out and no open handle holds the
        // file.
        to.Close();
        Files::Move(growing, destination);
    } catch (...) {
        // By now the streams of the try block are gone, so nothing holds the unfinished file open.
        // The caller still gets the error.
        Files::Delete(growing);
        throw;
    }
}

// Returns a reference into the caller's object, so the object must live as long as the name is
// used.
template <class T>
static const std::string& NameOf(const T* object, const char* message, const char* argument) {
    if (!object) throw ArgumentError(message, argument);
    return object->FullName;
}
void Archiver::Compress(const FolderObject* source, const FileObject* destination, bool replaceExisting) {
    const std::string& from = NameOf(source, "Source directory is null.", "source");
    Compress(from, NameOf(destination, "Destination file is null.", "destination"), replaceExisting);
}
void Archiver::Compress(const FileObject* source, const FileObject* destination, bool replaceExisting) {
    const std::string& from = NameOf(source, "Source file is null.", "source");
    Compress(from, NameOf(destination, "Destination file is null.", "destination"), replaceExisting);
}
// Null is refused inside the call. An empty name is found by Unpack, on the pool, and doesn't
// throw here.
void Archiver::Decompress(const FileObject* source, const FolderObject* destination, bool overwrite) {
    const std::string& from = NameOf(source, "Source file is null.", "source");
    Decompress(from, NameOf(destination, "Destination directory is null.", "destination"), overwrite);
}

static void Unpack(const std::string& source, const std::string& destination, bool overwrite,
                   const std::function<void()>& onComplete, const std::function<void(int, int)>& onProgress) {
    if (source.empty()) throw ArgumentError("Source file path is null or empty.", "source");
    if (destination.empty()) throw ArgumentError("Destination path is null or empty.", "destination");
    if (Files::FolderExists(source))
        throw ArgumentError("Source is a directory. You need to specify the name of a zip file, instead.", "source");
    if (Files::Exists(destination))
        throw ArgumentError("Destination is not a directory. You need to specify the name of a directory, instead.",
                            "destination");
    Files::CreateFolders(destination);

    const ZipArchive archive(std::make_shared<FileStream>(source));
    const int total = int(archive.Entries().size());
    int done = 0;
    for (const ZipArchive::Entry& entry : archive.Entries()) {
        auto place = ZipArchive::PathInside(destination, entry.name);
        // Entries before this one are already unpacked and stay where they are.
        if (!overwrite && place && Files::Exists(*place)) throw IoError("There is a file already: " + *place);
        try {
            ZipArchive::ExtractInto(destination, entry.name, entry.isDirectory,
                                    [&](Stream& file) { archive.Extract(entry, file); });
        } catch (const std::exception& e) {
            // With `overwrite` a failed entry is logged and still counted: of three entries with a
            // broken second one, the progress is 1, 2 and 3 of 3.
            if (!overwrite) throw;
            Log::Error(place.value_or(entry.name));
            Log::Exception(e);
        }
        done++;
        // The numbers are captured by value, because the loop goes on counting while the posted
        // call waits for the main thread.
        if (overwrite && onProgress) PostToMain([onProgress, done, total] { onProgress(done, total); });
    }
    if (overwrite) Log::Error("Finish decompress");
    // Comes after the progress calls in the queue. An archive without entries gets here at once,
    // with no progress told.
    if (onComplete) PostToMain(onComplete);
}

void Archiver::Decompress(const std::string& source, const std::string& destination, bool overwrite,
                          std::function<void()> onComplete, std::function<void(int, int)> onProgress) {
    // Captures copies, since the caller's strings may be gone before the pool gets to them. What
    // Unpack throws comes up on the pool, not in the caller.
    RunOnPool([=] { Unpack(source, destination, overwrite, onComplete, onProgress); });
}
