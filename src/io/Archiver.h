// Packs a folder into a zip archive or a single file into gzip data, and unpacks archives in the background. For tools;
// the game itself doesn't pack.
#pragma once

#include <functional>
#include <string>

class Archiver {
public:
    // As tools pass them on; none is refused by name.
    struct FileObject {
        std::string FullName;
    };
    struct FolderObject {
        std::string FullName;
    };

    static constexpr const char* Extension = ".zip";

    // Inside the call; throws. A single file becomes gzip data, whatever the destination is called; archives and hidden
    // files are left alone. What was there stays unless `replaceExisting` is set.
    static void Compress(const std::string& source, const std::string& destination, bool replaceExisting);

    static void Compress(const FolderObject* source, const FileObject* destination, bool replaceExisting);
    static void Compress(const FileObject* source, const FileObject* destination, bool replaceExisting);

    // Returns at once. With `overwrite` an entry that fails is logged and the others go on; without it the first file
    // that exists ends the work, and then nothing is called. Callbacks run on the main thread.
    static void Decompress(const std::string& source, const std::string& destination, bool overwrite,
                           std::function<void()> onComplete = nullptr,
                           std::function<void(int done, int total)> onProgress = nullptr);
    static void Decompress(const FileObject* source, const FolderObject* destination, bool overwrite);
};
