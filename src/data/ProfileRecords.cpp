#include "data/ProfileRecords.h"

#include "data/Career.h"
#include "engine/base/Text.h"
#include "services/CareerService.h"

void DealThemeObject::Describe(engine::TypeBuilder<DealThemeObject>& type) {
    FIELDS(DealThemeId, StartDate, EndDate, IsPurchased, HasRead);
}
bool DealThemeObject::IsOutdated() const {
    return Kovrel::KVS::Ask::CurrentTime() >= EndDate;
}

void InBoxPoll::Describe(engine::TypeBuilder<InBoxPoll>& type) {
    FIELDS(AppName, AppId, ChoiceImageUrl, Choices, SubmitButtonText, UserId, UserType, VirtualAmount, VirtualCurrency,
           Response, CollectMsgText, ThankyouMsgText, VirtualRewardAnswer, PollId, PollToken, PollText,
           PollRewardImageUrl, Type);
}

void InBoxObject::Describe(engine::TypeBuilder<InBoxObject>& type) {
    FIELDS(Id, InBoxObjectType, TitleSprite, Title, ShortDescription, ContestEntityInfo, FullDescription,
           DescriptionImage, RewardCoin, RewardGem, RewardTicket, RewardProduct, IsRead, IsRewarded, Contest, CareerId,
           Poll, ButtonText);
}
std::shared_ptr<DB::Career> InBoxObject::Career() const {
    if (CareerId == 0) return nullptr;
    return Kovrel::KVS::Kept(career_, [&] { return Kovrel::KVS::Ask::Careers()->GetCareer(CareerId); });
}

void IAPObject::Describe(engine::TypeBuilder<IAPObject>& type) {
    FIELDS(Id, IAPType, IsPurchased, PurchaseDate, IsReceived, ReceiveDate, Price, Sku, Receipt, EarlierReceipts,
           BuyCount);
    DERIVED(IdString);
}
std::string IAPObject::KeyOf(::IAPType type, int id) {
    return engine::Format("{0}_{1}", engine::EnumText(type), id);
}
