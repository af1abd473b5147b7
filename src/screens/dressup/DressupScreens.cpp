/*
 * Hands the engine the component types of the dress-up screen in one call: the backdrops, the grid
 * cells with their adapters, the screen itself with the panel of worn items, and the filter panel.
 * Nothing is created or opened here.
 */
#include "screens/dressup/DressupScreens.h"

#include "screens/dressup/DressupBackgroundView.h"
#include "screens/dressup/DressupView.h"
#include "screens/dressup/FilterView.h"
#include "screens/dressup/IconAdapters.h"
#include "screens/dressup/StageBackdrop.h"
#include "screens/dressup/UserEquipmentView.h"

void RegisterDressupScreens() {
    engine::RegisterTypes<DressupBackgroundView, StageBackdrop>();
    engine::RegisterTypes<DressupElementView, DressupElementListAdapter, BrandElementListAdapter,
                          CategoryElementListAdapter>();
    engine::RegisterTypes<DressupView, DressupCategoryListAdapter, UserEquipmentView>();
    engine::RegisterTypes<FilterView, FilterElementHeaderView, FilterElementView, FilterSelectedElementView,
                          FilterSelectionListAdapter>();
}
