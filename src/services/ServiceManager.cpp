#include "services/ServiceManager.h"

#include "game/GameManager.h"
#include "core/UserPreferenceService.h"
#include "services/FirebaseCrashlyticsService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/FirebaseStorageService.h"
#include "services/LevelService.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"

static std::shared_ptr<ServiceManager> instance;

// Each service is ready before the next one is made. The ones still to be built have their places here: the cloud's
// profiles and sign-in after its storage, ads before the preferences, the inbox before the statistics, notifications,
// deals, purchases and polls before the levels, attribution at the end.
ServiceManager::ServiceManager() {
    FirebaseRemoteConfigService = std::make_shared<::FirebaseRemoteConfigService>();
    FirebaseStorageService = std::make_shared<::FirebaseStorageService>();
    FirebaseCrashlyticsService = std::make_shared<::FirebaseCrashlyticsService>();
    UserPreferenceService = std::make_shared<::UserPreferenceService>();
    StatisticsService = std::make_shared<::StatisticsService>();
    LevelService = std::make_shared<::LevelService>();
}

std::shared_ptr<ServiceManager> ServiceManager::Instance() {
    if (!instance) {
        instance = std::make_shared<ServiceManager>();
        DataServices::Use(instance);
    }
    return instance;
}
bool ServiceManager::Exists() {
    return instance != nullptr;
}
void ServiceManager::Clear() {
    instance = nullptr;
}

std::string ServiceManager::GetPreference(const std::string& key) {
    return UserPreferenceService->GetString(key);
}
engine::DateTime ServiceManager::CurrentTime() {
    return TimeManager::Instance ? TimeManager::Instance->CurrentTime() : engine::DateTime::UtcNow();
}
bool ServiceManager::DebugMode() {
    return GameManager::Instance && GameManager::Instance->DebugMode;
}
