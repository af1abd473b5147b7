/*
 * Ties the members of contest entries and vote records to their JSON names, and turns an entry's
 * values into what a result list shows. Rank and score are kept as text and parsed at each call.
 */
#include "data/ContestEntityInfo.h"

#include "core/util/ScalarExtensions.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"

using CoreExtensions::StringExtensions;

void ContestEntityEquipmentMeta::Describe(engine::TypeBuilder<ContestEntityEquipmentMeta>& type) {
    FIELDS(EquippedProducts);
}

// For members whose name in the JSON differs from their own.
#define FIELD_AS(Name, json) type.Field<&Described::Name>(#Name, {.jsonName = json})

void ContestEntityInfo::Describe(engine::TypeBuilder<ContestEntityInfo>& type) {
    FIELD_AS(contest_id, "contestId");
    FIELDS(contest_name);
    FIELD_AS(record_id, "recordId");
    FIELD_AS(user_id, "userDeviceId");
    FIELD_AS(user_name, "userName");
    FIELD_AS(image_path, "submittedImagePath");
    FIELD_AS(equipment_meta, "meta");
    FIELD_AS(PreEnter_equipment_meta, "pre_meta");
    FIELD_AS(bg_path, "backgroundPath");
    FIELDS(zoom_level, rank, score, rewarded, counted, deleted, submitted_count);
    FIELD_AS(total_user_count, "totalUser");
    FIELDS(base_percent, vote_ends_date, CompleteDate, ContestType, CoinSpent, GemSpent, FeePaid, SelfVoteCount);
}

void VoteRecord::Describe(engine::TypeBuilder<VoteRecord>& type) {
    FIELDS(recordId);
    FIELD_AS(image_path, "submittedImagePath");
    FIELD_AS(equipment_meta, "meta");
    FIELDS(rank, userName, userDeviceId);
}

int ContestEntityInfo::GetRank() const {
    // An empty rank counts as 999 here, but GetStar passes it on as 0.
    return rank.empty() ? 999 : StringExtensions::IntParseFast(rank);
}
float ContestEntityInfo::GetStar() const {
    int place = rank.empty() ? 0 : StringExtensions::IntParseFast(rank);
    // The cast comes before the division, so that fractions stay: 23 gives 4.6.
    return float(ContestService::GetScore(place, total_user_count, 50)) / 5;
}
float ContestEntityInfo::GetScore() const {
    // Text that cannot be read as a number gives 0.
    return float(engine::ReadFloat(score).value_or(0));
}
const DB::List<DB::Product>& ContestEntityInfo::GetWearList() const {
    // Looked up again on each call, which also replaces the contents of a list returned earlier.
    return wearList_ = Kovrel::KVS::Ask::Catalogue()->GetProductsByProductId(false, GetWearIdList());
}
