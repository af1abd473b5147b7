#include "services/DatabaseDownload.h"

#include "core/BuildInfo.h"
#include "core/GameManager.h"
#include "core/UIThreadDispatcher.h"
#include "io/ResourcesManager.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/FirebaseStorageService.h"
#include "services/ServiceManager.h"

using namespace engine;

std::string DatabaseDownload::RequiredVersion() {
    using Tag = FirebaseRemoteConfigService::Tag;
    auto& game = GameManager::Instance;
    return ServiceManager::Instance()->FirebaseRemoteConfigService->GetConfigValueByTag(
        game && game->DebugMode   ? Tag::DEVELOPMENT_APP_DB_VERSION
        : game && game->CheatMode ? Tag::PRERELEASE_APP_DB_VERSION
                                  : Tag::REQUIRED_APP_DB_VERSION);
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
            return ResourcesManager::Instance->Load(name, std::move(arrived),
                                                    [progress](auto&, int64_t done, int64_t total) {
                                                        progress({done, total});
                                                    });
    }
}
