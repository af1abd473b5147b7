// The first stretch of the game, played against its servers, on good days and on bad ones.

#include "core/BuildInfo.h"
#include "core/UserPreferenceService.h"
#include "core/database/SQLite.h"
#include "data/LocalizationService.h"
#include "data/UserData.h"
#include "engine/file/Json.h"
#include "engine/ui/Text.h"
#include "game/GameManager.h"
#include "play/PlayedGame.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/StartViewModel.h"
#include "services/UserDataService.h"
#include "support/FullDisk.h"

using namespace engine;

namespace {

struct StartTest : PlayedGame {
    // Gives a text of the game in the player's language.
    std::string Start() {
        Begin();
        Play("until HUDView");
        std::string greeting = ServiceManager::Instance()->LocalizationService->GlobalNamingText.StyleALook();
        EXPECT_GT(Kovrel::KVS::Ask::Player()->UserData->FirstLogInDate, DateTime(2020, 1, 1));
        version = BuildManager::Instance->BuildInfo->BundleVersionCode;
        End();
        return greeting;
    }
    int version = 0;
    bool Has(const std::string& file) { return Files::Exists(folder.File("player/Files/" + file)); }
};

}  // namespace

TEST_F(StartTest, LoadsEverythingOnceInThePlayersLanguage) {
    EXPECT_EQ(Start(), "Style any look you like");
    for (const char* file :
         {"appdb/1/app.db", "appdb/1/en/language.db", "Images/2x/Others/LoadingScreenImage.etc2.pvr"}) {
        EXPECT_TRUE(Has(file)) << file;
    }
    ProjectPath::SetFolders(folder.File("player"));
    ServiceManager::Instance()->UserPreferenceService->SetString("selected_language", "zh-TW");
    EXPECT_EQ(Start(), "隨心搭配你喜歡的造型");

    // From now on no file is asked for again.
    Fail("/Projects", R"("Status": 500)");
    // And hers is the oldest version that may play.
    Value settings = ReadJsonFile(ProjectFile("content/remote-settings.json"));
    settings.Map()->At("Values").Map()->Set("minimum_app_version_code", std::to_string(version));
    Files::Write(folder.File("player/Cloud/remote-settings.json"), WriteJson(settings));
    EXPECT_EQ(Start(), "隨心搭配你喜歡的造型");
}

TEST_F(StartTest, KeepsTheLastTwoCatalogues) {
    Start();
    for (const char* old : {"8", "9"}) {
        Files::Write(folder.File(Format("player/Files/appdb/{0}/app.db", old)), std::string_view("old"));
    }
    ProjectPath::SetFolders(folder.File("player"));
    ServiceManager::Instance()->UserPreferenceService->SetString("required_appdb_version", "9");
    Start();
    EXPECT_TRUE(Has("appdb/1/app.db") && Has("appdb/9/app.db"));
    EXPECT_FALSE(Has("appdb/8/app.db"));
}

// A designer changes a text and starts the game again.
TEST_F(StartTest, ShowsChangedSheetsUnderTheSameVersion) {
    Start();
    std::string name = "appdb/1/en/language.db", changed = folder.File("changed/" + name);
    Files::Write(changed, Files::ReadText(folder.File("player/Files/" + name)));
    SQLite::SQLiteConnection(changed).Execute("update global_naming set text = 'New season' where tag = 'StyleALook'");
    Files::SetWriteTime(changed, DateTime::UtcNow().AddHours(1));
    Begin();
    {
        FullDisk disk;  // the old one stays until the new one is stored
        Play("until HUDView");
        EXPECT_EQ(ServiceManager::Instance()->LocalizationService->GlobalNamingText.StyleALook(),
                  "Style any look you like");
    }
    End();
    EXPECT_EQ(Start(), "New season");
}

// Whatever goes wrong on the way, the player sees it and gets in once the servers are well again.
TEST_F(StartTest, ComesThroughBadDays) {
    StartViewModel::AnswerWithin = 1;
    struct {
        const char *faults,
            *popup;  // the title of the popup that has to be answered; none: the game tries again itself
    } const cases[] = {
        {R"([{"Path": "/time", "Status": 503, "Times": 1}])", nullptr},
        {R"([{"Path": "/signin", "SentBytes": 0, "Times": 2}])", nullptr},
        {R"([{"Path": "/signin", "SentBytes": 190, "Times": 1}])", nullptr},
        {R"([{"Path": "/signin", "Delay": 2, "Times": 1}])", nullptr},
        {R"([{"Path": "/signin", "Status": 500}])", "Server Down"},
        {R"([{"Path": "/Projects/kvs/kvs/StreamingAssets/appdb/1/app.db", "SentBytes": 9000}])", "Server Down"},
        {R"([{"Path": "/Projects/kvs/kvs/StreamingAssets/appdb/1/en", "Status": 404}])", "Server Down"},
        {R"([{"Path": "/Projects/kvs/kvs/StreamingAssets/appdb/1/en", "SentBytes": 9000}])", "Server Down"},
        {R"([{"Path": "/Projects", "Delay": 9}])", "Server Down"},
        {R"([{"SentBytes": 20}])", "Server Down"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.faults);
        std::filesystem::remove_all(folder.File("player"));
        server->Control(R"({"Faults": )" + std::string(one.faults) + "}");
        Begin();
        if (one.popup) {
            Play("until PopupView\nwait 1");
            EXPECT_EQ(Scene::Find("Popups/PopupView/Panel/Title")->GetComponent<Text>()->GetText(), one.popup);
            EXPECT_FALSE(UIViewController::Instance()->GetView<HUDView>());
            Recover();
            Play("tap YesBtn\nwait 1");
        }
        Play("until HUDView");
        EXPECT_TRUE(Has("appdb/1/app.db") && Has("appdb/1/en/language.db"));
        End();
    }
}

