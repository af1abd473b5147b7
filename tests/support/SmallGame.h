// A game without scenes and screens: a catalogue of the few rows that a test puts in, a player who has just begun, and
// the services over both.
#pragma once

#include "core/ProjectPath.h"
#include "data/Career.h"
#include "data/DataServices.h"
#include "engine/device/Device.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "support/Testing.h"

struct SmallGame {
    TestFolder folder;
    SQLite::SQLiteConnection rows{folder.File("app.db")};  // for more of them at any time
    std::shared_ptr<UserData> profile = std::make_shared<UserData>("abcdefgh");

    SmallGame() {
        using namespace Kovrel::KVS::DB;
        ProjectPath::SetFolders(folder.File("save"), ProjectFile("content"));
        engine::Device::SetPlayerFolder(folder.File("save"));
        rows.Query("pragma synchronous = off");
        CreateTables<Product, Item, Animation, Brand, Category, MetaCategory, ColorTag, FeatureTag, GeneralConfig, IAP,
                     Convertion, Deal, DealTheme, DealContent, ContestGoal, Popup, InboxMsg, Level, Career, CareerHint,
                     CareerCondition, CareerRequirement, ContestRequirementContent>();
        auto services = ServiceManager::Instance();
        services->AppDataService = std::make_shared<AppDataService>(folder.File("app.db"));
        services->CareerService = std::make_shared<CareerService>();
        services->ContestService = std::make_shared<ContestService>();
        Play(profile);
    }
    ~SmallGame() {
        engine::WaitForPool();
        engine::Loop::Reset();
        ServiceManager::Clear();
        ProjectPath::SetFolders("");
    }
    void Play(std::shared_ptr<UserData> player) {
        profile = std::move(player);
        auto services = ServiceManager::Instance();
        services->UserDataService = std::make_shared<UserDataService>(profile);
        services->LevelService->UserDataService = services->UserDataService;
    }
    template <class T>
    void Add(T row) {
        rows.Insert(row);
    }
    void Configure(const std::string& key, const std::string& value) {
        DB::GeneralConfig row;
        row.GeneralConfigId = ++configs_;
        row.Key = key;
        row.Value = value;
        Add(row);
    }

private:
    template <class... Ts>
    void CreateTables() {
        (rows.CreateTable<Ts>(), ...);
    }
    int configs_ = 0;
};
