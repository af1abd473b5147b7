/*
 * Keeps a rewarded video and a full-screen picture loaded and passes their events on to callbacks
 * on the main thread. Init attaches the handlers and asks for the first video; ShowRewardAd stores
 * the screen's callbacks, and closing the video starts the next load. A failed load is repeated
 * after growing pauses, and a counter of requests lets a pending repeat notice that somebody else
 * has asked meanwhile.
 */
#include "services/AdMobService.h"

#include "core/AppMode.h"
#include "core/SoundManager.h"
#include "engine/base/Log.h"
#include "engine/run/Threads.h"
#include "engine/run/Tween.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"

using namespace engine;

static constexpr int Network = 6;  // as the statistics number it
static constexpr int LongestWait = 64;

// The advertising network tells from any thread; the game and its screens hear it on their own.
template <class F>
static auto OnMain(const std::shared_ptr<AdMobService>& ads, F action) {
    // Weak, because the ad keeps this handler and the service keeps the ad: a shared pointer here
    // would close a circle and neither would be freed.
    return [weak = std::weak_ptr(ads), action](const auto&... told) {
        // The arguments are copied, since a posted call runs after the event that brought them has
        // returned.
        auto hear = [weak, action, told...] {
            if (auto self = weak.lock()) action(*self, told...);
        };
        IsMainThread() ? hear() : PostToMain(hear);
    };
}

void AdMobService::Init(const std::string& appId, const AdmobAdUnitIdInfo& info) {
    appId_ = appId;
    units_ = info;
    // Both ads stay null then, which is what the other methods test before doing anything.
    if (appId.empty()) return;
    MobileAds::Initialize(appId);
    rewardBasedVideo_ = MobileAds::RewardBasedVideo();
    if (!units_.BasicInterstitial.empty()) {
        interstitial_ = MobileAds::Interstitial();
        interstitial_->Load(units_.BasicInterstitial);
        interstitial_->Closed.Add(
            OnMain(shared_from_this(), [](auto& ads) { ads.interstitial_->Load(ads.units_.BasicInterstitial); }));
        interstitial_->Loaded.Add(OnMain(shared_from_this(), [](auto& ads) {
            if (ads.onInterstitialLoaded_) ads.onInterstitialLoaded_();
        }));
        interstitial_->FailedToLoad.Add([](const std::string& reason) {
            if (AppMode::Current().DebugMode) engine::Log::Error(reason);
        });
    }
    auto& video = *rewardBasedVideo_;
    auto self = shared_from_this();
    video.Closed.Add(OnMain(self, [](auto& ads) { ads.OnVideoClosed(); }));
    video.Completed.Add(OnMain(self, [](auto& ads) {
        if (ads.onRewardAdCompleted_) ads.onRewardAdCompleted_();
    }));
    video.Rewarded.Add(OnMain(self, [](auto& ads, const AdReward& reward) { ads.OnVideoRewarded(reward); }));
    video.FailedToLoad.Add(OnMain(self, [](auto& ads, const std::string&) { ads.OnVideoFailed(); }));
    video.Loaded.Add(OnMain(self, [](auto& ads) { ads.OnVideoLoaded(); }));
    // Comes after the handlers, so that the first result finds them attached.
    RequestRewardBasicRewardAd();
}

void AdMobService::RequestRewardBasicRewardAd(std::function<void()> onRewardAdLoaded) {
    if (!rewardBasedVideo_ || units_.BasicReward.empty()) return;
    // Counted even without a callback: this is how a waiting repeat in OnVideoFailed learns that
    // it is no longer needed.
    ++requests_;
    if (onRewardAdLoaded) onRewardAdLoaded_.push_back(std::move(onRewardAdLoaded));
    rewardBasedVideo_->Load(units_.BasicReward);
}

void AdMobService::ShowRewardAd(std::function<void()> onClosed, std::function<void()> onCompleted,
                                std::function<void(const AdReward&)> onRewarded) {
    if (!IsRewardAdLoaded()) return;
    // Stored before Show, so that the events find them. They replace those of the last video, and
    // each may be empty.
    onRewardAdClosed_ = std::move(onClosed);
    onRewardAdCompleted_ = std::move(onCompleted);
    onRewardAdRewarded_ = std::move(onRewarded);
    ServiceManager::Instance()->StatisticsService->LogAdsStart(false, Network, units_.BasicReward);
    rewardBasedVideo_->Show();
}

void AdMobService::OnVideoLoaded() {
    failures_ = 0;
    // The list is emptied before anyone is called, so a callback that asks for another video joins
    // a new list instead of changing the one being walked.
    for (auto& loaded : std::exchange(onRewardAdLoaded_, {})) loaded();
    ServiceManager::Instance()->StatisticsService->LogAdOffer(false, Network, "");
}

// The first time it is tried again at once. Without a network that would never end, so the pauses grow.
void AdMobService::OnVideoFailed() {
    if (++failures_ == 1) return RequestRewardBasicRewardAd();
    // The second failure in a row waits 1 << 1 = 2 seconds, the third 4, the seventh 64, and it
    // stays there. The inner limit of 6 also keeps the shift in range however long the failures go
    // on.
    float wait = float(std::min(1 << std::min(failures_ - 1, 6), LongestWait));
    // The number of requests is remembered as it is now; if it has grown when the pause ends, this
    // repeat does nothing.
    auto again = WhileAlive(this, [this, request = requests_] {
        if (requests_ == request) RequestRewardBasicRewardAd();
    });
    Sequence().Unscaled().AppendInterval(wait).AppendCallback(again);
}

void AdMobService::OnVideoRewarded(const AdReward& reward) {
    SoundManager::Instance()->Play(SoundTag::AfterVideo);
    ServiceManager::Instance()->StatisticsService->LogAdComplete(false, Network, units_.BasicReward);
    if (onRewardAdRewarded_) onRewardAdRewarded_(reward);
}

void AdMobService::OnVideoClosed() {
    RequestRewardBasicRewardAd();
    ServiceManager::Instance()->StatisticsService->LogAdSkip(false, Network, units_.BasicReward);
    if (onRewardAdClosed_) onRewardAdClosed_();
}

void AdMobService::LoadInterstitialAd(std::function<void()> onInterstitialLoadedAction) {
    if (!interstitial_) return;
    if (interstitial_->IsLoaded()) return onInterstitialLoadedAction();
    // One listener is kept, so a later call replaces an earlier one.
    onInterstitialLoaded_ = std::move(onInterstitialLoadedAction);
    interstitial_->Load(units_.BasicInterstitial);
}
void AdMobService::ShowInterstitialAd() {
    if (interstitial_ && interstitial_->IsLoaded()) interstitial_->Show();
}
