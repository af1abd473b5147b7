/*
 * Changes the player's document on behalf of the game, and saves it and tells listeners where a
 * change calls for it. The constructor builds an index over the keyed lists; list and index share
 * the same records, and Put keeps the two in step afterwards. Batch updates call the single ones
 * without saving, then save and notify once. Spending also flows into the current contest's entry
 * and, like earning, into the statistics. A new profile picture is packed, sent, written to the
 * phone and only then becomes the icon.
 */
#include "services/UserDataService.h"

#include "core/AppMode.h"
#include "core/ProjectPath.h"
#include "core/Settings.h"
#include "core/UserPreferenceService.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "io/ResourcesManager.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/NetworkManager.h"
#include "services/PackedPicture.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"

using namespace engine;

namespace {

// Filled from the settings section of the same name; UserProfileImagePath builds picture addresses
// from it.
struct UserContent {
    DESCRIBED(UserContent)
    std::string Host;  // serves what players upload
};
void UserContent::Describe(TypeBuilder<UserContent>& type) {
    FIELDS(Host);
}

// Career 12 is kept under "Career12". The text is a key in the saved document, so another format
// would no longer find the hints already unlocked.
std::string HintKey(int careerId) {
    return Format("Career{0}", careerId);
}
template <class T>
bool Contains(const std::vector<T>& list, const T& one) {
    return std::find(list.begin(), list.end(), one) != list.end();
}

// Makes the index of a list. Of several records with one key, which only a damaged document has, the first counts.
template <class T, class K, class F>
void MakeIndex(std::vector<std::shared_ptr<T>>& list, OrderedMap<K, std::shared_ptr<T>>& index, F&& keyOf) {
    // The null test comes first, so keyOf never reads an empty pointer. Add refuses a key that is
    // taken, which removes the record from the list as well: of keys 5, 7, 5 the last one goes.
    std::erase_if(list, [&](auto& one) { return !one || !index.Add(keyOf(*one), one); });
}
// Puts a record where the one with its key was, or at the end; true when it is new.
template <class T, class K, class F>
bool Put(std::vector<std::shared_ptr<T>>& list, OrderedMap<K, std::shared_ptr<T>>& index,
         const std::shared_ptr<T>& record, F&& keyOf) {
    // The record must not be null, as its key is read at once. Whoever still holds the replaced
    // record keeps an object that is no longer part of the document.
    K key = keyOf(*record);
    index.Set(key, record);
    for (auto& one : list) {
        // The comma assigns first and then returns false, for a record that was known.
        if (keyOf(*one) == key) return one = record, false;
    }
    list.push_back(record);
    return true;
}
template <class K, class T>
std::shared_ptr<T> Found(const OrderedMap<K, std::shared_ptr<T>>& index, const K& key) {
    // Find gives a pointer to the stored shared pointer, so a missing key has to be told apart
    // before it is read; callers get null for it.
    auto* record = index.Find(key);
    return record ? *record : nullptr;
}

// The constructor and the update methods use the same key functions. If they differed, Put would
// miss the old record and leave two in the list.
constexpr auto ContestId = [](const ContestEntityInfo& one) { return one.contest_id; };
constexpr auto CareerId = [](const CareerInfo& one) { return one.CareerId; };
constexpr auto ThemeId = [](const DealThemeObject& one) { return one.DealThemeId; };
// GetIAPObject searches with GetIAPUniqueString(type, id), so IdString must give the same text for
// the same pack.
constexpr auto PackKey = [](const IAPObject& one) { return one.IdString(); };
constexpr auto GoalId = [](const DB::ContestGoalInfo& one) { return one.ContestGoalId; };

void LogAdded(const char* what, const std::string& id) {
    if (AppMode::Current().DebugMode) Log::Line(what + id);
}

}  // namespace

// The body works on the member UserData, since the parameter userData has been moved from by then.
// The document must not be null.
UserDataService::UserDataService(std::shared_ptr<::UserData> userData) : UserData(std::move(userData)) {
    MakeIndex(UserData->CareerInfoList, CareerInfoDic, CareerId);
    MakeIndex(UserData->ContestEntityInfoList, ContestEntityInfoDic, ContestId);
    MakeIndex(UserData->DealThemeObjectList, DealThemeObjectDic, ThemeId);
    MakeIndex(UserData->IAPObjectList, IAPObjectDic, PackKey);
    MakeIndex(UserData->ContestGoalInfoList, ContestGoalInfoDic, GoalId);
    // The inbox has no index, and its searches read each entry without a test, so empty ones must
    // go before the first search.
    std::erase(UserData->InBoxObjectList, nullptr);
}

