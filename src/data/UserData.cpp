#include "data/UserData.h"

#include <atomic>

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
           WaitingResultChallengeCount, FirstTimeStats, Settings, UnpaidLevels);
}

UserData::UserData(std::string userId) : UserId(std::move(userId)), PlayerLocation(engine::Device::RegionName()) {}

void UserData::Save() const {
    ServiceManager::Instance()->FirebaseDatabaseService->SaveUserData(UserId, *this);
}
void UserData::SaveMember(const std::string& name, const engine::Value& value) const {
    ServiceManager::Instance()->FirebaseDatabaseService->SaveUserData(UserId, name, value);
}

// Record by record: a late player's lists are long, and she saves while she plays.
template <class T>
static bool AppendList(std::string& text, const void* member, const UserData::List<T>& list) {
    if (member != &list) return false;
    text += '[';
    for (auto& record : list) {
        if (&record != &list.front()) text += ',';
        text += engine::WriteJson(engine::Convert<std::shared_ptr<T>>::To(record));
    }
    text += ']';
    return true;
}
std::string UserData::ToJson() const {
    static std::atomic<size_t> usual = 0;  // growing step by step costs more than all the rest
    std::string text;
    text.reserve(usual);
    text += '{';
    engine::TypeOf<UserData>().Each(const_cast<UserData*>(this), [&](const engine::MemberInfo& one, void* owner) {
        const void* member = one.address(owner);
        if (text.size() > 1) text += ',';
        text += '"' + one.name + "\":";
        AppendList(text, member, ContestEntityInfoList) || AppendList(text, member, InBoxObjectList) ||
            AppendList(text, member, IAPObjectList) || AppendList(text, member, DealThemeObjectList) ||
            AppendList(text, member, CareerInfoList) || AppendList(text, member, ContestGoalInfoList) ||
            (text += engine::WriteJson(one.get(owner)), true);
    });
    text += '}';
    usual = text.size() + text.size() / 16;
    return text;
}

std::string UserData::NameAt(const UserData& sample, const void* member) {
    std::string name;
    engine::TypeOf<UserData>().Each(const_cast<UserData*>(&sample), [&](const engine::MemberInfo& one, void* owner) {
        if (one.address && one.address(owner) == member) name = one.name;
    });
    if (name.empty()) throw engine::ArgumentError("No member of the profile's document");
    return name;
}
