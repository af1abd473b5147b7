// A player's entry in a contest, as the contest server tells it and as the player's profile keeps it, and the entries
// that are offered for a vote.
#pragma once

#include "data/CareerInfo.h"
#include "data/DataServices.h"

// The products worn in an entry.
struct ContestEntityEquipmentMeta {
    DESCRIBED(ContestEntityEquipmentMeta)
    std::vector<int> EquippedProducts;
};

class ContestEntityInfo : public CommonInfo {
    DESCRIBED(ContestEntityInfo)
public:
    int contest_id = 0;
    std::string contest_name;
    int record_id = 0;  // the server's number of the entry; 0 before the first submission
    std::string user_id, user_name;
    std::string image_path;  // of the snapshot, on the server
    ContestEntityEquipmentMeta equipment_meta;
    ContestEntityEquipmentMeta PreEnter_equipment_meta;  // what she wore before she was dressed for the contest
    std::string bg_path;
    int zoom_level = 0;
    std::string rank, score;  // as the server writes them
    bool rewarded = false;    // the result's reward was collected
    bool counted = false;     // the result is in her average
    bool deleted = false;     // the contest ended without it
    int submitted_count = 0;
    int total_user_count = 0;
    float base_percent = 0;
    engine::DateTime vote_ends_date, CompleteDate;
    std::string ContestType;          // "Fashion", "Makeup" or "Daily"
    int CoinSpent = 0, GemSpent = 0;  // while she was dressed for it
    bool FeePaid = false;
    int SelfVoteCount = 0;

    bool IsFashionContest() const { return ContestType == "Fashion"; }
    bool IsMakeupContest() const { return ContestType == "Makeup"; }
    bool IsDailyContest() const { return ContestType == "Daily"; }

    int GetRank() const override;    // 999 without one
    float GetStar() const override;  // 10 to 20
    float GetScore() const override;
    const std::vector<int>& GetWearIdList() const override { return equipment_meta.EquippedProducts; }
    const DB::List<DB::Product>& GetWearList() const override;

private:
    mutable DB::List<DB::Product> wearList_;
};

struct VoteRecord {
    DESCRIBED(VoteRecord)
    int recordId = 0;
    std::string image_path;
    ContestEntityEquipmentMeta equipment_meta;
    std::string rank, userName, userDeviceId;
};
