#include "services/FirebaseRemoteConfigService.h"

#include "core/AppMode.h"
#include "core/BuildInfo.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "platform/Installation.h"

using namespace engine;

// In the order of the tags.
static constexpr std::array TagMapper = {
    "required_appdb_version",
    "release_development_appdb_version",
    "development_appdb_version",
    "minimum_app_version_code",
    "selected_language",
    "is_maintenance",
    "initial_coins",
    "initial_gems",
    "initial_tickets",
    "levelup_coins_multiple",
    "levelup_gems_multiple",
    "levelup_tickets_multiple",
    "daily_bonus_coins",
    "daily_bonus_gems",
    "daily_bonus_tickets",
    "premium_contest_reward_coins_multiple",
    "premium_contest_reward_gems_multiple",
    "premium_contest_reward_tickets_multiple",
    "contest_reward_coins_multiple",
    "contest_reward_gems_multiple",
    "contest_reward_tickets_multiple",
    "career_reward_coins_multiple",
    "career_reward_gems_multiple",
    "career_reward_tickets_multiple",
    "contest_vote_reward_coins_multiple",
    "contest_vote_reward_gems_multiple",
    "contest_vote_reward_tickets_multiple",
    "enable_contest_participate_rewards",
    "contest_participate_reward_coins",
    "contest_participate_reward_gems",
    "contest_participate_reward_tickets",
    "ads_gems",
    "ads_gems_waiting_seconds",
};
static_assert(TagMapper.size() == size_t(FirebaseRemoteConfigService::Tag::ADS_GEMS_WAITING_SECONDS) + 1);

static void LogFailure(const RemoteConfig::FetchInfo& info) {
    switch (info.Failure) {
        case RemoteConfig::FetchFailure::Invalid:
            return Log::Error("Fetch fail" + info.Message);
        case RemoteConfig::FetchFailure::Throttled:
            return Log::Error("Fetch throttled until " + info.ThrottledEndTime.ToText());
        case RemoteConfig::FetchFailure::Error:
            return Log::Error("Fetch failed for unknown reason");
    }
}

// The steps hold what they need: the player may start the game over in the meantime.
void FirebaseRemoteConfigService::Init(std::function<void(FetchStatus)> callback) {
    auto config = remoteConfig_ = RemoteConfig::Default();
    config->SetDefaults({}).ThenOnMain([config, callback](const Task<>&) {
        config->Fetch({}).ThenOnMain([config, callback](const Task<>&) {
            RemoteConfig::FetchInfo info = config->Info();
            if (info.Status == FetchStatus::Failure) LogFailure(info);
            if (info.Status != FetchStatus::Success) return callback(info.Status);
            config->Activate().ThenOnMain([callback](const Task<>& activation) {
                callback(activation.Succeeded() ? FetchStatus::Success : FetchStatus::Failure);
            });
        });
    });
}

std::string FirebaseRemoteConfigService::GetConfigValueByTag(Tag tag) const {
    bool developer = AppMode::IsEditor || AppMode::Current().DebugMode;
    if (tag == Tag::REQUIRED_APP_DB_VERSION && developer) {
        return BuildManager::Instance->BuildInfo->EditorDatabaseVersion;
    }
    return remoteConfig_ ? remoteConfig_->GetValue(GetMapperValueByTag(tag)) : "";
}

std::string FirebaseRemoteConfigService::GetMapperValueByTag(Tag tag) const {
    return TagMapper.at(size_t(tag));
}

void FirebaseRemoteConfigService::GetInstanceIdToken() {
    Installation::GetId().ThenOnMain([](const Task<std::string>& id) {
        if (id.Succeeded()) Log::Line(Format("Installations Id {0}", id.Result()));
    });
}
