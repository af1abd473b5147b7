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
    // The next page. After an empty one the grid doesn't ask again until it gets a new list.
    std::function<std::vector<std::shared_ptr<TVM>>()> FetchMore;

    void SetItems(std::vector<std::shared_ptr<TVM>> items) override {
        source_.Restart();
        Base::SetItems(std::move(items));
    }
    void OnUpdate() override {
        Base::OnUpdate();
        if (!this->IsInitialised() || !FetchMore) return;
        const FetchParams& params = this->Parameters;
        if (!source_.Wants(this->Data().Count(), this->LastVisibleCell(), params.preFetchedItemsCount,
                           params.totalCapacity)) {
            return;
        }
        auto page = FetchMore();
        source_.Got(page.size());
        this->AddItemsAt(this->Data().Count(), page);
    }

protected:
    void UpdateCellViewsHolder(ElementCellHolder<T>& cell) override { this->Show(cell); }

private:
    engine::PageSource source_;
};
