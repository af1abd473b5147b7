/*
 * Names the fields of the record that are stored and turns its worn ids into products.
 */
#include "data/CareerInfo.h"

#include "data/Product.h"
#include "services/AppDataService.h"

void CareerInfo::Describe(engine::TypeBuilder<CareerInfo>& type) {
    FIELDS(CareerId, Star, Score, WearIdList, UnfinishedLook, Status, ResultDate, CompleteDate, IsRewarded, ImagePath,
           IsRedo, PaidStars);
}

// SetWearIdList drops the kept list; writing to WearIdList directly does not.
const DB::List<DB::Product>& CareerInfo::WearList() const {
    return *Kovrel::KVS::Kept(wearList_,
                              [&] { return Kovrel::KVS::Ask::Catalogue()->GetProductsByProductId(false, WearIdList); });
}
