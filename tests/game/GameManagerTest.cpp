#include "game/GameManager.h"

#include "core/AndroidBridge.h"
#include "core/ProjectPath.h"
#include "core/Settings.h"
#include "core/SystemInfo.h"
#include "core/UIThreadDispatcher.h"
#include "core/UIThreadDispatcherRunner.h"
#include "core/UserPreferenceService.h"
#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "engine/device/StoredSettings.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "engine/scene/Scene.h"
#include "io/ResourcesManager.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/GameScreens.h"
#include "services/LevelService.h"
#include "services/NetworkManager.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "support/ScriptedServer.h"
#include "support/Testing.h"

using namespace engine;

namespace {

struct Game : testing::Test {
    TestFolder folder;
    std::string log;
    GameScreens& screens = GameScreens::Get();

    Game() {
        ProjectPath::SetFolders(folder.File("save"), folder.File("content"));
        Files::CreateFolders(folder.File("save"));
        Device::SetPlayerFolder(folder.File("save"));
        Settings::Open(ProjectFile("content/settings.json"));
        screens = {};
        screens.OpenLoadingScreen = [this] { log += "loading "; };
        screens.CloseLoadingScreen = [this] { log += "close-loading "; };
        screens.OpenDebugPanel = [this] { log += "debug "; };
        screens.OpenUnstableNetwork = [this](auto, auto loaded) {
            log += "unstable ";
            loaded();
        };
        screens.CloseUnstableNetwork = [this] { log += "stable "; };
        screens.OpenNotEnoughCurrency = [this](CurrencyType type, int cost) {
            log += Format("not-enough-{0}-{1} ", type, cost);
        };
        screens.OpenPopup = [this](const std::string& title, const std::string&, const GameScreens::Button& button) {
            log += title + "/" + button.Label + " ";
            popup = button.OnClick;
        };
        screens.ClearContestLists = [this] { log += "clear-contests "; };
        screens.LoadFirstScene = [this] { Scene::Load([this] { Build(); }); };
    }
    ~Game() override {
        Loop::Reset();
        ServiceManager::Clear();
        screens = {};
        ProjectPath::SetFolders("");
    }
    void Build(bool active = true) {
        Scene::Building scene;
        SceneObject::Create("Dispatcher").AddComponent<UIThreadDispatcherRunner>();
        SceneObject::Create("Build").AddComponent<BuildManager>();
        SceneObject::Create("Network").AddComponent<NetworkManager>();
        SceneObject::Create("Time").AddComponent<TimeManager>();
        SceneObject::Create("Resources").AddComponent<ResourcesManager>();
        auto& game = SceneObject::Create("Game").AddComponent<GameManager>();
        game.Activiate = active;
    }
    GameManager& The() { return *GameManager::Instance; }
    void Frames(int count = 1) {
        for (; count > 0; --count) Loop::Step(0.1);
    }
    std::string Said() { return std::exchange(log, ""); }
    std::function<void()> popup;
};

TEST_F(Game, OpensItsLoadingScreenWhenItIsActivated) {
    Build(false);
    The().DebugMode = true;
    The().PerformanceOverlay = &SceneObject::Create("Overlay");
    The().DelayFrame(1, [this] { log += "delayed "; });
    Frames();
    EXPECT_EQ(Said(), "debug ");
    The().Activiate = true;  // late, and delays work all the same
    Frames();
    EXPECT_EQ(Said(), "delayed loading ");
    EXPECT_TRUE(The().HasTriggeredStartGame);
    EXPECT_FALSE(The().TimeString.empty());
    Frames();
    EXPECT_EQ(Said(), "");
}

TEST_F(Game, DelaysEndInTheirFrame) {
    Build();
    Frames();
    Said();
    The().DelayFrame(3, [this] { log += "3 "; });
    The().DelayFrame(0, [this] {
        log += "0 ";
        The().DelayFrame(0, [this] { log += "inner "; });
    });
    The().DelayFrame(-1, [] { throw Error("a delayed call that fails"); });
    The().DelayFrame(1, [this] { log += "1 "; });
    The().Delay(0, [this] { log += "now "; });
    The().Delay(0.35f, [this] { log += "0.35s "; });
    EXPECT_EQ(Said(), "now ");
    std::vector<std::string> frames;
    for (int i = 0; i < 5; ++i) {
        Frames();
        frames.push_back(Said());
    }
    EXPECT_EQ(frames, (std::vector<std::string>{"0 1 ", "inner ", "3 ", "0.35s ", ""}));
}

TEST_F(Game, CallsThePauseActionOfEachId) {
    Build();
    for (std::string id : {"a", "b", "a"}) {
        The().AddOnAppcationPauseAction(id, [this, id] { log += "pause-" + id + " "; });
        The().AddOnAppcationReturnAction(id, [this, id] { log += "return-" + id + " "; });
    }
    The().AddOnAppcationPauseAction("bad", [] { throw Error("one that fails"); });
    The().AddOnAppcationPauseAction("none", nullptr);
    The().AddOnAppcationPauseAction("c", [this] { log += "c "; });
    Loop::Pause(true);
    EXPECT_EQ(Said(), "pause-a pause-b c ");
    Loop::Pause(false);
    EXPECT_EQ(Said(), "return-a return-b ");
}

TEST_F(Game, FiltersTheAnswersOfTheContestServer) {
    ScriptedServer server([](const ScriptedServer::Connection& to, const std::string& path, const std::string&) {
        if (path == "/silent") return to.WaitForHangUp(), false;
        to.Answer(path.substr(1) + " Status", "", "x");
        return true;
    });
    Build();
    Frames();
    auto& statistics = *ServiceManager::Instance()->StatisticsService;
    struct Case {
        const char* path;
        bool abort, passes;
        const char* said;
        const char* event;  // its type
    };
    for (const Case& c :
         {Case{"/200", false, true, "stable ", ""}, Case{"/304", false, true, "", ""},
          Case{"/404", false, false, "", "HTTPRequestStates.Finished"},
          Case{"/500", false, false, "", "HTTPRequestStates.Finished"}, Case{"/silent", false, false, "", ""},
          Case{"/200", true, false, "", ""}, Case{"refused", false, false, "", "HTTPRequestStates.Error"}}) {
        The().ShowUnstableNetworkIcon();
        The().ShowUnstableNetworkIcon();
        Said();
        statistics.EventName = "";
        std::optional<bool> passed;
        std::string url = c.path[0] == '/' ? server.Url(c.path) : "http://127.0.0.1:1/";
        auto request = HttpRequest::Create(url, HttpMethod::Get, [&](HttpRequest& done, HttpResponse& response) {
            passed = NetworkManager::Instance->NetworkHandler("action", &done, &response);
        });
        request->Timeout = 0.2;
        request->Send();
        EXPECT_TRUE(NetworkManager::Instance->NetworkHandler("action", request.get(), &request->Response()));
        if (c.abort) request->Abort();
        while (!passed) {
            Frames();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        Frames();
        EXPECT_EQ(*passed, c.passes) << c.path;
        EXPECT_EQ(Said(), c.said) << c.path;
        ASSERT_EQ(statistics.EventName == "networkFail", *c.event != 0) << c.path;
        if (*c.event) {
            EXPECT_EQ(statistics.EventParameter.At("Type").ToText(), c.event);
            EXPECT_EQ(statistics.EventParameter.At("Uri").ToText(), url);
        }
    }
    EXPECT_FALSE(NetworkManager::Instance->NetworkHandler("action", nullptr, nullptr));
}

TEST_F(Game, FailuresReachTheCrashReports) {
    Build();
    Frames();
    engine::Log::Error("before there are services");
    EXPECT_FALSE(ServiceManager::Exists());
    auto reports = [file = folder.File("save/Cloud/crash-reports.log")] {
        return Files::Exists(file) ? Files::ReadText(file) : "";
    };
    ServiceManager::Instance();
    engine::Log::Warning("only a warning");
    std::thread([] { engine::Log::Error("from a worker"); }).join();
    EXPECT_EQ(reports(), "");
    Frames();
    EXPECT_EQ(reports(), "from a worker\n\n");

    // A second one takes itself and its ears away; starting over leaves none behind either.
    SceneObject::Create("Twice").AddComponent<GameManager>();
    Frames();
    auto services = ServiceManager::Instance();
    The().Restart();
    EXPECT_EQ(Said(), "loading clear-contests ");
    EXPECT_EQ(ServiceManager::Instance(), services);  // the old scene still has its last frame
    Frames(2);
    EXPECT_FALSE(ServiceManager::Exists());
    EXPECT_THROW(The().UserDataService()->Save(), InvalidOperationError);
    EXPECT_EQ(Said(), "loading ");
    ServiceManager::Instance();
    std::thread([] { engine::Log::Error("once"); }).join();
    engine::Run([] { throw Error("a task that nobody looked at"); });
    WaitForPool();
    Frames(2);
    // The main thread has two ears.
    EXPECT_EQ(reports(), "from a worker\n\na task that nobody looked at\n\na task that nobody looked at\n\nonce\n\n");
}

TEST_F(Game, SpendsOnlyWhatIsThere) {
    using enum CurrencyType;
    Build();
    auto services = ServiceManager::Instance();
    SQLite::SQLiteConnection rows(folder.File("app.db"));
    rows.CreateTable<DB::Level>();
    rows.CreateTable<DB::GeneralConfig>();
    rows.Execute("insert into general_config values (1, 'XPperCashSpent', '1'), (2, 'XPperGemSpent', '1')");
    services->AppDataService = std::make_shared<::AppDataService>(folder.File("app.db"));
    auto profile = std::make_shared<UserData>("player");
    services->UserDataService = std::make_shared<::UserDataService>(profile);
    services->LevelService->UserDataService = services->UserDataService;
    struct Case {
        CurrencyType type;
        int amount;
        TransactionPlace place;
        bool checkOnly, show, paid;
        int left, experience;
        const char* said;
    };
    for (const Case& c : {
             Case{CURRENCY_COIN, 30, TransactionPlace::Vote, false, true, true, 70, 0, ""},
             Case{CURRENCY_COIN, 30, TransactionPlace::ProductPreview, false, true, true, 70, 30, ""},
             Case{CURRENCY_GEM, 100, TransactionPlace::ChallangeDressup, false, true, true, 0, 100, ""},
             Case{CURRENCY_TICKET, 100, TransactionPlace::ProductPreview, true, true, true, 100, 0, ""},
             Case{CURRENCY_GEM, 101, TransactionPlace::NONE, false, true, false, 100, 0, "not-enough-2-101 "},
             Case{CURRENCY_GEM, 101, TransactionPlace::NONE, true, false, false, 100, 0, ""},
             Case{CURRENCY_KEY, 1, TransactionPlace::NONE, false, false, false, 0, 0, ""},
         }) {
        profile->Coin = profile->Gem = profile->Ticket = 100;
        profile->UserXP = 0;
        int calls = 0;
        The().SpendCurrency(
            c.type, c.amount, [&](bool paid) { calls += paid == c.paid ? 1 : 100; }, c.place, c.checkOnly, c.show);
        EXPECT_EQ(calls, 1);
        EXPECT_EQ(services->UserDataService->GetBalance(c.type), c.left);
        EXPECT_EQ(profile->UserXP, c.experience);
        EXPECT_EQ(Said(), c.said);
    }
}

struct Languages : Game {
    std::string database, place = folder.File("save/Files/appdb/1/zh-TW/language.db");
    bool down = false;
    ScriptedServer server{[this](const ScriptedServer::Connection& to, const std::string& path, const std::string&) {
        if (down || path != "/appdb/1/zh-TW/language.db") return to.Answer("404 Not Found", "", "none"), true;
        return to.Answer("200 OK", "", database), true;
    }};
    void SetUp() override {
        SQLite::SQLiteConnection made(folder.File("made.db"));
        made.Execute("create table product (product_id integer primary key, name text)");
        made.Close();
        database = Files::ReadText(folder.File("made.db"));
        Build();
        ResourcesManager::Instance->SourcePath = server.Url("/");
        Files::Copy(ProjectFile("content/remote-settings.json"), folder.File("content/remote-settings.json"));
        ServiceManager::Instance()->FirebaseRemoteConfigService->Init([](auto) {});
        Frames(4);
        Said();
    }
    std::string Set(LoadLocation location) {
        BuildManager::Instance->BuildInfo->LoadLocation = location;
        auto& language = Kovrel::KVS::Localization::LocalizationService::GetLanguageInfoByTag("zh-TW");
        The().SetLanguageDB(language, nullptr, [this] { log += "completed "; });
        for (int i = 0; i < 200 && log.empty(); ++i) {
            Frames();
            WaitForPool();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return Said();
    }
    std::string Selected() { return ServiceManager::Instance()->UserPreferenceService->GetString("selected_language"); }
};

TEST_F(Languages, AreFetchedOnceAndThenUsedFromTheirFile) {
    EXPECT_EQ(Set(LoadLocation::QRV), "completed ");
    EXPECT_EQ(Files::ReadText(place), database);
    EXPECT_EQ(Selected(), "zh-TW");
    EXPECT_TRUE(ServiceManager::Instance()->LocalizationService);
    down = true;
    EXPECT_EQ(Set(LoadLocation::FIREBASE), "completed ");
    Files::Move(place, folder.File("save/Cloud/storage/appdb/1/zh-TW/language.db"));
    EXPECT_EQ(Set(LoadLocation::FIREBASE), "completed ");
    EXPECT_EQ(Files::ReadText(place), database);
}

TEST_F(Languages, OneThatSheGaveUpChangesNothingLater) {
    auto& language = Kovrel::KVS::Localization::LocalizationService::GetLanguageInfoByTag("zh-TW");
    The().SetLanguageDB(language, nullptr, [this] { log += "completed "; });
    The().ForgetLanguageDB();
    while (!Files::Exists(place)) Frames();
    for (int i = 0; i < 5; ++i) WaitForPool(), Frames();
    EXPECT_EQ(Selected() + Said(), "");
}

TEST_F(Languages, WithoutTheFileThePlayerIsAskedToComeBack) {
    down = true;
    for (auto location : {LoadLocation::QRV, LoadLocation::FIREBASE}) {
        EXPECT_EQ(Set(location), "Server Down/Okay ");
        EXPECT_FALSE(Files::Exists(place));
        EXPECT_EQ(Selected(), "");
        popup();
        EXPECT_EQ(Said(), "close-loading loading ");
    }
    auto services = ServiceManager::Instance();
    services->ContestService = std::make_shared<ContestService>();  // she plays already, and goes on
    EXPECT_EQ(Set(LoadLocation::QRV), "Server Down/Okay ");
    popup();
    EXPECT_EQ(Said(), "");
    down = false;
    Files::Write(place, std::string_view("cut off by an earlier version"));
    EXPECT_EQ(Set(LoadLocation::QRV), "completed ");
    EXPECT_EQ(Files::ReadText(place), database);
}

TEST_F(Game, ClosesWhatIsOpenWhenItQuits) {
    Build();
    Scene::Quit();  // on the loading screen, before there are services
    EXPECT_FALSE(ServiceManager::Exists());
    auto preferences = ServiceManager::Instance()->UserPreferenceService;
    preferences->SetString("UserId", "me");
    auto profile = std::make_shared<UserData>("player");
    profile->Save();  // in the last frame
    Scene::Quit();
    EXPECT_EQ(preferences->GetString("UserId"), "");
    EXPECT_TRUE(Files::Exists(folder.File("save/Cloud/Database/users/pla/player.json")));
}

TEST_F(Game, EditorIdsAreNewInEachRun) {
    Build();
    StoredSettings::SetText("UDID", "of the last run");
    EXPECT_EQ(The().BuildLabel(), "kvs_1.0.0_1_d_bc1");
    std::string id = The().UDID();
    EXPECT_TRUE(id.starts_with("QX_" + Device::UniqueIdentifier()));
    EXPECT_EQ(StoredSettings::GetText("UDID"), id);
    EXPECT_EQ(The().UDID(), id);
}

TEST(SystemInfo, IdentifiesThePhoneByWhatItMayKnow) {
    struct Phone : AndroidBridge {
        int SDKLevel() override { return 22; }
        std::string TelephonyDeviceId() override { throw Error("no permission"); }
        std::string SecureId() override { return "not asked on this level"; }
        std::string WifiAddressFile() override { return "/no/such/file"; }
    } phone;
    AndroidBridge::Use(&phone);
    EXPECT_EQ(Kovrel::SystemInfo::DeviceUniqueIdentifier(), "cd9e459ea708a948d5c2f5a6ca8838cf");
    AndroidBridge::Use(nullptr);
    EXPECT_TRUE(Kovrel::SystemInfo::SupportsTextureFormat(TextureFormat::RGBA32));
}

}  // namespace
