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
    if (PlayedElsewhere) return;
    ServiceManager::Instance()->FirebaseDatabaseService->SaveUserData(UserId, name, value);
}

// Record by record: a late player's lists are long, and she saves while she plays.
template <class T>
bool UserData::AppendList(std::string& text, const void* member, const List<T>& list) const {
    if (member != &list) return false;
    text += '[';
    for (auto& record : list) {
        if (&record != &list.front()) text += ',';
        engine::Value value = engine::Convert<std::shared_ptr<T>>::To(record);
        auto others = othersOfRecords_.empty() ? othersOfRecords_.end() : othersOfRecords_.find(record);
        if (others != othersOfRecords_.end()) {
            for (auto& [name, other] : others->second) value.Map()->Add(name, other);
        }
        text += engine::WriteJson(value);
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
    for (auto& [name, other] : others_) text += ',' + engine::WriteJson(name) + ':' + engine::WriteJson(other);
    text += '}';
    usual = text.size() + text.size() / 16;
    return text;
}

static engine::ValueMap OthersIn(const engine::TypeInfo& type, const engine::Value& stored) {
    engine::ValueMap others = stored.Map() ? *stored.Map() : engine::ValueMap();
    for (const engine::TypeInfo* one = &type; one; one = one->base) {
        for (auto& member : one->members) {
            others.Remove(member.marks.jsonName.empty() ? member.name : member.marks.jsonName);
        }
    }
    return others;
}
void UserData::KeepOthers(const engine::Value& stored) {
    if (!stored.Map()) return;
    others_ = OthersIn(engine::TypeOf<UserData>(), stored);
    auto keep = [&]<class T>(const char* name, const List<T>& records) {
        const engine::Value* all = stored.Map()->Find(name);
        if (!all || !all->List()) return;
        auto record = records.begin();
        for (auto& one : *all->List()) {
            if (!one.Map()) continue;
            record = std::find_if(record, records.end(), [](auto& read) { return read != nullptr; });
            if (record == records.end()) return;
            auto others = OthersIn(engine::TypeOf<T>(), one);
            if (!others.empty()) othersOfRecords_[*record] = std::move(others);
            ++record;
        }
    };
    keep("ContestEntityInfoList", ContestEntityInfoList);
    keep("InBoxObjectList", InBoxObjectList);
    keep("IAPObjectList", IAPObjectList);
    keep("DealThemeObjectList", DealThemeObjectList);
    keep("CareerInfoList", CareerInfoList);
    keep("ContestGoalInfoList", ContestGoalInfoList);
}

std::string UserData::NameAt(const UserData& sample, const void* member) {
    std::string name;
    engine::TypeOf<UserData>().Each(const_cast<UserData*>(&sample), [&](const engine::MemberInfo& one, void* owner) {
        if (one.address && one.address(owner) == member) name = one.name;
    });
    if (name.empty()) throw engine::ArgumentError("No member of the profile's document");
    return name;
}
