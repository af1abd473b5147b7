/*
 * Describes a contest's stored and derived values, and works out what follows from its columns:
 * pictures, dates, currencies, the reward product and the player's entry. Dates start from
 * SubmitEndTime and add hours that depend on the kind of contest. The reward is kept in the row,
 * whereas the entry belongs to the player and is looked up at each call.
 */
#include "data/Contest.h"

#include "data/ContestEntityInfo.h"
#include "data/MainUIAtlas.h"
#include "data/Product.h"
#include "data/UserData.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"

namespace Kovrel::KVS::DB {

using engine::Format;

void Contest::Describe(engine::TypeBuilder<Contest>& type) {
    type.Table("contest");
    COLUMNS(Title, ContestType);
    KEY(ContestId);
    COLUMNS(RefId, TargetDealThemeId, ShowDescription, ShortDescription, VoteDescription, NumberReq, SubmitStartTime,
            SubmitEndTime, ReqTicket, ReqGem, ReqCoin);
    COLUMN(RewardProductID, "reward_product_id");
    COLUMNS(OptionalZoomLevel, OptionalRotateAngle, ParticipantPrize, ParticipantCurrency, GoodPrize, GoodCurrency,
            ParticipantPrizeScore, GoodPrizeScore, RewardItemScore, TopLowValue, TopMidValue, TopHighValue, TopLowGems,
            TopMidGems, TopHighGems, MinVotesNeeded, StartTimeStamp, EndTimeStamp, AlreadyVoted, BasePercent, TableName,
            Brand, ContestRequirementIds, VoteRewardGem, VoteRewardCash, VoteRewardTicket, Premium);
    FIELDS(final_round_started, average_voted_count, ContestRequirementList, AverageVotedCount, IsBlackListed);
    DERIVED(IsFashionContest, IsMakeupContest, IsDailyContest, RichShowDescription, RichVoteDescription, MoodboardBg,
            FashionBg, MoodboardIcon, TipImage, MoodboardPath, FashionPath, MoodboardIconPath, TipImagePath,
            ContestTopTenKey, ContestTypeIcon, MaxVotingHours, MinVotingHours, EarlyRoundHours, FinalRoundHours,
            ResultDate, VoteEndsDate);
}

std::string Contest::Rich(const std::string& text) {
    // Slashes have to be replaced first. In the other order the closing tags just put in would
    // bring slashes of their own, and those would be turned into opening tags.
    return engine::Replace(engine::Replace(text, "/", "<b>"), "\\", "</b>");
}
std::string Contest::Picture(const char* folder) const {
    return Format("Contest/{0}/{1}.etc2.pvr", folder, ContestId);
}
// A contest without an end has the last of all dates. The profile, which keeps contests, must still be written.
engine::DateTime Contest::AfterEntries(int hours) const {
    static const engine::DateTime last(9999, 12, 1);
    // The limit lies a month before the end of the year 9999, so that 48 hours more still fit: 31
    // December is cut to 1 December and becomes 3 December.
    return std::min(SubmitEndTime, last).AddHours(hours);
}
bool Contest::TakesEntries() const {
    // A default date stands for no end. Otherwise the comparison is strict, so an entry at the
    // very end is too late.
    return SubmitEndTime == engine::DateTime() || Ask::CurrentTime() < SubmitEndTime;
}
std::string Contest::ContestTopTenKey() const {
    return Format("contest_{0}_top_ten", ContestId);
}
std::string Contest::ContestTypeIcon() const {
    return IsMakeupContest() ? MainUIAtlas::CategoryLips : MainUIAtlas::CategoryDresses;
}
CurrencyType Contest::TypeOf(const std::optional<std::string>& currency) {
    // Matches part of the text in either case: a missing value or "Coins" gives coins, while "gem"
    // and "item" both give gems.
    return !currency || engine::ContainsIgnoreCase(*currency, "coin") ? CurrencyType::CURRENCY_COIN
                                                                      : CurrencyType::CURRENCY_GEM;
}
std::shared_ptr<Product> Contest::RewardProduct() const {
    return Kept(rewardProduct_, [&] { return Ask::Catalogue()->GetProdcutByProdcutId(RewardProductID); });
}

std::shared_ptr<::ContestEntityInfo> Contest::ContestEntityInfo() const {
    auto player = Ask::Player();
    if (auto entry = player->GetContestEntityInfo(ContestId)) return entry;
    // Filled from the contest and the player, so UserData must be there; a missing DisplayName
    // becomes an empty name.
    auto entry = std::make_shared<::ContestEntityInfo>();
    entry->contest_id = ContestId;
    entry->base_percent = float(BasePercent);
    entry->contest_name = Title;
    entry->user_id = player->UserData->UserId;
    entry->user_name = player->UserData->DisplayName.value_or("");
    entry->vote_ends_date = ResultDate();
    entry->ContestType = ContestType;
    entry->zoom_level = OptionalZoomLevel;
    entry->bg_path = FashionPath();
    // Saved at once, so that the next call finds this entry instead of making a second.
    player->UpdateContestEntityInfo(entry);
    return entry;
}

}  // namespace Kovrel::KVS::DB
