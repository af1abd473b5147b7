/*
 * Sends a GET or POST at once and hands back an object to wait on; Post sets its body before Start
 * adds the headers and sends.
 */
#include "engine/net/WebRequest.h"

namespace engine {

static std::shared_ptr<WebRequest> Start(std::shared_ptr<HttpRequest> request, const WebRequest::Headers& headers,
                                         double timeout) {
    for (auto& [name, value] : headers) request->AddHeader(name, value);
    // One value serves both limits: with 10, connecting and the whole transfer get 10 seconds
    // each, from their own starts.
    request->ConnectTimeout = request->Timeout = timeout;
    request->Send();
    return std::make_shared<WebRequest>(std::move(request));
}

std::shared_ptr<WebRequest> WebRequest::Get(std::string uri, const Headers& headers, double timeout) {
    return Start(HttpRequest::Create(std::move(uri), HttpMethod::Get), headers, timeout);
}

std::shared_ptr<WebRequest> WebRequest::Post(std::string uri, std::string_view body, const Headers& headers,
                                             double timeout) {
    auto request = HttpRequest::Create(std::move(uri), HttpMethod::Post);
    request->SetBody(body);
    return Start(std::move(request), headers, timeout);
}

std::string WebRequest::ErrorText() const {
    // Comes first because a failed request has status 0, which the next line would take for
    // success.
    if (IsNetworkError()) return request_->ErrorMessage();
    return IsHttpError() ? "The server answered with status " + std::to_string(StatusCode()) + "." : std::string();
}

}  // namespace engine
