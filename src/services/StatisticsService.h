// What happens in the game, for those who balance it. For now the events stay here.
#pragma once

#include <vector>

#include "engine/base/Value.h"

class StatisticsService {
public:
    void LogEvent(const std::string& name, const engine::ValueMap& parameters) { events.push_back({name, parameters}); }
    // `screenName` is the screen that opened, `currentScreenName` the one before it.
    void LogScreenVisit(const std::string& screenName, const std::string& /*currentScreenName*/) {
        CurrentScreen = screenName;
    }

    std::string CurrentScreen;
    std::vector<std::pair<std::string, engine::ValueMap>> events;
};
