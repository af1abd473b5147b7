// A row of a grid: stands on the topmost node of the row's template and knows its cells. A designer draws one cell; the
// others are copies of it.
#pragma once

#include "ui/list/ListItemView.h"

class ElementGroup : public engine::Component, public engine::ListItem {
    DESCRIBED(ElementGroup)
public:
    std::vector<engine::Ref<ListItemView>> mItemList;  // from left to right

    void Init();
    // Makes the template as wide as the list and puts as many cells into it as fit, evenly spaced. False when it is so
    // already.
    bool Arrange(float width);
};
