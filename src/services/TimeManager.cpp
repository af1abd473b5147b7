#include "services/TimeManager.h"

#include "engine/run/Loop.h"
#include "engine/scene/SceneObject.h"
#include "services/NetworkManager.h"

using namespace engine;

void TimeManager::Describe(TypeBuilder<TimeManager>& type) {
    type.Base<Component>();
    FIELDS(PrimaryTimeProvider, interval);
}

void TimeManager::OnCreated() {
    if (Instance) return Destroy(&Owner());
    Instance = this;
}

DateTime TimeManager::CurrentTime() const {
    return LastUpdateTime.AddSeconds(GameTime).As(DateTime::Kind::Utc);
}
TimeSpan TimeManager::LocalTimeDiff() const {
    return DateTime::Now().AddMinutes(1) - CurrentTime();
}

void TimeManager::Init(std::function<void(TimeProvider, DateTime)> callBack) {
    using enum ::PrimaryTimeProvider;
    if (PrimaryTimeProvider == LOCAL_TIME_ONLY) {
        CurrentTimeProvider = TimeProvider::LOCAL;
        callBack(TimeProvider::LOCAL, DateTime::UtcNow());
        LastUpdateTime = DateTime::UtcNow();
        GameTime = 0;
        return;
    }
    bool orLocal = PrimaryTimeProvider == NETWORK_OR_LOCAL;
    NetworkManager::Instance->AskFromTime(
        [self = Ref(this), orLocal, callBack = std::move(callBack)](NetworkStatus status, DateTime utc) {
            if (!self) return;
            if (status == NetworkStatus::SUCCESS) {
                self->CurrentTimeProvider = TimeProvider::NETWORK;
                callBack(TimeProvider::NETWORK, utc);
                self->LastUpdateTime = utc;
                self->GameTime = 0;
            } else if (orLocal) {
                self->CurrentTimeProvider = TimeProvider::LOCAL;
                callBack(TimeProvider::LOCAL, DateTime::UtcNow());
                self->LastUpdateTime = DateTime::UtcNow();
            } else {
                self->CurrentTimeProvider = TimeProvider::NONE;
                callBack(TimeProvider::NONE, DateTime::MinValue());
            }
        });
}

// One step a frame at most: a clock that was set anew catches up with the seconds since the start tick by tick.
void TimeManager::OnUpdate() {
    if (float(Time::RealtimeSinceStartup()) < GameTime) return;
    OnGameTimeTick();
    GameTime += interval;
    TimeString = LastUpdateTime.ToText();
}

// The seconds spent away count, but nobody hears a tick for each of them.
void TimeManager::OnPause(bool paused) {
    if (!paused) GameTime = float(Time::RealtimeSinceStartup());
}
