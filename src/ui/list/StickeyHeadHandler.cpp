#include "ui/list/StickeyHeadHandler.h"

using namespace engine;

StickeyHead::StickeyHead(ListView& listView, ListItemView& stickeyHeadItem,
                         std::shared_ptr<TreeListDataHandler> treeListDataHandler)
    : listView_(&listView),
      item_(&stickeyHeadItem),
      treeListDataHandler_(std::move(treeListDataHandler)),
      height_(stickeyHeadItem.RectTransform().Height()) {
    listView.onScrolled += [self = Ref(this)] {
        if (self) self->UpdatePlace();
    };
}

void StickeyHead::SetTreeListDataHandler(std::shared_ptr<TreeListDataHandler> treeListDataHandler) {
    treeListDataHandler_ = std::move(treeListDataHandler);
    group_ = -1;
    UpdatePlace();
}

void StickeyHead::UpdatePlace() {
    if (!item_) return;
    auto top = [&](ListItem& item) { return listView_->ItemCorner(item, ListView::Corner::TopLeft).y; };
    int order = 0;
    ListItem* item = listView_->GetShownByOrder(0);
    // At the start of the list the first header is there itself.
    if (item && top(*item) <= 0) item = nullptr;
    // The one that lies below the upper edge of the area.
    while (item && top(*item) - listView_->ItemSize(*item) - listView_->Spacing() >= 0) {
        item = listView_->GetShownByOrder(++order);
    }
    int group = item ? item->userNumber1 : -1;
    auto* record = treeListDataHandler_->GetTreeItem(group);
    bool shown = record && record->mIsExpand && record->mChildCount > 0;
    item_->Owner().SetActive(shown);
    if (!shown) return;
    if (group_ != group) {
        group_ = group;
        Fill(treeListDataHandler_->GetItemDataByIndex(group), group, record->mIsExpand);
    }
    // What is left of the group may be lower than the header: then its end takes the header along.
    float push = 0;
    while (true) {
        float left = listView_->ItemSize(*item) - top(*item);
        if (left >= height_) break;
        item = listView_->GetShownByOrder(++order);
        if (item && item->userNumber1 == group) continue;
        push = height_ - left;
        break;
    }
    item_->GetTransform().SetLocalPosition({0, push, 0});
}
