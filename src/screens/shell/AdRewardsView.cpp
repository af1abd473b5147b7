#include "screens/shell/AdRewardsView.h"

#include "core/SoundManager.h"
#include "core/util/ScalarExtensions.h"
#include "data/Currency.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RewardVideo.h"
#include "services/AdMobService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using enum CurrencyType;
using ConfigTag = FirebaseRemoteConfigService::Tag;

static int AdSetting(ConfigTag tag) {
    return CoreExtensions::StringExtensions::IntParseFast(
        ServiceManager::Instance()->FirebaseRemoteConfigService->GetConfigValueByTag(tag));
}

void AdRewardsViewModel::Init() {
    WaitingSeconds = AdSetting(ConfigTag::ADS_GEMS_WAITING_SECONDS);
    int gems = AdSetting(ConfigTag::ADS_GEMS);
    if (gems >= 1) ShowGemReward = true;
    GemText = CurrencyTool::AmountText(std::to_string(gems), CURRENCY_GEM);
    OnPropertyChanged(MEMBER(*this, ShowGemReward));
    OnPropertyChanged(MEMBER(*this, GemText));
    auto ads = ServiceManager::Instance()->AdMobService;
    SetAdLoaded(ads->IsRewardAdLoaded());
    if (!AdLoaded) ads->RequestRewardBasicRewardAd(WhileAlive(this, [this] { SetAdLoaded(true); }));
}

static DateTime NextVideo(const AdRewardsViewModel& panel) {
    return ServiceManager::Instance()->UserDataService->UserData->LastCollectAdsGemDate.AddSeconds(
        panel.WaitingSeconds);
}
bool AdRewardsViewModel::IsFulfilled() const {
    return TimeManager::Instance->CurrentTime() >= NextVideo(*this);
}
std::string AdRewardsViewModel::NextWatchTime() const {
    return UIViewController::GetTimeDisplay(NextVideo(*this) - TimeManager::Instance->CurrentTime());
}

void AdRewardsViewModel::OnCollectBtnClicked() {
    if (!IsFulfilled()) return;
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    // The player has earned it whatever becomes of the store meanwhile.
    auto self = std::static_pointer_cast<AdRewardsViewModel>(shared_from_this());
    RewardVideo::Show([self] { self->GiveReward(); });
}

void AdRewardsViewModel::GiveReward() {
    int gems = AdSetting(ConfigTag::ADS_GEMS);
    if (gems <= 0) return;
    auto player = ServiceManager::Instance()->UserDataService;
    player->EarnCurrency(CURRENCY_GEM, gems, TransactionPlace::NONE, "");
    auto beginToWait = [player] {
        DateTime now = TimeManager::Instance->CurrentTime();
        player->UserData->LastCollectAdsGemDate = DateTime(now.Ticks() - now.Ticks() % TimeSpan::PerSecond);
        player->Save();
    };
    // From when the player is back in the store; but the game may end before that.
    beginToWait();
    ShowEarned(CURRENCY_GEM, gems, beginToWait);
}

void AdRewardsView::Describe(TypeBuilder<AdRewardsView>& type) {
    type.Base<UIView<AdRewardsViewModel>>();
    FIELDS(AdRewardsBtn, AdRewardsButtonImage, AdRewardsAvailableColor, AdRewardsUnavailableColor,
           AdRewardsGemContainer, AdRewardsWatchContainer, AdRewardButtonWatchContainer,
           AdRewardButtonCollectedContainer, AdRewardsRemainingTimeContainer, AdRewardsGemText, AdRewardWatchDesc,
           AdRewardsButtonWatchText, AdRewardsButtonCollectedText, AdRewardTimeRemainingDesc, AdRewardTimeRemaining);
}

void AdRewardsView::FinishInit() {
    GameManager::Instance->RemoveOnGameTick({this, &AdRewardsView::OnTick});
    UIView::FinishInit();
    auto panel = ViewModel();
    Follow(MEMBER(*panel, GemText), MEMBER(*this, AdRewardsGemText), true);
    Follow(
        MEMBER(*panel, ShowGemReward), [this](bool show) { AdRewardsGemContainer->SetActive(show); }, true);
    OnTap(MEMBER(*this, AdRewardsBtn), &Model::OnCollectBtnClicked);
    OnTick();
    GameManager::Instance->AddOnGameTick({this, &AdRewardsView::OnTick});
}

void AdRewardsView::OnTick() {
    auto panel = ViewModel();
    if (!panel) return;
    auto& texts = GlobalNamingText();
    bool available = panel->IsFulfilled();
    AdRewardsWatchContainer->SetActive(available);
    AdRewardButtonWatchContainer->SetActive(available);
    AdRewardButtonCollectedContainer->SetActive(!available);
    AdRewardsRemainingTimeContainer->SetActive(!available);
    AdRewardsButtonImage->SetColor(available ? AdRewardsAvailableColor : AdRewardsUnavailableColor);
    if (available) {
        AdRewardsButtonWatchText->SetText(texts.Watch());
        AdRewardWatchDesc->SetText(Format(texts.WatchAdsEarnGem(), panel->GemText));
    } else {
        AdRewardTimeRemainingDesc->SetText(texts.AdRewardTime());
        AdRewardTimeRemaining->SetText(panel->NextWatchTime());
        AdRewardsButtonCollectedText->SetText(texts.Collected());
    }
}

void AdRewardsView::OnDestroyed() {
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &AdRewardsView::OnTick});
    UIView::OnDestroyed();
}
