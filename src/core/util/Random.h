// Chance, for everything that only has to look random: which contest to vote on next, how far a petal falls.
#pragma once

namespace CoreExtensions {

struct Random {
    static float Value();  // from 0 up to, but never, 1
    static float Range(float min, float max);
    static int Range(int min, int max);  // from min to max - 1
};

}  // namespace CoreExtensions
