// What the player's profile keeps of deals, messages and purchases. Screens bind to these records.
#pragma once

#include "core/binding/NotifyPropertyBase.h"
#include "data/Contest.h"
#include "data/ContestEntityInfo.h"
#include "data/DataServices.h"
#include "data/Deal.h"

// When a deal theme is open for this player.
class DealThemeObject : public NotifyPropertyBase {
    DESCRIBED(DealThemeObject)
public:
    int DealThemeId = 0;
    engine::DateTime StartDate = engine::DateTime().AddMinutes(2);
    engine::DateTime EndDate;  // the smallest date: not set yet
    bool IsPurchased = false;
    bool HasRead = false;

    bool IsOutdated() const;
};

enum class InBoxObjectType { NONE = 0, GIVE_AWAY, DAILY_REWARD, CHALLENGE_RESULT, NEWSLETTER };

// A poll as the poll service told it.
class InBoxPoll : public NotifyPropertyBase {
    DESCRIBED(InBoxPoll)
public:
    std::string AppName, AppId;
    std::vector<std::string> ChoiceImageUrl, Choices;
    std::string SubmitButtonText, UserId, UserType;
    int VirtualAmount = 0;
    std::string VirtualCurrency, Response, CollectMsgText, ThankyouMsgText, VirtualRewardAnswer, PollId, PollToken,
        PollText, PollRewardImageUrl, Type;

    // It asks nothing: whoever opens it only has to take what it brings.
    bool IsGift() const { return ChoiceImageUrl.size() < 2 && Choices.size() < 2 && VirtualAmount >= 1; }
};

class InBoxObject : public NotifyPropertyBase {
    DESCRIBED(InBoxObject)
public:
    std::string Id;
    ::InBoxObjectType InBoxObjectType = ::InBoxObjectType::NONE;
    std::string TitleSprite, Title, ShortDescription;
    std::shared_ptr<::ContestEntityInfo> ContestEntityInfo;  // of a contest's result
    std::string FullDescription, DescriptionImage;
    int RewardCoin = 0, RewardGem = 0, RewardTicket = 0;
    int RewardProduct = 0;  // an id; 0: none
    bool IsRead = false, IsRewarded = false;
    std::shared_ptr<DB::Contest> Contest;
    int CareerId = 0;  // of a career's result
    std::shared_ptr<InBoxPoll> Poll;
    std::string ButtonText;

    std::shared_ptr<DB::Career> Career() const;
    bool HasReward() const { return RewardCoin > 0 || RewardGem > 0 || RewardTicket > 0 || RewardProduct > 0; }
    // It wants to be opened: for the first time, or because prizes were left in it.
    bool HasNews() const {
        if (!IsRead) return true;
        if (IsRewarded) return false;
        return HasReward() || InBoxObjectType == ::InBoxObjectType::CHALLENGE_RESULT || (Poll && Poll->IsGift());
    }

private:
    mutable std::shared_ptr<DB::Career> career_;
};

// A pack or deal that was offered for money.
class IAPObject : public NotifyPropertyBase {
    DESCRIBED(IAPObject)
public:
    int Id = 0;
    ::IAPType IAPType = ::IAPType::NONE;
    bool IsPurchased = false;
    engine::DateTime PurchaseDate;
    bool IsReceived = false;  // the goods were handed out
    engine::DateTime ReceiveDate;
    float Price = 0;           // dollars
    std::string Sku, Receipt;  // of the last purchase
    std::vector<std::string> EarlierReceipts;
    int BuyCount = 0;

    std::string IdString() const { return KeyOf(IAPType, Id); }
    static std::string KeyOf(::IAPType type, int id);  // "GEM_12"
};
