// The registry of all services: screens and rows reach them here. Made on first use; starting the game over drops it
// with everything in it.
//
//   ServiceManager::Instance()->UserPreferenceService->GetString("UserId");
#pragma once

#include "data/DataServices.h"
#include "services/LaterService.h"

class AppDataService;
class FirebaseCrashlyticsService;
class FirebaseRemoteConfigService;
class FirebaseStorageService;
class LevelService;
class StatisticsService;
class UserDataService;
class UserPreferenceService;

class ServiceManager : public Kovrel::KVS::DataServices {
public:
    static std::shared_ptr<ServiceManager> Instance();
    static bool Exists();
    static void Clear();  // the next Instance() makes a new one with new services

    std::shared_ptr<::FirebaseRemoteConfigService> FirebaseRemoteConfigService;
    std::shared_ptr<::FirebaseStorageService> FirebaseStorageService;
    std::shared_ptr<::FirebaseCrashlyticsService> FirebaseCrashlyticsService;
    std::shared_ptr<::UserPreferenceService> UserPreferenceService;
    std::shared_ptr<::StatisticsService> StatisticsService;
    std::shared_ptr<::LevelService> LevelService;

    // Set by the loading screen once their data is there, and the texts again with every change of language.
    LaterService<::AppDataService> AppDataService;
    LaterService<::UserDataService> UserDataService;
    LaterService<Kovrel::KVS::Localization::LocalizationService> LocalizationService;

    ServiceManager();

    std::shared_ptr<Kovrel::KVS::IAppDataService> Catalogue() override { return nullptr; }
    std::shared_ptr<Kovrel::KVS::ICareerService> Careers() override { return nullptr; }
    std::shared_ptr<Kovrel::KVS::IUserDataService> Player() override { return nullptr; }
    std::shared_ptr<Kovrel::KVS::Localization::LocalizationService> Texts() override { return LocalizationService; }
    std::string GetPreference(const std::string& key) override;
    engine::DateTime CurrentTime() override;
    bool DebugMode() override;
};
