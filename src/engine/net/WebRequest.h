// The plain form of a request, for routines that send something and wait:
//
//   auto reply = WebRequest::Post(url, json, {{"Content-Type", "application/json"}}, 10);
//   co_await Until(reply);
//   if (!reply->IsNetworkError() && !reply->IsHttpError()) Use(reply->Text());
#pragma once

#include "engine/net/HttpRequest.h"

namespace engine {

class WebRequest : public Instruction {
public:
    using Headers = std::vector<std::pair<std::string, std::string>>;

    // Both send at once. The time-out covers everything, in seconds.
    static std::shared_ptr<WebRequest> Get(std::string uri, const Headers& headers = {}, double timeout = 60);
    static std::shared_ptr<WebRequest> Post(std::string uri, std::string_view body, const Headers& headers,
                                            double timeout);

    bool IsDone() const override { return request_->IsDone(); }
    bool IsNetworkError() const { return IsDone() && request_->State() != HttpState::Finished; }
    bool IsHttpError() const { return StatusCode() >= 400; }
    HttpRequest& Http() const { return *request_; }
    int StatusCode() const { return request_->Response().StatusCode; }
    std::string ErrorText() const;  // "" when all went well
    std::string Text() const { return request_->Response().DataAsText(); }
    std::shared_ptr<const std::vector<uint8_t>> Data() const { return request_->Response().Data; }
    // Ends the request with a network error, in the next frame.
    void Abort() { request_->Abort(); }

    explicit WebRequest(std::shared_ptr<HttpRequest> request) : request_(std::move(request)) {}

private:
    std::shared_ptr<HttpRequest> request_;
};

}  // namespace engine
