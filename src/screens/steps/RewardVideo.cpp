/*
 * Asks the ad service for a rewarded video and shows it. `Prepare` doesn't wait: when it has to
 * request one it returns false, and must be called again later.
 */
#include "screens/steps/RewardVideo.h"

#include "core/AppMode.h"
#include "services/AdMobService.h"
#include "services/ServiceManager.h"

bool RewardVideo::Prepare() {
    auto ads = ServiceManager::Instance()->AdMobService;
    if (ads->IsRewardAdLoaded()) return true;
    ads->RequestRewardBasicRewardAd();
    return false;
}

void RewardVideo::Show(std::function<void()> onRewarded) {
    // `onRewarded` is called unchecked and must hold a function.
    if (AppMode::IsEditor) return onRewarded();
    ServiceManager::Instance()->AdMobService->ShowRewardAd(nullptr, nullptr,
                                                           [onRewarded](const AdReward&) { onRewarded(); });
}
