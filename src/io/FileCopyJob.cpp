/*
 * Copies files on the pool and counts them on the main thread. Both folder methods list their
 * files and hand them to CopyAll, which starts one CopyFileAsync for each file that isn't ignored.
 * CopyFile does the copying there, and the way back to the main thread raises a shared counter.
 * When the counter reaches the number of listed files, the caller hears of the end.
 */
#include "io/FileCopyJob.h"

#include "core/ProjectPath.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "platform/StreamingAssets.h"

using namespace engine;

FileCopyJob& FileCopyJob::Instance() {
    static FileCopyJob instance;
    return instance;
}

bool FileCopyJob::DirectoryExists(const std::string& path) const {
    return StreamingAssets::DirectoryExists(path);
}
bool FileCopyJob::FileExists(const std::string& path) const {
    return StreamingAssets::FileExists(path);
}

void FileCopyJob::CopyFile(const std::string& file, const std::string& SourcePath, const std::string& DestinationPath,
                           bool fromAssetFolder) {
    if (!fromAssetFolder) {
        // From "/data/src/x/y.png" with the source "/data/src", "/x/y.png" is left and then
        // "x/y.png", which goes below the destination.
        std::string below = Replace(file, SourcePath, "");
        if (below.starts_with('/')) below.erase(0, 1);
        return Files::Copy(file, ProjectPath::PathCombine(DestinationPath, below));
    }
    // Cuts before the first slash. Without a slash `find` gives npos, which substr would refuse
    // with an exception; the minimum turns it into the length and so into an empty rest.
    std::string below = Replace(file.substr(std::min(file.find('/'), file.size())), SourcePath, DestinationPath);
    if (below.starts_with('/') || below.starts_with('\\')) below.erase(0, 1);
    StreamingAssets::Copy(Replace(file, ProjectPath::StreamingAssetPath(), ""), Files::Join(DestinationPath, below));
}

void FileCopyJob::CopyFileAsync(const std::string& file, const std::string& SourcePath,
                                const std::string& DestinationPath, std::function<void()> onComplete,
                                bool fromAssetFolder) {
    // Works on copies of the strings, since the call returns before the pool begins.
    Run([=, this] {
        CopyFile(file, SourcePath, DestinationPath, fromAssetFolder);
    }).ThenOnMain([file, onComplete](const Task<>& copy) {
        // The failure ends here, and the callback below still runs; otherwise CopyAll would wait
        // for a count that never comes.
        if (auto error = copy.Failure()) {
            Log::Error(file);
            Log::Exception(error);
        }
        if (onComplete) onComplete();
    });
}

void FileCopyJob::CopyDirectory(const std::string& SourcePath, const std::string& DestinationPath,
                                const std::string& GetFilesPath, const std::vector<std::string>& ignoreList,
                                std::function<void(float, float)> onProgress, std::function<void()> onComplete) {
    auto files = StreamingAssets::GetFiles(GetFilesPath);
    if (files.empty()) return;
    std::function<void(int, int)> progress;
    // Wrapped only when there is something to call: a lambda around an empty function would pass
    // the test in CopyAll and then throw.
    if (onProgress) progress = [onProgress](int done, int total) { onProgress(float(done), float(total)); };
    CopyAll(files, SourcePath, DestinationPath, ignoreList, progress, std::move(onComplete), true);
}

void FileCopyJob::CopyFilesFromDirectory(const std::string& source, const std::string& destination,
                                         const std::vector<std::string>& ignoreList,
                                         std::function<void(int, int)> onProgress, std::function<void()> onComplete) {
    auto files = Files::List(source);
    // The list holds names below the source; CopyFile expects the whole path and takes the source
    // off again. An empty folder still ends with `onComplete`, through CopyAll.
    for (auto& file : files) file = Files::Join(source, file);
    CopyAll(files, source, destination, ignoreList, std::move(onProgress), std::move(onComplete), false);
}

void FileCopyJob::CopyAll(const std::vector<std::string>& files, const std::string& source,
                          const std::string& destination, const std::vector<std::string>& ignoreList,
                          std::function<void(int, int)> onProgress, std::function<void()> onComplete,
                          bool fromAssetFolder) {
    // A word counts anywhere in the path: "tmp" leaves out "a/tmp/x.png" as well as "a/tmpfile".
    auto ignored = [&](const std::string& file) {
        return std::any_of(ignoreList.begin(), ignoreList.end(),
                           [&](const std::string& word) { return file.find(word) != std::string::npos; });
    };
    auto finish = [onComplete] {
        Log::Error("Finish copy");
        if (onComplete) onComplete();
    };
    // Counted on the main thread only.
    auto done = std::make_shared<int>(0);
    int total = int(files.size());
    // Holds everything by value, because it runs long after CopyAll has returned. With five files
    // of which two are ignored, the copies count 3, 4 and 5, and the one that reaches 5 finishes.
    auto copied = [=] {
        ++*done;
        if (onProgress) onProgress(*done, total);
        if (*done == total) finish();
    };
    std::vector<std::string> wanted;
    for (const std::string& file : files) {
        if (!ignored(file)) {
            wanted.push_back(file);
        } else {
            // Ignored files count as done before the first copy starts, so the progress can still
            // reach the total.
            ++*done;
            if (onProgress) onProgress(*done, total);
        }
    }
    // Without a copy nobody would reach the total, so the end is told here, inside the call.
    if (wanted.empty()) return finish();
    for (const std::string& file : wanted) CopyFileAsync(file, source, destination, copied, fromAssetFolder);
}
