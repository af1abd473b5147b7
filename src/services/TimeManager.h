// The game clock: taken once from the time host at the start and counted on from there, whatever the phone's clock
// says. Contests, deals, daily rewards and count-downs go by it.
#pragma once

#include "engine/base/DateTime.h"
#include "engine/net/HttpRequest.h"
#include "engine/scene/Component.h"

enum class PrimaryTimeProvider { LOCAL_TIME_ONLY = 0, NETWORK_ONLY = 1, NETWORK_OR_LOCAL = 2 };

enum class TimeProvider { LOCAL = 0, NETWORK = 1, NONE = 2 };

class TimeManager : public engine::Component {
    DESCRIBED(TimeManager)
public:
    inline static engine::Ref<TimeManager> Instance;

    // Set in the scene. The loading screen goes on with a time from the network only.
    ::PrimaryTimeProvider PrimaryTimeProvider = ::PrimaryTimeProvider::LOCAL_TIME_ONLY;

    engine::Event<> OnGameTimeTick;  // once a second; screens listen through GameManager::AddOnGameTick
    std::string TimeString;
    engine::DateTime LastUpdateTime;  // what the clock was set to
    float GameTime = 0;               // seconds counted since then
    float interval = 1;
    TimeProvider CurrentTimeProvider = TimeProvider::NONE;

    engine::DateTime CurrentTime() const;  // UTC
    // How far this phone's clock, shown in its own zone, is from the game's; a minute is added so that what is
    // scheduled by it never comes early.
    engine::TimeSpan LocalTimeDiff() const;

    // Sets the clock. `callBack` hears where the time came from and the time itself, just before the clock shows it; it
    // hears nothing when the network handler drops the time host's answer. Returns the request to the time host.
    std::shared_ptr<engine::HttpRequest> Init(std::function<void(TimeProvider, engine::DateTime)> callBack);

    void OnCreated() override;
    void OnUpdate() override;
    void OnPause(bool paused) override;

private:
    void Set(engine::DateTime utc);
    float SinceSet() const;
    double setAt_ = 0;  // by the time since the program's start
};
