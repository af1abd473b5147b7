// A scroll area that keeps alive only the items in sight, however long its list is; those that leave it are used again
// for those that come. The core of both kinds of lists: ListView shows views that the game hands it, ListAdapter fills
// holders. The list runs along the axis that the area scrolls.
//
// Changes are gathered: items are brought and placed once a frame, or at once when somebody asks what is shown.
#pragma once

#include "engine/run/Tween.h"
#include "engine/ui/ItemSizes.h"
#include "engine/ui/ScrollRect.h"

namespace engine {

// What stands for one index of a list; each kind of list adds its own side.
struct ShownItem {
    virtual ~ShownItem() = default;
    Ref<RectTransform> root;
    int itemIndex = -1;
};

class VirtualScroll : public ScrollRect {
    DESCRIBED(VirtualScroll)
public:
    float startPadding = 0, endPadding = 0;
    float Spacing() const { return spacing_; }
    void SetSpacing(float spacing);
    // After a drag it comes to rest with an item at the snap point: 0 the start of the area, 0.5 its middle.
    bool snaps = false;
    float snapPoint = 0.5f;

    int ItemCount() const { return sizes_.Count(); }
    Axis Direction() const;
    float ViewportLength() const { return ViewportSize(Direction()); }
    // Of all items, along the list. Those that were never shown count with the size that is expected of them.
    float ContentSize() const;
    // How far the list has been moved from its start.
    float ScrollOffset() const { return float(offset_); }

    // Puts the point of the item, 0 to 1 from its start, to that point of the area, and goes on by `shift` units.
    void ScrollTo(int index, float areaPoint = 0, float itemPoint = 0, float shift = 0);
    // The same on the way of a few frames; 0 seconds is at once. False, and nothing happens, while another such way is
    // under way that may not be replaced.
    bool SmoothScrollTo(int index, float seconds, float areaPoint = 0, float itemPoint = 0,
                        bool replaceRunning = false);

    // The item that is nearest to the snap point; -1 in an empty list.
    int NearestIndex() const;
    Event<> onNearestChanged;
    // The list was moved, by whomever, or its items were placed anew.
    Event<> onScrolled;

    void OnEnabled() override;
    void OnLateUpdate() override;
    bool Catches(const Touch& touch) override;
    void OnBeginDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;

protected:
    // Brings what stands for the index, filled and active; none leaves a gap.
    virtual ShownItem* Bring(int index) = 0;
    // It is out of sight and may be brought for another index at once.
    virtual void Release(ShownItem& item) = 0;
    // Those that were released and not brought again are switched off.
    virtual void RestReleased() = 0;
    // Of items that were not in sight yet.
    virtual float ExpectedSize() const = 0;
    // The area got another size; the items follow after this.
    virtual void OnAreaResized() {}
    // How far outside an item still counts as in sight. As it is, a page that fills the area has no neighbours.
    virtual float Margin() const { return -0.5f; }

    void ResetCount(int count);  // everything is brought anew
    // What is in sight stays where it is. With `endFixed` the distance to the list's end is kept in any case.
    void InsertCount(int index, int count, bool endFixed = false);
    void RemoveCount(int index, int count, bool endFixed = false);
    void SetItemSize(int index, float size);  // keeps the start of the item
    void ResetPosition();
    void Rebring(int from = 0);  // what is in sight from that index on
    void ReleaseAll();

    // Of what is in sight now; asking brings the list up to date. Gaps don't count.
    int ShownTotal() const;
    ShownItem* ShownAt(int index) const;
    ShownItem* ShownByOrder(int order) const;
    double StartOf(int index) const { return double(startPadding) + sizes_.Start(index); }
    float SizeOf(int index) const { return sizes_[index]; }
    // The size that copies of the template get. One that is stretched is measured by the area.
    Vec2 TemplateSize(const SceneObject* source) const;
    void Settle() const;  // brings and places what has to be

    Vec2 Room(Axis axis) const override;
    void MoveContent(Vec2 by) override;
    bool Stirred() override;

private:
    struct Place {
        int index;
        ShownItem* item;  // none: a gap
        float size;
    };
    struct Aim {
        int index = -1;  // none
        float areaPoint = 0, itemPoint = 0, shift = 0;
    };
    void Begin();
    const std::vector<Place>& Places() const;
    void Fill();
    float BringTo(size_t at, int index);
    void Drop(size_t from, size_t to);
    void PlaceItems();
    double End() const;
    double Reach(const Aim& aim) const;
    int NearestTo(double offset) const;

    ItemSizes sizes_;
    std::vector<Place> places_;  // without holes from the first to the last in sight
    double offset_ = 0, glideFrom_ = 0;
    float spacing_ = 0, expected_ = 0;
    Axis direction_ = Axis::Vertical;
    bool begun_ = false, changed_ = true, settling_ = false, clamp_ = false, moved_ = false;
    Aim aim_;
    Vec2 area_{-1};
    float filledLength_ = -1;
    std::pair<double, double> seen_{-1, -1};  // offset and end at the last look
    int nearest_ = -1, grabbedAt_ = -1;
    uint32_t edition_ = 0;
    Tween gliding_;
};

}  // namespace engine
