#include "services/DatabaseDownload.h"

#include "core/AppMode.h"
#include "core/BuildInfo.h"
#include "core/ProjectPath.h"
#include "core/UIThreadDispatcher.h"
#include "data/LocalizationService.h"
#include "engine/file/Files.h"
#include "io/ResourcesManager.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/FirebaseStorageService.h"
#include "services/ServiceManager.h"

using namespace engine;

std::string DatabaseDownload::RequiredVersion() {
    using Tag = FirebaseRemoteConfigService::Tag;
    auto mode = AppMode::Current();
    return ServiceManager::Instance()->FirebaseRemoteConfigService->GetConfigValueByTag(
        mode.DebugMode   ? Tag::DEVELOPMENT_APP_DB_VERSION
        : mode.CheatMode ? Tag::PRERELEASE_APP_DB_VERSION
                         : Tag::REQUIRED_APP_DB_VERSION);
}

void DatabaseDownload::Refresh(const std::string& version, std::function<void()> done) {
    auto& resources = ResourcesManager::Instance;
    std::vector<std::string> names;
    if (ProjectPath::IsTestLocation(BuildManager::Instance->BuildInfo->LoadLocation)) {
        names.push_back("appdb/" + version + "/" + ProjectPath::APP_DB);
        for (auto& language : Kovrel::KVS::Localization::LocalizationService::SupportLanguages()) {
            names.push_back("appdb/" + version + "/" + language.Tag + "/" + ProjectPath::LANGUAGE_DB);
        }
        std::erase_if(names, [&](const std::string& name) { return !resources->Exists(name); });
    }
    if (names.empty()) return done();
    auto left = std::make_shared<size_t>(names.size());
    for (const std::string& name : names) {
        auto checked = [left, done] {
            if (--*left == 0) done();
        };
        auto request = HttpRequest::Create(
            resources->SourcePath + name, HttpMethod::Get, [name, checked](HttpRequest&, HttpResponse& response) {
                auto changed = DateTime::TryParse(response.GetFirstHeaderValue("Last-Modified").value_or(""));
                auto& resources = ResourcesManager::Instance;
                if (response.StatusCode != 200 || !changed || !response.Data || !resources) return checked();
                // The old one stays until the new one is stored.
                resources->CreateMemoryStream(resources->GetLocalPath(name), response.Data, changed)
                    .ThenOnMain([checked](auto&) { checked(); });
            });
        request->LargestBody = ResourcesManager::LargestFile;
        request->AddHeader("If-Modified-Since", Files::WriteTime(resources->GetLocalPath(name)).ToHttp());
        request->Send();
    }
}

std::shared_ptr<HttpRequest> DatabaseDownload::Start(const std::string& name,
                                                     std::function<void(const DownloadState&)> progress,
                                                     std::function<void(bool)> arrived) {
    switch (BuildManager::Instance->BuildInfo->LoadLocation) {
        case LoadLocation::FIREBASE: {
            auto& storage = ServiceManager::Instance()->FirebaseStorageService;
            storage->Download(storage->CreateReference(name), "", std::move(progress),
                              [arrived](const Task<>& download) {
                                  UIThreadDispatcher::EnqueueOnMainThread(
                                      [arrived, success = download.Succeeded()] { arrived(success); });
                              });
            return nullptr;
        }
        case LoadLocation::FIREBASE_TEST:
            return nullptr;
        default:
            return ResourcesManager::Instance->LoadOrFail(name, std::move(arrived),
                                                          [progress](auto&, int64_t done, int64_t total) {
                                                              progress({done, total});
                                                          });
    }
}
