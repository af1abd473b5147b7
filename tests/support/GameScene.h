// The game's own scene without its loading screen, for tests of what stands in it.
#pragma once

#include "core/ProjectPath.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Pointers.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/GameScreens.h"
#include "services/ServiceManager.h"
#include "support/Testing.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Room.h"

struct GameScene : testing::Test {
    GameScene() {
        OpenRoom(folder.File("player"));
        Frames(2);
    }
    ~GameScene() override { CloseRoom(); }
    // What is read or fetched meanwhile has the time of a frame for it.
    static void Frames(int count) {
        for (; count > 0; --count) {
            engine::Loop::Step(0.05);
            engine::WaitForBackground(1.0 / 60);
        }
    }
    // Whether it comes true within some minutes of the game.
    template <class F>
    static bool Until(F&& condition) {
        for (int frame = 0; frame < 3000 && !condition(); ++frame) Frames(1);
        return condition();
    }
    // What the makers set from outside: R"("ads_gems": "2")".
    void Configure(const std::string& values) {
        engine::Files::Write(folder.File("player/Cloud/remote-settings.json"), R"({"Values": {)" + values + "}}");
        bool ready = false;
        ServiceManager::Instance()->FirebaseRemoteConfigService->Init([&](auto) { ready = true; });
        ASSERT_TRUE(Until([&] { return ready; }));
    }

    TestFolder folder;
};
