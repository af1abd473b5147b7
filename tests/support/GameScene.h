// The game's own scene without its loading screen, for tests of what stands in it.
#pragma once

#include "core/ProjectPath.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Pointers.h"
#include "game/GameScreens.h"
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
    static void Frames(int count) {
        for (; count > 0; --count) engine::Loop::Step(0.05);
    }

    TestFolder folder;
};
