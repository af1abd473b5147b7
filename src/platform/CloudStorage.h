// The cloud's file storage, which serves the catalogue and the languages to builds that load from there.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/run/Task.h"

struct DownloadState {
    int64_t BytesTransferred = 0, TotalByteCount = 0;
};

class CloudStorage {
public:
    static std::shared_ptr<CloudStorage> Open(const std::string& bucket);

    virtual ~CloudStorage() = default;
    // `file` takes its place once it is whole; a download that fails leaves what was there. Both the progress and the
    // end arrive on threads of the storage's own.
    virtual engine::Task<> Download(const std::string& path, const std::string& file,
                                    std::function<void(const DownloadState&)> progress) = 0;
};
