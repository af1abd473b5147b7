// Small requests to one server, as the resource loader sends them: ours against the plain library.
#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include "../../../tests/support/ScriptedServer.h"
#include "engine/net/HttpRequest.h"
#include "engine/run/Threads.h"

using namespace engine;

// Fetches batches of 200 replies of 2,000 bytes each, once with libcurl's multi interface and once
// with HttpRequest. Both ask the same server, which starts on first use and lives until the
// program ends. PlainLibrary opens as many handles as the engine's setting for connections per
// host, so both sides work under the same figure. A round ends when all its replies have been
// counted.
static constexpr int Batch = 200;

static ScriptedServer& Server() {
    static ScriptedServer server([](auto& client, auto&, auto&) {
        client.Answer("200 OK", "Content-Type: text/plain\r\n", std::string(2000, 'x'));
        return true;
    });
    return server;
}

static void PlainLibrary(benchmark::State& state) {
    std::string url = Server().Url("/look");
    CURLM* multi = curl_multi_init();
    std::vector<CURL*> idle;
    for (int i = 0; i < GetHttpSettings().connectionsPerHost; ++i) idle.push_back(curl_easy_init());
    // The plus turns the lambda into a plain function pointer, which the variadic curl_easy_setopt
    // needs. Returning anything but the size received would make libcurl abort the transfer.
    auto collect = +[](char* bytes, size_t, size_t size, void* body) {
        static_cast<std::string*>(body)->append(bytes, size);
        return size;
    };
    for (auto _ : state) {
        std::vector<std::string> bodies(Batch);
        int sent = 0, done = 0;
        while (done < Batch) {
            for (; !idle.empty() && sent < Batch; idle.pop_back(), ++sent) {
                CURL* easy = idle.back();
                curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
                curl_easy_setopt(easy, CURLOPT_PROXY, "");
                curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, collect);
                // The list has its full size from the start, so this address stays valid while
                // other transfers are added.
                curl_easy_setopt(easy, CURLOPT_WRITEDATA, &bodies[size_t(sent)]);
                curl_multi_add_handle(multi, easy);
            }
            int running = 0, left = 0;
            curl_multi_perform(multi, &running);
            int before = done;
            while (CURLMsg* message = curl_multi_info_read(multi, &left)) {
                // Taken out first, because the message is no longer valid once the handle is
                // removed.
                CURL* easy = message->easy_handle;
                curl_multi_remove_handle(multi, easy);
                idle.push_back(easy);
                ++done;
            }
            // Waits for the network, at most a second, only when nothing was completed; otherwise
            // the freed handles get new requests at once.
            if (done == before) curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
        }
    }
    state.SetItemsProcessed(state.iterations() * Batch);
    for (CURL* easy : idle) curl_easy_cleanup(easy);
    curl_multi_cleanup(multi);
}
BENCHMARK(PlainLibrary)->UseRealTime()->Unit(benchmark::kMillisecond);

static void HttpRequests(benchmark::State& state) {
    std::string url = Server().Url("/look");
    for (auto _ : state) {
        int done = 0;
        for (int i = 0; i < Batch; ++i) {
            // The callback counts through a reference to a local, so the round must not end before
            // all 200 callbacks have run.
            HttpRequest::Create(url, HttpMethod::Get, [&](auto&, HttpResponse& response) {
                if (!response.Data || response.Data->size() != 2000) state.SkipWithError("a reply is wrong");
                ++done;
            })->Send();
        }
        while (done < Batch) {
            RunPosted();
            std::this_thread::yield();
        }
    }
    state.SetItemsProcessed(state.iterations() * Batch);
}
BENCHMARK(HttpRequests)->UseRealTime()->Unit(benchmark::kMillisecond);
