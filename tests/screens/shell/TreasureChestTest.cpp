// The treasure chest's tiers, its mornings and its place between two starts.

#include "core/Preferences.h"
#include "engine/device/Device.h"
#include "engine/run/Loop.h"
#include "engine/scene/Template.h"
#include "screens/shell/treasure/TreasureChestView.h"
#include "support/GameScene.h"

using namespace engine;
using namespace TreasureChest;

namespace {

struct Chest : GameScene {
    Chest() { Device::SetPlayerFolder(folder.File("device")); }
    ~Chest() override { TreasureChestController::UtcNow = &DateTime::UtcNow; }
    TreasureChestView& Open() {
        auto& made =
            *Template::Open("views/TreasureChest.xml").Create(&UIViewController::Instance()->UICamera().GetTransform());
        Frames(2);
        return *made.GetComponent<TreasureChestView>();
    }
    static void Pass(double seconds) {
        for (int i = 0; i < seconds * 4; ++i) Loop::Step(0.25);
    }
};

}  // namespace

TEST_F(Chest, TasksOpenItAndATapBeginsTheNextTier) {
    TreasureChestController::UtcNow = [] { return DateTime(2026, 5, 4, 12); };
    auto& view = Open();
    auto& chest = *view.GetComponent<TreasureChestController>();
    int ready = 0, tapped = 0;
    chest.onCrownChestReady += [&](TreasureStatus) { ++ready; };
    chest.onCrownChestTapped += [&](TreasureStatus before) { tapped = before.CurrentTasksCompleted; };
    for (int i = 0; i < 2; ++i) chest.AddTaskCompletion();
    EXPECT_EQ(view.tasksCompletionCount->GetText(), "2/3");
    EXPECT_TRUE(view.treasureProgressPanel->ActiveSelf());
    chest.AddTaskCompletion();
    EXPECT_TRUE(view.treasureChestPanel->ActiveSelf());
    chest.ShowHideView(false);
    chest.AddTaskCompletion();
    EXPECT_FALSE(view.treasureChestPanel->ActiveSelf());
    chest.ShowHideView(true);
    EXPECT_EQ(ready, 2);
    chest.TreasureChestTapped();
    EXPECT_EQ(tapped, 4);
    EXPECT_EQ(view.tasksCompletionCount->GetText(), "0/5");
    for (int i = 0; i < 9; ++i) chest.TreasureChestTapped();
    chest.AddTaskCompletion();
    EXPECT_EQ(chest.GetCurrentSavedState().ToText(), "Completed Tasks : 1 Current Reward Number : 3 Total Tasks : 12");

    // Nothing before nine in the morning.
    TreasureChestController::UtcNow = [] { return DateTime(2026, 5, 5, 8, 59); };
    Pass(2);
    EXPECT_EQ(chest.CurrentRewardNumber, 3);
    TreasureChestController::UtcNow = [] { return DateTime(2026, 5, 5, 9); };
    Pass(2);
    EXPECT_EQ(chest.CurrentRewardNumber + chest.CurrentTasksCompleted, 0);
}
