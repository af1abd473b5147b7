// Developers fill the treasure chest with the key A and empty it with R; the log tells what it does.
#pragma once

#include "screens/shell/treasure/TreasureChestController.h"

namespace TreasureChest {

class TreasureChestTestScript : public engine::Component {
public:
    void SetTaskCompleted() { TreasureChestController::Instance().AddTaskCompletion(); }
    void OnCreated() override;
    void OnUpdate() override;
};

}  // namespace TreasureChest
