// The settings that the makers change without a new build: catalogue versions, maintenance, rewards and prices. Fetched
// once by the loading screen; everybody else reads them by tag, as texts.
//
//   int coins = IntParseFast(config->GetConfigValueByTag(FirebaseRemoteConfigService::Tag::INITIAL_COINS));
#pragma once

#include "platform/RemoteConfig.h"

class FirebaseRemoteConfigService {
public:
    using FetchStatus = RemoteConfig::FetchStatus;

    enum class Tag {
        REQUIRED_APP_DB_VERSION,
        PRERELEASE_APP_DB_VERSION,   // for testers
        DEVELOPMENT_APP_DB_VERSION,  // in developer mode
        MINIMUM_APP_VERSION_CODE,
        SELECTED_LANGUAGE,  // names the player's preference only
        IS_MAINTENANCE,     // "1": nobody gets in
        INITIAL_COINS,
        INITIAL_GEMS,
        INITIAL_TICKETS,
        LEVELUP_COINS_MULTIPLE,
        LEVELUP_GEMS_MULTIPLE,
        LEVELUP_TICKETS_MULTIPLE,
        DAILY_BONUS_COINS,
        DAILY_BONUS_GEMS,
        DAILY_BONUS_TICKETS,
        PREMIUM_CONTEST_REWARD_COINS_MULTIPLE,
        PREMIUM_CONTEST_REWARD_GEMS_MULTIPLE,
        PREMIUM_CONTEST_REWARD_TICKETS_MULTIPLE,
        CONTEST_REWARD_COINS_MULTIPLE,
        CONTEST_REWARD_GEMS_MULTIPLE,
        CONTEST_REWARD_TICKETS_MULTIPLE,
        CAREER_REWARD_COINS_MULTIPLE,
        CAREER_REWARD_GEMS_MULTIPLE,
        CAREER_REWARD_TICKETS_MULTIPLE,
        CONTEST_VOTE_REWARD_COINS_MULTUIPLE,
        CONTEST_VOTE_REWARD_GEMS_MULTUIPLE,
        CONTEST_VOTE_REWARD_TICKETS_MULTUIPLE,
        ENABLE_CONTEST_PARTICIPATE_REWARDS,
        CONTEST_PARTICIPATE_REWARD_COINS,
        CONTEST_PARTICIPATE_REWARD_GEMS,
        CONTEST_PARTICIPATE_REWARD_TICKETS,
        ADS_GEMS,  // for one watched video
        ADS_GEMS_WAITING_SECONDS
    };

    // Fetches and activates the values. Ends in one call of `callback`, on the main thread and in a later frame; with
    // Success the new values can be read in it.
    void Init(std::function<void(FetchStatus)> callback);
    // "" for what the server has never set, and before Init. On developers' machines the required catalogue is the
    // build's own.
    std::string GetConfigValueByTag(Tag tag) const;
    // The key itself; some name a preference of the player too.
    std::string GetMapperValueByTag(Tag tag) const;
    // Writes this installation's id to the log, for developers.
    void GetInstanceIdToken();

private:
    std::shared_ptr<RemoteConfig> remoteConfig_;
};
