/*
 * Ties a contest goal of the catalogue to its translated texts, its reward product and the
 * player's progress on it. The goal row itself holds no progress: the state checks read the
 * player's record through ContestGoalInfo(), which makes that record on demand. Texts and product
 * are looked up on first use and then kept in the row.
 */
#include "data/ContestGoal.h"

#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"

namespace Kovrel::KVS::DB {

using Localization::TextOf;

void ContestGoalInfo::Describe(engine::TypeBuilder<ContestGoalInfo>& type) {
    FIELDS(ContestGoalId, ContestCount, IsFulfilled, IsRewarded, IsNewInfo);
}

void ContestGoal::Describe(engine::TypeBuilder<ContestGoal>& type) {
    type.Table("contest_goal");
    KEY(ContestGoalId);
    COLUMNS(RewardCoin, RewardGem, RewardTicket, RewardProduct, ChallengeToComplete, UnlockLevel);
}

std::shared_ptr<Localization::ContestGoal> ContestGoal::ContestGoalLang() const {
    return Kept(lang_, [&] { return Ask::Texts()->GetContestGoalById(ContestGoalId); });
}
std::string ContestGoal::Title() const {
    return TextOf(ContestGoalLang(), &Localization::ContestGoal::Title, ContestGoalId);
}
std::string ContestGoal::RewardText() const {
    return TextOf(ContestGoalLang(), &Localization::ContestGoal::RewardText, ContestGoalId);
}
std::string ContestGoal::Description() const {
    return TextOf(ContestGoalLang(), &Localization::ContestGoal::Description, ContestGoalId);
}
std::string ContestGoal::ImagePath() const {
    return engine::Format("Images/2x/ContestGoal/{0}.etc2.pvr", ContestGoalId);
}

std::shared_ptr<DB::ContestGoalInfo> ContestGoal::ContestGoalInfo() const {
    auto player = Ask::Player();
    auto info = player->GetContestGoalInfo(ContestGoalId);
    if (!info) {
        info = std::make_shared<DB::ContestGoalInfo>();
        // The id is set before the record is handed over, since it is what the look-up above goes
        // by.
        info->ContestGoalId = ContestGoalId;
        player->UpdateContestGoalInfo(info);
    }
    return info;
}
bool ContestGoal::IsUnlocked() const {
    // The first one opens them all: a level can be bought before.
    if (Ask::Player()->SubmittedChallengeCount() <= 1) return false;
    // Goal 1 skips the level but not the check above. With an UnlockLevel of 5, any other goal
    // stays shut at level 4 and opens at 5.
    return ContestGoalInfo()->ContestGoalId == 1 || Ask::PlayerLevel() >= UnlockLevel;
}
bool ContestGoal::IsFulfilled() const {
    // Compares with the catalogue's present number and not with the record's IsFulfilled flag. A
    // count of 3 fulfils a goal of 3, but no longer does once the goal asks for 5.
    return ContestGoalInfo()->ContestCount >= ChallengeToComplete;
}
bool ContestGoal::IsCurrentGoal() const {
    return IsUnlocked() && !ContestGoalInfo()->IsRewarded;  // also when its number was raised since
}
std::shared_ptr<Product> ContestGoal::RewardProductt() const {
    return Kept(product_, [&] { return Ask::Catalogue()->GetProdcutByProdcutId(RewardProduct); });
}

}  // namespace Kovrel::KVS::DB
