// Shows elements in rows of a list view: what the avatar wears, the looks in a profile. The row's template holds an
// ElementGroup; as many cells stand in a row as the list is wide.
#pragma once

#include "game/GameManager.h"
#include "engine/base/Errors.h"
#include "ui/list/ElementGroup.h"
#include "ui/list/ListHandler.h"
#include "ui/list/UICollectionView.h"

template <class TView, class TViewModel>
class GridListViewHandler : public ListHandler {
public:
    using ViewModelList = std::vector<std::shared_ptr<TViewModel>>;
    // Gets more elements and returns the whole list, old ones included.
    using FetchMoreData = std::function<ViewModelList()>;

    engine::Action<float> OnContentSizeChanged;  // after a new list was laid out

    void InitListView(engine::ListView& listView, std::string templateName, ViewModelList viewModelList,
                      FetchMoreData fetchData = nullptr, const engine::ListView::StartParams* initParam = nullptr) {
        Start(listView, std::move(templateName));
        viewModelList_ = std::move(viewModelList);
        fetchMore_ = std::move(fetchData);
        Restart(viewModelList_.size());
        engine::Ref self(this);
        listView.Init(
            RowCount(), [self](int row) { return self ? self->ProvideRow(row) : nullptr; }, initParam);
        listView.onDragging = [self] {
            if (self) self->Fetch();
        };
        listView.onDragEnd = nullptr;
        OnViewPortSizeChanged(false);
    }
    // The list is as wide as it will be: fits the rows into it.
    void OnViewPortSizeChanged(bool resetPos) {
        engine::RectTransform* row = listView_->FindTemplate(templateName_);
        auto* group = row ? row->GetComponent<ElementGroup>() : nullptr;
        if (!group) throw engine::InvalidOperationError("The list has no rows '" + templateName_ + "'.");
        bool changed = group->Arrange(listView_->ViewportWidth());
        itemCountPerRow_ = int(group->mItemList.size());
        if (changed) {
            listView_->OnTemplateChanged(templateName_);
        } else {
            listView_->RefreshAllShown();
        }
        listView_->SetItemCount(RowCount(), resetPos);
    }
    void SetNewItemList(ViewModelList list) {
        viewModelList_ = std::move(list);
        Restart(viewModelList_.size());
        OnViewPortSizeChanged(false);
        if (!OnContentSizeChanged) return;
        GameManager::Instance->DelayFrame(2, [self = engine::Ref(this)] {
            if (self) self->OnContentSizeChanged(self->ContentSize());
        });
    }
    float ContentSize() const { return listView_->ContentSize(); }
    // Puts the row with the element to the start of the area.
    void JumpTo(int itemIndex) { listView_->MoveToIndex(std::max(0, itemIndex) / itemCountPerRow_); }

private:
    int RowCount() const { return (int(viewModelList_.size()) + itemCountPerRow_ - 1) / itemCountPerRow_; }
    engine::ListItem* ProvideRow(int row) {
        if (row < 0) return nullptr;
        engine::ListItem* item = listView_->NewItem(templateName_);
        auto& group = dynamic_cast<ElementGroup&>(*item);
        if (!std::exchange(item->initHandlerCalled, true)) group.Init();
        size_t index = size_t(row) * size_t(itemCountPerRow_);
        for (auto& cell : group.mItemList) {
            auto itemData = index < viewModelList_.size() ? viewModelList_[index] : nullptr;
            cell->Owner().SetActive(itemData != nullptr);
            if (itemData) dynamic_cast<TView&>(*cell).SetItemData(std::move(itemData), int(index));
            ++index;
        }
        return item;
    }
    void Fetch() {
        if (!fetchMore_ || !NeedsMore()) return;
        viewModelList_ = fetchMore_();
        Fetched(viewModelList_.size());
        listView_->SetItemCount(RowCount(), false);
        RefreshAllShownItem();  // the row that was the last may have had room for more
    }

    int itemCountPerRow_ = 2;
    ViewModelList viewModelList_;
    FetchMoreData fetchMore_;
};
