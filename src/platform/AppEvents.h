// Tells the advertising network that brought the player here what came of it: that the game was started.
#pragma once

struct AppEvents {
    static void Init();
};
