// The id under which the cloud knows this installation of the game. Developers use it to address their own phones.
#pragma once

#include <string>

#include "engine/run/Task.h"

struct Installation {
    static engine::Task<std::string> GetId();
};
