// Advances routines by one step a frame each, whatever they wait for and whoever asked for them.
//
//   CoroutineRunner::Run(CountUp());
#pragma once

#include <vector>

#include "core/CallSite.h"
#include "engine/scene/Component.h"

class CoroutineScheduler : public engine::Component {
public:
    static CoroutineScheduler& Instance();  // makes a scene object for itself when there is none

    void AddRoutine(engine::Routine routine, CallSite from = {});
    void StartRunner();  // once

    void OnStart() override;

private:
    struct CoroutineStruct {
        engine::Routine Routine;
        CallSite From;
    };
    engine::Routine Runner();

    engine::RoutineHandle cr_;
    std::vector<std::shared_ptr<CoroutineStruct>> routines_;
};

struct CoroutineRunner {
    static void Run(engine::Routine routine, CallSite from = {}) {
        CoroutineScheduler::Instance().AddRoutine(std::move(routine), from);
    }
};