// Compares calendar dates, not hours: a login at 23:59 and the next at 00:01 count as two days.
// The comparison has to come before LastLogInDate is overwritten. Nothing is saved here, so that
// is left to the caller.
bool UserDataService::LogIn(const DateTime& now) {
    bool newDay = UserData->LastLogInDate.Date() != now.Date();
    if (newDay) ++UserData->LogInDay;
    UserData->LastLogInDate = now;
    UserData->DaysInstalled = (now - UserData->FirstLogInDate).Days();
    return newDay;
}
// A full day must pass on the game clock since the stored moment, whatever the date says: after
// Monday 18:00 the bonus is back just after Tuesday 18:00, not at midnight.
bool UserDataService::HasDailyBonus() const {
    return TimeManager::Instance->CurrentTime() > UserData->LastCollectDailyBonusDate.AddDays(1);
}
int UserDataService::SubmittedChallengeCount() const {
    return UserData->JoinedFashionChallengeCount + UserData->JoinedMakeupChallengeCount +
           UserData->JoinedDailyChallengeCount;
}

// --- Currencies

int* UserDataService::BalanceOf(CurrencyType type) const {
    // Points straight into the document, so writing through it changes the balance. Other currency
    // types give null, which each caller tests.
    return type == CurrencyType::CURRENCY_COIN     ? &UserData->Coin
           : type == CurrencyType::CURRENCY_GEM    ? &UserData->Gem
           : type == CurrencyType::CURRENCY_TICKET ? &UserData->Ticket
                                                   : nullptr;
}
int UserDataService::GetBalance(CurrencyType type) const {
    int* balance = BalanceOf(type);
    return balance ? *balance : 0;
}
// Also false for a type without a balance. SpendCurrency does not ask this itself, so callers have
// to do it before they spend.
bool UserDataService::CanSpendCurrency(CurrencyType type, int amount) const {
    int* balance = BalanceOf(type);
    return balance && *balance >= amount;
}

// Adds in 64 bits and then limits the sum to an int: 2,147,483,600 plus 100 stays at 2,147,483,647
// instead of overflowing. The lower limit is that of int, not zero. A type without a balance
// changes nothing.
void UserDataService::Change(CurrencyType type, int64_t by) {
    int* balance = BalanceOf(type);
    if (!balance) return;
    using Limits = std::numeric_limits<int>;
    *balance = int(std::clamp<int64_t>(*balance + by, Limits::min(), Limits::max()));
    // The pointer tells which balance was changed, so just one of the three notices goes out.
    if (balance == &UserData->Coin) UserData->OnPropertyChanged(MEMBER(*UserData, Coin));
    if (balance == &UserData->Gem) UserData->OnPropertyChanged(MEMBER(*UserData, Gem));
    if (balance == &UserData->Ticket) UserData->OnPropertyChanged(MEMBER(*UserData, Ticket));
}
// Puts the name together from currency and direction: gems with "Out" give "gemsOut". Types other
// than tickets and gems go under "coins". The amount is positive both ways, so only the name tells
// earning from spending.
void UserDataService::LogCurrency(const char* way, CurrencyType type, int amount, TransactionPlace place) {
    const char* what = type == CurrencyType::CURRENCY_TICKET ? "tickets"
                       : type == CurrencyType::CURRENCY_GEM  ? "gems"
                                                             : "coins";
    ServiceManager::Instance()->StatisticsService->LogEvent(
        std::string(what) + way, {{"TransactionContext", EnumText(place)}, {"AmountGained", amount}});
}

void UserDataService::EarnCurrency(CurrencyType type, int amount, TransactionPlace place, const std::string& meta) {
    // Zero and negative amounts end here with no change, event or save. Otherwise a negative one
    // would lower the balance, and in SpendCurrency raise it.
    if (amount < 1) {
        return Log::Warning(Format("Earn {0} less than 0 from {1}: {2}", EnumText(type), EnumText(place), meta));
    }
    Change(type, amount);
    LogCurrency("In", type, amount, place);
    Save();
}

