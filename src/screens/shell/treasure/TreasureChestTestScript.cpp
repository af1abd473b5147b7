/*
 * Writes the chest's three events to the log and turns two keys into calls on the controller.
 */
#include "screens/shell/treasure/TreasureChestTestScript.h"

#include "engine/base/Log.h"
#include "engine/device/Input.h"

using namespace engine;

namespace TreasureChest {

void TreasureChestTestScript::OnCreated() {
    auto tell = [](const char* what) {
        // Keeps just the pointer, which suits the string literals passed below.
        return [what](const TreasureStatus& status) { Log::Line(what + status.ToText()); };
    };
    auto& chest = TreasureChestController::Instance();
    // The chest is kept across scenes and can outlive this script, so the handlers are tied to the
    // script's life.
    chest.onCrownChestTapped += WhileAlive(this, tell("Chest Tapped "));
    chest.onCrownChestReady += WhileAlive(this, tell("Reward Reached "));
    chest.onCrownsUpdated += WhileAlive(this, tell("Values Updated "));
}

void TreasureChestTestScript::OnUpdate() {
    if (Input::WentUp(KeyCode('A'))) SetTaskCompleted();
    if (Input::WentUp(KeyCode('R'))) TreasureChestController::Instance().ResetChest();
}

}  // namespace TreasureChest
