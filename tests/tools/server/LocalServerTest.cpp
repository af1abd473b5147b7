#include "local-server/LocalServer.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "data/Category.h"
#include "data/builder/DatabaseManager.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/gpu/PictureFiles.h"
#include "engine/net/HttpRequest.h"
#include "engine/run/Threads.h"
#include "local-server/Wardrobe.h"
#include "support/Testing.h"

using namespace engine;
using localserver::LocalServer;

namespace {

// The databases of the game, built once for all tests.
const std::string& Databases() {
    static TestFolder folder;
    static const std::string path = [] {
        DatabaseManager builder(ProjectFile("content/sheets"));
        builder.CreateAppDb(folder.File("appdb/1/app.db"));
        builder.CreateLocalizationDb(folder.File("appdb/1/en/language.db"),
                                     Kovrel::KVS::Localization::LocalizationService::SupportLanguages()[0]);
        return folder.Path().string();
    }();
    return path;
}

struct Server : testing::Test {
    TestFolder folder;
    std::optional<LocalServer> server;
    std::string address, token;

    void SetUp() override {
        Log::SetPrinted(false, false);
        Start();
    }
    void Start(int port = 0) {
        server.emplace(localserver::LocalServerOptions{.port = port,
                                                       .state = folder.File("state"),
                                                       .assets = {folder.File("assets"), Databases()},
                                                       .userName = "game",
                                                       .password = "123456"});
        address = server->Address();
    }

    using Headers = std::vector<std::pair<std::string, std::string>>;
    std::shared_ptr<HttpRequest> Fetch(const std::string& path, const Headers& headers = {},
                                       std::optional<std::string> body = {}) {
        auto request = HttpRequest::Create(address + path, body ? HttpMethod::Post : HttpMethod::Get);
        for (auto& [name, value] : headers) request->AddHeader(name, value);
        if (!token.empty()) request->AddHeader("Authorization", token);
        if (body) request->SetBody(*body);
        request->Timeout = 10;
        request->Send();
        while (!request->IsDone()) {
            RunPosted();
            usleep(200);
        }
        return request;
    }
    Value Json(const std::string& path, const Headers& headers = {}, std::optional<std::string> body = {}) {
        auto request = Fetch(path, headers, std::move(body));
        EXPECT_EQ(request->Response().StatusCode, 200) << path;
        return TryParseJson(request->Response().DataAsText()).value_or(Value());
    }
    void SignIn() {
        token = Json("signin", {{"username", "game"}, {"password", "123456"}}).Map()->At("token").ToText();
    }
};

const std::string AssetHost = std::string(LocalServer::AssetPath.substr(1));

Value Field(const Value& object, std::string_view name) {
    const Value* member = object.Map() ? object.Map()->Find(name) : nullptr;
    return member ? *member : Value();
}
std::string Text(const Value& object, std::string_view name) {
    return Field(object, name).ToText();
}
ValueList List(const Value& object, std::string_view name) {
    Value member = Field(object, name);
    EXPECT_TRUE(member.List()) << name;
    return member.List() ? *member.List() : ValueList();
}

}  // namespace

TEST_F(Server, HostsFilesAndNothingBesideThem) {
    Files::Write(folder.File("secret"), "outside");
    Files::Write(folder.File("assets/appdb/1/app.db"), "a look");
    auto first = Fetch(AssetHost + "appdb/1/app.db");
    EXPECT_EQ(first->Response().DataAsText(), "a look");
    auto written = first->Response().GetFirstHeaderValue("Last-Modified");
    ASSERT_TRUE(written);
    EXPECT_EQ(Fetch(AssetHost + "appdb/1/app.db", {{"If-Modified-Since", *written}})->Response().StatusCode, 304);
    Files::SetWriteTime(folder.File("assets/appdb/1/app.db"), DateTime::UtcNow().AddHours(1));
    EXPECT_EQ(Fetch(AssetHost + "appdb/1/app.db", {{"If-Modified-Since", *written}})->Response().StatusCode, 200);
    // Content that was put back is older than what the phone has.
    Files::SetWriteTime(folder.File("assets/appdb/1/app.db"), DateTime::UtcNow().AddHours(-1));
    EXPECT_EQ(Fetch(AssetHost + "appdb/1/app.db", {{"If-Modified-Since", *written}})->Response().StatusCode, 200);
    for (std::string path : {"%2e%2e/secret", "appdb/..%2f..%2f../secret", "..%5csecret", "%2fetc/hostname", "",
                             "appdb", "appdb/1/app.db%00"}) {
        EXPECT_EQ(Fetch(AssetHost + path)->Response().StatusCode, 404) << path;
    }
}

