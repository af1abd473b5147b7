/*
 * Keeps the count of completed tasks and the current tier, and stores both whenever they change.
 * OnCreated loads the tiers and the saved numbers; OnStart then shows them and starts the daily
 * check. A completed task, a tap and a reset each change the numbers, save them, refresh the view
 * if there is one, and raise onCrownsUpdated.
 */
#include "screens/shell/treasure/TreasureChestController.h"

#include "core/Preferences.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Json.h"
#include "screens/shell/treasure/TreasureChestView.h"

using namespace engine;

namespace TreasureChest {

static Kovrel::IO::PreferencesNative& Stored() {
    // Made at the first call and shared by all methods here.
    static Kovrel::IO::PreferencesNative preferences;
    return preferences;
}

std::string TreasureStatus::ToText() const {
    return Format("Completed Tasks : {0} Current Reward Number : {1} Total Tasks : {2}", CurrentTasksCompleted,
                  CurrentRewardNumber, TotalTasksInReward);
}

void TreasureChestMetaData::Describe(TypeBuilder<TreasureChestMetaData>& type) {
    FIELDS(RewardsArray);
}

void TreasureChestController::Describe(TypeBuilder<TreasureChestController>& type) {
    type.Base<Component>();
    METHODS(AddTaskCompletion, TreasureChestTapped);
}

TreasureStatus TreasureChestController::GetChestStatus() const {
    return {CurrentTasksCompleted, CurrentRewardNumber, TasksOfTier()};
}
// The total belongs to the tier in memory, not to the saved one. The tiers must be loaded before
// this is called, because at() throws on an empty array.
TreasureStatus TreasureChestController::GetCurrentSavedState() const {
    return {Stored().GetInt(TasksSaveKey, 0), Stored().GetInt(RewardSaveKey, 0), TasksOfTier()};
}

void TreasureChestController::AddTaskCompletion() {
    ++CurrentTasksCompleted;
    UpdateTreasureChest();
}
void TreasureChestController::UpdateTreasureChest() {
    // Raised again for each task beyond the goal: with 5 tasks in the tier, the fifth and the
    // sixth both raise it, until a tap sets the count to 0.
    if (IsCurrentRewardReached()) onCrownChestReady(GetChestStatus());
    ShowStatus();
    onCrownsUpdated(GetChestStatus());
    SaveCurrentState();
}
void TreasureChestController::TreasureChestTapped() {
    // Raised before the numbers change, so listeners get the tier that was finished and not the
    // next one.
    onCrownChestTapped(GetChestStatus());
    CurrentTasksCompleted = 0;
    UpdateRewardsNumber();
    SaveCurrentState();
    ShowStatus();
    onCrownsUpdated(GetChestStatus());
}
void TreasureChestController::UpdateRewardsNumber() {
    // With three tiers the number goes 0, 1, 2 and then stays at 2.
    CurrentRewardNumber = std::min(CurrentRewardNumber + 1, LastTier());
}

void TreasureChestController::ResetSaveState() {
    CurrentTasksCompleted = CurrentRewardNumber = 0;
    // Moves the day of the last reset to today; otherwise CheckReset would reset again a second
    // later.
    lastTimeStampOfReset_ = UtcNow();
    SaveLastTimeStamp();
    SaveCurrentState();
    ShowStatus();
    onCrownsUpdated(GetChestStatus());
}
void TreasureChestController::SaveCurrentState() const {
    Stored().SetInt(TasksSaveKey, CurrentTasksCompleted);
    Stored().SetInt(RewardSaveKey, CurrentRewardNumber);
}
void TreasureChestController::SaveLastTimeStamp() const {
    Stored().SetString(ResetTimeSaveKey, lastTimeStampOfReset_.ToText());
}

void TreasureChestController::ShowStatus() {
    if (view_) view_->UpdateUi(GetChestStatus());
}
void TreasureChestController::ShowHideView(bool shouldShow) {
    if (view_) shouldShow ? view_->ShowUi() : view_->HideUi();
}

void TreasureChestController::OnCreated() {
    PersistentSingleton::OnCreated();
    metaData_ = FromJson<TreasureChestMetaData>(
                    WriteJson(ReadJsonFile(Content::File(std::string("data/") + MetaDataKey + ".json"))))
                    .value();
    view_ = GetComponent<TreasureChestView>();
    TreasureStatus saved = GetCurrentSavedState();
    // A missing or unreadable time counts as now and is saved at once, so that the next start has
    // a day to compare with.
    auto reset = DateTime::TryParse(Stored().GetString(ResetTimeSaveKey, "").value_or(""));
    lastTimeStampOfReset_ = reset.value_or(UtcNow());
    if (!reset) SaveLastTimeStamp();
    CurrentTasksCompleted = saved.CurrentTasksCompleted;
    // There may have been more tiers when it was written.
    CurrentRewardNumber = std::clamp(saved.CurrentRewardNumber, 0, LastTier());
}

void TreasureChestController::OnStart() {
    ShowStatus();
    StartRoutine(CheckReset());
}

Routine TreasureChestController::CheckReset() {
    while (true) {
        co_await Seconds(1);
        auto now = UtcNow().Split();
        // The hour must be greater than 8, so a chest last reset yesterday at 10:00 stays as it is
        // at 08:59 and starts anew from 09:00 UTC.
        if (lastTimeStampOfReset_.Split().dayOfYear != now.dayOfYear && now.hour > ResetHour) ResetSaveState();
    }
}

}  // namespace TreasureChest
