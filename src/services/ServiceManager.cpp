#include "services/ServiceManager.h"

#include "core/BuildInfo.h"
#include "core/UserPreferenceService.h"
#include "services/AdMobService.h"
#include "services/AppDataService.h"
#include "services/AppsFlyerService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/DealService.h"
#include "services/FirebaseAuthService.h"
#include "services/FirebaseCrashlyticsService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/FirebaseStorageService.h"
#include "services/IAPService.h"
#include "services/InBoxService.h"
#include "services/LevelService.h"
#include "services/MobileNotificationManager.h"
#include "services/MobileNotificationService.h"
#include "services/PolljoyService.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"

static std::shared_ptr<ServiceManager> instance;
static std::recursive_mutex instanceLock;  // rows ask from workers too

// Each service is ready before the next one is made.
ServiceManager::ServiceManager() {
    const BuildInfo build = BuildManager::Instance ? *BuildManager::Instance->BuildInfo : BuildInfo();
    FirebaseRemoteConfigService = std::make_shared<::FirebaseRemoteConfigService>();
    FirebaseStorageService = std::make_shared<::FirebaseStorageService>();
    FirebaseDatabaseService = std::make_shared<::FirebaseDatabaseService>();
    FirebaseAuthService = std::make_shared<::FirebaseAuthService>();
    FirebaseCrashlyticsService = std::make_shared<::FirebaseCrashlyticsService>();
    AdMobService = std::make_shared<::AdMobService>();
    AdMobService->Init(build.AdMobAppId, build.AdmobAdUnitIdInfo);
    UserPreferenceService = std::make_shared<::UserPreferenceService>();
    InBoxService = std::make_shared<::InBoxService>();
    StatisticsService = std::make_shared<::StatisticsService>();
    StatisticsService->Init();
    auto& notifications = MobileNotificationManager::Instance;
    MobileNotificationService = std::make_shared<::MobileNotificationService>(
        notifications ? notifications->GameNotificationsManager : nullptr);
    DealService = std::make_shared<::DealService>();
    IAPService = std::make_shared<::IAPService>();
    PolljoyService = std::make_shared<::PolljoyService>();
    LevelService = std::make_shared<::LevelService>();
    AppsFlyerService = std::make_shared<::AppsFlyerService>();
    AppsFlyerService->Init(build.AppsFlyerId, "");
}

std::shared_ptr<ServiceManager> ServiceManager::Instance() {
    std::lock_guard hold(instanceLock);
    if (!instance) instance = std::make_shared<ServiceManager>();
    return instance;
}
bool ServiceManager::Exists() {
    std::lock_guard hold(instanceLock);
    return instance != nullptr;
}
// What the player did last is written before the new start reads it.
void ServiceManager::Clear() {
    std::unique_lock hold(instanceLock);
    auto old = std::exchange(instance, nullptr);
    hold.unlock();
    if (old) old->FirebaseDatabaseService->Flush();
}
