// What the dress-up screen remembers of each of its main tabs, so that a tab comes back as the player left it.
#pragma once

#include "data/ContestRequirement.h"
#include "data/DataServices.h"
#include "screens/dressup/FilterElementViewModel.h"

enum class DressupMainTab { None = 0, ProductTab, LookTab, PoseTab };

// What the panel of a main tab shows: products, or the icons of categories and brands to choose them by.
enum class SubProductTab { SubTabDressupObject = 0, SubTabCategory };

struct DressupTabTabInfo {
    std::string Name;
    int curMax = 0;             // products that the next page asks for
    int cur = 0;                // where it begins
    FilterElements FilterList;  // of the products in the grid; empty while the tab shows its icons
    std::shared_ptr<DB::ContestRequirement> requirement;  // that the player picked last
};
