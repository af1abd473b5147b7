#include "services/StatisticsService.h"

#include "core/AppMode.h"
#include "core/ThreadService.h"
#include "data/UserData.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "platform/Analytics.h"
#include "services/AppsFlyerService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"

using namespace engine;

void AppsFlyerService::LogTransaction(const std::string& currency, double revenue, const std::string& sku) {
    LogEvent("af_purchase", {{"af_currency", currency},
                             {"af_revenue", Format("{0:0.#####}", revenue)},
                             {"af_quantity", "1"},
                             {"af_content_id", sku}});
}

void StatisticsService::Init() {
    if (isInited_) return;
    if (AppMode::Current().DebugMode)
        engine::Log::Warning(std::string("can send stat: ") + (CanSendStats() ? "True" : "False"));
    if (!CanSendStats()) return;
    isInited_ = true;
    for (auto& action : std::exchange(serviceReadyAction_, {})) action();
}
void StatisticsService::OnServiceReady(std::function<void()> serviceReadyAction) {
    isInited_ ? serviceReadyAction() : serviceReadyAction_.push_back(std::move(serviceReadyAction));
}
bool StatisticsService::CanSendStats() const {
    return (!AppMode::IsEditor || IncludeEditor) && (!AppMode::Current().DebugMode || InculdeDebug);
}
std::shared_ptr<AppsFlyerService> StatisticsService::AppsFlyerService() const {
    return ServiceManager::Instance()->AppsFlyerService;
}

// --- Who the player is

void StatisticsService::SetUserParameters(ServicePtr userDataService) {
    userDataService_ = std::move(userDataService);
    auto& profile = *userDataService_->UserData;
    userParameter_ = {{"userID", profile.UserId},
                      {"userName", profile.DisplayName.value_or("")},
                      {"installDate", profile.FirstLogInDate.ToText()},
                      {"sessionNumber", profile.Session},
                      {"daysInstalled", profile.DaysInstalled},
                      {"country", profile.PlayerLocation}};
    if (EnableFireBaseAnalytics) Analytics::SetUserId(profile.UserId);
    Refresh();
}
void StatisticsService::Refresh() {
    if (!userDataService_) return;
    auto& profile = *userDataService_->UserData;
    auto& all = userParameter_;
    all.Set("coinAmount", profile.Coin);
    all.Set("gemAmount", profile.Gem);
    all.Set("ticketAmount", profile.Ticket);
    all.Set("iapSpent", profile.IapSpent);
    all.Set("challengesEntered", profile.ContestEntityInfoList.size());
    all.Set("challengesResults", userDataService_->SubmittedChallengeCount());
    all.Set("participantScore", profile.ParticipantCount);
    all.Set("goodScore", profile.GoodCount);
    all.Set("rewardItemScore", profile.RewardItemCount);
    all.Set("currentDateTime ", Kovrel::KVS::Ask::CurrentTime().ToText());
}
bool StatisticsService::PrepareLogEvent() {
    if (!CanSendStats()) return false;
    Refresh();
    return true;
}

// --- Sending

StatisticsService::Parameters StatisticsService::Joined(Parameters first, const Parameters& second) {
    for (auto& [name, value] : second) first.Set(name, value);
    return first;
}

void StatisticsService::Send(const std::string& name, bool attributed,
                             std::function<Parameters(const Parameters& user)> parameters) {
    if (!IsMainThread()) {
        return PostToMain([weak = weak_from_this(), name, attributed, parameters] {
            if (auto self = std::static_pointer_cast<StatisticsService>(weak.lock()))
                self->Send(name, attributed, parameters);
        });
    }
    if (!PrepareLogEvent()) return;
    EventParameter = parameters(userParameter_);
    Analytics::Parameters texts;
    texts.Reserve(EventParameter.size());
    for (auto& [key, value] : EventParameter) texts.Set(key, value.ToText());
    if (EnableFireBaseAnalytics) Analytics::LogEvent(name, texts);
    if (attributed && EnableAppsFlyer) AppsFlyerService()->LogEvent(name, texts);
    EventName = name;
    OnPropertyChanged(MEMBER(*this, EventName));
}

