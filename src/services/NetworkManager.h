// Talks to the contest server. For now it only keeps the filter that every answer passes first.
#pragma once

#include "engine/net/HttpRequest.h"
#include "engine/scene/Component.h"

class NetworkManager : public engine::Component {
    DESCRIBED(NetworkManager)
public:
    // `tag` names the request. False drops the answer. Either may be none.
    using NetworkHandler =
        std::function<bool(const std::string& tag, engine::HttpRequest* request, engine::HttpResponse* response)>;

    inline static engine::Ref<NetworkManager> Instance;

    void SetNetworkHandler(NetworkHandler handler) { networkHandler = std::move(handler); }
    void OnCreated() override { Instance = this; }

    NetworkHandler networkHandler;
};
inline void NetworkManager::Describe(engine::TypeBuilder<NetworkManager>& type) {
    type.Base<Component>();
}
