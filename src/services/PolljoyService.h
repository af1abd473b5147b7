// Short questions to the players, from an outside poll service. The inbox shows them as letters; answers go back here.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/BuildInfo.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Types.h"

class UserDataService;

// A question as the poll service sends it.
struct PolljoyPoll {
    DESCRIBED(PolljoyPoll)
    std::string AppName, AppId, SubmitButtonText, UserId, UserType;
    int VirtualAmount = 0;
    std::string VirtualCurrency, CollectMsgText, ThankyouMsgText, VirtualRewardAnswer, PollId, PollToken, PollText,
        PollRewardImageUrl, Type;
    engine::OrderedMap<std::string, std::string> ChoiceImageUrl;  // by choice
    std::vector<std::string> Choices;
};

class PolljoyService : public std::enable_shared_from_this<PolljoyService> {
public:
    using PollList = std::vector<PolljoyPoll>;

    // Once the game has loaded; registers this start with the poll service.
    void Init(const BuildInfo& info, const UserDataService& uds);
    void StartSession();
    // `callBack` hears nothing when the service can't be reached. Before it knows this start the request waits; only
    // the last one does.
    void GetPoll(std::function<void(const PollList&)> callBack);
    // An answered question isn't asked again, so what it pays is stored first. An answer that can't be sent yet goes
    // out with the next start.
    void SendPollResponse(const std::string& token, const std::string& response);

private:
    using Fields = engine::OrderedMap<std::string, std::string>;
    void Post(const std::string& path, const Fields& fields, std::function<void(const engine::ValueMap&)> answered,
              std::function<void()> refused = nullptr);
    void PostAnswer(const std::string& token, const std::string& answer);
    std::string OsVersion() const { return devicePlatform_ + " " + deviceOS_; }

    std::string deviceId_, deviceModel_, devicePlatform_ = "android", deviceOS_;
    std::string appId_, appVersion_;
    std::string sessionId_, userId_;  // empty until the service has answered
    int session_ = 0, timeSinceInstall_ = 0;
    bool isPayUser_ = false;
    std::function<void()> onSessionStarted_;
};
