// The game's advertisements: one video for a reward, always loaded in advance, and one picture over the whole screen.
// What a video is worth, the screen that offers it decides.
//
//   ads->ShowRewardAd(nullptr, nullptr, [this](const AdReward&) { ... });     on the main thread
#pragma once

#include "core/BuildInfo.h"
#include "platform/MobileAds.h"

class AdMobService : public std::enable_shared_from_this<AdMobService> {
public:
    // Without an app id there are no advertisements in this run.
    void Init(const std::string& appId, const AdmobAdUnitIdInfo& info);

    // All who have asked are told, once, when a video is there: several screens may wait, and the first try may fail.
    void RequestRewardBasicRewardAd(std::function<void()> onRewardAdLoaded = nullptr);
    bool IsRewardAdLoaded() const { return rewardBasedVideo_ && rewardBasedVideo_->IsLoaded(); }
    // Without a loaded video nothing happens. When the video is closed the next one is loaded.
    void ShowRewardAd(std::function<void()> onClosed, std::function<void()> onCompleted,
                      std::function<void(const AdReward&)> onRewarded);

    void LoadInterstitialAd(std::function<void()> onInterstitialLoadedAction);
    void ShowInterstitialAd();

private:
    void OnVideoLoaded();
    void OnVideoFailed();
    void OnVideoRewarded(const AdReward& reward);
    void OnVideoClosed();

    std::string appId_;
    AdmobAdUnitIdInfo units_;
    std::shared_ptr<MobileAd> rewardBasedVideo_, interstitial_;
    std::function<void()> onRewardAdClosed_, onRewardAdCompleted_, onInterstitialLoaded_;
    std::function<void(const AdReward&)> onRewardAdRewarded_;
    std::vector<std::function<void()>> onRewardAdLoaded_;
    int failures_ = 0;  // in a row
    int requests_ = 0;
};
