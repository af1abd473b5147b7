// Chance, for everything that only has to look random: which contest to vote on next, how far a petal falls.
#pragma once

#include <random>

namespace CoreExtensions {

struct Random {
    static float Value();  // from 0 up to, but never, 1
    static float Range(float min, float max);
    static int Range(int min, int max);  // from min to max - 1

    // The same seed gives the same numbers again. Whoever needs that puts the state back afterwards, so that the others
    // go on as if nothing had been. Each thread has a state of its own.
    using State = std::mt19937;
    static State& Current();
    static void Seed(int seed) { Current().seed(uint32_t(seed)); }
};

}  // namespace CoreExtensions
