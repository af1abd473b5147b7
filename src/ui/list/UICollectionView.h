// The base of all rows and cells of lists, grids and trees. A list hands it one element after the other:
//
//   void InBoxElementView::SetItemData(std::shared_ptr<InBoxElementViewModel> itemData, int itemIndex) {
//       UICollectionView::SetItemData(itemData, itemIndex);
//       if (!itemData) return;
//       Follow(MEMBER(*itemData, Title), MEMBER(*this, Title), true);
//   }
//
// Init runs up to three times, before there is an element: it only looks up what the template holds.
#pragma once

#include "ui/list/ListItemView.h"

template <class TViewModel>
class UICollectionView : public ListItemView {
public:
    using Model = TViewModel;
    std::shared_ptr<TViewModel> ViewModel() const { return ExpectViewModel<TViewModel>(BaseView::ViewModel()); }
    void SetViewModel(std::shared_ptr<TViewModel> viewModel) { BaseView::SetViewModel(std::move(viewModel)); }

    virtual void SetItemData(std::shared_ptr<TViewModel> itemData, int itemIndex) { Retarget(itemData, itemIndex); }
    // For headers of trees.
    virtual void SetItemData(std::shared_ptr<TViewModel> itemData, int treeItemIndex, bool /*isExpand*/) {
        SetItemData(std::move(itemData), treeItemIndex);
    }
    virtual void SetClickCallBack(engine::Action<TViewModel&> /*callback*/) {}
};
