#include "ui/list/ListItemView.h"

void ListItemView::Describe(engine::TypeBuilder<ListItemView>& type) {
    type.Base<UIView<BaseViewModel>>();
}

// An item that got its element while its screen was still hidden wakes with it.
std::shared_ptr<BaseViewModel> ListItemView::MakeViewModel() const {
    auto given = ViewModel();
    return given ? given : UIView::MakeViewModel();
}

void ListItemView::Retarget(const std::shared_ptr<UICollectionViewModel>& itemData, int itemIndex) {
    UnregisterBind();
    if (!isInited_) {
        Init();
        isInited_ = true;
    }
    engine::ListItem::itemIndex = VMIndex = itemIndex;
    auto shownBefore = ViewModel();
    if (shownBefore && shownBefore->View.Get() == this) shownBefore->View = nullptr;  // it is out of sight now
    SetViewModel(itemData);
    if (!itemData) return;
    itemData->View = this;
    itemData->SetItemIndex(itemIndex);
}
