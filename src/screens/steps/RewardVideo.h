// A video that the player may watch for a gift.
#pragma once

#include <functional>

struct RewardVideo {
    // Whether one is there; if not, the next one is fetched.
    static bool Prepare();
    // `onRewarded` runs on the main thread, once it was watched to its end. On developers' machines it runs at once.
    static void Show(std::function<void()> onRewarded);
};
