// The game's room with a contest server that says what the test wants.
#pragma once

#include <mutex>

#include "core/Settings.h"
#include "data/Contest.h"
#include "data/DataServices.h"
#include "data/UserData.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/gpu/Graphics.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"
#include "support/ScriptedServer.h"
#include "ui/view/LoadingView.h"
#include "ui/view/PopupView.h"

struct ContestScreen : GameScene {
    ContestScreen() {
        engine::Graphics::Resize(135, 240);  // nobody looks
        std::string settings = engine::Files::ReadText(engine::Content::File("settings.json"));
        engine::Files::Write(folder.File("settings.json"),
                             engine::Replace(settings, "http://127.0.0.1:3737", server->Url("")));
        Settings::Open(folder.File("settings.json"));
        ProjectPath::SetFolders(folder.File("player"));
        contest->ContestId = 200;
        contest->Title = "Garden Party";
        contest->ContestType = "Fashion";
        contest->ParticipantPrizeScore = "50%";
        contest->GoodPrizeScore = "70%";
        contest->RewardItemScore = "90%";
        contest->SubmitEndTime = engine::DateTime(2030, 1, 1);
    }
    void TearDown() override { server = nullptr; }  // its threads still ask the whole test

    std::shared_ptr<UserDataService> Player() { return ServiceManager::Instance()->UserDataService; }
    void Say(const std::string& action, const std::string& reply) {
        std::lock_guard hold(lock);
        replies[action] = reply;
    }
    // How often the action was called since the start.
    int Calls(const std::string& action) {
        std::lock_guard hold(lock);
        return calls[action];
    }

    std::mutex lock;
    std::map<std::string, std::string> replies;  // an action without one is not found
    std::map<std::string, int> calls;
    std::string lastRequest;
    std::unique_ptr<ScriptedServer> server = std::make_unique<ScriptedServer>(
        [this](const ScriptedServer::Connection& to, const std::string& path, const std::string& request) {
            std::lock_guard hold(lock);
            std::string action = path.substr(1);
            ++calls[action];
            if (action.starts_with("action")) lastRequest = request;
            auto reply = replies.find(action);
            reply == replies.end() ? to.Answer("404 Not Found", "", "") : to.Answer("200 OK", "", reply->second);
            return true;
        });
    std::shared_ptr<DB::Contest> contest = std::make_shared<DB::Contest>();
};
