// A contest goal: enter a number of contests and collect coins, gems, tickets and a product. The contest hub shows the
// current one.
#pragma once

#include "core/database/DataAccessObject.h"
#include "data/DataServices.h"

namespace Kovrel::KVS {
namespace Localization {
struct ContestGoal;
}
namespace DB {

// The player's progress on one goal, kept in the profile.
class ContestGoalInfo {
    DESCRIBED(ContestGoalInfo)
public:
    int ContestGoalId = 0;
    int ContestCount = 0;
    bool IsFulfilled = false;
    bool IsRewarded = false;
    bool IsNewInfo = true;  // the first contest after the record was made clears this in place of counting
};

class ContestGoal : public Data::Row<ContestGoal> {
    DESCRIBED(ContestGoal)
public:
    int ContestGoalId = 0, RewardCoin = 0, RewardGem = 0, RewardTicket = 0;
    int RewardProduct = 0;        // an id; RewardProductt is the product
    int ChallengeToComplete = 0;  // contests to enter
    int UnlockLevel = 0;          // of the player; the first goal opens otherwise

    std::shared_ptr<Localization::ContestGoal> ContestGoalLang() const;
    std::string Title() const;
    std::string RewardText() const;
    std::string Description() const;
    std::string ImagePath() const;
    std::string WellDoneImagePath() const { return "Images/2x/Others/WellDone.etc2.pvr"; }
    // The player's record. Asking for it, or for anything below, makes and saves one when there is none.
    std::shared_ptr<DB::ContestGoalInfo> ContestGoalInfo() const;
    bool IsUnlocked() const;
    bool IsFulfilled() const;
    bool IsCurrentGoal() const;
    std::shared_ptr<Product> RewardProductt() const;

private:
    mutable std::shared_ptr<Localization::ContestGoal> lang_;
    mutable std::shared_ptr<Product> product_;
};

}  // namespace DB
}  // namespace Kovrel::KVS
