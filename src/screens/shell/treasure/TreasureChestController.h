// Counts the tasks that a player completes. Enough of them open the chest; a tap on it begins the next tier, and every
// morning it starts anew. Who rewards the player listens to its events.
//
//   TreasureChestController::Instance().AddTaskCompletion();
#pragma once

#include "engine/base/DateTime.h"
#include "screens/shell/treasure/PersistentSingleton.h"

namespace TreasureChest {

class TreasureChestView;

struct TreasureStatus {
    int CurrentTasksCompleted = 0;
    int CurrentRewardNumber = 0;  // the tier
    int TotalTasksInReward = 0;   // of that tier
    std::string ToText() const;
};

struct TreasureChestMetaData {
    DESCRIBED(TreasureChestMetaData)
    std::vector<int> RewardsArray;  // the tasks of each tier
};

class TreasureChestController : public PersistentSingleton<TreasureChestController> {
    DESCRIBED(TreasureChestController)
public:
    static constexpr const char *TasksSaveKey = "CurrentTasksAmount", *RewardSaveKey = "CurrentRewardsNumber",
                                *ResetTimeSaveKey = "LastResetTimeStamp", *MetaDataKey = "TreasureMetaData";
    static constexpr int ResetHour = 8;  // UTC; the chest starts anew once this hour is over
    inline static std::function<engine::DateTime()> UtcNow = &engine::DateTime::UtcNow;

    engine::Event<TreasureStatus> onCrownChestTapped, onCrownChestReady, onCrownsUpdated;
    int CurrentTasksCompleted = 0, CurrentRewardNumber = 0;

    TreasureStatus GetChestStatus() const;
    TreasureStatus GetCurrentSavedState() const;
    void AddTaskCompletion();
    void UpdateTreasureChest();
    bool IsCurrentRewardReached() const { return CurrentTasksCompleted >= TasksOfTier(); }
    void TreasureChestTapped();
    void UpdateRewardsNumber();  // the last tier comes again
    void ResetChest() { ResetSaveState(); }
    void ResetSaveState();
    void SaveCurrentState() const;
    void SaveLastTimeStamp() const;
    void ShowHideView(bool shouldShow);

    void OnCreated() override;
    void OnStart() override;

private:
    int TasksOfTier() const { return metaData_.RewardsArray.at(size_t(CurrentRewardNumber)); }
    int LastTier() const { return int(metaData_.RewardsArray.size()) - 1; }
    void ShowStatus();
    engine::Routine CheckReset();

    engine::DateTime lastTimeStampOfReset_;
    TreasureChestMetaData metaData_;
    engine::Ref<TreasureChestView> view_;  // none when the chest was made in code
};

}  // namespace TreasureChest
