// The cloud of a game that runs on one machine: a folder among the player's files.
#pragma once

#include "core/ProjectPath.h"

inline std::string LocalCloud(const std::string& name) {
    return ProjectPath::PersistentDataPath() + "/Cloud/" + name;
}
// A full disk loses the line and nothing else.
void AddLineToLocalCloud(const std::string& name, const std::string& line);
// The same a little later, by a worker: for lines that come in bursts while somebody plays.
void QueueLineForLocalCloud(const std::string& name, const std::string& line);
