// What the player sees of the treasure chest: a bar that fills with her tasks, then the chest.
#pragma once

#include "engine/ui/Text.h"
#include "screens/shell/treasure/TreasureChestController.h"

namespace TreasureChest {

enum class UiState { ShowingChest = 0, ShowingProgress };

class TreasureChestView : public engine::Component {
    DESCRIBED(TreasureChestView)
public:
    engine::Ref<engine::SceneObject> treasureChestPanel, treasureProgressPanel;
    engine::Ref<engine::Text> tasksCompletionCount;
    engine::Ref<engine::RectTransform> fillBar, leftCap, rightCap;

    UiState CurrentUiState() const { return state_; }
    void SetCurrentUiState(UiState state);
    void UpdateUi(const TreasureStatus& status);
    void SetUiWithState();
    void SetSliderProgress(float progress);
    void ShowUi();
    void HideUi();

    void OnCreated() override;

private:
    engine::Ref<TreasureChestController> controller_;
    UiState state_ = UiState::ShowingProgress;
    bool isHidden_ = false;
};

}  // namespace TreasureChest
