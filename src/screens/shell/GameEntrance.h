// The way from the loading screen into the game: everything is there, now the frame of the game opens, the services of
// the outside world start, and a new player is led through the tutorial to her first look.
#pragma once

struct GameEntrance {
    static void Open();

private:
    static void StartOutsideServices();
    static void LeadNewPlayer();
};
