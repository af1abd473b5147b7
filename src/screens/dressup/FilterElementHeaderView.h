// The title of a group of the filter panel; a tap opens and closes the group.
#pragma once

#include "data/FilterTag.h"
#include "ui/list/TreeHeaderElementView.h"

class FilterElementHeaderViewModel : public TreeHeaderViewModel {
public:
    FilterTag Tag = FilterTag::None;  // of its rows
};

class FilterElementHeaderView : public TreeHeaderElementView<FilterElementHeaderViewModel> {};
