// The way to the contest server: entries, votes, results and profile pictures are all actions sent from here. Also asks
// for the token that every action carries, and the time host for the time.
//
//   NetworkManager::Instance->GetResponse("actionGetContest", "42", {{"contest_id", "42"}},
//                                         [](NetworkStatus status, const std::string& body) { ... });
//
// Callbacks run on the main thread, at most once. A caller hears nothing of a request that a newer one has replaced or
// whose answer the network handler has dropped, so whoever waits needs a time limit.
#pragma once

#include "engine/base/DateTime.h"
#include "engine/net/WebRequest.h"
#include "engine/scene/Component.h"
#include "services/NetworkStatus.h"

class NetworkManager : public engine::Component {
    DESCRIBED(NetworkManager)
public:
    using Args = engine::OrderedMap<std::string, std::string>;
    using Callback = std::function<void(NetworkStatus status, const std::string& text)>;
    using TimeCallback = std::function<void(NetworkStatus status, engine::DateTime utc)>;
    using ReplyCallback = std::function<void(engine::HttpRequest&, engine::HttpResponse&)>;
    // Sees every answer first; `tag` names the request. False drops the answer. Either pointer may be none.
    using Handler =
        std::function<bool(const std::string& tag, engine::HttpRequest* request, engine::HttpResponse* response)>;

    inline static engine::Ref<NetworkManager> Instance;

    // Any web server that tells the date. Set in the scene, else in the settings.
    std::string TIME_URL;
    Handler NetworkHandler;
    // The network handler took the answer of this request away, so that its caller will hear nothing.
    engine::Event<const engine::HttpRequest*> OnAnswerDropped;
    std::string Token;
    // The last request of each action and key.
    engine::OrderedMap<std::string, std::shared_ptr<engine::HttpRequest>> CurrentRequest;
    engine::OrderedMap<std::string, std::shared_ptr<engine::WebRequest>> CurrentURequest;  // those with a JSON body

    // Sends an action with its arguments. One that is still under way with the same key is given up. `dropped` runs in
    // place of `callBack` when the network handler has taken the answer away.
    void GetResponse(const std::string& function, const std::string& key, const Args& additionArgs, Callback callBack,
                     std::function<void()> dropped = nullptr);
    std::shared_ptr<engine::HttpRequest> GetToken(Callback callBack);  // keeps the token and hands it over
    std::shared_ptr<engine::HttpRequest> AskFromTime(TimeCallback callBack);
    void SetNetworkHandler(Handler handler) { NetworkHandler = std::move(handler); }
    // With the headers that every action carries.
    Args AddDefaultArgs(Args args = {}) const;

    // The old server's calls: a function of a data model, and a plain action without token or language.
    void DataModelRequest(const std::string& dataModel, const std::string& function,
                          const std::vector<std::string>& parameters, ReplyCallback callBack);
    void GetResponseOld(const std::string& function, Callback callBack);

    void OnCreated() override;

private:
    // `reply` is none when there is no usable one.
    using Ended = std::function<void(engine::HttpRequest& request, engine::HttpResponse* reply)>;
    std::shared_ptr<engine::HttpRequest> Create(const std::string& url, engine::HttpMethod method,
                                                const std::string& tag, Ended ended,
                                                std::function<void()> dropped = nullptr);
    engine::Routine PostJson(std::string tag, std::string url, std::string json, Callback callBack);
};
