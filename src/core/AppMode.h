// How this run differs from the one in a player's hands. Set from the settings file's "Mode" section.
#pragma once

struct AppMode {
    inline static bool IsEditor = false;  // on a developer's machine: no sign-in, the developers' catalogue
    inline static bool IsDevelopmentBuild = false;
};
