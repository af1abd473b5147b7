// The frame of the game, open from the end of loading on: above the player's level and wallet, the deals and the
// settings, below the way to the five main screens. Its back button does what the screen on top wants.
#pragma once

#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "screens/shell/HUDViewModel.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"
#include "ui/widget/BubbleText.h"
#include "ui/widget/IndicatorView.h"

namespace Kovrel::KVS::DB {
class Level;
}

class HUDView : public UIView<HUDViewModel>, public IHUDView {
    DESCRIBED(HUDView)
public:
    engine::Ref<engine::RectTransform> TopGroup, BottomGroup;
    engine::Ref<engine::SceneObject> StoreTop;  // the premium store's paper, which goes on behind the wallet
    engine::Ref<engine::Text> Coin, Gem, Ticket, LevelText;
    engine::Ref<engine::Button> CoinBtn, GemBtn, TicketBtn, AddBtn, LevelBtn, DealBtn, SettingBtn, BackBtn;
    engine::Ref<engine::Slider> LevelBar;
    engine::Ref<BubbleText> LevelBubble, InboxBubble, DailyRewardsBubble;
    engine::Ref<engine::Toggle> ChallengeResultToggle, EnterChallengeToggle, ProfileToggle, ShopToggle, InboxToggle;
    engine::Ref<engine::Image> DealIndicator;
    engine::Ref<IndicatorView> ChallengeResultIndicator, EnterChallengeIndicator, InBoxIndicator;
    engine::Ref<engine::SceneObject> CurrencyContainer;

    void UpdateEnterChallengeIndicatorUI(int newCount);
    // Asks the contest server which results the player hasn't been told of.
    void UpdateChallengeResultIndicatorUI();
    // Where the wallet shows the currency; none while it is hidden.
    engine::RectTransform* PlaceOf(CurrencyType type) const;
    // Draws the level; from the second time on a new one was reached, which is worth a popup.
    void UpdateLevelUI();

    void Init() override;
    void FinishInit() override;
    void OnGameUpdate() override;
    void OnDestroyed() override;

private:
    using Level = std::shared_ptr<DB::Level>;

    void BindWallet();
    void BindToggles();
    void BindLevel();
    void BindDeals();
    void BindProfile();
    void FollowScreens();
    void OnMainToggleChanged(const engine::Ref<engine::Toggle>& toggle, MainToggleTag tag, bool isOn);
    void OnTick();

    void ShowBack(engine::Action<> action);
    void HideBack();
    void OnDressupOpened(BaseView* view);
    void OnDressupClosed();
    void LeaveDressup();
    void LeavePreview();
    void LeaveResult();
    void OfferFirstDeal();

    void OnLevelChanged();
    void OnXPChanged();
    void OnXPShown();
    void CelebrateLevels();
    void DrawLevel();
    void ShowXP(float xp, int required);
    void CelebrateLevel(const Level& level);
    void ShowNewResults(int count);
    void UpdateDealUI();
    void LogDealEvent(const char* event);
    void OnEntryCountChanged();

    MainToggleTag lastToggle_ = MainToggleTag::ChallengeResultToggle;
    bool canShowDailyRewardBubble_ = true, showDailyRewardBubble_ = false;
    std::vector<std::string> eventSentList_;  // statistics that developers see as they are sent
    bool showsEvents_ = false;

    engine::Action<> backBtnAction_;
    std::vector<engine::Action<>> onDressupCloseAction_;
    int entries_ = -1;
    bool hasDrawnLevel_ = false;
    engine::Ref<BaseView> preview_;  // the shop's stands inside the shop
    engine::Ref<BaseView> result_;   // of a contest or a career; the inbox has opened it
    bool hasShownFirstDeal_ = false;
    int oldXP_ = 0;
    bool isUpdatingXP_ = false;
    std::vector<Level> levelsReached_;  // while the bar was still filling, or before the game last ended
};
