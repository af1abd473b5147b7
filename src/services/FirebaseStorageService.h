// Downloads files from the cloud's storage: the catalogue and the languages, when the build says that they come from
// there.
#pragma once

#include "platform/CloudStorage.h"

class FirebaseStorageService {
public:
    struct StorageReference {
        std::string Path;
    };

    FirebaseStorageService();

    StorageReference CreateReference(const std::string& path) const { return {path}; }
    // The file takes its place below the save folder once it is whole. `result` gets the ended task, failed or not.
    // Both callbacks run on other threads than the main one.
    void Download(const StorageReference& reference, const std::string& savePath,
                  std::function<void(const DownloadState&)> update,
                  std::function<void(const engine::Task<>&)> result) const;

private:
    std::shared_ptr<CloudStorage> storage_;
};
