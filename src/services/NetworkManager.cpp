#include "services/NetworkManager.h"

#include "core/AppMode.h"
#include "core/ProjectPath.h"
#include "core/Settings.h"
#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

void NetworkManager::Describe(TypeBuilder<NetworkManager>& type) {
    type.Base<Component>();
    FIELDS(TIME_URL);
}

namespace {

struct NetworkSettings {
    DESCRIBED(NetworkSettings)
    std::string TimeUrl;
    std::string UserName, Password;  // the game's account on the contest server
    std::string DataModelUrl;        // of the old server
};
void NetworkSettings::Describe(TypeBuilder<NetworkSettings>& type) {
    FIELDS(TimeUrl, UserName, Password, DataModelUrl);
}
NetworkSettings ReadSettings() {
    return Settings::Section<NetworkSettings>("Network");
}

constexpr double ActionSeconds = 10;

const std::string& Locale() {
    return Kovrel::KVS::Localization::LocalizationService::SelectedLanguage().Tag;
}
// These carry pictures, so their arguments are the body.
bool HasJsonBody(const std::string& function) {
    return function == "actionSubmitContest" || function == "actionSubmitProfilePicture";
}

}  // namespace

void NetworkManager::OnCreated() {
    if (Instance) return Destroy(&Owner());
    Instance = this;
    if (TIME_URL.empty()) TIME_URL = ReadSettings().TimeUrl;
}

// `ended` runs only while this component lives.
std::shared_ptr<HttpRequest> NetworkManager::Create(const std::string& url, HttpMethod method, const std::string& tag,
                                                    Ended ended, std::function<void()> dropped) {
    auto heard = [this, tag, ended, dropped](HttpRequest& request, HttpResponse& reply) {
        bool passes = !NetworkHandler || NetworkHandler(tag, &request, &reply);
        if (request.State() == HttpState::Aborted) return;
        if (!passes) {
            OnAnswerDropped(&request);
            return dropped ? dropped() : void();
        }
        bool usable = request.State() == HttpState::Finished && reply.IsSuccess() && reply.Data;
        ended(request, usable ? &reply : nullptr);
    };
    return HttpRequest::Create(url, method, WhileAlive(this, heard));
}

NetworkManager::Args NetworkManager::AddDefaultArgs(Args args) const {
    args.Set("Accept", "application/json; charset=UTF-8");
    args.Set("Authorization", Token);
    args.Set("Content-Type", "application/json; charset=UTF-8");
    args.Set("locale", Locale());
    return args;
}

void NetworkManager::GetResponse(const std::string& function, const std::string& key, const Args& additionArgs,
                                 Callback callBack, std::function<void()> dropped) {
    std::string tag = function + "_" + key;
    if (auto* last = CurrentRequest.Find(tag)) (*last)->Abort();
    std::string url = ProjectPath::CONTEST_SERVER_PATH() + function;
    bool post = HasJsonBody(function);
    if (post && !additionArgs.empty()) {
        StartRoutine(PostJson(tag, url, ToJson(additionArgs), std::move(callBack)));
        return;
    }
    auto request = Create(
        url, post ? HttpMethod::Post : HttpMethod::Get, function,
        [callBack = std::move(callBack)](HttpRequest&, HttpResponse* reply) {
            std::string text = reply ? reply->DataAsText() : "";
            if (reply && AppMode::IsEditor) Log::Line(text);
            if (callBack) callBack(reply ? NetworkStatus::SUCCESS : NetworkStatus::FAIL, text);
        },
        std::move(dropped));
    for (auto& [name, value] : AddDefaultArgs()) request->AddHeader(name, value);
    for (auto& [name, value] : additionArgs) request->AddHeader(name, value);
    request->ConnectTimeout = request->Timeout = ActionSeconds;
    CurrentRequest.Set(tag, request);
    request->Send();
}

