// Chance that falls the same way for the same thing: who enters a contest, in what, and how the crowd likes it. So
// nothing of it has to be stored.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <utility>
#include <vector>

namespace localserver {

class Dice {
public:
    explicit Dice(std::initializer_list<int64_t> about) {
        for (int64_t number : about) state_ = Next() ^ uint64_t(number);
    }
    static int64_t NumberOf(std::string_view text) {
        uint64_t number = 14695981039346656037ull;
        for (char c : text) number = (number ^ uint8_t(c)) * 1099511628211ull;
        return int64_t(number);
    }

    int Roll(size_t sides) { return int(Next() % sides); }  // 0 to sides - 1
    bool OneIn(int sides) { return Roll(size_t(sides)) == 0; }
    template <class T>
    const T& Pick(const std::vector<T>& among) {
        return among[size_t(Roll(among.size()))];
    }
    template <class T>
    void Shuffle(std::vector<T>& cards) {
        for (size_t left = cards.size(); left > 1; --left) std::swap(cards[left - 1], cards[size_t(Roll(left))]);
    }

private:
    uint64_t Next() {
        uint64_t mixed = state_ += 0x9E3779B97F4A7C15ull;
        mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9ull;
        mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBull;
        return mixed ^ (mixed >> 31);
    }

    uint64_t state_ = 0;
};

}  // namespace localserver
