// Shows elements in a grid and fetches the next page before the player reaches the end of what is loaded: the products
// of the dress-up screen, the store, the deals and the level-ups. See ElementAdapter.
#pragma once

#include "ui/list/ElementAdapter.h"
#include "ui/list/FetchParams.h"

template <class T>
struct ElementCellHolder : engine::CellViewsHolder {
    engine::Ref<T> View;
    void CollectViews() override {
        CellViewsHolder::CollectViews();
        View = Root<T>();
    }
};

template <class T, class TVM>
class PagedGridAdapter : public ElementAdapter<engine::GridAdapter<FetchParams, ElementCellHolder<T>>, TVM> {
    using Base = ElementAdapter<engine::GridAdapter<FetchParams, ElementCellHolder<T>>, TVM>;

public:
    // The next page. Asked in every frame at the end of what is loaded, so a source that has no more says so at once.
    std::function<std::vector<std::shared_ptr<TVM>>()> FetchMore;

    void OnUpdate() override {
        Base::OnUpdate();
        if (!this->IsInitialised() || !FetchMore) return;
        int loaded = this->Data().Count();
        if (this->Parameters.WantsMore(loaded, this->LastVisibleCell())) this->AddItemsAt(loaded, FetchMore());
    }

protected:
    void UpdateCellViewsHolder(ElementCellHolder<T>& cell) override { this->Show(cell); }
};
