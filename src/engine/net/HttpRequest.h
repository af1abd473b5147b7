// One request to a web server: the contest server's actions, downloads of the resource loader, polls, the time host.
//
//   auto request = HttpRequest::Create(url, HttpMethod::Get, [](HttpRequest& request, HttpResponse& response) { ... });
//   request->AddHeader("locale", "en");
//   request->Send();
//
// A request is used on the main thread. It ends exactly once, in one of the last five states, and calls back then: in
// the next frame's update, never inside Send or Abort. It keeps itself alive until then, so nobody has to hold it. Only
// http and https addresses are fetched, also after a redirect.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/run/Routine.h"

namespace engine {

enum class HttpMethod { Get, Post };

enum class HttpState { Initial, Queued, Processing, Finished, Error, Aborted, ConnectionTimedOut, TimedOut };
const char* HttpStateName(HttpState state);

// What came back. In all states but Finished it is empty: status 0, no headers, no data.
struct HttpResponse {
    int StatusCode = 0;
    std::string StatusText;  // "Not Found"; newer servers say nothing
    std::vector<std::pair<std::string, std::string>> Headers;
    std::shared_ptr<const std::vector<uint8_t>> Data;  // absent when there is no body; a MemoryStream can share it

    bool IsSuccess() const { return (StatusCode >= 200 && StatusCode < 300) || StatusCode == 304; }
    std::string DataAsText() const;
    // The first header of the name, in any case.
    std::optional<std::string> GetFirstHeaderValue(std::string_view name) const;
};

class HttpRequest : public Instruction, public std::enable_shared_from_this<HttpRequest> {
public:
    using Finished = std::function<void(HttpRequest&, HttpResponse&)>;
    using Progress = std::function<void(HttpRequest&, int64_t done, int64_t total)>;  // total 0: not known

    static std::shared_ptr<HttpRequest> Create(std::string uri, HttpMethod method, Finished onFinished = nullptr);

    // Headers go out in this order, also repeated and empty ones.
    void AddHeader(std::string name, std::string value);
    // A form body of URL-encoded fields in this order; a raw body takes its place.
    void AddField(std::string_view name, std::string_view value);
    void SetBody(std::vector<uint8_t> body);
    void SetBody(std::string_view body);

    int Priority = 0;  // higher ones leave the queue first
    double ConnectTimeout = 10;
    double Timeout = 60;  // for everything from the connection to the last byte; 0: as long as bytes keep coming
    int64_t LargestBody = 4 << 20;  // a larger one ends in Error; files may take more
    Progress OnProgress;            // of the download

    void Send();   // later calls do nothing
    void Abort();  // ends the request as Aborted, also one that was not sent; an ended one stays as it is

    HttpState State() const;
    bool IsDone() const override { return ended_; }  // co_await Until(request)
    const std::string& Uri() const { return uri_; }
    const std::string& ErrorMessage() const { return error_; }
    HttpResponse& Response() { return response_; }

private:
    friend class HttpClient;
    struct Key {};

public:
    HttpRequest(Key, std::string uri, HttpMethod method, Finished onFinished);
    ~HttpRequest() override;

private:
    void EndLater(HttpState state, std::string error);
    void End(HttpState state, std::string error, HttpResponse response);

    std::string uri_, error_;
    HttpMethod method_;
    Finished onFinished_;
    std::vector<std::pair<std::string, std::string>> headers_;
    std::string fields_;
    std::optional<std::vector<uint8_t>> body_;
    HttpState state_ = HttpState::Initial;
    bool ended_ = false;
    HttpResponse response_;
    std::shared_ptr<struct HttpTransfer> transfer_;
};

// For all requests that are sent afterwards.
struct HttpSettings {
    int connectionsPerHost = 8;
    int connections = 32;
};
HttpSettings GetHttpSettings();
void SetHttpSettings(const HttpSettings& settings);

}  // namespace engine
