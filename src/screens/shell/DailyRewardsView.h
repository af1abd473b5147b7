// The premium store's panel with the daily gift: what is in it, and how long until the next one.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/shell/DailyGift.h"
#include "ui/view/UIView.h"

class DailyRewardsViewModel : public DailyGiftViewModel {
public:
    std::string CoinImagePath = "Images/2x/Convertion/1.etc2.pvr";
    std::string CoinText, GemText, TicketText;
    bool ShowCoinReward = false, ShowGemReward = false, ShowTicketReward = false;

    // By the store, each time that it looks whether to show the panel.
    void Init();
    void OnCollectBtnClicked();
};

class DailyRewardsView : public UIView<DailyRewardsViewModel> {
    DESCRIBED(DailyRewardsView)
public:
    engine::Ref<engine::Button> DailyRewardsBtn;
    engine::Ref<engine::Image> DailyRewardsButtonImage;
    engine::Ref<engine::Text> DailyRewardsButtonText;
    engine::Color DailyRewardsAvailableColor, DailyRewardsUnavailableColor;
    engine::Ref<engine::SceneObject> DailyRewardsRemainingTimeContainer;
    engine::Ref<engine::Text> DailyRewardTimeRemainingDesc, DailyRewardTimeRemaining;
    engine::Ref<engine::SceneObject> DailyRewardsCoinContainer, DailyRewardsGemContainer, DailyRewardsTicketContainer;
    engine::Ref<engine::RawImage> DailyRewardsCoinRawImage;
    engine::Ref<engine::Text> DailyRewardsCoinText, DailyRewardsGemText, DailyRewardsTicketText;

    void FinishInit() override;
    void OnTick();
    void OnDestroyed() override;
};
