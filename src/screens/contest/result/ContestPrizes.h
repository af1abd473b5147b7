// What a contest's entry has won: the rules that its result lists and pays by.
#pragma once

#include "data/Contest.h"
#include "data/DataServices.h"

struct ContestPrizes {
    struct Money {
        CurrencyType currency;
        int amount;
        bool operator==(const Money&) const = default;
    };
    struct Row {
        Money prize;
        std::string score;  // what it took
        bool isMet;
        bool operator==(const Row&) const = default;
    };

    const DB::Contest& contest;
    float coinMultiplier = 1, gemMultiplier = 1;
    int rank = 999;  // 999: none yet
    int percent = 50;

    // "70%" as 70.
    static int Band(const std::string& score);
    bool InTopTier() const { return rank <= contest.TopLowValue; }
    bool HasProductScore() const { return percent >= Band(contest.RewardItemScore); }

    // As the result screen tells them: a band counts as reached above it.
    std::vector<Row> Rows() const;
    // As they are paid: a band counts as reached from it on. Amounts may be 0.
    std::vector<Money> Payments() const;

private:
    int Times(CurrencyType currency, int amount) const;
    int TierGems() const;
    int WithTier(CurrencyType currency, int prize) const;
};
