// The player's progress on one career, kept in the profile.
#pragma once

#include "data/DataServices.h"
#include "engine/base/Types.h"

// What a result list shows of an entry, whether it was for a contest or a career.
class CommonInfo {
public:
    virtual ~CommonInfo() = default;
    virtual int GetRank() const = 0;
    virtual float GetStar() const = 0;
    virtual float GetScore() const = 0;
    virtual const std::vector<int>& GetWearIdList() const = 0;
    virtual const DB::List<DB::Product>& GetWearList() const = 0;
};

enum class CareerStatus { LOCK = 0, READY, STARTED, SUBMITED, COMPLETED, REDO };

class CareerInfo : public CommonInfo {
    DESCRIBED(CareerInfo)
public:
    int CareerId = 0;
    float Star = 0;   // 3.0 to 5.0
    float Score = 0;  // at most 99
    std::vector<int> WearIdList;
    std::vector<int> UnfinishedLook;  // what she wore when the player last left the career
    CareerStatus Status = CareerStatus::LOCK;
    engine::DateTime ResultDate;    // from then on the result can be collected
    engine::DateTime CompleteDate;  // of the last submission
    bool IsRewarded = false;
    int PaidStars = 0;                     // once there is a later look: those that the prize was counted by
    std::optional<std::string> ImagePath;  // of the snapshot, below the save folder
    bool IsRedo = false;                   // it was completed before, and is being done again

    // Who begins it anew has still done it.
    bool HasResult() const { return Status == CareerStatus::COMPLETED || Status == CareerStatus::REDO; }
    bool WasSentIn() const { return Status == CareerStatus::SUBMITED || HasResult(); }

    // The products of WearIdList, looked up on first use.
    const DB::List<DB::Product>& WearList() const;
    void SetWearIdList(std::vector<int> ids) {
        WearIdList = std::move(ids);
        wearList_.reset();
    }

    int GetRank() const override { return 2000 - 36 * int(Score - 50); }
    float GetStar() const override { return Star; }
    float GetScore() const override { return Score; }
    const std::vector<int>& GetWearIdList() const override { return WearIdList; }
    const DB::List<DB::Product>& GetWearList() const override { return WearList(); }

private:
    mutable std::optional<DB::List<DB::Product>> wearList_;
};
