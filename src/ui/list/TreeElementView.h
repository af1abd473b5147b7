// The view of an element below a group of a tree.
#pragma once

#include "ui/list/TreeElementViewModel.h"
#include "ui/list/UICollectionView.h"

// Adds to a row its place in a tree. The SetItemData with two indexes binds the element, then
// notes both on the view and, unless the element is null, on the view-model.
template <class TViewModel>
class TreeElementView : public UICollectionView<TViewModel> {
public:
    int TreeItemIndex = -1;
    int HeaderIndex() const { return headerIndex_; }
    int ItemIndex() const { return itemIndex_; }  // within the group

    using UICollectionView<TViewModel>::SetItemData;
    virtual void SetItemData(std::shared_ptr<TViewModel> itemData, int headerIndex, int itemIndex) {
        // The place within the group goes to the base, not the one in the whole list.
        SetItemData(itemData, itemIndex);
        headerIndex_ = headerIndex;
        itemIndex_ = TreeItemIndex = itemIndex;
        if (!itemData) return;
        itemData->mTreeItemIndex = headerIndex;
        itemData->mChildItemIndex = itemIndex;
    }

private:
    int headerIndex_ = 0, itemIndex_ = 0;
};