void StatisticsService::LogEvent(const std::string& eventName, const Parameters& parameters) {
    Send(eventName, true, [parameters](const Parameters& user) { return Joined(user, parameters); });
}
void StatisticsService::LogScreenVisit(const std::string& screenName, const std::string&) {
    if (PrepareLogEvent() && EnableFireBaseAnalytics) Analytics::SetCurrentScreen(screenName);
}

static StatisticsService::Parameters ItemParameters(StatisticsService::AcquisitionType type, const std::string& context,
                                                    float amount, const std::string& itemId, float balance,
                                                    const std::string& itemType) {
    return {{"Type", EnumText(type)},
            {"TransactionContext", context},
            {"Amount", Value(amount).ToText()},
            {"ItemId", itemId},
            {"Balance", balance},
            {"ItemType", itemType}};
}
void StatisticsService::LogItemAcquired(const std::string& productName, AcquisitionType currencyType,
                                        const std::string& transactionContext, float amount, const std::string& itemId,
                                        float balance, const std::string& itemType, const std::string&,
                                        const std::string&, const Parameters& parameters) {
    auto item = ItemParameters(currencyType, transactionContext, amount, itemId, balance, itemType);
    Send("ItemAcquired", false, [=](const Parameters& user) {
        return Joined(Joined(Joined(user, item), parameters), {{"productName", productName}});
    });
}
void StatisticsService::LogCurrencySpent(AcquisitionType currencyType, const std::string& transactionContext,
                                         float amount, const std::string& itemId, float balance,
                                         const std::string& itemType, const std::string&, const std::string&,
                                         const Parameters& eventData) {
    auto item = ItemParameters(currencyType, transactionContext, amount, itemId, balance, itemType);
    Send("ItemSpent", false, [=](const Parameters& user) { return Joined(Joined(user, item), eventData); });
}

void StatisticsService::LogIapClickedEvent(const IAPObject& iap) {
    Parameters pack{{"currencyType", EnumText(iap.IAPType)}, {"currencyAmountUSD", iap.Price}};
    Send("IAP_TRYTOBUY", false, [pack](const Parameters& user) { return Joined(user, pack); });
}
void StatisticsService::SendIap(const char* name, float price, const std::string& itemId, const std::string& itemType,
                                const std::string& level, const std::string& transactionId,
                                const Parameters& eventData) {
    Parameters pack{{"price", price},
                    {"itemId", itemId},
                    {"itemType", itemType},
                    {"level", level},
                    {"transactionId", transactionId}};
    Send(name, false, [=](const Parameters& user) { return Joined(pack, Joined(user, eventData)); });
}
void StatisticsService::LogIapSuccessEvent(float price, const std::string& itemId, const std::string& itemType,
                                           const std::string& level, const std::string& transactionId,
                                           const Parameters& eventData) {
    SendIap("IAP_SUCCESS", price, itemId, itemType, level, transactionId, eventData);
    if (CanSendStats() && EnableAppsFlyer) AppsFlyerService()->LogTransaction("USD", double(price), itemId);
}
void StatisticsService::LogIapFailEvent(float price, const std::string& itemId, const std::string& itemType,
                                        const std::string& level, const std::string& transactionId,
                                        const Parameters& eventData) {
    SendIap("IAP_FAIL", price, itemId, itemType, level, transactionId, eventData);
}

// What ad it was, its caller knows; only the event counts.
#define AD_EVENT(Name, event)                                                                          \
    void StatisticsService::Name(bool, int, const std::string&, const Parameters& parameters) {        \
        Send(event, false, [parameters](const Parameters& user) { return Joined(user, parameters); }); \
    }
AD_EVENT(LogAdOffer, "AdOffer")
AD_EVENT(LogAdsStart, "AdStart")
AD_EVENT(LogAdComplete, "AdComplete")
AD_EVENT(LogAdSkip, "AdSkip")
