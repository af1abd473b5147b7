// The cloud's statistics of what players do. All calls return at once; what can't be sent is lost.
#pragma once

#include <string>

#include "engine/base/OrderedMap.h"

struct Analytics {
    using Parameters = engine::OrderedMap<std::string, std::string>;
    static void SetUserId(const std::string& userId);
    static void SetCurrentScreen(const std::string& name);
    static void LogEvent(const std::string& name, const Parameters& parameters);
};

// The service that knows which advertisement brought a player, and wants to know what came of it.
struct Attribution {
    static void Start(const std::string& developerKey, const std::string& appId);
    static void LogEvent(const std::string& name, const Analytics::Parameters& parameters);
};
