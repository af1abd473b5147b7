/*
 * Gives the game's time as a fixed starting moment plus the seconds counted since. Init picks the
 * source and hands the moment to Set, which restarts the count; OnUpdate then raises the count
 * towards the real time elapsed, and OnPause makes it jump there after a break.
 */
#include "services/TimeManager.h"

#include "engine/run/Loop.h"
#include "engine/scene/SceneObject.h"
#include "services/NetworkManager.h"

using namespace engine;

void TimeManager::Describe(TypeBuilder<TimeManager>& type) {
    type.Base<Component>();
    FIELDS(PrimaryTimeProvider, interval);
}

// The first clock stays; a later one removes its own object and leaves Instance alone.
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

// The three belong together: a new moment with an old count or start mark would put CurrentTime
// off by the difference.
void TimeManager::Set(DateTime utc) {
    LastUpdateTime = utc;
    GameTime = 0;
    setAt_ = Time::RealtimeSinceStartup();
}
float TimeManager::SinceSet() const {
    // Subtracted as doubles and narrowed afterwards, which keeps fractions of a second after a
    // long run.
    return float(Time::RealtimeSinceStartup() - setAt_);
}

std::shared_ptr<HttpRequest> TimeManager::Init(std::function<void(TimeProvider, DateTime)> callBack) {
    using enum ::PrimaryTimeProvider;
    if (PrimaryTimeProvider == LOCAL_TIME_ONLY) {
        CurrentTimeProvider = TimeProvider::LOCAL;
        callBack(TimeProvider::LOCAL, DateTime::UtcNow());
        Set(DateTime::UtcNow());
        return nullptr;
    }
    bool orLocal = PrimaryTimeProvider == NETWORK_OR_LOCAL;
    return NetworkManager::Instance->AskFromTime(
        WhileAlive(this, [this, orLocal, callBack = std::move(callBack)](NetworkStatus status, DateTime utc) {
            if (status == NetworkStatus::SUCCESS) {
                CurrentTimeProvider = TimeProvider::NETWORK;
                callBack(TimeProvider::NETWORK, utc);
                Set(utc);
            } else if (orLocal) {
                CurrentTimeProvider = TimeProvider::LOCAL;
                callBack(TimeProvider::LOCAL, DateTime::UtcNow());
                Set(DateTime::UtcNow());
            } else {
                // The clock is not set here, so CurrentTime goes on from whatever it held before.
                CurrentTimeProvider = TimeProvider::NONE;
                callBack(TimeProvider::NONE, DateTime::MinValue());
            }
        }));
}

// One step a frame at most: after a long frame the clock catches up tick by tick.
void TimeManager::OnUpdate() {
    // With an interval of 1, a count of 1 and 3.5 real seconds, the next three frames tick and
    // bring the count to 4; then 3.5 < 4 ends it.
    if (SinceSet() < GameTime) return;
    // Listeners run before the count grows, so CurrentTime does not yet include this step.
    OnGameTimeTick();
    GameTime += interval;
    TimeString = LastUpdateTime.ToText();
}

// The seconds spent away count, but nobody hears a tick for each of them.
void TimeManager::OnPause(bool paused) {
    if (!paused) GameTime = SinceSet();
}
