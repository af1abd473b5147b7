#include "screens/dressup/DressupScreens.h"

#include "screens/dressup/DressupElementListAdapter.h"
#include "screens/dressup/IconAdapters.h"

void RegisterDressupScreens() {
    engine::RegisterTypes<DressupElementView, DressupElementListAdapter, BrandElementListAdapter,
                          CategoryElementListAdapter>();
}
