// Tells the attribution service what players do, so that advertisements can be judged by it.
#pragma once

#include "platform/Analytics.h"

class AppsFlyerService {
public:
    void Init(const std::string& devKey, const std::string& appleAppId) { Attribution::Start(devKey, appleAppId); }
    void LogEvent(const std::string& eventName, const Analytics::Parameters& parms) {
        Attribution::LogEvent(eventName, parms);
    }
    void LogTransaction(const std::string& currency, double revenue, const std::string& sku);
};
