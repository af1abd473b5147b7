// The game's own scene without its loading screen, for tests of what stands in it.
#pragma once

#include "game/GameScreens.h"
#include "core/ProjectPath.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Pointers.h"
#include "game/Game.h"
#include "services/ServiceManager.h"
#include "support/Testing.h"
#include "ui/view/UIViewController.h"

struct GameScene : testing::Test {
    GameScene() {
        SetUpGame();
        engine::Files::CreateFolders(folder.File("player"));
        ProjectPath::SetFolders(folder.File("player"));
        GameScreens::Get().OpenLoadingScreen = nullptr;
        engine::Scene::LoadFile("scene.xml");
        Frames(2);
    }
    ~GameScene() override {
        engine::Loop::Reset();
        engine::Pointers::Reset();
        UIViewController::Instance()->Clear();
        ServiceManager::Clear();
        ProjectPath::SetFolders("");
    }
    static void Frames(int count) {
        for (; count > 0; --count) engine::Loop::Step(0.05);
    }

    TestFolder folder;
};
