#include "services/PolljoyService.h"

#include "core/Settings.h"
#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/file/Json.h"
#include "engine/net/HttpRequest.h"
#include "platform/PollClient.h"
#include "services/FirebaseDatabaseService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"

using namespace engine;
using namespace Kovrel::KVS;

void PolljoyPoll::Describe(TypeBuilder<PolljoyPoll>& type) {
    FIELDS(AppName, AppId, SubmitButtonText, UserId, UserType, VirtualAmount, VirtualCurrency, CollectMsgText,
           ThankyouMsgText, VirtualRewardAnswer, PollId, PollToken, PollText, PollRewardImageUrl, Type, ChoiceImageUrl,
           Choices);
}

namespace {
struct PollSettings {
    DESCRIBED(PollSettings)
    std::string Url;  // ends with "/"
};
void PollSettings::Describe(TypeBuilder<PollSettings>& type) {
    FIELDS(Url);
}
std::string TextMember(const ValueMap& map, std::string_view name) {
    const Value* value = map.Find(name);
    return value && !value->IsNone() ? JsonAsText(*value) : "";
}
}  // namespace

void PolljoyService::Init(const BuildInfo& info, const UserDataService& uds) {
    deviceId_ = PollClient::DeviceId();
    deviceModel_ = Device::Model();
    deviceOS_ = Device::OperatingSystem();
    appId_ = info.PolljoyAppId;
    appVersion_ = info.ApplicationVersion;
    session_ = PollClient::NewSession();
    timeSinceInstall_ = PollClient::DaysSinceInstall();
    auto& bought = uds.UserData->IAPObjectList;
    isPayUser_ = std::any_of(bought.begin(), bought.end(), [](auto& iap) { return iap->IsPurchased; });
    StartSession();
}

void PolljoyService::Post(const std::string& path, const Fields& fields, std::function<void(const ValueMap&)> answered,
                          std::function<void()> refused) {
    auto ended = [answered, refused](HttpRequest&, HttpResponse& reply) {
        auto body = TryParseJson(reply.DataAsText());
        std::string status = body && body->Map() ? TextMember(*body->Map(), "status") : "";
        if (status == "0" && reply.IsSuccess()) return answered(*body->Map());
        if (refused && !status.empty()) refused();
    };
    auto request = HttpRequest::Create(Settings::Section<PollSettings>("Poll").Url + path, HttpMethod::Post, ended);
    request->AddHeader("Content-Type", "Application/x-www-form-urlencoded");
    request->AddHeader("Accept-Language", Localization::LocalizationService::SelectedLanguage().Tag);
    for (auto& [name, value] : fields) request->AddField(name, value);
    request->Send();
}

void PolljoyService::StartSession() {
    Post("registerSession.json",
         {{"appId", appId_}, {"deviceId", deviceId_}, {"deviceModel", deviceModel_}, {"osVersion", OsVersion()}},
         WhileAlive(this, [this](const ValueMap& reply) {
             const Value* app = reply.Find("app");
             if (!app || !app->Map()) return;
             sessionId_ = TextMember(*app->Map(), "sessionId");
             userId_ = TextMember(*app->Map(), "userId");
             if (Ask::KnowsPlayer()) {
                 for (auto& [token, answer] : Ask::Player()->UserData->UnsentPollAnswers) PostAnswer(token, answer);
             }
             if (auto waiting = std::exchange(onSessionStarted_, nullptr)) waiting();
         }));
}

void PolljoyService::GetPoll(std::function<void(const PollList&)> callBack) {
    if (userId_.empty()) {
        onSessionStarted_ = [this, callBack] { GetPoll(callBack); };
        return;
    }
    Post("smartget.json",
         {{"appId", appId_},
          {"deviceId", deviceId_},
          {"deviceModel", deviceModel_},
          {"osVersion", OsVersion()},
          {"platform", devicePlatform_},
          {"appVersion", appVersion_},
          {"sessionId", sessionId_},
          {"sessionCount", std::to_string(session_)},
          {"timeSinceInstall", std::to_string(timeSinceInstall_)},
          {"userType", isPayUser_ ? "Pay" : "Non-Pay"}},
         [callBack](const ValueMap& reply) {
             const Value* polls = reply.Find("polls");
             if (!polls || !polls->List()) return;
             PollList list;
             for (const Value& one : *polls->List()) {
                 const Value* poll = one.Map() ? one.Map()->Find("PollRequest") : nullptr;
                 if (!poll || !Convert<PolljoyPoll>::From(list.emplace_back(), *poll)) return;
             }
             callBack(list);
         });
}

void PolljoyService::SendPollResponse(const std::string& token, const std::string& response) {
    if (Ask::KnowsPlayer()) Ask::Player()->KeepPollAnswer(token, response);
    PostAnswer(token, response);
}
void PolljoyService::PostAnswer(const std::string& token, const std::string& answer) {
    if (!ServiceManager::Instance()->FirebaseDatabaseService->Flush()) return;
    auto drop = [token] {
        if (Ask::KnowsPlayer()) Ask::Player()->DropPollAnswer(token);
    };
    Post(
        "response/" + EscapeUri(token) + ".json",
        {{"deviceId", deviceId_}, {"sessionId", sessionId_}, {"response", answer}},
        [drop](const ValueMap& reply) {
            Log::Line(WriteJson(reply));
            drop();
        },
        drop);
}
