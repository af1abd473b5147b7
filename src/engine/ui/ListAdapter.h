// A long list over data: cells come from one template, and a holder knows the views of each. Feeds, pagers and strips
// derive from ListAdapter, product grids from GridAdapter. The data is given to a DataList, which tells the adapter.
//
//   class RowHolder : public ViewsHolder {
//       RowView* View = nullptr;
//       void CollectViews() override { View = Root<RowView>(); }
//   };
//   class InboxAdapter : public ListAdapter<ListParams, RowHolder> {
//       DataList<std::shared_ptr<Letter>> Data{*this};
//       void UpdateViewsHolder(RowHolder& holder) override { holder.View->Show(Data[holder.itemIndex]); }
//   };
#pragma once

#include "engine/ui/VirtualScroll.h"

namespace engine {

// The views of one living item.
struct ViewsHolder : ShownItem {
    // Makes the object from the template, switches it on and finds its views.
    void Init(const SceneObject& itemTemplate, Transform& parent, int index);
    // Finds the views below the root, once.
    virtual void CollectViews() {}
    template <class T>
    T* Root() const {
        return root ? root->template GetComponent<T>() : nullptr;
    }
};

// What a designer sets in the template.
struct ListParams {
    DESCRIBED(ListParams)
    Ref<SceneObject> itemTemplate;
    float defaultItemSize = 0;  // 0: that of the template
    bool useUnscaledTime = true;
    Ref<RectTransform> scrollbar;  // a pager's dots, for the screen that sizes them
};

class ListAdapterBase : public VirtualScroll {
    DESCRIBED(ListAdapterBase)
public:
    bool IsInitialised() const { return initialised_; }
    Event<> initialised;  // once, when its start hook has run

    // Everything is filled anew and shown from its start.
    virtual void ResetItems(int count, bool keepVelocity = false);
    // Only what the change touches is filled anew; what is in sight stays where it is.
    virtual void InsertItems(int index, int count, bool endFixed = false, bool keepVelocity = false);
    virtual void RemoveItems(int index, int count, bool endFixed = false, bool keepVelocity = false);
    // Fills what is in sight again.
    virtual void Refresh(bool endFixed = false, bool keepVelocity = false);
    void ClearVisibleItems();
    void ChangeItemSize(int index, float size);  // keeps the item's start where it is

    int VisibleItemsCount() const { return ShownTotal(); }
    // The first in sight is 0.
    ViewsHolder* VisibleItem(int order) const { return static_cast<ViewsHolder*>(ShownByOrder(order)); }
    ViewsHolder* ViewsHolderIfVisible(int itemIndex) const { return static_cast<ViewsHolder*>(ShownAt(itemIndex)); }

    // A subclass that has own work calls these first.
    void OnStart() override;
    void OnUpdate() override;

protected:
    virtual const ListParams& BaseParams() const = 0;
    virtual std::unique_ptr<ViewsHolder> MakeHolder(int itemIndex) = 0;
    virtual void FillHolder(ViewsHolder& holder) = 0;
    // Called while a holder is filled: its size is to be taken from its content before it is placed.
    void ScheduleTwinPass() { twinPass_ = true; }
    virtual void UpdateItemSizeOnTwinPass(ViewsHolder& holder);
    // Another size than the default one for items that were just added.
    virtual void CollectItemSizes(int /*index*/, int /*count*/) {}
    virtual void OnItemCountChanged(int /*before*/, int /*now*/) {}
    float ExpectedSize() const override;

    ShownItem* Bring(int index) override;
    void Release(ShownItem& item) override;
    void RestReleased() override;

private:
    std::vector<std::unique_ptr<ViewsHolder>> holders_;
    std::vector<ViewsHolder*> free_;
    bool initialised_ = false, twinPass_ = false;
};

template <class Params, class Holder>
class ListAdapter : public ListAdapterBase {
public:
    using Described = ListAdapter;
    static void Describe(TypeBuilder<ListAdapter>& type) {
        type.template Base<ListAdapterBase>().template Field<&ListAdapter::Parameters>("Parameters");
    }
    Params Parameters;
    Holder* GetVisible(int order) const { return static_cast<Holder*>(VisibleItem(order)); }
    Holder* GetIfVisible(int itemIndex) const { return static_cast<Holder*>(ViewsHolderIfVisible(itemIndex)); }

protected:
    virtual std::unique_ptr<Holder> CreateViewsHolder(int itemIndex) {
        auto holder = std::make_unique<Holder>();
        holder->Init(*Parameters.itemTemplate, *content, itemIndex);
        return holder;
    }
    virtual void UpdateViewsHolder(Holder& holder) = 0;

private:
    const ListParams& BaseParams() const final { return Parameters; }
    std::unique_ptr<ViewsHolder> MakeHolder(int itemIndex) final { return CreateViewsHolder(itemIndex); }
    void FillHolder(ViewsHolder& holder) final { UpdateViewsHolder(static_cast<Holder&>(holder)); }
};

}  // namespace engine
