/*
 * Shows the title of a hub group and folds the header to zero size when there is none; Init must
 * run before SetItemData, which needs the cached size.
 */
#include "screens/contest/ContestHeaderElementView.h"

using namespace engine;

void ContestHeaderElementView::Describe(TypeBuilder<ContestHeaderElementView>& type) {
    type.Base<TreeHeaderElementView<ContestHeaderElementViewModel>>();
    FIELDS(RT);
}

void ContestHeaderElementView::Init() {
    TreeHeaderElementView::Init();
    // Taken once, since RT may later have been folded to zero.
    if (!cachedSize_) cachedSize_ = RT->Size();
}

void ContestHeaderElementView::SetItemData(std::shared_ptr<ContestHeaderElementViewModel> vm, int treeItemIndex,
                                           bool isExpand) {
    UICollectionView::SetItemData(vm, treeItemIndex);
    if (!vm) return;
    vm->SetTreeItemIndex(treeItemIndex);
    RT->SetSize(vm->Title.empty() ? Vec2(0) : *cachedSize_);
    Title->SetText(vm->Title);
    SetExpand(isExpand);
}
