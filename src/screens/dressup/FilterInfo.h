// What the filter panel is opened with, and where its choice goes.
#pragma once

#include "data/DataServices.h"
#include "engine/base/Action.h"
#include "screens/dressup/DressupTabTabInfo.h"

struct FilterInfo {
    int CategoryUIGroup = 0;                                        // the categories on offer; below 1: all
    int CategoryId = 0, BrandId = 0;                                // ticked as well; 0: none
    engine::Action<const FilterElements&, DressupMainTab> OnApply;  // `None` leaves the choice of tab to the listener
    FilterElements SelectedFilterList;                              // ticked when the panel opens
    std::shared_ptr<DB::Career> Career;                             // one with categories of its own offers only those
};