TEST_F(Server, HasBadDaysAsOrdered) {
    using Clock = std::chrono::steady_clock;
    server->Control(R"({"Faults": [{"Path": "/time", "Status": 503, "Times": 1}, {"Path": "/time", "Delay": 0.2},
                                   {"Path": "/signin", "SentBytes": 0},
                                   {"Path": "/Projects", "SentBytes": 5000, "Times": 1}]})");
    EXPECT_EQ(Fetch("time")->Response().StatusCode, 503);
    auto before = Clock::now();
    EXPECT_EQ(Fetch("time")->Response().StatusCode, 200);
    EXPECT_GE(Clock::now() - before, std::chrono::milliseconds(200));
    EXPECT_EQ(Fetch("signin")->State(), HttpState::Error);
    EXPECT_EQ(Fetch(AssetHost + "appdb/1/app.db")->State(), HttpState::Error);
    EXPECT_EQ(Fetch(AssetHost + "appdb/1/app.db")->State(), HttpState::Finished);
    EXPECT_EQ(Fetch("control", {}, R"({"Faults": [{"Delay": "long"}]})")->Response().StatusCode, 400);
    EXPECT_EQ(Fetch("control", {}, R"({"Faults": []})")->Response().StatusCode, 200);
    EXPECT_EQ(Fetch("signin")->State(), HttpState::Finished);
}

// What the game asks for from its start to the inbox, the feed and the contest hub.
TEST_F(Server, HasAllForAFirstStart) {
    EXPECT_TRUE(Fetch("time")->Response().GetFirstHeaderValue("date"));
    EXPECT_EQ(Fetch("actionGetActiveContest")->Response().StatusCode, 401);
    SignIn();
    for (std::string file : {"appdb/1/app.db", "appdb/1/en/language.db"}) {
        EXPECT_TRUE(Fetch(AssetHost + file)->Response().DataAsText().starts_with("SQLite format 3")) << file;
    }

    auto finished = List(Json("actionGetFinishedContestList", {{"index", "0"}, {"count", "5"}}), "finished_list");
    ASSERT_EQ(finished.size(), 5u);
    EXPECT_FALSE(List(Json("actionGetFinishedContestList", {{"index", "5"}, {"count", "5"}}), "finished_list").empty());
    EXPECT_TRUE(
        List(Json("actionGetFinishedContestList", {{"index", "900"}, {"count", "5"}}), "finished_list").empty());
    // Nobody takes one for a contest that she can still enter, nor for another round.
    std::set<std::string> titles;
    for (const Value& contest : List(Json("actionGetActiveContest"), "active_list")) {
        titles.insert(Text(contest, "Title"));
    }
    for (const Value& contest : finished) {
        EXPECT_TRUE(titles.insert(Text(contest, "Title")).second) << Text(contest, "Title");
        auto top =
            List(Json("actionGetTopTen", {{"contest_id", Text(contest, "ContestId")}, {"record_id", "0"}}), "top_ten");
        ASSERT_EQ(top.size(), 10u);
        EXPECT_EQ(Text(top[0], "rank"), "1");
        EXPECT_FALSE(Field(Field(top[0], "meta"), "EquippedProducts").List()->empty());
        // One photo for all rounds of a theme.
        std::string number = Text(contest, "ContestId"), theme = std::to_string(*ReadInt(number) % 100);
        Files::Write(folder.File("assets/Looks/" + theme + "/" + Text(top[0], "userDeviceId") + ".jpg"), theme);
        EXPECT_EQ(Fetch(AssetHost + Text(top[0], "submittedImagePath"))->Response().DataAsText(), theme);
    }

    // Something of every kind for every screen.
    for (auto [action, list] :
         {std::pair("actionGetActiveContest", "active_list"), std::pair("actionGetUpcomingContest", "upcoming_list"),
          std::pair("actionGetVotingList", "voting_list")}) {
        std::set<std::string> kinds;
        for (const Value& contest : List(Json(action), list)) {
            kinds.insert(Text(contest, "ContestType"));
            auto asked = Json("actionGetContestRequirements", {{"contest_id", Text(contest, "ContestId")}});
            ASSERT_TRUE(asked.List());
            EXPECT_GE(asked.List()->size(), 2u) << Text(contest, "Title");
        }
        EXPECT_EQ(kinds, (std::set<std::string>{"Daily", "Fashion", "Makeup"})) << action;
    }
    // The first one that she can enter has its result on her second day.
    const DateTime now = DateTime::UtcNow();
    auto open = localserver::Contests(ProjectFile("content"), now).In(localserver::Phase::Submit, now);
    EXPECT_NEAR((open.at(0).Result - now).TotalHours(), 24, 3);
}

