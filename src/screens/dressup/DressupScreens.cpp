#include "screens/dressup/DressupScreens.h"

#include "screens/dressup/DressupBackgroundView.h"
#include "screens/dressup/DressupElementListAdapter.h"
#include "screens/dressup/IconAdapters.h"
#include "screens/dressup/StageBackdrop.h"

void RegisterDressupScreens() {
    engine::RegisterTypes<DressupBackgroundView, StageBackdrop>();
    engine::RegisterTypes<DressupElementView, DressupElementListAdapter, BrandElementListAdapter,
                          CategoryElementListAdapter>();
}
