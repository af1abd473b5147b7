#include "screens/contest/result/ContestPrizes.h"
#include "support/Testing.h"

namespace {

constexpr auto Coin = CurrencyType::CURRENCY_COIN, Gem = CurrencyType::CURRENCY_GEM;
using Money = std::vector<ContestPrizes::Money>;

DB::Contest ContestPaying(const char* joining, const char* good) {
    DB::Contest contest;
    contest.ParticipantCurrency = joining;
    contest.GoodCurrency = good;
    contest.ParticipantPrize = 100;
    contest.GoodPrize = 30;
    contest.ParticipantPrizeScore = "60%";
    contest.GoodPrizeScore = "70%";
    contest.TopHighValue = 1, contest.TopMidValue = 3, contest.TopLowValue = 10;
    contest.TopHighGems = 50, contest.TopMidGems = 20, contest.TopLowGems = 5;
    return contest;
}

}  // namespace

TEST(Prizes, ArePaidByRankAndScore) {
    struct Case {
        const char *joining, *good;
        int rank, percent;
        Money paid;
    };
    const Case cases[] = {
        {"coins", "gems", 11, 59, {}},
        {"coins", "gems", 11, 60, {{Coin, 150}}},
        {"coins", "gems", 999, 70, {{Coin, 150}, {Gem, 60}}},  // from the band on
        {"coins", "Coin", 10, 59, {{Gem, 10}}},
        {"coins", "Coin", 3, 60, {{Coin, 150}, {Gem, 40}}},
        {"coins", "Coin", 1, 100, {{Coin, 195}, {Gem, 100}}},
        {"coins", "gems", 2, 69, {{Coin, 150}, {Gem, 40}}},
        {"coins", "gems", 2, 70, {{Gem, 100}, {Coin, 150}}},
        {"gems", "coins", 2, 69, {{Gem, 240}}},
        {"gems", "coins", 2, 59, {}},
    };
    for (auto& one : cases) {
        auto contest = ContestPaying(one.joining, one.good);
        ContestPrizes prizes{contest, 1.5f, 2, one.rank, one.percent};
        EXPECT_EQ(prizes.Payments(), one.paid) << one.joining << " " << one.rank << " " << one.percent;
    }
}

// The list marks a band above its score only; the same prizes stand in it whatever was reached.
TEST(Prizes, AreListedWithWhatTheyTake) {
    using Rows = std::vector<ContestPrizes::Row>;
    auto contest = ContestPaying("coins", "gems");
    EXPECT_EQ((ContestPrizes{contest, 1, 1, 11, 70}.Rows()),
              (Rows{{{Coin, 100}, "60%", true}, {{Gem, 30}, "70%", false}}));
    EXPECT_EQ((ContestPrizes{contest, 1, 1, 1, 100}.Rows()),
              (Rows{{{Coin, 100}, "60%", true}, {{Gem, 80}, "70%", true}}));
    auto coins = ContestPaying("coins", "coins");
    EXPECT_EQ((ContestPrizes{coins, 1, 1, 4, 71}.Rows()), (Rows{{{Coin, 130}, "60%", true}, {{Gem, 5}, "4", true}}));
}