Routine NetworkManager::PostJson(std::string tag, std::string url, std::string json, Callback callBack) {
    if (auto* last = CurrentURequest.Find(tag)) (*last)->Abort();
    auto request = WebRequest::Post(
        url, json, {{"Content-Type", "application/json"}, {"Authorization", Token}, {"locale", Locale()}},
        ActionSeconds);
    CurrentURequest.Set(tag, request);
    co_await Until(request);
    if (request->IsNetworkError() || request->IsHttpError()) {
        Log::Warning(request->ErrorText());
        // The server's no is an answer; without any the caller's patience decides.
        if (request->IsHttpError() && callBack) callBack(NetworkStatus::FAIL, "");
        co_return;
    }
    if (NetworkHandler) NetworkHandler(tag, &request->Http(), &request->Http().Response());
    std::string text = request->Text();
    if (AppMode::IsEditor) Log::Line("Received: " + text);
    if (callBack) callBack(NetworkStatus::SUCCESS, text);
}

std::shared_ptr<HttpRequest> NetworkManager::GetToken(Callback callBack) {
    NetworkSettings account = ReadSettings();
    auto request = Create(ProjectPath::CONTEST_SERVER_PATH() + "signin", HttpMethod::Get, "Token",
                          [this, callBack = std::move(callBack)](HttpRequest&, HttpResponse* reply) {
                              auto body = reply ? TryParseJson(reply->DataAsText()) : std::nullopt;
                              const Value* token = body && body->Map() ? body->Map()->Find("token") : nullptr;
                              std::string text = token && !token->IsNone() ? JsonAsText(*token) : "";
                              if (text.empty()) return callBack(NetworkStatus::FAIL, "");
                              Token = text;
                              Log::Line("Got Token: ***");
                              callBack(NetworkStatus::SUCCESS, Token);
                          });
    request->AddHeader("username", account.UserName);
    request->AddHeader("password", account.Password);
    request->Send();
    return request;
}

std::shared_ptr<HttpRequest> NetworkManager::AskFromTime(TimeCallback callBack) {
    auto request = Create(TIME_URL, HttpMethod::Get, "AskFromTime",
                          [callBack = std::move(callBack)](HttpRequest&, HttpResponse* reply) {
                              auto date = reply ? reply->GetFirstHeaderValue("date") : std::nullopt;
                              if (date) Log::Line("Server Time: " + *date);
                              auto time = date ? DateTime::TryParse(*date) : std::nullopt;
                              if (!time) return callBack(NetworkStatus::FAIL, DateTime::MinValue());
                              callBack(NetworkStatus::SUCCESS, time->ToUtc());
                          });
    request->Send();
    return request;
}

void NetworkManager::DataModelRequest(const std::string& dataModel, const std::string& function,
                                      const std::vector<std::string>& parameters, ReplyCallback callBack) {
    ValueMap call{{"requestId", 1},
                  {"dataModel", dataModel},
                  {"funcName", function},
                  {"args", ValueList(parameters.begin(), parameters.end())}};
    ValueMap data{{"module", "protocol_domain_model"}, {"Params", call}};
    ValueList envelope{ValueMap{{"id", 1}, {"type", "protocol"}, {"data", data}}};
    auto request = Create(ReadSettings().DataModelUrl, HttpMethod::Post, function,
                          [callBack = std::move(callBack)](HttpRequest& ended, HttpResponse* reply) {
                              if (reply) return callBack(ended, *reply);
                              if (ended.State() != HttpState::Error) return;
                              Log::Line(Format("error: {0}", ended.Response().StatusCode));
                          });
    request->AddField("{}", WriteJson(envelope));
    request->Send();
}

void NetworkManager::GetResponseOld(const std::string& function, Callback callBack) {
    Create(ProjectPath::CONTEST_SERVER_PATH() + function, HttpMethod::Get, function,
           [callBack = std::move(callBack)](HttpRequest&, HttpResponse* reply) {
               callBack(reply ? NetworkStatus::SUCCESS : NetworkStatus::FAIL, reply ? reply->DataAsText() : "");
           })
        ->Send();
}
