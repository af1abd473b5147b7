// A phone without room for what the game stores, and how the player hears of it.
#pragma once

#include <functional>

struct PhoneRoom {
    static bool IsFull();
    static void Tell(std::function<void()> onClosed = nullptr);
};
