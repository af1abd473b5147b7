// The one way to the player's profile: balances, products, records of contests, careers, deals and messages, settings
// and what happened for the first time. Every change is saved at once, and screens that are bound to it hear of it.
// Main thread only.
//
//   ServiceManager::Instance()->UserDataService->EarnCurrency(CurrencyType::CURRENCY_GEM, 5, TransactionPlace::Vote,
//   "");
#pragma once

#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "data/UserData.h"
#include "engine/base/Value.h"

namespace engine {
class Texture2D;
}

class UserDataService : public NotifyPropertyBase {
public:
    using Product = DB::Product;
    using ContestGoalInfo = DB::ContestGoalInfo;
    template <class T>
    using List = DB::List<T>;
    template <class K, class T>
    using Index = engine::OrderedMap<K, std::shared_ptr<T>>;

    const std::shared_ptr<::UserData> UserData;
    // The profile's lists by the keys of their records. Only this service changes them.
    Index<int, ContestEntityInfo> ContestEntityInfoDic;
    Index<int, CareerInfo> CareerInfoDic;
    Index<int, DealThemeObject> DealThemeObjectDic;
    Index<std::string, IAPObject> IAPObjectDic;
    Index<int, ContestGoalInfo> ContestGoalInfoDic;

    explicit UserDataService(std::shared_ptr<::UserData> userData);
    void Save() const { UserData->Save(); }
    // She has come, to a new start or back to a game that still runs. True on another day than the last time.
    bool LogIn(const engine::DateTime& now);
    bool HasDailyBonus() const;
    bool IsFirstSession() const { return UserData->Session < 2; }
    std::string UserDataInfo() const { return UserData->ToJson(); }
    int SubmittedChallengeCount() const;
    int SubmittedCareerCount() const { return UserData->SubmittedCareerCount; }
    int VoteCount() const { return UserData->VoteCount; }
    int LatestCareerId() const { return UserData->LatestCareerId; }
    int TotalCareerStar() const { return UserData->TotalCareerStar; }
    int CompletedCareer() const { return UserData->CompletedCareer; }

    // --- Currencies. An amount below 1 is refused with a warning. Nobody is asked whether the balance suffices: that
    // is GameManager::SpendCurrency.
    void EarnCurrency(CurrencyType type, int amount, TransactionPlace place, const std::string& meta);
    void SpendCurrency(CurrencyType type, int amount, TransactionPlace place, const std::string& meta);
    int GetBalance(CurrencyType type) const;
    bool CanSpendCurrency(CurrencyType type, int amount) const;

    // --- Products
    List<Product> GetEquippedProductList() const;
    bool Owns(int productId) const;
    bool HasBookmarked(int productId) const;
    // Earned by a video, until the piece is hers.
    bool HasDiscount(int productId) const;
    void AddDiscount(int productId);
    bool ToggleBookmark(int productId);  // true when it is bookmarked now
    void AddToOwnedItem(const std::vector<int>& productIds);
    void UpdateEquippedItems(const std::vector<int>& equippedProducts);
    template <class T>
    static bool UnorderedEqual(std::vector<T> a, std::vector<T> b) {
        std::sort(a.begin(), a.end()), std::sort(b.begin(), b.end());
        return a == b;
    }

    // --- Records: the getters give none for what the player doesn't have; an update takes the place of the record with
    // the same key.
    std::shared_ptr<ContestEntityInfo> GetContestEntityInfo(int contestId) const;
    void UpdateContestEntityInfo(const std::shared_ptr<ContestEntityInfo>& info);
    std::shared_ptr<CareerInfo> GetCareerInfo(int careerId) const;
    void UpdateCareerInfo(const std::shared_ptr<CareerInfo>& info);
    std::shared_ptr<ContestGoalInfo> GetContestGoalInfo(int contestGoalId) const;
    void UpdateContestGoalInfo(const std::shared_ptr<ContestGoalInfo>& info);
    std::shared_ptr<DealThemeObject> GetDealThemeObject(int dealThemeId) const;
    void UpdateDealThemeObject(const std::shared_ptr<DealThemeObject>& dealThemeObject, bool save);
    void UpdateDealThemeObject(const List<DealThemeObject>& dealThemeObjects);
    // The player's record of an offer, or a new one that isn't kept, with these values.
    std::shared_ptr<IAPObject> GetIAPObject(IAPType type, int id, float price, const std::string& sku) const;
    void UpdateIAPObject(const std::shared_ptr<IAPObject>& iAPObject, bool save);
    void UpdateIAPObject(const List<IAPObject>& iAPObjects);
    static std::string GetIAPUniqueString(IAPType type, int id) { return IAPObject::KeyOf(type, id); }

    void UpdateInBoxObject(const std::shared_ptr<InBoxObject>& inBoxObject, bool save);
    void UpdateInBoxObject(const List<InBoxObject>& inBoxObjects);
    void RemoveInBoxObject(const std::shared_ptr<InBoxObject>& inBoxObject, bool save);
    void RemoveAllNonSubmittedChallenges(bool save);
    void RemoveAllInBoxPoll(bool save);

    // --- Polls. One that is done is never shown again, whether or not the poll service has heard of it.
    bool IsPollDone(const std::string& pollId) const;
    bool SetPollDone(const std::string& pollId);  // false when it was done before
    // Kept until the poll service has it.
    void KeepPollAnswer(const std::string& pollToken, const std::string& answer);
    void DropPollAnswer(const std::string& pollToken);

    // --- Counters, first times, settings, hints
    void AddVoteCount();
    // Tells the statistics of it once for each player, ever.
    void LogFirstStat(const std::string& statName, const engine::ValueMap& param = {});
    bool ContainFirstStat(const std::string& statName) const;
    void SetSetting(const std::string& statName, bool enable);
    bool GetSetting(const std::string& statName);  // off until it was set; sounds are on
    bool IsUnlockedCareerHint(int careerId, int hintId) const;
    std::optional<std::vector<int>> GetUnlockedCareerHintIdByCareerId(int careerId) const;
    void UpdateUnlockedCareerHintId(int careerId, int hintId);

    // --- Name and picture
    void SetDisplayName(const std::string& name);
    void SetIconPath(const std::string& path);
    // Where a player's picture is found: below the save folder, or else its address.
    static std::string UserProfileImagePath(const std::string& userId);
    // The one that a profile names; "" when it has none.
    static std::string IconOf(const ::UserData& player);
    // `callback` hears nothing when the server refuses the picture; who waits needs a time limit.
    void ActionSubmitProfilePicture(const engine::Texture2D& image, std::function<void(bool)> callback);

private:
    int* BalanceOf(CurrencyType type) const;
    void Change(CurrencyType type, int64_t by);
    void LogCurrency(const char* way, CurrencyType type, int amount, TransactionPlace place);
    template <class F>
    void RemoveInBox(F&& unwanted, bool save);
    void KeepPicture(const std::string& address, std::vector<uint8_t> jpeg, const std::function<void(bool)>& callback);
};