void UserDataService::SpendCurrency(CurrencyType type, int amount, TransactionPlace place, const std::string& meta) {
    if (amount < 1) {
        return Log::Warning(Format("Spend {0} less than 0 from {1}: {2}", EnumText(type), EnumText(place), meta));
    }
    Change(type, -int64_t(amount));
    bool gems = type == CurrencyType::CURRENCY_GEM, coins = type == CurrencyType::CURRENCY_COIN;
    auto contests = ServiceManager::Instance()->ContestService;
    // Tickets are left out, as the entry is charged only for gems and coins. The contest service
    // may be absent, and CurrentContest is read only when there is one.
    if ((gems || coins) && contests && contests->HasCurrentContest()) {
        auto entry = contests->CurrentContest;
        (gems ? entry->GemSpent : entry->CoinSpent) += amount;
        // The sum was added to the shared entry itself; this call makes sure that the entry is in
        // the document too, and saves it.
        UpdateContestEntityInfo(entry);
    }
    LogCurrency("Out", type, amount, place);
    Save();
}

// --- Products

UserDataService::List<UserDataService::Product> UserDataService::GetEquippedProductList() const {
    return ServiceManager::Instance()->AppDataService->GetProductsByProductId(false, UserData->EquippedProducts);
}
bool UserDataService::Owns(int productId) const {
    return Contains(UserData->OwenedProducts, productId);
}
bool UserDataService::HasBookmarked(int productId) const {
    return Contains(UserData->BookmarkedProducts, productId);
}
// Returns the new state, true when the product is now bookmarked. erase takes out every copy of
// the id and gives their number, so 0 means that it was not there.
bool UserDataService::ToggleBookmark(int productId) {
    bool removed = std::erase(UserData->BookmarkedProducts, productId) > 0;
    if (!removed) UserData->BookmarkedProducts.push_back(productId);
    Save();
    return !removed;
}
bool UserDataService::HasDiscount(int productId) const {
    return Contains(UserData->DiscountedProducts, productId);
}
void UserDataService::AddDiscount(int productId) {
    // A known discount causes neither a save nor a notice.
    if (HasDiscount(productId)) return;
    UserData->DiscountedProducts.push_back(productId);
    Save();
    UserData->OnPropertyChanged(MEMBER(*UserData, DiscountedProducts));
}
void UserDataService::AddToOwnedItem(const std::vector<int>& productIds) {
    // Owning a product ends its discount, and the test keeps an id from being listed twice.
    // However many products come in, there is one save and one notice at the end.
    for (int id : productIds) {
        std::erase(UserData->DiscountedProducts, id);
        if (!Owns(id)) UserData->OwenedProducts.push_back(id);
    }
    Save();
    UserData->OnPropertyChanged(MEMBER(*UserData, OwenedProducts));
}
void UserDataService::UpdateEquippedItems(const std::vector<int>& equippedProducts) {
    // The order does not count: {3, 8} against {8, 3} is no change, so the list stays as it was
    // and nothing is written.
    if (UnorderedEqual(equippedProducts, UserData->EquippedProducts)) return;
    UserData->EquippedProducts = equippedProducts;
    Save();
}

// --- Records

std::shared_ptr<ContestEntityInfo> UserDataService::GetContestEntityInfo(int contestId) const {
    return Found(ContestEntityInfoDic, contestId);
}
void UserDataService::UpdateContestEntityInfo(const std::shared_ptr<ContestEntityInfo>& info) {
    // Put would read the key of a null record, so it is reported and dropped before that.
    if (!info) return Log::Error("ContestEntityInfo == null");
    Put(UserData->ContestEntityInfoList, ContestEntityInfoDic, info, ContestId);
    Save();
}
std::shared_ptr<CareerInfo> UserDataService::GetCareerInfo(int careerId) const {
    return Found(CareerInfoDic, careerId);
}
void UserDataService::UpdateCareerInfo(const std::shared_ptr<CareerInfo>& info) {
    Put(UserData->CareerInfoList, CareerInfoDic, info, CareerId);
    Save();
}
std::shared_ptr<UserDataService::ContestGoalInfo> UserDataService::GetContestGoalInfo(int contestGoalId) const {
    return Found(ContestGoalInfoDic, contestGoalId);
}
void UserDataService::UpdateContestGoalInfo(const std::shared_ptr<ContestGoalInfo>& info) {
    Put(UserData->ContestGoalInfoList, ContestGoalInfoDic, info, GoalId);
    Save();
}

