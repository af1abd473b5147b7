// Fetches the catalogue and the texts of a language from where this build gets them: the asset host or the cloud's
// storage. The loading screen and the change of language use it.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/net/HttpRequest.h"
#include "platform/CloudStorage.h"

struct DatabaseDownload {
    // Of the catalogue: that for everybody, for testers or for developers.
    static std::string RequiredVersion();

    // Designers change the data sheets under one version. A developer's build asks the asset host about the databases
    // that it keeps and replaces those that have changed. Players' builds go on at once.
    static void Refresh(const std::string& version, std::function<void()> done);

    // `arrived` hears on the main thread whether the file is in its place below the save folder; `progress` may run on
    // another thread. Returns the request to the asset host, if there is one. The test project of the cloud has no
    // databases.
    static std::shared_ptr<engine::HttpRequest> Start(const std::string& name,
                                                      std::function<void(const DownloadState&)> progress,
                                                      std::function<void(bool success)> arrived);
};
