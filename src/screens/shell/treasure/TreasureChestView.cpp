/*
 * Shows either the chest or the progress towards it. The controller calls UpdateUi with its
 * numbers, which chooses the panel, sizes the bar and writes the count. While the view is hidden
 * the state is still recorded, but the panels stay off until ShowUi.
 */
#include "screens/shell/treasure/TreasureChestView.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

using namespace engine;

namespace TreasureChest {

void TreasureChestView::Describe(TypeBuilder<TreasureChestView>& type) {
    type.Base<Component>();
    FIELDS(treasureChestPanel, treasureProgressPanel, tasksCompletionCount, fillBar, leftCap, rightCap);
}

void TreasureChestView::OnCreated() {
    controller_ = GetComponent<TreasureChestController>();
    if (!controller_) Log::Error("Chest Controller Not Found");
}

void TreasureChestView::SetCurrentUiState(UiState state) {
    state_ = state;
    SetUiWithState();
}

void TreasureChestView::UpdateUi(const TreasureStatus& status) {
    if (!controller_) return;
    SetCurrentUiState(controller_->IsCurrentRewardReached() ? UiState::ShowingChest : UiState::ShowingProgress);
    // At least 1 as divisor, so a tier without tasks doesn't divide by zero.
    SetSliderProgress(float(status.CurrentTasksCompleted) / float(std::max(status.TotalTasksInReward, 1)));
    tasksCompletionCount->SetText(Format("{0}/{1}", status.CurrentTasksCompleted, status.TotalTasksInReward));
}

void TreasureChestView::SetUiWithState() {
    if (isHidden_) return;
    if (state_ != UiState::ShowingChest && state_ != UiState::ShowingProgress) {
        throw OutOfRangeError("The chest has no such state.");
    }
    treasureChestPanel->SetActive(state_ == UiState::ShowingChest);
    treasureProgressPanel->SetActive(state_ == UiState::ShowingProgress);
}

void TreasureChestView::SetSliderProgress(float progress) {
    float full = fillBar->ParentRect()->Width() - leftCap->Width() - rightCap->Width();
    // With a parent 200 wide and caps of 10 each, full is 180, and half the tasks give 1 + 179 *
    // 0.5 = 90.5. The bar never gets narrower than 1, and tasks beyond the goal don't lengthen it.
    fillBar->SetSizeWithAnchors(Axis::Horizontal, 1 + (full - 1) * std::clamp(progress, 0.f, 1.f));
}

void TreasureChestView::ShowUi() {
    // Cleared first, because SetUiWithState leaves the panels alone while it is set.
    isHidden_ = false;
    if (controller_) UpdateUi(controller_->GetChestStatus());
}
void TreasureChestView::HideUi() {
    isHidden_ = true;
    treasureChestPanel->SetActive(false);
    treasureProgressPanel->SetActive(false);
}

}  // namespace TreasureChest