std::shared_ptr<DealThemeObject> UserDataService::GetDealThemeObject(int dealThemeId) const {
    return Found(DealThemeObjectDic, dealThemeId);
}
void UserDataService::UpdateDealThemeObject(const std::shared_ptr<DealThemeObject>& dealThemeObject, bool save) {
    bool added = Put(UserData->DealThemeObjectList, DealThemeObjectDic, dealThemeObject, ThemeId);
    // Without `save` the record is in the document, but nobody hears of it and nothing is written;
    // the caller owes both.
    if (!save) return;
    if (added) LogAdded("Added ", NumberText(int64_t(dealThemeObject->DealThemeId)));
    UserData->OnPropertyChanged(MEMBER(*UserData, DealThemeObjectList));
    Save();
}
void UserDataService::UpdateDealThemeObject(const List<DealThemeObject>& dealThemeObjects) {
    // Ten themes give one notice and one save this way instead of ten.
    for (auto& one : dealThemeObjects) UpdateDealThemeObject(one, false);
    UserData->OnPropertyChanged(MEMBER(*UserData, DealThemeObjectList));
    Save();
}

// A known record is changed in place, so the price and SKU in the document are new at once, though
// not yet saved. An unknown one is made afresh and belongs to no list until UpdateIAPObject gets
// it.
std::shared_ptr<IAPObject> UserDataService::GetIAPObject(IAPType type, int id, float price,
                                                         const std::string& sku) const {
    auto record = Found(IAPObjectDic, GetIAPUniqueString(type, id));
    if (!record) record = std::make_shared<IAPObject>();
    record->IAPType = type;
    record->Id = id;
    record->Price = price;
    record->Sku = sku;
    return record;
}
void UserDataService::UpdateIAPObject(const std::shared_ptr<IAPObject>& iAPObject, bool save) {
    bool added = Put(UserData->IAPObjectList, IAPObjectDic, iAPObject, PackKey);
    if (!save) return;
    if (added) LogAdded("Added ", NumberText(int64_t(iAPObject->Id)));
    UserData->OnPropertyChanged(MEMBER(*UserData, IAPObjectList));
    Save();
}
void UserDataService::UpdateIAPObject(const List<IAPObject>& iAPObjects) {
    for (auto& one : iAPObjects) UpdateIAPObject(one, false);
    UserData->OnPropertyChanged(MEMBER(*UserData, IAPObjectList));
    Save();
}

// --- Inbox

void UserDataService::UpdateInBoxObject(const std::shared_ptr<InBoxObject>& inBoxObject, bool save) {
    auto& list = UserData->InBoxObjectList;
    auto known = std::find_if(list.begin(), list.end(), [&](auto& one) { return one->Id == inBoxObject->Id; });
    bool added = known == list.end();
    // push_back returns nothing, so the assignment is cast to void to give both branches the same
    // type. A known message keeps its place in the list.
    added ? list.push_back(inBoxObject) : void(*known = inBoxObject);
    if (!save) return;
    LogAdded(added ? "Added " : "Updated ", inBoxObject->Id);
    UserData->OnPropertyChanged(MEMBER(*UserData, InBoxObjectList));
    Save();
}
void UserDataService::UpdateInBoxObject(const List<InBoxObject>& inBoxObjects) {
    for (auto& one : inBoxObjects) UpdateInBoxObject(one, false);
    UserData->OnPropertyChanged(MEMBER(*UserData, InBoxObjectList));
    Save();
}
void UserDataService::RemoveInBoxObject(const std::shared_ptr<InBoxObject>& inBoxObject, bool save) {
    // Copied first, because the argument may refer to the very pointer in the list that is about
    // to be erased.
    std::string id = inBoxObject->Id;
    // Stops when nothing was removed, and also after a removal without `save`, in which case the
    // caller has to notify and save.
    if (!std::erase_if(UserData->InBoxObjectList, [&](auto& one) { return one->Id == id; }) || !save) return;
    Save();
    UserData->OnPropertyChanged(MEMBER(*UserData, InBoxObjectList));
}
// Unlike RemoveInBoxObject this notifies even without `save` or when nothing matched. The template
// can be defined here because its uses are in this file.
template <class F>
void UserDataService::RemoveInBox(F&& unwanted, bool save) {
    std::erase_if(UserData->InBoxObjectList, unwanted);
    if (save) Save();
    UserData->OnPropertyChanged(MEMBER(*UserData, InBoxObjectList));
}
void UserDataService::RemoveAllNonSubmittedChallenges(bool save) {
    // An entry without a picture path counts as not submitted. Messages that carry no contest
    // entry stay.
    RemoveInBox([](auto& one) { return one->ContestEntityInfo && one->ContestEntityInfo->image_path.empty(); }, save);
}
void UserDataService::RemoveAllInBoxPoll(bool save) {
    RemoveInBox([](auto& one) { return one->Poll != nullptr; }, save);
}

