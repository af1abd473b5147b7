// The cloud's services that the application object needs. For now without a cloud behind them.
#pragma once

#include <functional>

#include "core/BuildInfo.h"
#include "engine/run/Task.h"

class FirebaseCrashlyticsService {
public:
    void Log(const std::string& text) { lines.push_back(text); }
    void LogException(const std::exception& error) { lines.push_back(std::string("exception: ") + error.what()); }

    std::vector<std::string> lines;
};

class FirebaseRemoteConfigService {
public:
    enum class Tag {
        REQUIRED_APP_DB_VERSION = 0,
        PRERELEASE_APP_DB_VERSION = 1,
        DEVELOPMENT_APP_DB_VERSION = 2,
        SELECTED_LANGUAGE = 4
    };
    std::string GetConfigValueByTag(Tag) { return BuildManager::Instance->BuildInfo->EditorDatabaseVersion; }
    std::string GetMapperValueByTag(Tag tag) {
        return tag == Tag::SELECTED_LANGUAGE ? "selected_language" : "required_appdb_version";
    }
};

struct DownloadState {
    int64_t BytesTransferred = 0, TotalByteCount = 0;
};

class FirebaseStorageService {
public:
    struct StorageReference {
        std::string Path;
    };
    StorageReference CreateReference(const std::string& path) { return {path}; }
    // `result` gets the ended task, on any thread.
    void Download(const StorageReference& reference, const std::string& /*savePath*/,
                  const std::function<void(const DownloadState&)>& /*update*/,
                  const std::function<void(const engine::Task<>&)>& result) {
        engine::Run([reference] {
            throw engine::IoError("There is no cloud storage for " + reference.Path);
        }).Then(result);
    }
};
