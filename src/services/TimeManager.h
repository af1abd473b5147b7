// The game clock. For now the device's own.
#pragma once

#include "engine/base/DateTime.h"
#include "engine/run/Loop.h"
#include "engine/scene/Component.h"

class TimeManager : public engine::Component {
    DESCRIBED(TimeManager)
public:
    inline static engine::Ref<TimeManager> Instance;

    engine::Event<> OnGameTimeTick;
    std::string TimeString;
    engine::DateTime CurrentTime() const { return engine::DateTime::UtcNow(); }

    void OnCreated() override { Instance = this; }
    void OnUpdate() override {
        if (engine::Time::RealtimeSinceStartup() < next_) return;
        next_ += 1;
        TimeString = CurrentTime().ToText();
        OnGameTimeTick();
    }

private:
    double next_ = 0;
};
inline void TimeManager::Describe(engine::TypeBuilder<TimeManager>& type) {
    type.Base<Component>();
}
