// A style contest as the contest server describes it: its kind, its times, what an entry costs and what it may win.
#pragma once

#include "data/ContestRequirement.h"
#include "data/CurrencyType.h"
#include "data/DataServices.h"

class ContestEntityInfo;

namespace Kovrel::KVS::DB {

class Contest : public Data::Row<Contest> {
    DESCRIBED(Contest)
public:
    static constexpr const char *FashionContest = "Fashion", *MakeupContest = "Makeup", *DailyContest = "Daily",
                                *RewardItemText = "item", *RewardCoinText = "coin", *RewardeGemText = "gem";

    std::string Title, ContestType;
    int ContestId = 0, RefId = 0;
    int TargetDealThemeId = 0;  // the deals that its button opens
    std::string ShowDescription, ShortDescription, VoteDescription;
    int NumberReq = 0;
    engine::DateTime SubmitStartTime, SubmitEndTime;  // UTC
    int ReqTicket = 0, ReqGem = 0, ReqCoin = 0;       // the fee
    int RewardProductID = 0;
    int OptionalZoomLevel = 0;
    std::string OptionalRotateAngle;
    int ParticipantPrize = 0;
    std::optional<std::string> ParticipantCurrency;  // missing: coins
    int GoodPrize = 0;
    std::optional<std::string> GoodCurrency;
    std::string ParticipantPrizeScore, GoodPrizeScore, RewardItemScore;  // "50%"
    int TopLowValue = 0, TopMidValue = 0, TopHighValue = 0;              // the lowest rank of each band
    int TopLowGems = 0, TopMidGems = 0, TopHighGems = 0;
    int MinVotesNeeded = 0, StartTimeStamp = 0;
    int EndTimeStamp = 0;  // the contest hub's order
    int AlreadyVoted = 0, BasePercent = 0;
    std::string TableName, Brand, ContestRequirementIds;
    int VoteRewardGem = 0, VoteRewardCash = 0, VoteRewardTicket = 0;  // for each vote
    bool Premium = false;
    bool final_round_started = false;
    int average_voted_count = 0;
    List<ContestRequirement> ContestRequirementList;  // filled by who has asked for them

    float AverageVotedCount = 9999999;
    bool IsBlackListed = false;

    bool IsFashionContest() const { return ContestType == FashionContest; }
    bool IsMakeupContest() const { return ContestType == MakeupContest; }
    bool IsDailyContest() const { return ContestType == DailyContest; }
    // With "/" and "\" as the writers' marks for bold words.
    std::string RichShowDescription() const { return Rich(ShowDescription); }
    std::string RichVoteDescription() const { return Rich(VoteDescription); }
    std::string MoodboardBg() const { return Picture("moodboard"); }
    std::string FashionBg() const { return Picture("fashion"); }
    std::string MoodboardIcon() const { return Picture("moodboard/icon"); }
    std::string TipImage() const { return Picture("tip"); }
    std::string MoodboardPath() const { return "Images/2x/" + MoodboardBg(); }
    std::string FashionPath() const { return "Images/2x/" + FashionBg(); }
    std::string MoodboardIconPath() const { return "Images/2x/" + MoodboardIcon(); }
    std::string TipImagePath() const { return "Images/2x/" + TipImage(); }
    std::string ContestTopTenKey() const;
    std::string ContestTypeIcon() const;
    CurrencyType ParticipantCurrencyType() const { return TypeOf(ParticipantCurrency); }
    CurrencyType GoodCurrencyType() const { return TypeOf(GoodCurrency); }
    int MaxVotingHours() const { return IsDailyContest() ? 18 : 48; }
    int MinVotingHours() const { return 12; }
    int EarlyRoundHours() const { return IsDailyContest() ? 2 : 8; }
    int FinalRoundHours() const { return IsDailyContest() ? 6 : 12; }
    bool TakesEntries() const;  // until its end; one without an end always does
    engine::DateTime ResultDate() const { return AfterEntries(MaxVotingHours()); }
    engine::DateTime VoteEndsDate() const {
        return AfterEntries(MaxVotingHours() - (final_round_started ? 0 : FinalRoundHours()));
    }
    std::shared_ptr<Product> RewardProduct() const;
    // The player's entry. Asking for it makes and saves one when there is none.
    std::shared_ptr<::ContestEntityInfo> ContestEntityInfo() const;

private:
    static std::string Rich(const std::string& text);
    static CurrencyType TypeOf(const std::optional<std::string>& currency);
    std::string Picture(const char* folder) const;
    engine::DateTime AfterEntries(int hours) const;
    mutable std::shared_ptr<Product> rewardProduct_;
};

}  // namespace Kovrel::KVS::DB
