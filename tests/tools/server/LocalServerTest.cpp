#include "local-server/LocalServer.h"

#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/net/HttpRequest.h"
#include "engine/run/Threads.h"
#include "support/Testing.h"

using namespace engine;
using localserver::LocalServer;

namespace {

struct Server : testing::Test {
    TestFolder folder;
    std::optional<LocalServer> server;
    std::string address, token;

    void SetUp() override {
        Files::Write(folder.File("assets/appdb/1/app.db"), std::string(100'000, 'x'));
        Files::Write(folder.File("secret"), "outside");
        Start();
    }
    void Start(int port = 0) {
        server.emplace(
            localserver::LocalServerOptions{port, folder.File("state"), {folder.File("assets")}, "game", "123456"});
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

}  // namespace

TEST_F(Server, HostsFilesAndNothingBesideThem) {
    auto first = Fetch(AssetHost + "appdb/1/app.db");
    EXPECT_EQ(first->Response().Data->size(), 100'000u);
    auto written = first->Response().GetFirstHeaderValue("Last-Modified");
    ASSERT_TRUE(written);
    EXPECT_EQ(Fetch(AssetHost + "appdb/1/app.db", {{"If-Modified-Since", *written}})->Response().StatusCode, 304);
    Files::SetWriteTime(folder.File("assets/appdb/1/app.db"), DateTime::UtcNow().AddHours(1));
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
