// A long list of views: the inbox, the settings, the contest hub. It asks the game for the view at an index whenever
// one comes into sight; the game gets one from a template, new or used before, fills it and hands it over.
#pragma once

#include "engine/ui/VirtualScroll.h"

namespace engine {

class ListView;

// The side of a component that makes its object an item of a list. Templates carry it on their topmost node.
class ListItem {
public:
    virtual ~ListItem() = default;
    int itemIndex = -1;
    // Set by the game once it has prepared a new item; used ones keep it.
    bool initHandlerCalled = false;
    int userNumber1 = 0, userNumber2 = 0;  // free for the game

private:
    friend class ListView;
    struct ListRow* row_ = nullptr;
};

class ListView : public VirtualScroll {
    DESCRIBED(ListView)
public:
    ListView();
    ~ListView() override;

    // Named objects, each with a ListItem; the list switches them off.
    std::vector<Ref<SceneObject>> templates;
    RectTransform* FindTemplate(std::string_view name) const;

    using Provider = std::function<ListItem*(int index)>;
    struct StartParams {
        float expectedItemSize = 0;  // of items that were never in sight; 0: that of the first template
    };
    // May be called before the list has started. A provider that gives none leaves a gap.
    void Init(int count, Provider provider, const StartParams* start = nullptr);
    // Keeps the place as far as the new length allows, or goes to the start.
    void SetItemCount(int count, bool resetPosition = true);
    void RefreshAllShown();
    // Puts the item to the start of the area, or that many units after it.
    void MoveToIndex(int index, float offset = 0);
    // For providers: an active item of the template of that name. Throws ArgumentError for names that no template has.
    ListItem* NewItem(std::string_view templateName);
    // The template was rebuilt: items made from it before are dropped, those in sight are asked for again.
    void OnTemplateChanged(std::string_view name);

    int ShownCount() const { return ShownTotal(); }
    ListItem* GetShown(int index) const;         // by its index in the list
    ListItem* GetShownByOrder(int order) const;  // the first in sight is 0
    float ItemSize(const ListItem& item) const;
    // In the area: y is 0 at its upper edge and grows upwards, x is 0 at its left edge.
    enum class Corner { TopLeft, BottomLeft };
    Vec2 ItemCorner(const ListItem& item, Corner corner) const;
    float ViewportWidth() const { return GetViewport().Width(); }

    std::function<void()> onDragging, onDragEnd;

    void OnDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;

protected:
    ShownItem* Bring(int index) override;
    void Release(ShownItem& item) override;
    void RestReleased() override;
    // An item that just touches the edge stays, so that a header pinned there knows what it covers.
    float Margin() const override { return 1; }
    float ExpectedSize() const override;

private:
    std::vector<std::unique_ptr<ListRow>> rows_;
    std::vector<ListRow*> free_;
    std::vector<ListRow*> handedOut_;  // to the provider, in this call
    Provider provider_;
    float expectedSize_ = 0;
    int bringing_ = -1;
};

}  // namespace engine
