// The remote settings as a file: remote-settings.json in the player's cloud folder, or else the one that the game
// ships. It is read again at each fetch. Its "Fetch" says how that ends, for trying out what the game does then:
// "Success", "Invalid", "Throttled", "Error" or "Pending".
#include "platform/RemoteConfig.h"

#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

namespace {

struct RemoteSettings {
    DESCRIBED(RemoteSettings)
    std::string Fetch;
    OrderedMap<std::string, std::string> Values;
};
void RemoteSettings::Describe(TypeBuilder<RemoteSettings>& type) {
    FIELDS(Fetch, Values);
}

Task<> Done() {
    TaskSource<> done;
    done.Complete();
    return done.Task();
}

class LocalRemoteConfig : public RemoteConfig {
public:
    Task<> SetDefaults(const OrderedMap<std::string, std::string>& defaults) override {
        defaults_ = defaults;
        return Done();
    }

    Task<> Fetch(TimeSpan) override {
        info_ = {FetchStatus::Failure};
        try {
            std::string own = LocalCloud("remote-settings.json");
            std::string file = Files::Exists(own) ? own : ProjectPath::DataPath() + "/remote-settings.json";
            RemoteSettings settings;
            if (!Convert<RemoteSettings>::From(settings, ReadJsonFile(file)))
                throw FormatError(file + ": not settings");
            End(settings);
        } catch (const Error& e) {
            info_.Message = std::string(": ") + e.what();
        }
        return Done();
    }
    FetchInfo Info() const override { return info_; }

    Task<> Activate() override {
        active_ = fetched_;
        return Done();
    }
    std::string GetValue(const std::string& key) const override {
        const std::string* value = active_.Find(key);
        if (!value) value = defaults_.Find(key);
        return value ? *value : "";
    }

private:
    void End(const RemoteSettings& settings) {
        if (settings.Fetch == "Pending") {
            info_.Status = FetchStatus::Pending;
        } else if (settings.Fetch == "Throttled") {
            info_.Failure = FetchFailure::Throttled;
            info_.ThrottledEndTime = DateTime::UtcNow().AddMinutes(1);
        } else if (settings.Fetch == "Error") {
            info_.Failure = FetchFailure::Error;
        } else if (settings.Fetch != "Invalid") {
            info_.Status = FetchStatus::Success;
            fetched_ = settings.Values;
        }
    }

    FetchInfo info_;
    OrderedMap<std::string, std::string> defaults_, fetched_, active_;
};

}  // namespace

std::shared_ptr<RemoteConfig> RemoteConfig::Default() {
    static auto config = std::make_shared<LocalRemoteConfig>();
    return config;
}
