/*
 * Shows a long list by asking the provider for one view at a time and using old views again. Bring
 * calls the provider, which takes rows through NewItem; the row whose view comes back is shown,
 * the others go to free_. rows_ owns the rows while free_ and handedOut_ just point at them, so a
 * row must leave those before it is destroyed. Released rows stay switched on until RestReleased,
 * so one that is wanted again in between isn't switched off and on.
 */
#include "engine/ui/ListView.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace engine {

struct ListRow : ShownItem {
    ListItem* view = nullptr;
    const SceneObject* source = nullptr;  // the template; only compared
};

// Defined here, where ListRow is complete: rows_ holds unique_ptrs to it, and the header merely
// declares it.
ListView::ListView() = default;
ListView::~ListView() = default;

void ListView::Describe(TypeBuilder<ListView>& type) {
    type.Base<VirtualScroll>();
    FIELDS(templates);
}

RectTransform* ListView::FindTemplate(std::string_view name) const {
    for (auto& one : templates) {
        if (one && one->name == name) return RectTransform::From(*one);
    }
    return nullptr;
}

float ListView::ExpectedSize() const {
    return expectedSize_ > 0 ? expectedSize_
                             : TemplateSize(templates.empty() ? nullptr : templates[0].Get())[int(Direction())];
}

void ListView::Init(int count, Provider provider, const StartParams* start) {
    provider_ = std::move(provider);
    expectedSize_ = start ? start->expectedItemSize : 0;
    for (auto& one : templates) {
        if (one) one->SetActive(false);
    }
    ResetCount(count);
    ResetPosition();
}
// Changes the length at its end, so the items before keep their indices: from 10 to 7 it removes 3
// at index 7. A negative count becomes 0.
void ListView::SetItemCount(int count, bool resetPosition) {
    int now = ItemCount();
    count = std::max(0, count);
    if (count > now) InsertCount(now, count - now);
    if (count < now) RemoveCount(count, now - count);
    if (resetPosition) ResetPosition();
}
void ListView::RefreshAllShown() {
    Rebring();
}
void ListView::MoveToIndex(int index, float offset) {
    ScrollTo(index, 0, 0, -offset);
}

ListItem* ListView::NewItem(std::string_view templateName) {
    RectTransform* source = FindTemplate(templateName);
    if (!source)
        throw ArgumentError("The list '" + Owner().name + "' has no template '" + std::string(templateName) + "'.");
    // The one that showed the same item needs the least change.
    ListRow* row = nullptr;
    // A fitting row that last showed bringing_ ends the search; without one, the last fitting row
    // in free_ is taken.
    for (ListRow* one : free_) {
        if (!one->root || one->source != &source->Owner()) continue;
        row = one;
        if (one->itemIndex == bringing_) break;
    }
    if (row) {
        std::erase(free_, row);
    } else {
        SceneObject& made = Instantiate(source->Owner(), content);
        rows_.push_back(std::make_unique<ListRow>());
        row = rows_.back().get();
        row->source = &source->Owner();
        row->root = RectTransform::From(made);
        row->root->SetSizeWithAnchors(Direction(), TemplateSize(&source->Owner())[int(Direction())]);
        row->view = made.GetComponent<ListItem>();
        // The new row is not in handedOut_ yet, so object and row can be dropped here without
        // leaving a pointer behind.
        if (!row->view) {
            Destroy(&made);
            rows_.pop_back();
            throw ArgumentError("The template '" + std::string(templateName) + "' has no list item.");
        }
        row->view->row_ = row;
    }
    handedOut_.push_back(row);
    row->root->Owner().SetActive(true);
    return row->view;
}
void ListView::OnTemplateChanged(std::string_view name) {
    RectTransform* source = FindTemplate(name);
    if (!source) return;
    ReleaseAll();
    // The pointer in free_ goes first, since returning true destroys the row that it points at.
    std::erase_if(rows_, [&](auto& row) {
        if (row->source != &source->Owner()) return false;
        std::erase(free_, row.get());
        if (row->root) DestroyNow(&row->root->Owner());
        return true;
    });
    Rebring();
}

ShownItem* ListView::Bring(int index) {
    handedOut_.clear();
    bringing_ = index;
    ListItem* view = nullptr;
    Guarded([&] { view = provider_ ? provider_(index) : nullptr; });
    ShownItem* shown = nullptr;
    // The view must come from NewItem in this same call. Null, or a view from elsewhere, matches
    // no row: all that was handed out goes to free_ and the result is null.
    for (ListRow* row : handedOut_) {
        if (row->view == view) {
            view->itemIndex = index;
            shown = row;
        } else {
            free_.push_back(row);
        }
    }
    handedOut_.clear();
    return shown;
}
void ListView::Release(ShownItem& item) {
    free_.push_back(static_cast<ListRow*>(&item));
}
void ListView::RestReleased() {
    for (size_t i = 0; i < free_.size(); ++i) {
        if (free_[i]->root) free_[i]->root->Owner().SetActive(false);
    }
}

ListItem* ListView::GetShown(int index) const {
    auto* row = static_cast<ListRow*>(ShownAt(index));
    return row ? row->view : nullptr;
}
ListItem* ListView::GetShownByOrder(int order) const {
    auto* row = static_cast<ListRow*>(ShownByOrder(order));
    return row ? row->view : nullptr;
}
float ListView::ItemSize(const ListItem& item) const {
    return item.itemIndex >= 0 && item.itemIndex < ItemCount() ? SizeOf(item.itemIndex) : 0;
}
Vec2 ListView::ItemCorner(const ListItem& item, Corner corner) const {
    Settle();
    if (!item.row_ || !item.row_->root) return Vec2(0);
    RectTransform& area = GetViewport();
    Rect own = area.FromOther(*item.row_->root), view = area.LocalRect();
    // Both corners are measured from the area's upper left. With an area from y -500 to 500, an
    // item from 200 to 300 has its top at -200 and its bottom at -300.
    return {own.x - view.x, (corner == Corner::TopLeft ? own.YMax() : own.y) - view.YMax()};
}

void ListView::OnDrag(const Touch& touch) {
    VirtualScroll::OnDrag(touch);
    if (onDragging) onDragging();
}
void ListView::OnEndDrag(const Touch& touch) {
    VirtualScroll::OnEndDrag(touch);
    if (onDragEnd) onDragEnd();
}

}  // namespace engine
