// Copies the first bundle of clothes and pictures out of the app package, to where the resource loader keeps its files:
// on the first start much is there without a download. Each file arrives whole or not at all; one that doesn't is
// fetched by the loader when it is needed.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/run/Task.h"

class FileCopyJob {
public:
    static FileCopyJob& Instance();

    // In the app package.
    bool DirectoryExists(const std::string& path) const;
    bool FileExists(const std::string& path) const;

    // Inside the call; throws. A file of the package loses its first folder: "InitialBundle/Images/x.pvr" becomes
    // "Images/x.pvr" below the destination. One from disk keeps its path below the source.
    void CopyFile(const std::string& file, const std::string& SourcePath, const std::string& DestinationPath,
                  bool fromAssetFolder);
    // On the pool; a failure is logged, and `onComplete` is called all the same.
    void CopyFileAsync(const std::string& file, const std::string& SourcePath, const std::string& DestinationPath,
                       std::function<void()> onComplete, bool fromAssetFolder);

    // Everything below a folder, but for files whose path holds one of the ignored words. Ends with `onComplete`, also
    // when files failed; a package folder without files calls nothing.
    void CopyDirectory(const std::string& SourcePath, const std::string& DestinationPath,
                       const std::string& GetFilesPath, const std::vector<std::string>& ignoreList,
                       std::function<void(float done, float total)> onProgress, std::function<void()> onComplete);
    void CopyFilesFromDirectory(const std::string& source, const std::string& destination,
                                const std::vector<std::string>& ignoreList,
                                std::function<void(int done, int total)> onProgress, std::function<void()> onComplete);

private:
    void CopyAll(const std::vector<std::string>& files, const std::string& source, const std::string& destination,
                 const std::vector<std::string>& ignoreList, std::function<void(int, int)> onProgress,
                 std::function<void()> onComplete, bool fromAssetFolder);
};
