// One port on this machine that answers web requests: every request goes to one function, on a thread of its
// connection. Unlike a proper host it can also hang up in the middle of an answer.
#pragma once

#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/OrderedMap.h"

namespace localserver {

struct HttpCall {
    std::string Method;  // GET or POST
    std::string Path;    // without the query
    std::string Body;
    engine::OrderedMap<std::string, std::string, engine::IgnoreCaseHash, engine::IgnoreCaseEqual> Headers;

    std::string Header(std::string_view name) const {
        auto* value = Headers.Find(name);
        return value ? *value : std::string();
    }
};

struct HttpAnswer {
    static constexpr size_t Whole = std::numeric_limits<size_t>::max();

    int Status = 200;
    std::string Body;
    std::string Type = "application/json; charset=UTF-8";
    std::vector<std::pair<std::string, std::string>> Headers;
    size_t SentBytes = Whole;  // the connection ends after so many, the headers included
};

struct PortInUseError : engine::IoError {
    using IoError::IoError;
};

class HttpHost {
public:
    using Answerer = std::function<HttpAnswer(const HttpCall&)>;

    // Port 0 takes any free one. Throws PortInUseError.
    explicit HttpHost(int port);
    ~HttpHost();  // hangs up on everybody

    int Port() const { return port_; }
    void Start(Answerer answer);  // whoever called before is answered now

    // What another host of this machine answers; empty when it doesn't.
    static std::string Ask(int port, const std::string& path);

private:
    class Server;
    std::unique_ptr<Server> server_;
    int port_;
};

}  // namespace localserver