// The game goes on with its token and in its time when the server comes back on the same port.
TEST_F(Server, RemembersItselfAfterARestart) {
    EXPECT_TRUE(Json("signin", {{"username", "game"}, {"password", "000000"}}).Map()->empty());
    SignIn();
    server->Control(R"({"HoursAhead": 48})");
    int port = server->Port();
    server.reset();
    EXPECT_EQ(Fetch("time")->State(), HttpState::Error);
    Start(port);
    std::string before = token;
    SignIn();
    EXPECT_EQ(token, before);
    auto date = DateTime::TryParse(Fetch("time")->Response().GetFirstHeaderValue("date").value_or(""));
    ASSERT_TRUE(date);
    EXPECT_NEAR((*date - DateTime::UtcNow()).TotalHours(), 48, 0.1);
}

TEST(Wardrobe, DressesPlayersFromHeadToToe) {
    localserver::Wardrobe wardrobe(Databases() + "/appdb/1/app.db");
    localserver::Contests contests(ProjectFile("content"), DateTime::UtcNow());
    using DB::Category;
    for (auto& theme : contests.Themes()) {
        for (int player = 0; player < 40; ++player) {
            std::set<int> categories, layers;
            std::vector<const localserver::Piece*> look;
            for (int id : wardrobe.Dress(theme, {229, 243}, localserver::Dice({player}))) {
                const localserver::Piece* piece = look.emplace_back(wardrobe.Find(id));
                ASSERT_TRUE(piece);
                categories.insert(piece->Product->CategoryId);
                layers.insert(piece->Layers.begin(), piece->Layers.end());
            }
            constexpr int Top = 12, Bottom = 13, Shoes = 20, Hair = 30, HighHair = 39;
            EXPECT_TRUE(layers.contains(Top) && layers.contains(Bottom) && layers.contains(Shoes)) << theme.Title;
            EXPECT_TRUE(layers.contains(Hair) || layers.contains(HighHair)) << theme.Title;
            for (int unfit : theme.Without) EXPECT_FALSE(categories.contains(unfit)) << theme.Title << ": " << unfit;
            for (int always : {Category::SkinTone, Category::LensColorId, Category::PoseId, Category::Expression}) {
                EXPECT_TRUE(categories.contains(always)) << theme.Title << ": " << always;
            }
            for (size_t i = 0; i < look.size(); ++i) {
                for (size_t j = 0; j < i; ++j) {
                    EXPECT_TRUE(look[i]->GoesWith(*look[j]))
                        << look[i]->Product->Name << " with " << look[j]->Product->Name;
                }
            }
        }
    }
}