// However often it failed: one answer for one popup, and the game stays open afterwards.
TEST_F(StartTest, OnePopupAtATimeTellsOfAFailedStart) {
    StartViewModel::AnswerWithin = 1;
    server->Control(R"({"Faults": [{"Path": "/Projects", "Status": 503}, {"Path": "/signin", "Delay": 2}]})");
    Begin();
    for (int i = 0; i < 3; ++i) {
        Play("until PopupView\nwait 2");
        if (i == 2) Recover();
        Play("tap YesBtn\nwait 1");
    }
    Play("until HUDView\nwait 3");
    EXPECT_FALSE(Scene::Find("Popups/PopupView"));
    EXPECT_TRUE(UIViewController::Instance()->GetView<HUDView>());
    End();
}

// Whoever isn't signed in could take part in no contest.
TEST_F(StartTest, GoesNowhereWithoutAToken) {
    StartViewModel::AnswerWithin = 1;
    Begin();
    std::string settings = Files::ReadText(folder.File("settings.json"));
    Files::Write(folder.File("settings.json"), Replace(settings, "314159", "1"));
    Settings::Open(folder.File("settings.json"));
    Play("until PopupView");
    End();
}

TEST_F(StartTest, SaysWhenThePhoneIsFull) {
    StartViewModel::AnswerWithin = 1;
    Begin();
    {
        FullDisk disk;
        Play("until PopupView\nwait 1");
        EXPECT_EQ(Scene::Find("Popups/PopupView/Panel/Title")->GetComponent<Text>()->GetText(), "No Room Left");
    }
    Play("tap YesBtn\nwait 1\nuntil HUDView");
    End();
}

// She comes back as she was, or is asked to come back later; never as somebody who has nothing.
TEST_F(StartTest, NobodyLosesHerProfile) {
    StartViewModel::AnswerWithin = 1;
    Start();
    std::string profiles = folder.File("player/Cloud/Database/");
    std::string file = profiles + Files::List(profiles).at(0), good = Files::ReadText(file);
    for (const char* damaged : {"", "{\"Coin\": 3", R"({"Coin": 99999999999})"}) {
        Files::Write(file, std::string_view(good));
        Start();
        Files::Write(file, std::string_view(damaged));
        Begin();
        Play("until HUDView");
        EXPECT_EQ(Purse(), "2000 coins 50 gems 10 tickets") << damaged;
        End();
    }
    // With nothing left, whoever can help her needs her id.
    const std::string id = Replace(Files::Name(file), ".json", "");
    for (bool damaged : {true, false}) {
        if (damaged) {
            for (auto& place : {file, file + ".last"}) Files::Write(place, std::string_view("{\"Coin\": 3"));
        } else {
            Files::DeleteFolder(profiles);
        }
        Begin();
        Play("until PopupView\nwait 1");
        const std::string& text = Scene::Find("Popups/PopupView/Panel/Body")->GetComponent<Text>()->GetText();
        EXPECT_NE(text.find(id), text.npos) << text;
        EXPECT_FALSE(UIViewController::Instance()->GetView<HUDView>());
        End();
    }
}

// A phone that was switched off while it wrote, or whose memory ages.
TEST_F(StartTest, FetchesAnewWhatIsDamaged) {
    Start();
    struct {
        std::string file;
        size_t from, count;  // what is overwritten
        size_t size;
    } const cases[] = {
        {"appdb/1/app.db", 0, 0, 0},
        {"appdb/1/app.db", 60'000, 30'000, 1 << 30},
        {"appdb/1/en/language.db", 20'000, 50'000, 1 << 30},
        {"userPref.db", 3'000, 6'000, 1 << 30},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.file + ", " + std::to_string(one.from));
        std::string file = folder.File((one.file == "userPref.db" ? "player/" : "player/Files/") + one.file),
                    whole = Files::ReadText(file);
        Files::Write(file, std::string(whole).replace(one.from, one.count, one.count, 'x').substr(0, one.size));
        EXPECT_EQ(Start(), "Style any look you like");
        EXPECT_TRUE(one.file == "userPref.db" || Files::ReadText(file) == whole);
    }
}
