// The registry of all services: screens and rows reach them here. Made on first use, with the services in a fixed
// order.
#pragma once

#include "core/UserPreferenceService.h"
#include "data/DataServices.h"
#include "data/LocalizationService.h"
#include "services/FirebaseServices.h"
#include "services/LevelService.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"

class AppDataService;

class ServiceManager : public Kovrel::KVS::DataServices {
public:
    static std::shared_ptr<ServiceManager> Instance();
    static bool Exists();
    static void Clear();  // the next Instance() makes a new one with new services

    std::shared_ptr<::StatisticsService> StatisticsService = std::make_shared<::StatisticsService>();
    std::shared_ptr<::FirebaseCrashlyticsService> FirebaseCrashlyticsService =
        std::make_shared<::FirebaseCrashlyticsService>();
    std::shared_ptr<::FirebaseRemoteConfigService> FirebaseRemoteConfigService =
        std::make_shared<::FirebaseRemoteConfigService>();
    std::shared_ptr<::FirebaseStorageService> FirebaseStorageService = std::make_shared<::FirebaseStorageService>();
    std::shared_ptr<::UserDataService> UserDataService = std::make_shared<::UserDataService>();
    std::shared_ptr<::LevelService> LevelService = std::make_shared<::LevelService>();
    std::shared_ptr<::UserPreferenceService> UserPreferenceService = std::make_shared<::UserPreferenceService>();
    // Set once the start-up has their files.
    std::shared_ptr<::AppDataService> AppDataService;
    std::shared_ptr<Kovrel::KVS::Localization::LocalizationService> LocalizationService;

    std::shared_ptr<Kovrel::KVS::IAppDataService> Catalogue() override { return nullptr; }
    std::shared_ptr<Kovrel::KVS::ICareerService> Careers() override { return nullptr; }
    std::shared_ptr<Kovrel::KVS::IUserDataService> Player() override { return nullptr; }
    std::shared_ptr<Kovrel::KVS::Localization::LocalizationService> Texts() override { return LocalizationService; }
    std::string GetPreference(const std::string& key) override { return UserPreferenceService->GetString(key); }
    engine::DateTime CurrentTime() override { return engine::DateTime::UtcNow(); }
    bool DebugMode() override;
};