// Whatever the luck, which adds up to 15: each of these looks beats the one before it.
TEST(Wardrobe, LikesTheBetterLook) {
    localserver::Wardrobe wardrobe(Databases() + "/appdb/1/app.db");
    localserver::Contests contests(ProjectFile("content"), DateTime::UtcNow());
    auto& breakfast = contests.Themes()[0];
    ASSERT_EQ(breakfast.Title, "Breakfast in the Garden");  // asks for two romantic pieces and a floral one
    constexpr int Tee = 1, Shorts = 2, GraphiteTee = 79, DitsyCamisole = 49, Locket = 189;
    constexpr int BoleroDress = 22, BlueHeels = 160, Ringlets = 217, Ring = 197;
    int luck = 15, before = -luck;
    for (const std::vector<int>& look : {std::vector<int>{Shorts, GraphiteTee},
                                         {Shorts, DitsyCamisole, Locket, Tee, Locket, Locket},
                                         {BoleroDress, BlueHeels, Ringlets, Locket, Ring}}) {
        int score = wardrobe.Judge(breakfast, look);
        EXPECT_GT(score, before + luck);
        before = score;
    }
}

// From the dressing room to the podium: an entry, a better one, votes, and the result after two days.
TEST_F(Server, TakesAnEntryToItsResult) {
    SignIn();
    std::string contest;
    for (const Value& active : List(Json("actionGetActiveContest"), "active_list")) {
        if (Text(active, "ContestType") == "Fashion") contest = Text(active, "ContestId");
    }
    std::vector<uint8_t> noise(640 * 800 * 4);  // packs badly: a body of more than a megabyte
    for (size_t i = 0; i < noise.size(); ++i) noise[i] = uint8_t(i * i * 2654435761u >> 13);
    auto jpeg = WriteJpeg(640, 800, noise, 95);
    std::string picture = ToBase64(ToBase64({(const char*)jpeg.data(), jpeg.size()}));
    auto submit = [&](const std::string& player, const std::string& image, const std::string& earlier = "0") {
        return Json("actionSubmitContest", {{"Content-Type", "application/json"}},
                    WriteJson(ValueMap{{"contest_id", contest},
                                       {"device_id", player},
                                       {"user_name", "Ada \"A\" 愛"},
                                       {"record_id", earlier},
                                       {"image_data", image},
                                       {"meta", R"({"EquippedProducts":[101,77]})"}}));
    };
    for (std::string player : {"../../../secret", "a/b", "", "ab"}) {
        EXPECT_EQ(Text(submit(player, picture), "success"), "0") << player;
    }
    EXPECT_EQ(Text(submit("Ada1234", ToBase64(ToBase64("no picture"))), "success"), "0");

    Value first = submit("Ada1234", picture), again = submit("Ada1234", picture);
    ASSERT_TRUE(Field(first, "success").Text());
    EXPECT_EQ(Text(first, "success"), "1");
    EXPECT_EQ(WriteJson(again), WriteJson(first));  // whose answer was lost
    std::string record = Text(Field(first, "data"), "server_record_id");
    Value data = Field(submit("Ada1234", picture, record), "data");
    EXPECT_EQ(Text(data, "submitted_count"), "2");
    EXPECT_EQ(Text(data, "server_record_id"), record);
    EXPECT_EQ(*Fetch(AssetHost + Text(data, "submitted_path"))->Response().Data, jpeg);
    EXPECT_TRUE(Json("actionGetVoteOptions", {{"contest_id", contest}}).Map()->empty());

    server->Control(R"({"HoursAhead": 73})");
    std::set<std::set<std::string>> pairs;
    for (int round = 0; round < 40; ++round) {
        Value options = Json("actionGetVoteOptions", {{"contest_id", contest}});
        std::string one = Text(Field(options, "vote1"), "recordId"), other = Text(Field(options, "vote2"), "recordId");
        ASSERT_NE(one, other);
        EXPECT_TRUE(pairs.insert({one, other}).second) << "the same two again, as number " << round;
        EXPECT_TRUE(one != record && other != record) << "nobody votes on her own look";
        Value vote = Json("actionVote", {{"contest_id", contest},
                                         {"device_unqiue_id", "Ada1234"},
                                         {"winner", one},
                                         {"loser", other},
                                         {"is_cheat", "false"}});
        for (const char* side : {"winner", "loser"}) {
            for (const char* name : {"record_id", "ratio", "rank"}) {
                EXPECT_TRUE(Field(Field(vote, side), name).Text()) << side << " " << name;
            }
        }
    }

    int port = server->Port();
    server.reset();
    Start(port);
    server->Control(R"({"HoursAhead": 121})");
    EXPECT_EQ(Json("actionGetContestListByStatus", {{"contest_id", "[" + contest + "]"}, {"status_code", "4"}})
                  .List()
                  ->size(),
              1u);
    Value result = Json("actionGetRecord", {{"contest_id", contest}, {"device_unique_id", "Ada1234"}});
    EXPECT_EQ(Text(result, "recordId"), record);
    EXPECT_EQ(Text(result, "userName"), "Ada \"A\" 愛");
    EXPECT_GE(ReadInt(Text(result, "rank")), 1);
}

