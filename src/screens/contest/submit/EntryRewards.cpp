/*
 * Reads from remote config what a first entry pays and shows it in an info panel. ReadEntryRewards
 * fills the amount texts and three switches; ShowEntryRewards binds a view to the coin and gem
 * switches, and hides the whole box when there is nothing to tell.
 */
#include "screens/contest/submit/EntryRewards.h"

#include "core/util/ScalarExtensions.h"
#include "data/Currency.h"
#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/ServiceManager.h"

void EntryRewardsViewModel::ReadEntryRewards(bool paid) {
    using Tag = FirebaseRemoteConfigService::Tag;
    auto config = ServiceManager::Instance()->FirebaseRemoteConfigService;
    auto number = [&](Tag tag) {
        return CoreExtensions::StringExtensions::IntParseFast(config->GetConfigValueByTag(tag));
    };
    // An amount of zero or less gives an empty text, matching the switches below, which are on
    // only above zero.
    auto text = [&](CurrencyType type, int amount) {
        return amount > 0 ? CurrencyTool::AmountText(std::to_string(amount), type) : "";
    };
    int coins = number(Tag::CONTEST_PARTICIPATE_REWARD_COINS), gems = number(Tag::CONTEST_PARTICIPATE_REWARD_GEMS);
    // The texts are set before the switches, because the bound handlers read them when a switch
    // changes.
    RewardEntryCoins = text(CurrencyType::CURRENCY_COIN, coins);
    RewardEntryGems = text(CurrencyType::CURRENCY_GEM, gems);
    // Passing paid as true hides the rewards whatever the config says.
    SetShowRewardEntry(!paid && number(Tag::ENABLE_CONTEST_PARTICIPATE_REWARDS) != 0);
    SetShowRewardEntryCoins(coins > 0);
    SetShowRewardEntryGems(gems > 0);
}

void ShowEntryRewards(NotifyPropertyBehaviour& view, EntryRewardsViewModel& panel,
                      const EntryRewardControls& controls) {
    auto follow = [&](const MemberOf<bool>& shown, auto container, auto label,
                      std::string EntryRewardsViewModel::*text) {
        // The handler keeps a reference to the panel and reads its text on each change. With 500
        // coins and no gems the coin part shows, the gem part goes and the box stays; with
        // ShowRewardEntry off the title and box go as well.
        view.RegisterBind(panel.Bind(&view, shown,
                                     [controls, container, label, text, &panel](bool on) {
                                         container->SetActive(on);
                                         label->SetText(panel.*text);
                                         if (panel.ShowsAny()) return;
                                         controls.TitleContainer->SetActive(false);
                                         controls.Container->SetActive(false);
                                     }),
                          true);
    };
    follow(MEMBER(panel, ShowRewardEntryCoins), controls.CoinContainer, controls.CoinText,
           &EntryRewardsViewModel::RewardEntryCoins);
    follow(MEMBER(panel, ShowRewardEntryGems), controls.GemContainer, controls.GemText,
           &EntryRewardsViewModel::RewardEntryGems);
}
