// The cloud's remote settings: texts by key that the makers change without a new build. What was fetched counts only
// once it is activated, so that the settings never change in the middle of a game.
#pragma once

#include <memory>
#include <string>

#include "engine/base/DateTime.h"
#include "engine/base/OrderedMap.h"
#include "engine/run/Task.h"

class RemoteConfig {
public:
    enum class FetchStatus { Success = 0, Failure = 1, Pending = 2 };
    enum class FetchFailure { Invalid = 0, Throttled = 1, Error = 2 };
    struct FetchInfo {
        FetchStatus Status = FetchStatus::Pending;
        FetchFailure Failure = FetchFailure::Invalid;
        engine::DateTime ThrottledEndTime;
        std::string Message;  // of an invalid answer
    };

    static std::shared_ptr<RemoteConfig> Default();

    virtual ~RemoteConfig() = default;
    // Values for keys that the server has never delivered.
    virtual engine::Task<> SetDefaults(const engine::OrderedMap<std::string, std::string>& defaults) = 0;
    // Asks the server unless the last answer is younger than that. Info tells how it ended, also when the task failed.
    virtual engine::Task<> Fetch(engine::TimeSpan cacheExpiration) = 0;
    virtual FetchInfo Info() const = 0;
    virtual engine::Task<> Activate() = 0;
    virtual std::string GetValue(const std::string& key) const = 0;  // "" for an unknown key
};
