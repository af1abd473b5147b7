// A game in a folder of its own, with a contest server and time host that say what the test wants.
#pragma once

#include <mutex>

#include "core/BuildInfo.h"
#include "core/ProjectPath.h"
#include "core/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "services/NetworkManager.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "support/ScriptedServer.h"
#include "support/Testing.h"

struct ServicesTest : testing::Test {
    TestFolder folder;
    std::mutex lock;
    std::vector<std::string> requests;  // as the server got them
    std::string log;
    engine::Log::Listener listener = [this](const std::string& line, const std::string&, engine::LogType) {
        std::lock_guard hold(lock);
        log += line + "\n";
    };
    std::unique_ptr<ScriptedServer> server = std::make_unique<ScriptedServer>(
        [this](const ScriptedServer::Connection& to, const std::string& path, const std::string& request) {
            {
                std::lock_guard hold(lock);
                requests.push_back(request);
            }
            return Answer(to, path);
        });

    ServicesTest() {
        ProjectPath::SetFolders(folder.File("save"), ProjectFile("content"));
        engine::Device::SetPlayerFolder(folder.File("save"));
        engine::Files::Write(folder.File("settings.json"), engine::Replace(R"({
            "Build": {"EditorDatabaseVersion": "7"},
            "Servers": {"Contest": {"QRV": "HOST/"}},
            "Network": {"TimeUrl": "HOST/time", "UserName": "game", "Password": "271828", "DataModelUrl": "HOST/old"}
        })",
                                                                           "HOST", server->Url("")));
        Settings::Open(folder.File("settings.json"));
        engine::Log::AddThreadedListener(listener);
        engine::Scene::Building scene;
        engine::SceneObject::Create("Build").AddComponent<BuildManager>();
        engine::SceneObject::Create("Network").AddComponent<NetworkManager>();
        engine::SceneObject::Create("Time").AddComponent<TimeManager>();
    }
    ~ServicesTest() override {
        engine::WaitForPool();
        engine::Loop::Reset();
        engine::Log::RemoveThreadedListener(listener);
        ServiceManager::Clear();
        ProjectPath::SetFolders("");
    }

    void TearDown() override { server = nullptr; }  // its threads still ask the whole test

    // False closes the connection.
    virtual bool Answer(const ScriptedServer::Connection& to, const std::string& path) {
        to.Answer("404 Not Found", "", path);
        return true;
    }
    std::string LastRequest() {
        std::lock_guard hold(lock);
        return requests.empty() ? "" : requests.back();
    }

    template <class F>
    bool RunUntil(F&& condition) {
        for (int i = 0; i < 5000; ++i) {
            if (condition()) return true;
            engine::Loop::Step(0.01);
            usleep(1000);
        }
        return false;
    }
};
