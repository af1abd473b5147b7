// The premium store's panel that pays gems for watching a video. The store shows it once a video is ready.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"

class AdRewardsViewModel : public BaseViewModel {
public:
    PROPERTY(GemText, std::string)
    PROPERTY(ShowGemReward, bool)
    int WaitingSeconds = 0;   // from one reward to the next
    PROPERTY(AdLoaded, bool)  // a video is ready

    bool IsFulfilled() const;  // the player may watch one now
    std::string NextWatchTime() const;

    // By the store when it opens.
    void Init();
    void OnCollectBtnClicked();
    // On whatever thread the video ended.
    void GiveReward();
};

class AdRewardsView : public UIView<AdRewardsViewModel> {
    DESCRIBED(AdRewardsView)
public:
    engine::Ref<engine::Button> AdRewardsBtn;
    engine::Ref<engine::Image> AdRewardsButtonImage;
    engine::Color AdRewardsAvailableColor, AdRewardsUnavailableColor;
    engine::Ref<engine::SceneObject> AdRewardsGemContainer, AdRewardsWatchContainer, AdRewardButtonWatchContainer,
        AdRewardButtonCollectedContainer, AdRewardsRemainingTimeContainer;
    engine::Ref<engine::Text> AdRewardsGemText, AdRewardWatchDesc, AdRewardsButtonWatchText,
        AdRewardsButtonCollectedText, AdRewardTimeRemainingDesc, AdRewardTimeRemaining;

    void FinishInit() override;
    void OnTick();
    void OnDestroyed() override;
};
