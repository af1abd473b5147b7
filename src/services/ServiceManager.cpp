#include "services/ServiceManager.h"

#include "core/BuildInfo.h"
#include "core/UserPreferenceService.h"
#include "services/AppDataService.h"
#include "services/AppsFlyerService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/FirebaseAuthService.h"
#include "services/FirebaseCrashlyticsService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/FirebaseStorageService.h"
#include "services/LevelService.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"

static std::shared_ptr<ServiceManager> instance;
static std::recursive_mutex instanceLock;  // rows ask from workers too

// Each service is ready before the next one is made. The ones still to be built have their places here: ads before the
// preferences, the inbox before the statistics, notifications, deals, purchases and polls before the levels.
ServiceManager::ServiceManager() {
    FirebaseRemoteConfigService = std::make_shared<::FirebaseRemoteConfigService>();
    FirebaseStorageService = std::make_shared<::FirebaseStorageService>();
    FirebaseDatabaseService = std::make_shared<::FirebaseDatabaseService>();
    FirebaseAuthService = std::make_shared<::FirebaseAuthService>();
    FirebaseCrashlyticsService = std::make_shared<::FirebaseCrashlyticsService>();
    UserPreferenceService = std::make_shared<::UserPreferenceService>();
    StatisticsService = std::make_shared<::StatisticsService>();
    StatisticsService->Init();
    LevelService = std::make_shared<::LevelService>();
    AppsFlyerService = std::make_shared<::AppsFlyerService>();
    AppsFlyerService->Init(BuildManager::Instance ? BuildManager::Instance->BuildInfo->AppsFlyerId : "", "");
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
