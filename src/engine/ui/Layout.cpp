/*
 * Collects rectangles whose size or content changed and lays them out together in one pass.
 * Components join the rectangle they sit on, changes note it in `marked`, and SettleNow empties
 * that list in rounds. A round climbs from a changed rectangle to the topmost group that its
 * wishes can reach, then arranges downwards, first all widths, then all heights. The flags
 * `pending_` and `busy_` keep Settle cheap when nothing waits and stop it from entering itself.
 */
#include "engine/ui/Layout.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"

namespace engine {

void LayoutElement::Describe(TypeBuilder<LayoutElement>& type) {
    type.Base<LayoutComponent>();
    PROPERTIES(MinWidth, MinHeight, PreferredWidth, PreferredHeight, FlexibleWidth, FlexibleHeight, IgnoreLayout);
}

bool Layout::pending_ = false;
bool Layout::busy_ = false;

namespace {
// Bits, so one rectangle can carry both. SizeMayDiffer alone lets SettleNow skip a rectangle whose
// sizes are as last arranged; ContentChanged forces the work and the climb.
enum Reason : uint8_t { SizeMayDiffer = 1, ContentChanged = 2 };
std::vector<Ref<RectTransform>> marked;

// A disabled element does not count, just as in LayoutGroup::Parts, so climbing and placing agree
// on who belongs to a group.
bool Ignored(const RectTransform& rect) {
    auto* element = rect.Owner().GetComponent<LayoutElement>();
    return element && element->Enabled() && element->IgnoreLayout();
}
}  // namespace

// Joining twice adds the part once. `watched_` is set before Mark, which would otherwise pass over
// a rectangle whose first fitter or group has just come.
void LayoutPart::Join(const Component& self) {
    RectTransform* rect = RectTransform::From(self);
    if (!rect) return;
    auto& parts = rect->layout_;
    if (std::find(parts.begin(), parts.end(), this) == parts.end()) parts.push_back(this);
    rect->watched_ = rect->watched_ || FitsItself() || PlacesChildren();
    Layout::Mark(*rect);
}
void LayoutPart::Leave(const Component& self) {
    RectTransform* rect = RectTransform::From(self);
    if (!rect) return;
    std::erase(rect->layout_, this);
    rect->watched_ = std::any_of(rect->layout_.begin(), rect->layout_.end(),
                                 [](LayoutPart* part) { return part->FitsItself() || part->PlacesChildren(); });
    Layout::Mark(*rect);
}

// `watched_` is also true for a rectangle that merely fits itself, hence this narrower question.
bool Layout::Places(const RectTransform& rect) {
    for (LayoutPart* part : rect.layout_) {
        if (part->PlacesChildren()) return true;
    }
    return false;
}

// The parent's half stays 0 unless a part looks at the parent, so a change of the parent's size
// counts for those rectangles alone.
Vec4 Layout::SizesOf(const RectTransform& rect) {
    Vec2 size = rect.RawSize(), parent{0};
    for (LayoutPart* part : rect.layout_) {
        if (part->LooksAtParent() && rect.ParentRect()) parent = rect.ParentRect()->RawSize();
    }
    return {size, parent};
}

// A mark other than 0 means that the rectangle is already in `marked`; a second note just adds its
// bit.
void Layout::Note(RectTransform& rect, uint8_t reason) {
    if (!rect.layoutMark_) marked.emplace_back(&rect);
    rect.layoutMark_ |= reason;
    pending_ = true;
}
void Layout::Mark(RectTransform& rect) {
    RectTransform* parent = rect.ParentRect();
    if (rect.watched_ || (parent && parent->watched_)) Note(rect, ContentChanged);
}
// While settling, groups move their own children; noting the parent for that would start the group
// again in each round. The moved rectangle itself is still noted.
void Layout::Moved(RectTransform& rect) {
    if (rect.watched_) Note(rect, SizeMayDiffer);
    if (busy_) return;
    RectTransform* parent = rect.ParentRect();
    if (parent && parent->watched_ && Places(*parent)) Note(*parent, ContentChanged);
}
void Layout::ChildrenChanged(RectTransform& rect) {
    if (rect.watched_ && Places(rect)) Note(rect, ContentChanged);
}
void Layout::Forget(RectTransform& rect) {
    if (rect.layoutMark_) std::erase_if(marked, [&](auto& one) { return one.Get() == &rect; });
    rect.layoutMark_ = 0;
}

// Parts that measure last overwrite the others. With a content that prefers 80 and an element with
// a minimum of 100, the preferred size ends at 100.
LayoutSize Layout::Measure(const RectTransform& rect, Axis axis) {
    LayoutSize size;
    for (bool last : {false, true}) {
        for (LayoutPart* part : rect.layout_) {
            if (part->MeasuresLast() == last) part->Measure(axis, size);
        }
    }
    size.preferred = std::max(size.min, size.preferred);
    return size;
}

// Fitting comes before placing, so children are placed in the new size, and parents come before
// the groups inside them. An unwatched child ends the descent.
void Layout::Arrange(RectTransform& rect, Axis axis) {
    if (!rect.Owner().Active()) return;
    for (size_t i = 0; i < rect.layout_.size(); ++i) {
        if (rect.layout_[i]->FitsItself()) rect.layout_[i]->Fit(axis);
    }
    for (size_t i = 0; i < rect.layout_.size(); ++i) {
        if (rect.layout_[i]->PlacesChildren()) rect.layout_[i]->Place(axis);
    }
    for (Transform* child : rect.Children()) {
        RectTransform* below = RectTransform::From(child);
        if (below && below->watched_) Arrange(*below, axis);
    }
    if (axis == Axis::Vertical) rect.arranged_ = SizesOf(rect);
}

void Layout::SettleNow() {
    busy_ = true;
    Guarded([] {
        // Each round can change sizes that others further down depend on; a circle of wishes ends with the last round.
        for (int round = 0; round < 8 && !marked.empty(); ++round) {
            // Taking the list away lets notes made while arranging gather for the next round.
            auto now = std::move(marked);
            marked.clear();
            std::vector<RectTransform*> done;
            for (auto& ref : now) {
                RectTransform* rect = ref;
                if (!rect) continue;
                // Cleared before arranging, so that a change made on the way can enter the list
                // again.
                uint8_t reason = std::exchange(rect->layoutMark_, uint8_t(0));
                if (!rect->Owner().Active()) continue;
                // Also ends the echo of our own work: a nested group resized by its parent is
                // noted, but Arrange has already been there and stored the same sizes.
                if (reason == SizeMayDiffer && rect->arranged_ == SizesOf(*rect)) continue;
                // What it wants matters to the groups above it.
                for (RectTransform* parent = rect->ParentRect();
                     reason != SizeMayDiffer && parent && parent->watched_ && Places(*parent) && !Ignored(*rect);
                     parent = rect->ParentRect()) {
                    rect = parent;
                }
                // Several children of one group climb to the same rectangle; it is arranged once a
                // round.
                if (!rect->watched_ || std::find(done.begin(), done.end(), rect) != done.end()) continue;
                done.push_back(rect);
                // Widths of the whole branch come first because heights can follow from them, as
                // with the rows of a grid.
                Arrange(*rect, Axis::Horizontal);
                Arrange(*rect, Axis::Vertical);
            }
        }
    });
    // What is left after the last round is dropped. Its marks must go too, or Note would take
    // these rectangles for listed ones and not add them again.
    for (auto& rest : marked) {
        if (rest) rest->layoutMark_ = 0;
    }
    marked.clear();
    pending_ = busy_ = false;
}

void Layout::RebuildNow(RectTransform& rect) {
    rect.Owner().Walk([](SceneObject& object) {
        RectTransform* one = RectTransform::From(object);
        if (one && one->watched_) Note(*one, ContentChanged);
        return object.Active();
    });
    Settle();
}

// Marks the parent, not the rectangle: the climb in SettleNow stops at an ignored one, so the
// group would not hear that a child has left.
void LayoutElement::SetIgnoreLayout(bool ignore) {
    if (ignore == ignoreLayout_) return;
    ignoreLayout_ = ignore;
    if (RectTransform* parent = Running() ? GetRect().ParentRect() : nullptr) Layout::Mark(*parent);
}
// Below 0 keeps what the other parts measured; 0 is a real wish and overwrites it.
void LayoutElement::Measure(Axis axis, LayoutSize& size) const {
    int i = int(axis);
    if (min_[i] >= 0) size.min = min_[i];
    if (preferred_[i] >= 0) size.preferred = preferred_[i];
    if (flexible_[i] >= 0) size.flexible = flexible_[i];
}

}  // namespace engine
