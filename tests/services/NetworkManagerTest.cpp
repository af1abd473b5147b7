/*
 * Checks how requests to the game's server are written, how answers, failures and the token come
 * back, and how the game's clock is set and runs. A scripted server picks its answer by the path.
 * The callbacks made by Say gather status and text in one string, which a test takes out with
 * Said. The clock tests build on the same server, which gives the time as a Date header. Tests
 * that need another token or date replace it before they ask.
 */
#include "engine/file/Json.h"
#include "services/ServicesTesting.h"

using namespace engine;

namespace {

struct Network : ServicesTest {
    std::string tokenReply = R"({"token": "abc123"})", date = "Date: Fri, 18 Dec 2026 09:30:00 GMT\r\n";
    std::string said;
    NetworkManager& The() { return *NetworkManager::Instance; }

    bool Answer(const ScriptedServer::Connection& to, const std::string& path) override {
        if (path == "/signin") {
            to.Answer("200 OK", "", tokenReply);
        } else if (path == "/time") {
            to.Answer("200 OK", date, "now");
        } else if (path == "/actionEmpty") {
            to.Answer("200 OK", "", "");
        } else if (path == "/actionCut") {
            // Ten bytes are promised and four are sent, so the answer breaks off in the middle.
            to.Say("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf");
            return false;
        } else if (path == "/actionRefused") {
            // This request gets no answer at all.
            return false;
        } else if (path == "/actionSlow") {
            // A tenth of a second leaves room for a newer request while this one is under way, yet
            // the answer still counts as good.
            usleep(100'000);
            to.Answer("200 OK", "", "late");
        } else if (path.starts_with("/actionGet") || path.starts_with("/actionSubmit") || path == "/old") {
            to.Answer("200 OK", "", "[]");
        } else {
            return ServicesTest::Answer(to, path);
        }
        return true;
    }
    // The status is written as a number: 0 with the text of a good answer, 1 without text for a
    // failure, as in "first-0:late ". The space at the end lets a test count the outcomes.
    NetworkManager::Callback Say(const std::string& name = "") {
        return [this, name](NetworkStatus status, const std::string& text) {
            said += Format("{0}{1}:{2} ", name, int(status), text);
        };
    }
    // Takes out what was said and leaves the string empty for the next question. If nothing comes,
    // the result is "", which none of the comparisons accepts.
    std::string Said() {
        RunUntil([this] { return !said.empty(); });
        return std::exchange(said, "");
    }
};

TEST_F(Network, AnActionCarriesItsArgumentsAsHeaders) {
    The().Token = "secret";
    // An argument without a value still goes out as a header, and the arguments follow the fixed
    // headers in the order given here.
    The().GetResponse("actionGetVoteOptions", "7", {{"contest_id", "7"}, {"device_unqiue_id", ""}}, Say());
    EXPECT_EQ(Said(), "0:[] ");
    std::string request = LastRequest();
    EXPECT_TRUE(request.starts_with("GET /actionGetVoteOptions HTTP/1.1\r\n"));
    EXPECT_TRUE(
        request.ends_with("\r\nAccept: application/json; charset=UTF-8\r\nAuthorization: secret\r\n"
                          "Content-Type: application/json; charset=UTF-8\r\nlocale: en\r\n"
                          "contest_id: 7\r\ndevice_unqiue_id:\r\n\r\n"))
        << request;
}

TEST_F(Network, AnActionWithAPictureCarriesThemAsItsBody) {
    The().Token = "secret";
    The().GetResponse("actionSubmitContest", "7", {{"contest_id", "7"}, {"user_name", "小美 \"M\""}}, Say());
    EXPECT_EQ(Said(), "0:[] ");
    std::string request = LastRequest();
    EXPECT_TRUE(request.starts_with("POST /actionSubmitContest HTTP/1.1\r\n"));
    // In the body the quotes of the name are escaped and its other letters stay as they are. Token
    // and locale are still headers.
    EXPECT_TRUE(request.ends_with("\r\n\r\n{\"contest_id\":\"7\",\"user_name\":\"小美 \\\"M\\\"\"}")) << request;
    for (auto header :
         {"\r\nContent-Type: application/json\r\n", "\r\nAuthorization: secret\r\n", "\r\nlocale: en\r\n"})
        EXPECT_NE(request.find(header), std::string::npos) << header;
    EXPECT_EQ(request.find("Accept"), std::string::npos);
    // Without arguments the body is empty, not "{}".
    The().GetResponse("actionSubmitContest", "7", {}, Say());
    EXPECT_EQ(Said(), "0:[] ");
    EXPECT_TRUE(LastRequest().starts_with("POST ") && LastRequest().ends_with("\r\n\r\n")) << LastRequest();
}

TEST_F(Network, EveryAnswerHasItsOneOutcome) {
    struct Case {
        const char* action;
        bool picture;
        const char* said;
    };
    // An empty body is a failure even with status 200, just like an unknown path, a cut answer or
    // none.
    for (const Case& c : {Case{"actionGetContest", false, "0:[] "}, Case{"actionEmpty", false, "1: "},
                          Case{"actionUnknown", false, "1: "}, Case{"actionCut", false, "1: "},
                          Case{"actionRefused", false, "1: "}, Case{"actionSlow", false, "0:late "}}) {
        The().GetResponse(c.action, "", {}, Say());
        EXPECT_EQ(Said(), c.said) << c.action;
    }
    // What the network handler drops is never heard of; a picture's failure neither.
    std::string seen;
    // The handler sees an answer first, and its false keeps the answer from the callback. An entry
    // ends with its only space, so three spaces mean that all three answers have passed, in
    // whatever order.
    The().SetNetworkHandler([&](const std::string& tag, HttpRequest* request, HttpResponse* response) {
        seen += Format("{0}/{1}/{2} ", tag, HttpStateName(request->State()), response->StatusCode);
        return false;
    });
    The().GetResponse("actionGetContest", "", {}, Say());
    The().GetToken(Say());
    The().AskFromTime([this](auto, auto) { said += "time "; });
    EXPECT_TRUE(RunUntil([&] { return std::count(seen.begin(), seen.end(), ' ') == 3; }));
    for (auto one : {"actionGetContest/Finished/200 ", "Token/Finished/200 ", "AskFromTime/Finished/200 "})
        EXPECT_NE(seen.find(one), std::string::npos) << seen;
    EXPECT_EQ(said, "");
    // A dropped answer must not set the token either.
    EXPECT_EQ(The().Token, "");
}

TEST_F(Network, ANewerRequestTakesThePlaceOfTheSame) {
    // The second argument tells requests of one action apart: the later "7" replaces the first,
    // while "8" goes on beside it.
    The().GetResponse("actionSlow", "7", {}, Say("first-"));
    The().GetResponse("actionSlow", "8", {}, Say("other-"));
    // Makes sure that a request has already reached the server before the newer one is sent.
    RunUntil([this] { return !LastRequest().empty(); });
    The().GetResponse("actionSlow", "7", {}, Say("second-"));
    EXPECT_TRUE(RunUntil([this] { return std::count(said.begin(), said.end(), ' ') == 2; }));
    EXPECT_EQ(said.find("first"), std::string::npos) << said;  // the other two come in either order
    said = "";
    // Here nothing waits between the two, and again the later one alone is heard.
    The().GetResponse("actionSubmitProfilePicture", "", {{"image_data", "1"}}, Say("first-"));
    The().GetResponse("actionSubmitProfilePicture", "", {{"image_data", "2"}}, Say("second-"));
    EXPECT_EQ(Said(), "second-0:[] ");
}

TEST_F(Network, TheTokenIsKeptAndNeverWritten) {
    The().GetToken(Say());
    EXPECT_EQ(Said(), "0:abc123 ");
    EXPECT_TRUE(LastRequest().ends_with("\r\nusername: game\r\npassword: 271828\r\n\r\n")) << LastRequest();
    EXPECT_EQ(The().Token, "abc123");
    // The message must be there, or an empty log would pass the next check as well.
    EXPECT_NE(log.find("Got Token: "), std::string::npos);
    for (auto secret : {"abc123", "271828"}) EXPECT_EQ(log.find(secret), std::string::npos);
    // None of these holds a usable token. Each is told as a failure, and the token from before
    // must survive it.
    for (auto reply : {"{}", "[1]", "no json", "", R"({"token": null})", R"({"token": ""})"}) {
        tokenReply = reply;
        The().GetToken(Say());
        EXPECT_EQ(Said(), "1: ") << reply;
        EXPECT_EQ(The().Token, "abc123");
    }
}

TEST_F(Network, TheOldServerStillUnderstandsUs) {
    std::string reply;
    The().DataModelRequest("Social_Social", "actionGetServerTime", {"a&b"},
                           [&](HttpRequest&, HttpResponse& response) { reply = response.DataAsText(); });
    EXPECT_TRUE(RunUntil([&] { return !reply.empty(); }));
    std::string request = LastRequest();
    // The envelope is escaped as a whole, so that the "&" in the argument stays part of the value
    // and does not split the form.
    std::string envelope =
        R"([{"id":1,"type":"protocol","data":{"module":"protocol_domain_model","Params":)"
        R"({"requestId":1,"dataModel":"Social_Social","funcName":"actionGetServerTime","args":["a&b"]}}}])";
    EXPECT_TRUE(request.ends_with("\r\n\r\n%7B%7D=" + EscapeUri(envelope))) << request;
    The().GetResponseOld("actionGetContest", Say());
    EXPECT_EQ(Said(), "0:[] ");
}

struct Clock : Network {
    std::string provided;
    TimeManager& Time() { return *TimeManager::Instance; }
    // Returns where the time came from and what it was: 1 for the server's date, 0 for the phone,
    // 2 if no time was got. The phone's time cannot be foretold, so "now" stands for it and
    // ShowsNow compares it with the real one.
    std::string Init(PrimaryTimeProvider provider) {
        Time().PrimaryTimeProvider = provider;
        provided = "";
        Time().Init([this](TimeProvider from, DateTime time) {
            provided = Format("{0} {1}", int(from), from == TimeProvider::LOCAL ? "now" : time.ToText());
        });
        RunUntil([this] { return !provided.empty(); });
        return provided;
    }
    bool ShowsNow() { return std::abs((Time().LastUpdateTime - DateTime::UtcNow()).TotalSeconds()) < 5; }
};

TEST_F(Clock, GoesByTheTimeHostOrByThePhone) {
    using enum PrimaryTimeProvider;
    EXPECT_EQ(Init(NETWORK_ONLY), "1 2026-12-18 09:30:00");
    EXPECT_EQ(Time().LastUpdateTime, DateTime(2026, 12, 18, 9, 30, 0));
    // Without a date, or with one that cannot be read, the clock keeps the time of the last good
    // answer.
    for (auto unusable : {"", "Date: soon\r\n"}) {
        date = unusable;
        EXPECT_EQ(Init(NETWORK_ONLY), "2 0001-01-01 00:00:00");
        EXPECT_EQ(Time().LastUpdateTime, DateTime(2026, 12, 18, 9, 30, 0));
    }
    // The date is still unusable here, so the phone's time has to step in.
    EXPECT_EQ(Init(NETWORK_OR_LOCAL), "0 now");
    EXPECT_TRUE(ShowsNow());
    // Cleared first, or the time set just before would already pass for now.
    Time().LastUpdateTime = {};
    EXPECT_EQ(Init(LOCAL_TIME_ONLY), "0 now");
    EXPECT_TRUE(ShowsNow());
    EXPECT_EQ(Time().GameTime, 0);
}

TEST_F(Clock, CatchesUpTickByTickButNotWithTheTimeSpentAway) {
    int ticks = 0;
    Time().OnGameTimeTick += [&] { ++ticks; };
    // Counts the ticks of these frames alone, as the counter starts again with each call.
    auto run = [&](int frames, double seconds) {
        ticks = 0;
        for (; frames > 0; --frames) Loop::Step(seconds);
        return ticks;
    };
    // Ten seconds pass before the clock is set; the next check still expects a single tick.
    run(10, 1);
    Init(PrimaryTimeProvider::LOCAL_TIME_ONLY);
    Time().LastUpdateTime = DateTime(2026, 12, 18, 9, 30, 0);
    EXPECT_EQ(run(20, 0.01), 1);  // what passed before the clock was set doesn't count
    EXPECT_EQ(Time().CurrentTime(), DateTime(2026, 12, 18, 9, 30, 1));
    EXPECT_EQ(run(1, 2.5) + run(5, 0.01), 2);  // a long frame is caught up with tick by tick
    // 40 frames of 0.1 seconds are 4 seconds and so 4 ticks.
    EXPECT_EQ(run(40, 0.1), 4);
    // 1 + 2 + 4 = 7 ticks have gone by, but the text still shows the time that was set.
    EXPECT_EQ(Time().TimeString, "2026-12-18 09:30:00");

    Loop::Pause(true);
    // The 300 seconds move the time but bring no ticks of their own: the two seconds of frames
    // that follow give 3. The time then stands near 7 + 300 + 2 = 309 seconds after half past
    // nine, give or take the started seconds.
    Loop::Step(300);
    Loop::Pause(false);
    EXPECT_EQ(run(20, 0.1), 3);  // the first one at once
    EXPECT_NEAR((Time().CurrentTime() - DateTime(2026, 12, 18, 9, 30, 0)).TotalSeconds(), 309, 1.5);

    // A second TimeManager must vanish together with its object and leave an instance in place.
    SceneObject::Create("Twice").AddComponent<TimeManager>();
    Loop::Step(0.1);
    EXPECT_TRUE(TimeManager::Instance);
    EXPECT_FALSE(Scene::Find("Twice"));
}

}  // namespace
