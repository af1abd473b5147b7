// An element below a group of a tree: a contest, a filter. The tree also keeps one for each group, to remember whether
// the group is open and where it stands in the list.
#pragma once

#include "ui/list/UICollectionViewModel.h"

class TreeElementViewModel : public UICollectionViewModel {
public:
    int mTreeItemIndex = 0;   // of the group
    int mChildItemIndex = 0;  // within the group
    bool IsSelected = false;

    // Of a group, in the tree's own records.
    int mChildCount = 0;  // that it shows when it is open
    bool mIsExpand = true;
    int mBeginIndex = 0, mEndIndex = 0;  // of its header and of its last child in the list
    bool IsChild(int index) const { return index != mBeginIndex; }
    int GetChildIndex(int index) const { return index - mBeginIndex - 1; }
};
