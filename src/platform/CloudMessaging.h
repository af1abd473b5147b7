// Messages that the makers push to players' phones: news and gifts for the inbox.
#pragma once

#include <memory>
#include <string>

#include "engine/base/Action.h"
#include "engine/base/OrderedMap.h"
#include "engine/run/Task.h"

class CloudMessaging {
public:
    using Data = engine::OrderedMap<std::string, std::string>;

    static std::shared_ptr<CloudMessaging> Default();

    virtual ~CloudMessaging() = default;
    // Both on the main thread, never inside a call.
    engine::Event<const std::string&> TokenReceived;
    engine::Event<const Data&> MessageReceived;
    // Makes this phone known, now and at each start; the token tells when that is done.
    virtual void RegisterOnStart() = 0;
    virtual engine::Task<> RequestPermission() = 0;
    virtual engine::Task<> Subscribe(const std::string& topic) = 0;
};