// --- Polls

bool UserDataService::IsPollDone(const std::string& pollId) const {
    return Contains(UserData->DonePolls, pollId);
}
// True only for the call that records the poll; a repeated one gets false and writes nothing.
bool UserDataService::SetPollDone(const std::string& pollId) {
    if (IsPollDone(pollId)) return false;
    UserData->DonePolls.push_back(pollId);
    Save();
    return true;
}
void UserDataService::KeepPollAnswer(const std::string& pollToken, const std::string& answer) {
    // One answer for each token: a later one replaces the earlier. It stays in the saved document
    // until DropPollAnswer removes it.
    UserData->UnsentPollAnswers.Set(pollToken, answer);
    Save();
}
void UserDataService::DropPollAnswer(const std::string& pollToken) {
    if (UserData->UnsentPollAnswers.Remove(pollToken)) Save();
}

// --- Counters, first times, settings, hints

void UserDataService::AddVoteCount() {
    ++UserData->VoteCount;
    Save();
    // Raised on this service, not on UserData as with the balances, so listeners have to subscribe
    // here.
    OnPropertyChanged("VoteCount", MEMBER(*UserData, VoteCount));
}

void UserDataService::LogFirstStat(const std::string& statName, const ValueMap& param) {
    if (!UserData->FirstTimeStats) UserData->FirstTimeStats.emplace();
    // A new name enters the map as false, and the reference lets the next line change it in place.
    bool& happened = (*UserData->FirstTimeStats)[statName];
    // exchange sets the mark and gives the old value: false the first time, so the event goes out,
    // true from then on. The mark is set before LogEvent, so a second call from within it would
    // stop here.
    if (std::exchange(happened, true)) return;
    ServiceManager::Instance()->StatisticsService->LogEvent(statName, param);
    Save();
}
bool UserDataService::ContainFirstStat(const std::string& statName) const {
    // The key alone is enough, since LogFirstStat sets the value to true as soon as it has made
    // the key.
    return UserData->FirstTimeStats && UserData->FirstTimeStats->Contains(statName);
}

void UserDataService::SetSetting(const std::string& statName, bool enable) {
    if (!UserData->Settings) UserData->Settings.emplace();
    UserData->Settings->Set(statName, enable);
    Save();
}
// Add leaves a stored choice alone and otherwise puts in the default, true for "SOUND_EFFECT" and
// false for other names, so At finds a value. The default is not saved here; it goes out with the
// next save.
bool UserDataService::GetSetting(const std::string& statName) {
    if (!UserData->Settings) UserData->Settings.emplace();
    UserData->Settings->Add(statName, statName == "SOUND_EFFECT");
    return UserData->Settings->At(statName);
}

// Gives a copy, so changing it does not unlock anything. An empty optional means that the career
// has no list at all.
std::optional<std::vector<int>> UserDataService::GetUnlockedCareerHintIdByCareerId(int careerId) const {
    auto* hints = UserData->UnlockedHintIdDic.Find(HintKey(careerId));
    return hints ? std::optional(*hints) : std::nullopt;
}
bool UserDataService::IsUnlockedCareerHint(int careerId, int hintId) const {
    auto hints = GetUnlockedCareerHintIdByCareerId(careerId);
    return hints && Contains(*hints, hintId);
}
void UserDataService::UpdateUnlockedCareerHintId(int careerId, int hintId) {
    // The first hint of a career makes its list here; the reference means that push_back changes
    // the document.
    auto& hints = UserData->UnlockedHintIdDic[HintKey(careerId)];
    if (!Contains(hints, hintId)) hints.push_back(hintId);
    Save();
}

// --- Name and picture

void UserDataService::SetDisplayName(const std::string& name) {
    UserData->DisplayName = name;
    Save();
}
void UserDataService::SetIconPath(const std::string& path) {
    UserData->Icon = path;
    Save();
}

