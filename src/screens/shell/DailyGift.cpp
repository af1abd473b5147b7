#include "screens/shell/DailyGift.h"

#include "core/util/ScalarExtensions.h"
#include "screens/shell/RewardPopupView.h"
#include "screens/steps/OtherScreens.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using enum CurrencyType;

int DailyGiftViewModel::DailyAmount(CurrencyType type) {
    using Tag = FirebaseRemoteConfigService::Tag;
    Tag tag = type == CURRENCY_COIN  ? Tag::DAILY_BONUS_COINS
              : type == CURRENCY_GEM ? Tag::DAILY_BONUS_GEMS
                                     : Tag::DAILY_BONUS_TICKETS;
    return CoreExtensions::StringExtensions::IntParseFast(
        ServiceManager::Instance()->FirebaseRemoteConfigService->GetConfigValueByTag(tag));
}

bool DailyGiftViewModel::IsFulfilled() const {
    return UserDataService()->HasDailyBonus();
}
std::string DailyGiftViewModel::NextDate() const {
    auto next = UserDataService()->UserData->LastCollectDailyBonusDate.AddDays(1);
    return UIViewController::GetTimeDisplay(next - TimeManager::Instance->CurrentTime());
}

void DailyGiftViewModel::MarkCollected() {
    auto player = UserDataService();
    player->LogFirstStat(StatisticsService::FirstStat::CollectedDailyReward);
    player->UserData->CollectDailyBonusCount += 1;
    player->UserData->LastCollectDailyBonusDate = TimeManager::Instance->CurrentTime().Date();
    player->Save();
}

void DailyGiftViewModel::GiveReward() {
    std::vector<std::pair<CurrencyType, int>> gifts;
    for (CurrencyType type : {CURRENCY_COIN, CURRENCY_GEM, CURRENCY_TICKET}) {
        if (int amount = DailyAmount(type); amount > 0) gifts.emplace_back(type, amount);
    }
    auto& texts = GlobalNamingText();
    Open<RewardPopupView>([=, title = texts.DailyReward(), text = texts.DailyRewardDescription(),
                           collect = texts.Collect()](RewardPopupViewModel& popup) {
        popup.Init(title, text, "Images/2x/Others/DailyReward.etc2.pvr", collect);
        for (auto [type, amount] : gifts) popup.AddReward(type, amount);
    });
    for (auto [type, amount] : gifts) GiveCurrency(type, amount, TransactionPlace::NONE);
}
