// The registry of all services: screens and rows reach them here. Made on first use; starting the game over drops it
// with everything in it.
//
//   ServiceManager::Instance()->UserPreferenceService->GetString("UserId");
#pragma once

#include "data/DataServices.h"
#include "services/LaterService.h"

class AdMobService;
class AppDataService;
class AppsFlyerService;
class CareerService;
class ContestService;
class DealService;
class FirebaseAuthService;
class FirebaseCrashlyticsService;
class FirebaseDatabaseService;
class FirebaseRemoteConfigService;
class FirebaseStorageService;
class IAPService;
class InBoxService;
class LevelService;
class MobileNotificationService;
class PolljoyService;
class StatisticsService;
class UserDataService;
class UserPreferenceService;

class ServiceManager {
public:
    static std::shared_ptr<ServiceManager> Instance();
    static bool Exists();
    static void Clear();  // the next Instance() makes a new one with new services

    std::shared_ptr<::FirebaseRemoteConfigService> FirebaseRemoteConfigService;
    std::shared_ptr<::FirebaseStorageService> FirebaseStorageService;
    std::shared_ptr<::FirebaseDatabaseService> FirebaseDatabaseService;
    std::shared_ptr<::FirebaseAuthService> FirebaseAuthService;
    std::shared_ptr<::FirebaseCrashlyticsService> FirebaseCrashlyticsService;
    std::shared_ptr<::AdMobService> AdMobService;
    std::shared_ptr<::UserPreferenceService> UserPreferenceService;
    std::shared_ptr<::InBoxService> InBoxService;
    std::shared_ptr<::StatisticsService> StatisticsService;
    std::shared_ptr<::MobileNotificationService> MobileNotificationService;
    std::shared_ptr<::DealService> DealService;
    std::shared_ptr<::IAPService> IAPService;
    std::shared_ptr<::PolljoyService> PolljoyService;
    std::shared_ptr<::LevelService> LevelService;
    std::shared_ptr<::AppsFlyerService> AppsFlyerService;

    // Set by the loading screen once their data is there, and the texts again with every change of language.
    LaterService<::AppDataService> AppDataService;
    LaterService<::UserDataService> UserDataService;
    LaterService<::CareerService> CareerService;
    LaterService<::ContestService> ContestService;
    LaterService<Kovrel::KVS::Localization::LocalizationService> LocalizationService;

    ServiceManager();
};