std::string UserDataService::UserProfileImagePath(const std::string& userId) {
    // The first three characters of the id form a folder: "abcdef" goes to /kvs/abc/abcdef/. A
    // shorter id is used whole.
    std::string path = Settings::Section<UserContent>("UserContent").Host +
                       Format("/kvs/{0}/{1}/profile_picture/user_icon.jpg", userId.substr(0, 3), userId);
    // The path without a scheme doubles as the name of a file on the phone. If that file exists it
    // is used, otherwise the path becomes an address to load from.
    return ResourcesManager::Instance->Exists(path) ? path : "http://" + path;
}

// Only the phone that has sent it keeps the file under that name.
std::string UserDataService::IconOf(const ::UserData& player) {
    std::string icon = player.Icon.value_or("");
    // No icon stays empty, and one whose file is here is used as it stands. For the rest the
    // address is worked out from the player's id.
    return icon.empty() || ResourcesManager::Instance->Exists(icon) ? icon : UserProfileImagePath(player.UserId);
}

void UserDataService::ActionSubmitProfilePicture(const Texture2D& image, std::function<void(bool)> callback) {
    // The picture belongs to the player, whatever screen is open when the answer comes.
    auto self = std::static_pointer_cast<UserDataService>(shared_from_this());
    PackedPicture::Pack(image).ThenOnMain([self, callback](const Task<PackedPicture>& task) {
        const PackedPicture& packed = task.Result();
        std::string id = ServiceManager::Instance()->UserPreferenceService->GetString(UserPreferenceTag::UserId);
        // The JPEG bytes are copied into the handler, since `packed` belongs to the finished task
        // and may be gone when the answer arrives.
        auto answered = [self, jpeg = packed.Jpeg, callback](NetworkStatus status, const std::string& text) {
            // A failed request, unreadable text and a refusal all end in callback(false), with
            // Icon unchanged.
            if (status != NetworkStatus::SUCCESS) return callback(false);
            auto reply = TryParseJson(text);
            if (!reply || !ContestService::IsAccepted(*reply)) return callback(false);
            if (AppMode::IsEditor) Log::Line(text);
            const Value* address = reply->Map()->Find("data");
            // An accepted answer without an address is still a success, but Icon keeps its old
            // value.
            address ? self->KeepPicture(JsonAsText(*address), jpeg, callback) : callback(true);
        };
        NetworkManager::Instance->GetResponse("actionSubmitProfilePicture", id,
                                              {{"device_id", id}, {"image_data", packed.Text}}, answered);
    });
}

void UserDataService::KeepPicture(const std::string& address, std::vector<uint8_t> jpeg,
                                  const std::function<void(bool)>& callback) {
    size_t scheme = address.find("://");
    // Cuts off the scheme: with "://" at position 4 the path starts at 7. What is left has the
    // form that UserProfileImagePath looks for on the phone.
    std::string path = scheme == address.npos ? address : address.substr(scheme + 3);
    // The server names the place: it must be a picture's, in a folder of its own.
    if (path.find("..") != path.npos || path.find('\\') != path.npos || path.find('/') == path.npos ||
        Files::Extension(path) != ".jpg" || !Files::Below(ProjectPath::SAVE_PATH(), path)) {
        Log::Error("The profile picture can't be kept at " + address);
        // Refused before anything is written, so the previous picture and Icon stay.
        return callback(false);
    }
    // The bytes are moved into a shared buffer, which the writer can hold on to after this method
    // has returned, without another copy.
    auto written =
        ResourcesManager::Instance->CreateMemoryStream(ProjectPath::PathCombine(ProjectPath::SAVE_PATH(), path),
                                                       std::make_shared<const std::vector<uint8_t>>(std::move(jpeg)));
    auto self = std::static_pointer_cast<UserDataService>(shared_from_this());
    written.ThenOnMain([self, path, callback](const Task<ResourcesManager::StreamPtr>& done) {
        // The server has it: without room here it comes from there, and the old one must not stand in its way.
        if (!done.Succeeded()) ResourcesManager::Instance->Delete(path);
        Log::Line("imgPath: " + path);
        // The path is stored without SAVE_PATH, in the form that IconOf checks. When the write has
        // failed, IconOf finds no file and falls back to the address, so the result is still true.
        self->SetIconPath(path);
        callback(true);
    });
}
