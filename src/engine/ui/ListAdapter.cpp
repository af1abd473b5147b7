/*
 * Shows the items of a long list with a pool of reusable views. Bring gives an item a holder, from
 * `free_` if it can and newly made otherwise, then sizes and fills it; Release puts the holder
 * back. Released holders stay switched on until RestReleased, so they can be used again without
 * being turned off in between. `holders_` owns them all, while `free_` just points at those that
 * can be taken.
 */
#include "engine/ui/ListAdapter.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/ui/Layout.h"

namespace engine {

void ListParams::Describe(TypeBuilder<ListParams>& type) {
    FIELDS(itemTemplate, defaultItemSize, useUnscaledTime, scrollbar);
}
void ListAdapterBase::Describe(TypeBuilder<ListAdapterBase>& type) {
    type.Base<VirtualScroll>();
    FIELDS(initialised);
}

// OnStart switches the template off, so the copy is switched on here. CollectViews comes last
// because it may need `root` and `itemIndex`.
void ViewsHolder::Init(const SceneObject& itemTemplate, Transform& parent, int index) {
    SceneObject& made = Instantiate(itemTemplate, &parent);
    root = RectTransform::From(made);
    itemIndex = index;
    made.SetActive(true);
    CollectViews();
}

void ListAdapterBase::OnStart() {
    if (BaseParams().itemTemplate) BaseParams().itemTemplate->SetActive(false);
    // Set before the event, so that its listeners already find the list initialised.
    initialised_ = true;
    initialised();
}
void ListAdapterBase::OnUpdate() {}

float ListAdapterBase::ExpectedSize() const {
    const ListParams& params = BaseParams();
    return params.defaultItemSize > 0 ? params.defaultItemSize : TemplateSize(params.itemTemplate)[int(Direction())];
}

// The old count is read before it is replaced, and the sizes are collected for the new count.
// OnItemCountChanged comes last, when items, position and movement are up to date.
void ListAdapterBase::ResetItems(int count, bool keepVelocity) {
    int before = ItemCount();
    ResetCount(count);
    CollectItemSizes(0, count);
    ResetPosition();
    if (!keepVelocity) StopMovement();
    OnItemCountChanged(before, count);
}
void ListAdapterBase::InsertItems(int index, int count, bool endFixed, bool keepVelocity) {
    int before = ItemCount();
    InsertCount(index, count, endFixed);
    CollectItemSizes(index, count);
    if (!keepVelocity) StopMovement();
    // Asks for the count again instead of adding to the old one, so the report gives what the list
    // now holds.
    OnItemCountChanged(before, ItemCount());
}
void ListAdapterBase::RemoveItems(int index, int count, bool endFixed, bool keepVelocity) {
    int before = ItemCount();
    RemoveCount(index, count, endFixed);
    if (!keepVelocity) StopMovement();
    OnItemCountChanged(before, ItemCount());
}
void ListAdapterBase::Refresh(bool, bool keepVelocity) {
    if (!keepVelocity) StopMovement();
    Rebring();
}
void ListAdapterBase::ClearVisibleItems() {
    ReleaseAll();
    RestReleased();
}
// An index outside the list is ignored.
void ListAdapterBase::ChangeItemSize(int index, float size) {
    if (index >= 0 && index < ItemCount()) SetItemSize(index, size);
}
// Lays out the content at once, so its new sizes can be read right after.
void ListAdapterBase::UpdateItemSizeOnTwinPass(ViewsHolder& holder) {
    Layout::RebuildNow(*holder.root);
}

ShownItem* ListAdapterBase::Bring(int index) {
    // A holder without its rectangle cannot be reused. It must leave `free_` before the clean-up
    // of `holders_` below destroys it, or a dangling pointer would remain.
    std::erase_if(free_, [](ViewsHolder* holder) { return !holder->root; });
    ViewsHolder* holder = nullptr;
    if (!free_.empty()) {
        // The one that showed the same item needs the least change.
        auto same = std::find_if(free_.begin(), free_.end(), [&](auto* one) { return one->itemIndex == index; });
        // Without a match the holder released last is taken.
        auto taken = same == free_.end() ? free_.end() - 1 : same;
        holder = *taken;
        free_.erase(taken);
    } else {
        auto made = MakeHolder(index);
        if (!made || !made->root)
            throw InvalidOperationError("The list '" + Owner().name + "' got an item without a rectangle.");
        std::erase_if(holders_, [](auto& old) { return !old->root; });
        // Owned through a smart pointer, so the plain pointers handed out stay valid when
        // `holders_` grows.
        holder = holders_.emplace_back(std::move(made)).get();
    }
    holder->itemIndex = index;
    holder->root->Owner().SetActive(true);
    // Before filling, so that FillHolder already finds the size known for this item.
    holder->root->SetSizeWithAnchors(Direction(), SizeOf(index));
    // Cleared first, so that just a request made while filling this holder leads to a second pass.
    // The rectangle is checked again because filling may have destroyed it.
    twinPass_ = false;
    Guarded([&] { FillHolder(*holder); });
    if (twinPass_ && holder->root) UpdateItemSizeOnTwinPass(*holder);
    return holder;
}
void ListAdapterBase::Release(ShownItem& item) {
    // The cast relies on Bring, which hands out nothing but ViewsHolder objects.
    free_.push_back(static_cast<ViewsHolder*>(&item));
}
// The holders stay in `free_` after being switched off; Bring switches one on again when it takes
// it.
void ListAdapterBase::RestReleased() {
    for (size_t i = 0; i < free_.size(); ++i) {
        if (free_[i]->root) free_[i]->root->Owner().SetActive(false);
    }
}

}  // namespace engine
