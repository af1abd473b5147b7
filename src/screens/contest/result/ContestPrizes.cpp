/*
 * Works out what a contest entry wins, once as rows to display and once as payments to make. Both
 * first ask whether the entry is in the top tier, and then whether the participation and good
 * prizes share a currency, which decides where the tier's gems go. Rows lists prizes with a mark
 * for whether they were reached, while Payments leaves out those that weren't. Amounts pass
 * through Times, which applies the multiplier for their currency.
 */
#include "screens/contest/result/ContestPrizes.h"

#include "core/util/ScalarExtensions.h"
#include "engine/base/Text.h"
#include "screens/steps/RemoteMultiplier.h"

static constexpr CurrencyType Gems = CurrencyType::CURRENCY_GEM;

int ContestPrizes::Band(const std::string& score) {
    // Scores are stored as text: "60%" becomes 60.
    return CoreExtensions::StringExtensions::IntParseFast(engine::Replace(score, "%", ""));
}

int ContestPrizes::Times(CurrencyType currency, int amount) const {
    // Any currency other than gems takes the coin multiplier.
    return Multiplied(currency == Gems ? gemMultiplier : coinMultiplier, amount);
}
int ContestPrizes::TierGems() const {
    // A smaller rank is better. A rank beyond TopMidValue gets TopLowGems however large it is, so
    // callers check InTopTier first.
    return rank <= contest.TopHighValue  ? contest.TopHighGems
           : rank <= contest.TopMidValue ? contest.TopMidGems
                                         : contest.TopLowGems;
}
int ContestPrizes::WithTier(CurrencyType currency, int prize) const {
    // The tier's gems are added before multiplying, so they are multiplied too: a prize of 10 gems
    // with 50 from the tier is passed on as 60. Other currencies get no addition.
    return Times(currency, prize + (currency == Gems ? TierGems() : 0));
}

std::vector<ContestPrizes::Row> ContestPrizes::Rows() const {
    auto joining = contest.ParticipantCurrencyType(), good = contest.GoodCurrencyType();
    bool isGood = percent > Band(contest.GoodPrizeScore);
    if (!InTopTier()) {
        return {{{joining, Times(joining, contest.ParticipantPrize)}, contest.ParticipantPrizeScore, true},
                {{good, Times(good, contest.GoodPrize)}, contest.GoodPrizeScore, isGood}};
    }
    // With one currency both prizes fit in a single row, which frees the second for the tier's
    // gems, labelled with the rank.
    if (joining == good) {
        return {{{joining, Times(joining, contest.ParticipantPrize + contest.GoodPrize)},
                 contest.ParticipantPrizeScore,
                 true},
                {{Gems, Times(Gems, TierGems())}, engine::NumberText(int64_t(rank)), true}};
    }
    return {{{joining, WithTier(joining, contest.ParticipantPrize)}, contest.ParticipantPrizeScore, true},
            {{good, WithTier(good, contest.GoodPrize)}, contest.GoodPrizeScore, isGood}};
}

std::vector<ContestPrizes::Money> ContestPrizes::Payments() const {
    auto joining = contest.ParticipantCurrencyType(), good = contest.GoodCurrencyType();
    bool isIn = percent >= Band(contest.ParticipantPrizeScore), isGood = percent >= Band(contest.GoodPrizeScore);
    std::vector<Money> all;
    if (!InTopTier()) {
        if (isIn) all.push_back({joining, Times(joining, contest.ParticipantPrize)});
        if (isGood) all.push_back({good, Times(good, contest.GoodPrize)});
    } else if (joining == good) {
        // Reaching the good score includes the participation prize: prizes of 100 and 200 are
        // multiplied as 300, while participation alone gives 100.
        int prizes = isGood ? contest.ParticipantPrize + contest.GoodPrize : isIn ? contest.ParticipantPrize : 0;
        if (int amount = Times(joining, prizes); amount > 0) all.push_back({joining, amount});
        all.push_back({Gems, Times(Gems, TierGems())});
    } else if (isGood) {
        // The currencies differ here, so at most one of the two is gems and the tier's gems can't
        // be added twice.
        all = {{good, WithTier(good, contest.GoodPrize)}, {joining, WithTier(joining, contest.ParticipantPrize)}};
    } else if (isIn) {
        all.push_back({joining, WithTier(joining, contest.ParticipantPrize)});
        // If the participation prize is in gems, WithTier has already added the tier's; otherwise
        // they need a payment of their own.
        if (joining != Gems) all.push_back({Gems, Times(Gems, TierGems())});
    }
    return all;
}
