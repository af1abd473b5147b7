/*
 * Runs real requests against a small scripted server on this machine and checks that each ends in
 * one outcome. Serve chooses the reply by path, Outcome records what the callback was told, and
 * RunUntil plays the part of the main loop. Callbacks are delivered through RunPosted, so nothing
 * arrives while a test merely waits or sleeps. The tests cover replies and failures, aborting, the
 * bytes sent, the size limit and the order of leaving, and then WebRequest, which sorts failures
 * into network and HTTP errors.
 */
#include "engine/net/HttpRequest.h"
#include "engine/net/WebRequest.h"
#include "engine/run/Threads.h"
#include "support/ScriptedServer.h"
#include "support/Testing.h"

using namespace engine;

namespace {

// Frames until the condition holds; false when it takes too long.
template <class F>
bool RunUntil(F&& condition) {
    // At least 500 microseconds a round makes this some ten seconds before it gives up. Posted
    // calls run before the condition is asked, so a callback that has just arrived counts at once.
    for (int i = 0; i < 20'000; ++i) {
        RunPosted();
        if (condition()) return true;
        usleep(500);
    }
    return false;
}

// What one request reported. The initial values differ from those of a failed request, whose
// status is 0, so a callback that never came can be told apart. Counting the calls reveals a
// second one.
struct Outcome {
    int count = 0;
    HttpState state = HttpState::Initial;
    int status = -1;
    std::optional<std::string> body;
    // The callback keeps a pointer to this object, which must neither move nor go away until the
    // request has reported.
    HttpRequest::Finished Take() {
        return [this](HttpRequest& request, HttpResponse& response) {
            EXPECT_TRUE(IsMainThread());
            ++count;
            state = request.State();
            status = response.StatusCode;
            // A reply without content has no Data, and body then stays unset instead of becoming
            // an empty text.
            if (response.Data) body = response.DataAsText();
            // A message goes with each state other than Finished, and Finished has none, even for
            // a 404.
            EXPECT_EQ(request.ErrorMessage().empty(), state == HttpState::Finished);
        };
    }
};

bool Serve(const ScriptedServer::Connection& client, const std::string& path, const std::string& request) {
    if (path == "/ok") client.Answer("200 OK", "", "a look");
    if (path == "/unchanged") client.Say("HTTP/1.1 304 Not Modified\r\n\r\n");
    if (path == "/empty") client.Answer("200 OK", "", "");
    if (path == "/missing") client.Answer("404 Not Found", "", "no such look");
    if (path == "/broken") client.Answer("500 Internal Server Error", "", "");
    if (path == "/moved") client.Answer("302 Found", "X-Step: 1\r\nLocation: /ok\r\n", "ignored");
    if (path == "/to-file") client.Answer("302 Found", "Location: file:///etc/hostname\r\n", "");
    if (path == "/circle") client.Answer("302 Found", "Location: /circle\r\n", "");
    // Sends the request back as it came in. The second date, written in other letters, lets a test
    // see that the first one wins.
    if (path == "/echo") client.Answer("200 OK", "Date: Fri, 18 Dec 2026 09:30:00 GMT\r\nDATE: later\r\n", request);
    if (path == "/a%20b%c3%a9") client.Answer("200 OK", "", "escaped");
    if (path == "/large") client.Answer("200 OK", "", std::string(300'000, 'x'));
    if (path == "/slow-headers") client.WaitForHangUp();
    if (path == "/slow-body") {
        // Promises 10 bytes and sends 4, then keeps the line open, so just the client's own time
        // limit can end it. The path "/cut" sends the same but breaks off.
        client.Say("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf");
        client.WaitForHangUp();
    }
    if (path == "/cut") client.Say("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf");
    // The two cut paths return false to have the connection dropped; "/cut-early" has sent nothing
    // by then.
    return path != "/cut" && path != "/cut-early";
}

}  // namespace

TEST(HttpRequest, EveryReplyHasItsOneOutcome) {
    ScriptedServer server(Serve);
    int closedPort = 0, fullPort = 0;
    // Listening and closing at once yields a port where nobody listens, so that connecting is
    // refused instead of left waiting.
    close(ScriptedServer::Listen(1, closedPort));
    // Nobody accepts here: once its short queue is full, further callers wait for ever.
    int full = ScriptedServer::Listen(0, fullPort);
    int callers[3];
    for (int& caller : callers) {
        // Non-blocking, because a connection to the full queue would hold up the test itself. The
        // result of connect is ignored, as a pending one is just what is wanted.
        caller = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(uint16_t(fullPort));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        (void)!connect(caller, (sockaddr*)&address, sizeof address);
    }

    // Status 0 and no body are expected wherever the request fails, even for "/slow-body" and
    // "/cut", which had received a status line of 200. Each case holds its own Outcome, and the
    // array keeps it in place for the callback.
    struct {
        std::string url;
        HttpState state;
        int status = 0;
        std::optional<std::string> body = {};
        Outcome got = {};
    } cases[] = {
        {server.Url("/ok"), HttpState::Finished, 200, "a look"},
        {server.Url("/unchanged"), HttpState::Finished, 304},
        {server.Url("/empty"), HttpState::Finished, 200},
        {server.Url("/missing"), HttpState::Finished, 404, "no such look"},
        {server.Url("/broken"), HttpState::Finished, 500},
        {server.Url("/moved"), HttpState::Finished, 200, "a look"},
        {server.Url("/a b\xC3\xA9"), HttpState::Finished, 200, "escaped"},
        {server.Url("/to-file"), HttpState::Error},
        {server.Url("/circle"), HttpState::Error},
        {server.Url("/cut"), HttpState::Error},
        {server.Url("/cut-early"), HttpState::Error},
        {server.Url("/slow-headers"), HttpState::TimedOut},
        {server.Url("/slow-body"), HttpState::TimedOut},
        {ScriptedServer::Address(closedPort), HttpState::Error},
        {ScriptedServer::Address(fullPort), HttpState::ConnectionTimedOut},
        {"file:///etc/hostname", HttpState::Error},
        {"no address", HttpState::Error},
        {"", HttpState::Error},
    };
    for (auto& one : cases) {
        auto request = HttpRequest::Create(one.url, HttpMethod::Get, one.got.Take());
        // Short limits, so that the slow cases end well before RunUntil gives up. Both are equal,
        // yet a host that never accepts must be reported as ConnectionTimedOut.
        request->ConnectTimeout = request->Timeout = 1;
        request->Send();
        // The second Send must change nothing; the count of 1 below proves it.
        request->Send();
        // Even an address that cannot be used is not reported from within Send. The callback waits
        // for RunPosted.
        EXPECT_EQ(one.got.count, 0) << one.url;
    }
    // The result is not checked here, because the counts below name the address that is still
    // missing.
    RunUntil([&] { return std::all_of(std::begin(cases), std::end(cases), [](auto& one) { return one.got.count; }); });
    for (auto& one : cases) {
        EXPECT_EQ(one.got.count, 1) << one.url;
        EXPECT_STREQ(HttpStateName(one.got.state), HttpStateName(one.state)) << one.url;
        EXPECT_EQ(one.got.status, one.status) << one.url;
        EXPECT_EQ(one.got.body, one.body) << one.url;
    }
    for (int caller : callers) close(caller);
    close(full);
}

TEST(HttpRequest, AbortEndsItOnce) {
    ScriptedServer server(Serve);
    Outcome before, queued, during, late, after;
    auto unsent = HttpRequest::Create(server.Url("/ok"), HttpMethod::Get, before.Take());
    // Aborting before sending is already the outcome, and the Send after it must not start
    // anything.
    unsent->Abort();
    unsent->Send();
    auto waiting = HttpRequest::Create(server.Url("/ok"), HttpMethod::Get, queued.Take());
    waiting->Send();
    waiting->Abort();
    waiting->Abort();
    // Abort does not call back from within either; both outcomes are delivered by a later
    // RunPosted.
    EXPECT_EQ(before.count + queued.count, 0);

    auto running = HttpRequest::Create(server.Url("/slow-body"), HttpMethod::Get, during.Take());
    bool half = false;
    // "half" is 4 bytes of the promised 10, so the abort below surely falls into the middle of the
    // body.
    running->OnProgress = [&](HttpRequest&, int64_t done, int64_t total) { half = done == 4 && total == 10; };
    running->Send();
    EXPECT_TRUE(RunUntil([&] { return half; }));
    EXPECT_EQ(running->State(), HttpState::Processing);
    running->Abort();

    // The reply is there, but its frame has not come yet: whoever aborts now must not hear of it.
    auto arrived = HttpRequest::Create(server.Url("/ok"), HttpMethod::Get, late.Take());
    arrived->Send();
    // Sleeps without RunPosted: the reply has time to come in, but its callback cannot run yet.
    usleep(100'000);
    arrived->Abort();

    auto finished = HttpRequest::Create(server.Url("/ok"), HttpMethod::Get, after.Take());
    finished->Send();
    EXPECT_TRUE(RunUntil([&] { return after.count > 0; }));
    finished->Abort();
    // One more round, so that a second callback caused by the late Abort would show in the counts.
    RunPosted();
    for (auto* one : {&before, &queued, &during, &late}) {
        EXPECT_EQ(one->count, 1);
        EXPECT_EQ(one->state, HttpState::Aborted);
    }
    EXPECT_EQ(after.count, 1);
    EXPECT_EQ(finished->State(), HttpState::Finished);
}

TEST(HttpRequest, SendsHeadersAndBodiesAsGiven) {
    ScriptedServer server(Serve);
    auto exchange = [&](HttpMethod method, auto&& prepare) {
        auto request = HttpRequest::Create(server.Url("/echo"), method);
        prepare(*request);
        request->Send();
        RunUntil([&] { return request->IsDone(); });
        EXPECT_EQ(request->Response().GetFirstHeaderValue("date").value_or(""), "Fri, 18 Dec 2026 09:30:00 GMT");
        std::string text = request->Response().DataAsText();
        // Cuts off the request line and everything up to the end of the Host line, whose port
        // differs from run to run. What remains is compared byte for byte.
        return text.substr(text.find("\r\n", text.find("Host: ")) + 2);
    };
    // Headers leave in the order they were added. A repeated name stays twice, an empty value
    // keeps its line, and UTF-8 goes out unchanged.
    EXPECT_EQ(exchange(HttpMethod::Get,
                       [](HttpRequest& request) {
                           request.AddHeader("Accept", "application/json; charset=UTF-8");
                           request.AddHeader("Authorization", "");
                           request.AddHeader("contest_id", "7");
                           request.AddHeader("name", "Zo\xC3\xAB");
                           request.AddHeader("contest_id", "8");
                       }),
              "Accept: application/json; charset=UTF-8\r\nAuthorization:\r\ncontest_id: 7\r\nname: Zo\xC3\xAB\r\n"
              "contest_id: 8\r\n\r\n");
    // Names and values are escaped, a space as %20 and not as a plus sign. The length of 23 counts
    // the escaped text: 16 for the first pair, 1 for the separator and 6 for the last.
    EXPECT_EQ(exchange(HttpMethod::Post,
                       [](HttpRequest& request) {
                           request.AddField("{}", "a b&c");
                           request.AddField("last", "1");
                       }),
              "Content-Length: 23\r\nContent-Type: application/x-www-form-urlencoded\r\n\r\n%7B%7D=a%20b%26c&last=1");
    std::string large(2'000'000, 'j');
    EXPECT_EQ(exchange(HttpMethod::Post, [&](HttpRequest& request) { request.SetBody(large); }),
              "Content-Length: 2000000\r\n\r\n" + large);
    // A POST without a body still states its length of 0.
    EXPECT_EQ(exchange(HttpMethod::Post, [](HttpRequest&) {}), "Content-Length: 0\r\n\r\n");

    // Each of these would change the shape of the request: a line break starts another header, and
    // the name "a: b" would be read as the name "a" with a longer value. They end as an error
    // instead.
    for (auto [name, value] : {std::pair("name", "Zoe\r\nToken: 1"), {"a\nb", "1"}, {"a: b", "1"}, {"", "1"}}) {
        Outcome got;
        auto request = HttpRequest::Create(server.Url("/echo"), HttpMethod::Get, got.Take());
        request->AddHeader(name, value);
        request->Send();
        RunUntil([&] { return got.count > 0; });
        EXPECT_EQ(got.state, HttpState::Error) << name;
    }
}

TEST(HttpRequest, LimitsTheBody) {
    ScriptedServer server(Serve);
    Outcome large, fitting;
    // The body has 300000 bytes, so the limit itself is still allowed and one byte less is too
    // little.
    for (auto [outcome, room] : {std::pair(&large, 299'999), std::pair(&fitting, 300'000)}) {
        auto request = HttpRequest::Create(server.Url("/large"), HttpMethod::Get, outcome->Take());
        request->LargestBody = room;
        request->Send();
    }
    EXPECT_TRUE(RunUntil([&] { return large.count && fitting.count; }));
    EXPECT_EQ(large.state, HttpState::Error);
    EXPECT_EQ(fitting.state, HttpState::Finished);
}

TEST(HttpRequest, ManyAtOnceLeaveByPriority) {
    std::mutex lock;
    std::vector<std::string> order;
    // The handler runs outside the test's own thread, hence the lock around order. Both are
    // declared before the server and so outlive it.
    ScriptedServer server([&](auto& client, const std::string& path, auto&) {
        {
            std::lock_guard hold(lock);
            order.push_back(path);
        }
        client.Answer("200 OK", "", path);
        return true;
    });
    HttpSettings old = GetHttpSettings(), one = old;
    int done = 0;
    auto send = [&](int number, int priority) {
        std::string path = "/" + std::to_string(number);
        // The path is copied because send() has returned long before the reply comes, while done
        // lives as long as the test.
        auto request = HttpRequest::Create(server.Url(path), HttpMethod::Get, [&done, path](auto&, auto& response) {
            EXPECT_EQ(response.DataAsText(), path);
            ++done;
        });
        request->Priority = priority;
        request->Send();
    };
    for (int i = 0; i < 200; ++i) send(i, 0);
    EXPECT_TRUE(RunUntil([&] { return done == 200; }));

    one.connectionsPerHost = 0;  // holds all back until they are queued
    SetHttpSettings(one);
    {
        std::lock_guard hold(lock);
        order.clear();
    }
    // Odd numbers get priority 5 and even ones -1. With number 6 at 0, the expected order is 1, 3,
    // 5, then 6, then 0, 2, 4, and equal priorities keep the order of sending.
    for (int i = 0; i < 6; ++i) send(i, i % 2 ? 5 : -1);
    usleep(50'000);
    // A single connection makes the requests leave one after another, so the order seen by the
    // server is the order of the queue.
    one.connectionsPerHost = 1;
    SetHttpSettings(one);
    send(6, 0);
    EXPECT_TRUE(RunUntil([&] { return done == 207; }));
    // The settings hold for all requests of the process, so the old ones are put back for later
    // tests.
    SetHttpSettings(old);
    std::lock_guard hold(lock);
    EXPECT_EQ(order, (std::vector<std::string>{"/1", "/3", "/5", "/6", "/0", "/2", "/4"}));
}

TEST(WebRequest, TellsNetworkErrorsFromHttpErrors) {
    ScriptedServer server(Serve);
    auto good = WebRequest::Post(server.Url("/echo"), "{\"a\":\"1\"}", {{"Content-Type", "application/json"}}, 10);
    auto missing = WebRequest::Get(server.Url("/missing"));
    auto aborted = WebRequest::Get(server.Url("/slow-headers"));
    // Get has already started the request, so this abort has something to end. It counts as a
    // network error, whereas a 404 is an answer and counts as an HTTP error.
    aborted->Abort();
    EXPECT_TRUE(RunUntil([&] { return good->IsDone() && missing->IsDone() && aborted->IsDone(); }));
    EXPECT_EQ(good->ErrorText(), "");
    // Just the end is compared, since the lines before it include the server's address. The given
    // header comes first, then the length: the text has 9 bytes.
    EXPECT_TRUE(good->Text().ends_with("Content-Type: application/json\r\nContent-Length: 9\r\n\r\n{\"a\":\"1\"}"))
        << good->Text();
    EXPECT_TRUE(missing->IsHttpError() && !missing->IsNetworkError());
    EXPECT_TRUE(aborted->IsNetworkError() && !aborted->IsHttpError());
}
