#include "data/UserData.h"

#include "engine/device/Device.h"
#include "engine/file/Json.h"
#include "services/FirebaseDatabaseService.h"
#include "services/ServiceManager.h"

void UserData::Describe(engine::TypeBuilder<UserData>& type) {
    FIELDS(UserLevel, UserXP, Coin, Gem, Ticket, Session, DaysInstalled, IapSpent, GoogleAccount, FacebookAccount,
           AppleAccount, PlayerLocation, OwenedProducts, EquippedProducts, BookmarkedProducts, ContestEntityInfoList,
           InBoxObjectList, IAPObjectList, DealThemeObjectList, LatestCareerId, CareerInfoList, ContestGoalInfoList,
           UnlockedHintIdDic, LastCollectAdsGemDate, FirstLogInDate, LastLogInDate, LogInDay, LastCollectDailyBonusDate,
           CollectDailyBonusCount, Icon, DisplayName, BestChallengeScore, AvergeChallengeScore,
           BestFashionChallengeRanking, BestMakeupChallengeRanking, ParticipantCount, GoodCount, RewardItemCount,
           TopScore, TotalCareerStar, CompletedCareer, FinishedContestGoalCount, SubmittedCareerCount,
           JoinedFashionChallengeCount, JoinedMakeupChallengeCount, JoinedDailyChallengeCount, VoteCount,
           WaitingResultChallengeCount, FirstTimeStats, Settings);
}

UserData::UserData(std::string userId) : UserId(std::move(userId)), PlayerLocation(engine::Device::RegionName()) {}

void UserData::Save() const {
    ServiceManager::Instance()->FirebaseDatabaseService->SaveUserData(UserId, *this);
}
void UserData::SaveMember(const std::string& name, const engine::Value& value) const {
    ServiceManager::Instance()->FirebaseDatabaseService->SaveUserData(UserId, name, value);
}
std::string UserData::ToJson() const {
    return engine::ToJson(*this);
}

std::string UserData::NameAt(const UserData& sample, const void* member) {
    std::string name;
    engine::TypeOf<UserData>().Each(const_cast<UserData*>(&sample), [&](const engine::MemberInfo& one, void* owner) {
        if (one.address && one.address(owner) == member) name = one.name;
    });
    if (name.empty()) throw engine::ArgumentError("No member of the profile's document");
    return name;
}