TEST_F(Server, AsksEachQuestionInHerLanguageUntilItIsAnswered) {
    std::string language = "en";
    auto call = [&](const std::string& path, const std::string& form) {
        return Json("2.2/poll/" + path,
                    {{"Content-Type", "Application/x-www-form-urlencoded"}, {"Accept-Language", language}}, form);
    };
    Value session = call("registerSession.json", "appId=a&deviceId=phone%201");
    EXPECT_EQ(Text(Field(session, "app"), "userId"), "phone 1");
    auto polls = List(call("smartget.json", "deviceId=phone%201"), "polls");
    ASSERT_EQ(polls.size(), 3u);
    std::string poll = Text(Field(polls[0], "PollRequest"), "pollToken");
    EXPECT_EQ(Text(Field(polls[2], "PollRequest"), "pollText"), "A gift from our atelier");
    language = "zh-TW";
    polls = List(call("smartget.json", "deviceId=phone%201"), "polls");
    EXPECT_EQ(Text(Field(polls[2], "PollRequest"), "pollText"), "工作室送你一份小禮物");
    EXPECT_EQ(Text(call("response/" + poll + ".json", "deviceId=phone%201&response=The+dress"), "status"), "0");
    EXPECT_EQ(Text(call("response/other.json", "deviceId=phone%201&response=x"), "status"), "1");
    EXPECT_EQ(List(call("smartget.json", "deviceId=phone%201"), "polls").size(), 2u);
    EXPECT_EQ(List(call("smartget.json", "deviceId=phone%202"), "polls").size(), 3u);
}

// ./play starts it like this and then becomes the game.
TEST_F(Server, EndsWithTheGameThatStartedIt) {
    std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "local-server";
    std::string script = "\"$0\" --parent $$ --port 0 --state \"$1\" & exec sleep 60", state = folder.File("other");
    int output[2];
    ASSERT_EQ(pipe2(output, O_CLOEXEC), 0);
    pid_t game = fork();
    if (game == 0) {
        dup2(output[1], 1);
        execl("/bin/bash", "bash", "-c", script.c_str(), program.c_str(), state.c_str(), nullptr);
        _exit(1);
    }
    close(output[1]);
    char line[100] = {};
    FILE* lines = fdopen(output[0], "r");
    EXPECT_TRUE(fgets(line, sizeof line, lines));
    int port = 0;
    EXPECT_EQ(sscanf(line, "http://127.0.0.1:%d/", &port), 1) << line;
    EXPECT_FALSE(localserver::HttpHost::Ask(port, "/time").empty());
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    EXPECT_EQ(fgetc(lines), EOF);  // nobody is left to write
    fclose(lines);
    EXPECT_TRUE(localserver::HttpHost::Ask(port, "/time").empty());
}
