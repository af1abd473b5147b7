// Everything that the game remembers of one player, as one document in the cloud: read once at the start, and every
// change is written back at once. The user data service owns the player's own; another player's is read to be shown.
#pragma once

#include "data/ContestGoal.h"
#include "data/DataServices.h"
#include "data/ProfileRecords.h"

class UserData : public NotifyPropertyBase {
    DESCRIBED(UserData)
public:
    template <class T>
    using List = DB::List<T>;
    using DateTime = engine::DateTime;
    using Text = std::optional<std::string>;

    explicit UserData(std::string userId = {});  // of a new player

    std::string UserId;  // the document is kept under it, not in it
    int UserLevel = 1, UserXP = 0;
    std::vector<int> UnpaidLevels;  // reached, but their rewards still wait for the popup that pays them
    int Coin = 0, Gem = 0, Ticket = 0;
    int Session = 0, DaysInstalled = 1;
    float IapSpent = 0;
    Text GoogleAccount, FacebookAccount, AppleAccount;
    std::string PlayerLocation;  // where the device was when the game was first started
    std::vector<int> OwenedProducts, EquippedProducts, BookmarkedProducts;
    std::vector<int> DiscountedProducts;  // a video was watched for their lower price
    List<ContestEntityInfo> ContestEntityInfoList;
    List<InBoxObject> InBoxObjectList;
    List<IAPObject> IAPObjectList;
    List<DealThemeObject> DealThemeObjectList;
    int LatestCareerId = 0;
    List<CareerInfo> CareerInfoList;
    List<DB::ContestGoalInfo> ContestGoalInfoList;
    engine::OrderedMap<std::string, std::vector<int>> UnlockedHintIdDic;  // "Career3": the ids of its hints
    DateTime LastCollectAdsGemDate, FirstLogInDate, LastLogInDate;
    int LogInDay = 1;
    DateTime LastCollectDailyBonusDate;
    int CollectDailyBonusCount = 0;
    Text Icon;  // the profile picture, below the save folder
    Text DisplayName;
    int BestChallengeScore = 0, AvergeChallengeScore = 0;
    int BestFashionChallengeRanking = 0, BestMakeupChallengeRanking = 0;  // -1: none yet
    int ParticipantCount = 0, GoodCount = 0, RewardItemCount = 0;         // results shown, and how many were good
    int TopScore = 0;
    int TotalCareerStar = 0, CompletedCareer = 0, FinishedContestGoalCount = 0, SubmittedCareerCount = 0;
    int JoinedFashionChallengeCount = 0, JoinedMakeupChallengeCount = 0, JoinedDailyChallengeCount = 0;
    // The day's contest is one for clothes as well.
    int FashionLookCount() const { return JoinedFashionChallengeCount + JoinedDailyChallengeCount; }
    int VoteCount = 0;             // in whole runs
    int VotesOfUnfinishedRun = 0;  // stored with what the last vote of a run pays
    int WaitingResultChallengeCount = 0;
    std::optional<engine::OrderedMap<std::string, bool>> FirstTimeStats;  // what happened once
    std::optional<engine::OrderedMap<std::string, bool>> Settings;
    std::vector<std::string> DonePolls;  // ids: answered or thrown away, so that none is asked and paid again
    engine::OrderedMap<std::string, std::string> UnsentPollAnswers;  // by the poll's token

    mutable bool PlayedElsewhere = false;  // on another phone, later: this copy is never written again

    // The whole document. Several calls in one frame write it once.
    void Save() const;
    // One member alone.
    template <class M>
    void Save(M UserData::*member, const M& value) const {
        SaveMember(GetMemberName(member), engine::Convert<M>::To(value));
    }
    template <class M>
    static std::string GetMemberName(M UserData::*member) {
        static const UserData sample;
        return NameAt(sample, &(sample.*member));
    }
    std::string ToJson() const { return Join(ToParts()); }
    // The document in parts, each as JSON: "Coin", and of the long lists "[]" followed by the records,
    // "InBoxObjectList/0".
    using Parts = engine::OrderedMap<std::string, std::string>;
    Parts ToParts() const;
    static std::string Join(const Parts& parts);
    // What makes the one document of the other. A record that has gone is "null".
    static Parts Changes(const Parts& from, const Parts& to);
    // Takes over a stored document. An entry of a list that can't be read is left out; any other such value throws, for
    // the next save would wipe out what wasn't understood.
    void TakeJson(const std::string& text);

private:
    // Another phone may have a newer program: what that one stores and this one doesn't know is written back as it is.
    void KeepOthers(const engine::Value& document);
    template <class T>
    bool AddRecords(Parts& parts, const std::string& name, const void* member, const List<T>& list) const;
    void SaveMember(const std::string& name, const engine::Value& value) const;
    static std::string NameAt(const UserData& sample, const void* member);

    engine::ValueMap others_;
    std::map<std::weak_ptr<const void>, engine::ValueMap, std::owner_less<>> othersOfRecords_;
};
