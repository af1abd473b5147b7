// The advertising network: short videos that players watch for a reward, and pictures over the whole screen.
#pragma once

#include <memory>
#include <string>

#include "engine/base/Action.h"

struct AdReward {
    std::string Type;
    double Amount = 0;
};

// One place for an advertisement. No event comes inside a call; they may come on any thread.
class MobileAd {
public:
    virtual ~MobileAd() = default;
    engine::Event<> Loaded, Completed, Closed;
    engine::Event<const std::string&> FailedToLoad;  // with the reason
    engine::Event<const AdReward&> Rewarded;
    virtual void Load(const std::string& unitId) = 0;
    virtual bool IsLoaded() const = 0;
    virtual void Show() = 0;
};

struct MobileAds {
    static void Initialize(const std::string& appId);
    static std::shared_ptr<MobileAd> RewardBasedVideo();
    static std::shared_ptr<MobileAd> Interstitial();
};
