/*
 * Adds the two paging fields to those GridParams describes.
 */
#include "ui/list/FetchParams.h"

void FetchParams::Describe(engine::TypeBuilder<FetchParams>& type) {
    type.Base<GridParams>();
    FIELDS(preFetchedItemsCount, totalCapacity);
}
