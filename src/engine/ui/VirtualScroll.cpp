#include "engine/ui/VirtualScroll.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/run/Loop.h"
#include "engine/ui/Image.h"

namespace engine {

void VirtualScroll::Describe(TypeBuilder<VirtualScroll>& type) {
    type.Base<ScrollRect>();
    PROPERTIES(Spacing);
    FIELDS(startPadding, endPadding, snaps, snapPoint);
}

void VirtualScroll::SetSpacing(float spacing) {
    spacing_ = spacing;
    sizes_.SetGap(spacing);
    changed_ = true;
}

// It stays when scrolling is switched off later.
Axis VirtualScroll::Direction() const {
    return begun_ ? direction_ : horizontal && !vertical ? Axis::Horizontal : Axis::Vertical;
}
void VirtualScroll::Begin() {
    if (begun_) return;
    direction_ = Direction();
    if (!content) {
        auto& made = SceneObject::CreateWith<RectTransform>("Content", &GetViewport());
        content = static_cast<RectTransform*>(&made.GetTransform());
        content->Fill();
        content->SetAsFirstSibling();  // pinned headers and hints of the view's file lie above the items
    }
    // A finger that comes down between two items moves the list, too.
    if (SceneObject& area = GetViewport().Owner(); !area.GetComponent<Graphic>()) {
        area.AddComponent<Image>().SetColor({1, 1, 1, 0});
    }
    begun_ = true;
}

Vec2 VirtualScroll::TemplateSize(const SceneObject* source) const {
    RectTransform* rect = source ? RectTransform::From(*source) : nullptr;
    if (!rect) return Vec2(100);
    return (rect->AnchorMax() - rect->AnchorMin()) * GetViewport().Size() + rect->SizeDelta();
}

double VirtualScroll::End() const {
    return std::max(0.0, startPadding + sizes_.Total() + endPadding - ViewportLength());
}
float VirtualScroll::ContentSize() const {
    Settle();
    return float(startPadding + sizes_.Total() + endPadding);
}

Vec2 VirtualScroll::Room(Axis axis) const {
    if (axis != direction_) return Vec2(0);
    if (aim_.index >= 0) Settle();  // it was told to go elsewhere
    float before = float(offset_), after = float(End() - offset_);
    return axis == Axis::Vertical ? Vec2(before, after) : Vec2(after, before);
}
void VirtualScroll::MoveContent(Vec2 by) {
    float way = direction_ == Axis::Vertical ? by.y : -by.x;
    if (way == 0) return;
    aim_.index = -1;
    offset_ += way;
    changed_ = moved_ = true;
}
bool VirtualScroll::Stirred() {
    auto now = std::pair(offset_, End());
    return std::exchange(seen_, now) != now;
}

double VirtualScroll::Reach(const Aim& aim) const {
    int index = std::clamp(aim.index, 0, std::max(0, ItemCount() - 1));
    if (ItemCount() == 0) return 0;
    double place = StartOf(index) + sizes_[index] * aim.itemPoint - ViewportLength() * aim.areaPoint + aim.shift;
    return std::clamp(place, 0.0, End());
}
void VirtualScroll::ScrollTo(int index, float areaPoint, float itemPoint, float shift) {
    gliding_.Kill();
    StopMovement();
    aim_ = {index, areaPoint, itemPoint, shift};
    changed_ = moved_ = true;
}
bool VirtualScroll::SmoothScrollTo(int index, float seconds, float areaPoint, float itemPoint, bool replaceRunning) {
    if (gliding_.Running() && !replaceRunning) return false;
    if (seconds <= 0) {
        ScrollTo(index, areaPoint, itemPoint);
        return true;
    }
    Settle();
    gliding_.Kill();
    StopMovement();
    // Sizes become known on the way, so the end is looked up with each step.
    gliding_ = Tween::Run(
                   seconds, [this] { glideFrom_ = offset_; },
                   [this, aim = Aim{index, areaPoint, itemPoint, 0}](float way) {
                       if (way >= 1) {
                           aim_ = aim;
                       } else {
                           offset_ = glideFrom_ + (Reach(aim) - glideFrom_) * way;
                       }
                       changed_ = moved_ = true;
                   })
                   .Ease(Ease::OutCubic)
                   .Target(this)
                   .Unscaled();
    return true;
}

int VirtualScroll::NearestTo(double offset) const {
    if (ItemCount() == 0) return -1;
    double point = offset + ViewportLength() * snapPoint;
    int index = sizes_.At(point - startPadding);
    auto distance = [&](int i) { return std::abs(StartOf(i) + sizes_[i] * snapPoint - point); };
    if (index + 1 < ItemCount() && distance(index + 1) < distance(index)) ++index;
    if (index > 0 && distance(index - 1) < distance(index)) --index;
    return index;
}
int VirtualScroll::NearestIndex() const {
    Settle();
    return NearestTo(offset_);
}

bool VirtualScroll::Catches(const Touch& touch) {
    bool gliding = gliding_.Running();
    if (!snaps) gliding_.Kill();
    return ScrollRect::Catches(touch) || gliding;
}
void VirtualScroll::OnBeginDrag(const Touch& touch) {
    gliding_.Kill();
    grabbedAt_ = NearestTo(offset_);
    ScrollRect::OnBeginDrag(touch);
}
// A flick turns at least one item on, however short its way was.
void VirtualScroll::OnEndDrag(const Touch& touch) {
    ScrollRect::OnEndDrag(touch);
    if (!snaps || ItemCount() == 0) return;
    float speed = direction_ == Axis::Vertical ? Velocity().y : -Velocity().x;
    int target = NearestTo(offset_ + speed * 0.15);
    if (target == grabbedAt_ && std::abs(speed) > 400) target += speed > 0 ? 1 : -1;
    SmoothScrollTo(std::clamp(target, 0, ItemCount() - 1), 0.3f, snapPoint, snapPoint, true);
}

void VirtualScroll::ResetCount(int count) {
    Begin();
    ReleaseAll();
    expected_ = ExpectedSize();
    sizes_.Reset(count, expected_);
    changed_ = true;
}
void VirtualScroll::InsertCount(int index, int count, bool endFixed) {
    Begin();
    if (count <= 0) return;
    double before = sizes_.Total();
    // What lies before the items in sight would push them away; at its start the list shows what is new.
    bool above = offset_ > 0.5 && !places_.empty() && index <= places_.front().index;
    // New items between others in sight: those behind have to go to their new places.
    size_t behind = 0;
    while (behind < places_.size() && places_[behind].index < index) ++behind;
    bool between = behind > 0 && behind < places_.size();
    if (between) Drop(behind, places_.size());
    sizes_.Insert(index, count, ExpectedSize());
    ++edition_;
    for (Place& place : places_) {
        if (place.index < index) continue;
        place.index += count;
        if (place.item) place.item->itemIndex = place.index;
    }
    if (above || endFixed) offset_ += sizes_.Total() - before;
    changed_ = clamp_ = true;
}
void VirtualScroll::RemoveCount(int index, int count, bool endFixed) {
    if (count <= 0) return;
    double before = sizes_.Total();
    bool above = !places_.empty() && index + count <= places_.front().index;
    size_t from = 0;
    while (from < places_.size() && places_[from].index < index) ++from;
    size_t to = from;
    while (to < places_.size() && places_[to].index < index + count) ++to;
    Drop(from, to);
    sizes_.Remove(index, count);
    for (size_t i = from; i < places_.size(); ++i) {
        places_[i].index -= count;
        if (places_[i].item) places_[i].item->itemIndex = places_[i].index;
    }
    if (above || endFixed) offset_ += sizes_.Total() - before;
    // A finger that holds the list doesn't keep it where nothing is left.
    offset_ = std::min(offset_, End());
    changed_ = clamp_ = true;
}
void VirtualScroll::SetItemSize(int index, float size) {
    sizes_.Set(index, size);
    for (Place& place : places_) {
        if (place.index != index) continue;
        place.size = size;
        if (place.item && place.item->root) place.item->root->SetSizeWithAnchors(direction_, size);
    }
    changed_ = true;
}

void VirtualScroll::ResetPosition() {
    gliding_.Kill();
    aim_.index = -1;
    offset_ = 0;
    changed_ = moved_ = true;
}
void VirtualScroll::Rebring(int from) {
    size_t at = 0;
    while (at < places_.size() && places_[at].index < from) ++at;
    Drop(at, places_.size());
    changed_ = true;
}
void VirtualScroll::ReleaseAll() {
    Drop(0, places_.size());
}
void VirtualScroll::Drop(size_t from, size_t to) {
    ++edition_;
    for (size_t i = from; i < to; ++i) {
        if (ShownItem* item = std::exchange(places_[i].item, nullptr)) Release(*item);
    }
    places_.erase(places_.begin() + std::ptrdiff_t(from), places_.begin() + std::ptrdiff_t(to));
}

const std::vector<VirtualScroll::Place>& VirtualScroll::Places() const {
    Settle();
    return places_;
}
ShownItem* VirtualScroll::ShownAt(int index) const {
    for (const Place& place : Places()) {
        if (place.index == index) return place.item && place.item->root ? place.item : nullptr;
    }
    return nullptr;
}
ShownItem* VirtualScroll::ShownByOrder(int order) const {
    for (const Place& place : Places()) {
        if (place.item && place.item->root && order-- == 0) return place.item;
    }
    return nullptr;
}
int VirtualScroll::ShownTotal() const {
    auto& all = Places();
    return int(std::count_if(all.begin(), all.end(), [](const Place& p) { return p.item && p.item->root; }));
}

void VirtualScroll::Settle() const {
    if (changed_ && !settling_ && begun_ && Running()) const_cast<VirtualScroll*>(this)->Fill();
}

// One item after the other: its size, which may only be known once it is there, decides whether more are in sight.
void VirtualScroll::Fill() {
    settling_ = true;
    changed_ = false;
    filledLength_ = ViewportLength();
    float margin = Margin();
    // The limit is for views that change their own list while they are filled.
    for (int left = 1000; left > 0 && Alive(); --left) {
        if (aim_.index >= 0) offset_ = Reach(aim_);
        if (clamp_ && !Dragging()) offset_ = std::clamp(offset_, 0.0, End());
        double view = ViewportLength(), from = offset_ - margin, to = offset_ + view + margin;
        int first = 0, last = -1;
        if (ItemCount() > 0 && to > from && view > 0) {
            first = sizes_.At(from - startPadding);
            if (StartOf(first) + sizes_[first] <= from) ++first;
            last = sizes_.At(to - startPadding);
            while (last >= first && StartOf(last) >= to) --last;
        }
        size_t keepFrom = 0, keepTo = places_.size();
        while (keepFrom < keepTo && places_[keepFrom].index < first) ++keepFrom;
        while (keepTo > keepFrom && places_[keepTo - 1].index > last) --keepTo;
        if (keepFrom == keepTo) {
            Drop(0, places_.size());
        } else {
            Drop(keepTo, places_.size());
            Drop(0, keepFrom);
        }
        bool before = !places_.empty() && places_.front().index > first;
        int next = places_.empty() ? first : places_.back().index + 1;
        if (next <= last) {
            BringTo(places_.size(), next);
        } else if (before) {
            // What comes in before the others grows away from them.
            offset_ += BringTo(0, places_.front().index - 1);
        } else {
            break;
        }
    }
    aim_.index = -1;
    clamp_ = false;
    RestReleased();
    if (Alive()) PlaceItems();
    settling_ = false;
}
// Returns by how much it is larger than was expected.
float VirtualScroll::BringTo(size_t at, int index) {
    ShownItem* item = nullptr;
    uint32_t edition = edition_;
    Guarded([&] { item = Bring(index); });
    if (edition != edition_) {  // the list is another one by now
        if (item) Release(*item);
        return 0;
    }
    float expected = sizes_[index], size = expected;
    if (item && item->root) {
        item->itemIndex = index;
        size = item->root->Size()[int(direction_)];
        sizes_.Set(index, size);
    }
    places_.insert(places_.begin() + std::ptrdiff_t(at), {index, item, size});
    return size - expected;
}

// The content has the size of all items but never moves: they are placed from the area's edge, which is exact also at
// the end of a very long list.
void VirtualScroll::PlaceItems() {
    Edge edge = direction_ == Axis::Vertical ? Edge::Top : Edge::Left;
    content->SetInsetAndSize(edge, 0, float(startPadding + sizes_.Total() + endPadding));
    for (Place& place : places_) {
        if (!place.item || !place.item->root) continue;
        place.item->root->SetInsetAndSize(edge, float(StartOf(place.index) - offset_), place.size);
    }
}

// Items let go of what they showed when they were hidden, so they are filled again.
void VirtualScroll::OnEnabled() {
    ReleaseAll();
    changed_ = true;
}
void VirtualScroll::OnLateUpdate() {
    if (!begun_) return;
    ScrollRect::OnLateUpdate();
    if (Vec2 area = GetViewport().Size(); area != area_) {
        bool first = area_.x < 0;
        area_ = area;
        changed_ = clamp_ = true;
        if (!first) OnAreaResized();
        // Items that are measured by the area; the one at the snap point stays there.
        if (ExpectedSize() != expected_ && ItemCount() > 0) {
            int nearest = NearestTo(offset_);
            ResetCount(ItemCount());
            ScrollTo(nearest, snapPoint, snapPoint);
        }
    }
    // It may have been filled while it was smaller for a moment.
    if (filledLength_ != ViewportLength()) changed_ = clamp_ = true;
    // Contents that grow or shrink take their neighbours along.
    for (Place& place : places_) {
        if (!place.item || !place.item->root) continue;
        float size = place.item->root->Size()[int(direction_)];
        if (std::abs(size - place.size) < 0.01f) continue;
        place.size = size;
        sizes_.Set(place.index, size);
        changed_ = true;
    }
    if (!changed_ && !moved_) return;
    Settle();
    if (!Alive()) return;  // an item's view closed the whole screen
    moved_ = false;
    onScrolled();
    int nearest = NearestTo(offset_);
    if (nearest == nearest_) return;
    nearest_ = nearest;
    onNearestChanged();
}

}  // namespace engine
