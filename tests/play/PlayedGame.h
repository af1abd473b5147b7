// The whole game against servers of its own, played by steps as a player would.
#pragma once

#include "Game.h"
#include "core/ProjectPath.h"
#include "core/Settings.h"
#include "data/ContestLists.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/play/ScriptPlayer.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "engine/scene/Scene.h"
#include "local-server/LocalServer.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "support/Testing.h"
#include "ui/view/UIViewController.h"

struct PlayedGame : testing::Test {
    PlayedGame() {
        if (!engine::Graphics::Ready()) engine::Graphics::Init({});
        engine::Graphics::Resize(108, 192);
        engine::Graphics::DrawOnDemand(true);
        StartServer();
    }
    ~PlayedGame() override { End(); }

    void StartServer() {
        auto assets = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets";
        server = std::make_unique<localserver::LocalServer>(localserver::LocalServerOptions{
            port, folder.File("server"), {folder.File("changed"), assets.string()}, "kovrel", "314159"});
        port = server->Port();
    }
    void Begin() {
        SetUpGame();
        std::string settings = engine::Files::ReadText(ProjectFile("content/settings.json"));
        engine::Files::Write(folder.File("settings.json"),
                             engine::Replace(settings, ":3737", ":" + std::to_string(port)));
        Settings::Open(folder.File("settings.json"));
        ProjectPath::SetFolders(folder.File(phone));
        engine::Scene::LoadFile("scene.xml");
    }
    void End() {
        engine::Scene::Quit();
        engine::Loop::Reset();
        UIViewController::Instance()->Clear();
        ServiceManager::Clear();
        ContestLists::Clear();
        ProjectPath::SetFolders("");
    }
    // It has only what the cloud keeps: store the profile before.
    void TakeNewPhone(const std::string& name = "new phone") {
        std::filesystem::create_directories(folder.File(name));
        std::filesystem::copy(folder.File(phone + "/Cloud"), folder.File(name + "/Cloud"),
                              std::filesystem::copy_options::recursive);
        phone = name;
    }
    // Until Recover(), the servers fail there: by default the connection breaks before an answer.
    void Fail(const std::string& path, const std::string& way = R"("SentBytes": 0)") {
        server->Control(R"({"Faults": [{"Path": ")" + path + "\", " + way + "}]}");
    }
    void Recover() { server->Control(R"({"Faults": []})"); }
    static UserDataService& Player() { return *ServiceManager::Instance()->UserDataService; }
    static std::string Purse() {
        auto& profile = *Player().UserData;
        return engine::Format("{0} coins {1} gems {2} tickets", profile.Coin, profile.Gem, profile.Ticket);
    }
    void Play(const std::string& steps) { engine::ScriptPlayer(steps, "steps").Run(); }
    // Plays on until something calls back.
    static void Await(const std::function<void(std::function<void()>)>& begin) {
        bool done = false;
        begin([&] { done = true; });
        for (int frame = 0; !done && frame < 3000; ++frame) {
            engine::Loop::Step(1.0 / 60);
            engine::WaitForBackground(1.0 / 60);
        }
        EXPECT_TRUE(done);
    }
    // Until no object of that name is left: what slides out still takes the place of its successor.
    void PlayUntilGone(const std::string& name) {
        for (int frame = 0; frame < 1800 && !engine::ScriptPlayer::FindAll(name).empty(); ++frame) Play("wait 0.01");
        ASSERT_TRUE(engine::ScriptPlayer::FindAll(name).empty()) << name;
    }

    TestFolder folder;
    std::string phone = "player";  // its folder
    int port = 0;
    std::unique_ptr<localserver::LocalServer> server;
};
