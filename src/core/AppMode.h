// How this run differs from the one in a player's hands: set from the settings file's "Mode" section, and by the
// application object.
#pragma once

struct AppModes {
    bool DebugMode = false, CheatMode = false;
};

struct AppMode {
    inline static bool IsEditor = false;  // on a developer's machine: no sign-in, the developers' catalogue
    inline static bool IsDevelopmentBuild = false;

    // What the application object says at this moment. A program without one is in neither mode.
    inline static AppModes (*Current)() = [] { return AppModes(); };
};
