#include "data/UserData.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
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
           WaitingResultChallengeCount, FirstTimeStats, Settings, UnpaidLevels, DonePolls, UnsentPollAnswers,
           DiscountedProducts, VotesOfUnfinishedRun);
}

UserData::UserData(std::string userId) : UserId(std::move(userId)), PlayerLocation(engine::Device::RegionName()) {}

void UserData::Save() const {
    ServiceManager::Instance()->FirebaseDatabaseService->SaveUserData(UserId, *this);
}
void UserData::SaveMember(const std::string& name, const engine::Value& value) const {
    if (!PlayedElsewhere)
        ServiceManager::Instance()->FirebaseDatabaseService->SaveUserData(*this, {{name, engine::WriteJson(value)}});
}

// Goes through the lists of records until `visit` returns true.
template <class F>
static bool AnyList(const UserData& data, F&& visit) {
    return visit(data.ContestEntityInfoList) || visit(data.InBoxObjectList) || visit(data.IAPObjectList) ||
           visit(data.DealThemeObjectList) || visit(data.CareerInfoList) || visit(data.ContestGoalInfoList);
}

template <class T>
bool UserData::AddRecords(Parts& parts, const std::string& name, const void* member, const List<T>& list) const {
    if (member != &list) return false;
    parts.Set(name, "[]");
    for (size_t i = 0; i < list.size(); ++i) {
        engine::Value value = engine::Convert<std::shared_ptr<T>>::To(list[i]);
        auto others = othersOfRecords_.empty() ? othersOfRecords_.end() : othersOfRecords_.find(list[i]);
        if (others != othersOfRecords_.end()) {
            for (auto& [other, one] : others->second) value.Map()->Add(other, one);
        }
        parts.Set(name + '/' + std::to_string(i), engine::WriteJson(value));
    }
    return true;
}
UserData::Parts UserData::ToParts() const {
    Parts parts;
    engine::TypeOf<UserData>().Each(const_cast<UserData*>(this), [&](const engine::MemberInfo& one, void* owner) {
        const void* member = one.address(owner);
        if (!AnyList(*this, [&](auto& list) { return AddRecords(parts, one.name, member, list); }))
            parts.Set(one.name, engine::WriteJson(one.get(owner)));
    });
    for (auto& [name, other] : others_) parts.Set(name, engine::WriteJson(other));
    return parts;
}
std::string UserData::Join(const Parts& parts) {
    size_t size = 2;  // growing step by step costs more than all the rest
    for (auto& [name, part] : parts) size += name.size() + part.size() + 4;
    std::string text;
    text.reserve(size);
    text += '{';
    for (auto& [name, part] : parts) {
        if (name.find('/') == name.npos) {
            if (text.size() > 1) text += ',';
            text.append(engine::WriteJson(name)).append(1, ':').append(part);
        } else {
            text.pop_back();
            if (text.back() != '[') text += ',';
            text.append(part).append(1, ']');
        }
    }
    return text += '}';
}
UserData::Parts UserData::Changes(const Parts& from, const Parts& to) {
    Parts changes;
    for (auto& [name, part] : to) {
        auto* before = from.Find(name);
        if (!before || *before != part) changes.Set(name, part);
    }
    for (auto& [name, part] : from) {
        if (!to.Contains(name)) changes.Set(name, "null");
    }
    return changes;
}

// Sets a list to those of its entries that the member can take; false when there is none but unknown ones.
static bool SetReadable(const engine::MemberInfo& member, void* owner, const engine::ValueList& list) {
    engine::ValueList readable;
    bool unknown = false;
    for (auto& one : list) {
        bool fits = member.set(owner, engine::ValueList{one});
        if (fits) readable.push_back(one);
        if (!fits && !one.IsNone()) unknown = true;
    }
    if (unknown) engine::Log::Error("An entry of the stored profile can't be read: " + member.name);
    return member.set(owner, readable) && (!unknown || !readable.empty());
}
void UserData::TakeJson(const std::string& text) {
    const engine::Value document = engine::ParseJson(text);
    if (!document.Map()) throw engine::FormatError("The stored profile is no profile");
    engine::TypeOf<UserData>().Each(this, [&](const engine::MemberInfo& member, void* owner) {
        for (auto& [name, value] : *document.Map()) {
            if (!engine::EqualsIgnoreCase(name, member.name) || value.IsNone() || member.set(owner, value)) continue;
            if (!value.List() || !SetReadable(member, owner, *value.List()))
                throw engine::FormatError("The stored profile can't be read: " + member.name);
        }
    });
    KeepOthers(document);
}

static bool Knows(const engine::TypeInfo& type, const std::string& name) {
    for (const engine::TypeInfo* one = &type; one; one = one->base) {
        for (auto& member : one->members) {
            if (engine::EqualsIgnoreCase(member.marks.jsonName.empty() ? member.name : member.marks.jsonName, name))
                return true;
        }
    }
    return false;
}
static engine::ValueMap OthersIn(const engine::TypeInfo& type, const engine::ValueMap& stored) {
    engine::ValueMap others;
    for (auto& [name, value] : stored) {
        if (!Knows(type, name)) others.Set(name, value);
    }
    return others;
}
void UserData::KeepOthers(const engine::Value& document) {
    others_ = OthersIn(engine::TypeOf<UserData>(), *document.Map());
    AnyList(*this, [&]<class T>(const List<T>& records) {
        const engine::Value* all = document.Map()->Find(NameAt(*this, &records));
        if (!all || !all->List()) return false;
        std::vector<const engine::ValueMap*> stored;
        for (auto& one : *all->List()) {
            if (one.Map()) stored.push_back(one.Map());
        }
        auto read = records;
        std::erase(read, nullptr);
        for (size_t i = 0; stored.size() == read.size() && i < read.size(); ++i) {
            auto others = OthersIn(engine::TypeOf<T>(), *stored[i]);
            if (!others.empty()) othersOfRecords_[read[i]] = std::move(others);
        }
        return false;
    });
}

std::string UserData::NameAt(const UserData& sample, const void* member) {
    std::string name;
    engine::TypeOf<UserData>().Each(const_cast<UserData*>(&sample), [&](const engine::MemberInfo& one, void* owner) {
        if (one.address && one.address(owner) == member) name = one.name;
    });
    if (name.empty()) throw engine::ArgumentError("No member of the profile's document");
    return name;
}
