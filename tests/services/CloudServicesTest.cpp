/*
 * Tries the remote settings, file downloads and the restart of the services, with files under
 * save/Cloud playing the part of the server. A test writes the answer it wants as a file, calls
 * the service, and then steps the loop or waits for the pool, because results come through
 * callbacks and not from the call itself. The cases of one loop share a single service, so each
 * starts from what the one before left behind, and their order matters.
 */
#include "core/AppMode.h"
#include "core/UserPreferenceService.h"
#include "engine/base/Errors.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/FirebaseStorageService.h"
#include "services/ServicesTesting.h"

using namespace engine;

namespace {

struct Cloud : ServicesTest {
    std::string CloudFile(const std::string& name) { return folder.File("save/Cloud/" + name); }
};

struct RemoteSettings : Cloud {
    using Tag = FirebaseRemoteConfigService::Tag;
    FirebaseRemoteConfigService config;

    // Gives the status of one fetch, or nothing if no answer came within the five steps. The
    // checks make sure the callback doesn't run inside Init and doesn't run twice.
    std::optional<RemoteConfig::FetchStatus> Fetch() {
        std::optional<RemoteConfig::FetchStatus> ended;
        config.Init([&](auto status) {
            EXPECT_FALSE(ended);
            ended = status;
            // Read inside the callback on purpose: new values must already count when the caller
            // is told.
            coinsThen = config.GetConfigValueByTag(Tag::INITIAL_COINS);
        });
        EXPECT_FALSE(ended);
        for (int i = 0; i < 5; ++i) Loop::Step(0.01);
        return ended;
    }
    std::string coinsThen;
};

TEST_F(RemoteSettings, AreReadAgainAndCountOnceActivated) {
    using enum RemoteConfig::FetchStatus;
    EXPECT_EQ(config.GetConfigValueByTag(Tag::INITIAL_COINS), "");
    EXPECT_EQ(Fetch(), Success);
    EXPECT_EQ(coinsThen, "2000");
    struct Case {
        const char* file;
        RemoteConfig::FetchStatus status;
        const char* coins;
        const char* logged;
    };
    // The failed and pending fetches keep the 150.9 of the first case. The empty object is a
    // success that replaces the whole set, so the coins are gone afterwards.
    for (const Case& c : {Case{R"({"Values": {"initial_coins": 150.9}})", Success, "150.9", ""},
                          Case{R"({"Fetch": "Throttled", "Values": {"initial_coins": "1"}})", Failure, "150.9",
                               "Fetch throttled until 20"},
                          Case{R"({"Fetch": "Error"})", Failure, "150.9", "Fetch failed for unknown reason"},
                          Case{"{\n \"Fetch\" ", Failure, "150.9", "Fetch fail: "},
                          Case{R"({"Fetch": "Pending"})", Pending, "150.9", ""}, Case{"{}", Success, "", ""}}) {
        Files::Write(CloudFile("remote-settings.json"), std::string_view(c.file));
        log = "";
        EXPECT_EQ(Fetch(), c.status) << c.file;
        EXPECT_EQ(coinsThen, c.coins) << c.file;
        // Only the start of the message is compared; a case without a message demands an empty
        // log.
        EXPECT_TRUE(*c.logged ? log.starts_with(c.logged) : log.empty()) << log;
    }
}

TEST_F(RemoteSettings, TheGameShipsAValueForEachKey) {
    Fetch();
    // Walks the enum by number up to this tag, so a tag added behind it goes unchecked until the
    // bound is moved.
    for (int tag = 0; tag <= int(Tag::ADS_GEMS_WAITING_SECONDS); ++tag) {
        EXPECT_NE(config.GetConfigValueByTag(Tag(tag)), "") << config.GetMapperValueByTag(Tag(tag));
    }
    EXPECT_EQ(config.GetMapperValueByTag(Tag::SELECTED_LANGUAGE), "selected_language");
    EXPECT_EQ(config.GetConfigValueByTag(Tag::REQUIRED_APP_DB_VERSION), "1");
    // The flag is global and changes which value the same tag gives, 7 instead of 1, so it is put
    // back below for later tests.
    AppMode::IsEditor = true;
    EXPECT_EQ(config.GetConfigValueByTag(Tag::REQUIRED_APP_DB_VERSION), "7");
    EXPECT_EQ(config.GetConfigValueByTag(Tag::DEVELOPMENT_APP_DB_VERSION), "1");
    AppMode::IsEditor = false;
}

TEST_F(Cloud, ADownloadTakesItsPlaceWhole) {
    std::string database(600'000, 'x'), place = folder.File("save/appdb/1/app.db");
    Files::Write(CloudFile("storage/appdb/1/app.db"), database);
    // This file really exists where "../../private" leads from the storage folder, so that case
    // must fail because the path climbs out, not because nothing is there.
    Files::Write(folder.File("save/private"), std::string_view("the player's own"));
    FirebaseStorageService storage;
    struct Case {
        const char* path;
        TaskState state;
    };
    for (const Case& c : {Case{"appdb/2/app.db", TaskState::Faulted}, Case{"../../private", TaskState::Faulted},
                          Case{"appdb/1/app.db", TaskState::Completed}, Case{"appdb/2/app.db", TaskState::Faulted}}) {
        std::vector<DownloadState> progress;
        std::optional<TaskState> ended;
        log = "";
        storage.Download(
            storage.CreateReference(c.path), place,
            [&](const DownloadState& state) {
                // The target may not appear while pieces are still arriving, so nobody can open
                // half a database.
                EXPECT_FALSE(Files::Exists(place));
                progress.push_back(state);
            },
            [&](const Task<>& download) { ended = download.State(); });
        // The callbacks write to locals of this turn, so the download has to be over before they
        // are read or go away.
        WaitForPool();
        EXPECT_EQ(ended, c.state) << c.path;
        EXPECT_EQ(progress.size(), c.state == TaskState::Completed ? 3u : 0u);
        EXPECT_TRUE(log.ends_with("Complete\n"));
        EXPECT_EQ(log.find("has no file") != std::string::npos, progress.empty()) << log;
    }
    EXPECT_EQ(Files::ReadText(place), database);  // the later failure took nothing away
    // The list also shows that no partial file is left beside the finished one.
    EXPECT_EQ(Files::List(folder.File("save/appdb")), std::vector<std::string>{"1/app.db"});
}

TEST_F(ServicesTest, StartingOverMakesTheServicesAnew) {
    auto services = ServiceManager::Instance();
    EXPECT_EQ(ServiceManager::Instance(), services);
    EXPECT_THROW(*services->UserDataService, InvalidOperationError);  // asked before the start has made it
    services->UserPreferenceService->SetString("UserId", "me");
    ServiceManager::Clear();
    EXPECT_NE(ServiceManager::Instance(), services);
    EXPECT_NE(ServiceManager::Instance()->FirebaseRemoteConfigService, services->FirebaseRemoteConfigService);
    // Preferences outlive the services: what was set before Clear is read back through the new
    // manager.
    EXPECT_EQ(ServiceManager::Instance()->UserPreferenceService->GetString("UserId"), "me");
}

}  // namespace
