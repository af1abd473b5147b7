// The data that a list adapter shows. It keeps a list of its own, so a screen may go on with the one that it gave;
// every change tells the adapter, which keeps its speed.
#pragma once

#include <algorithm>

#include "engine/ui/ListAdapter.h"

namespace engine {

template <class T>
class DataList {
public:
    explicit DataList(ListAdapterBase& adapter) : adapter_(&adapter) {}
    DataList(const DataList&) = delete;

    int Count() const { return int(items_.size()); }
    const T& operator[](int index) const { return items_.at(size_t(index)); }
    T& operator[](int index) { return items_.at(size_t(index)); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

    // Shows the new items from their start.
    void Reset(std::vector<T> items) {
        items_ = std::move(items);
        adapter_->ResetItems(Count(), true);
    }
    void Insert(int index, const std::vector<T>& items, bool endFixed = false) {
        if (items.empty()) return;
        index = std::clamp(index, 0, Count());
        items_.insert(items_.begin() + index, items.begin(), items.end());
        adapter_->InsertItems(index, int(items.size()), endFixed, true);
    }
    void Append(const std::vector<T>& items, bool endFixed = false) { Insert(Count(), items, endFixed); }
    void Append(T item, bool endFixed = false) { Insert(Count(), std::vector<T>{std::move(item)}, endFixed); }
    void Remove(int index, int count, bool endFixed = false) {
        index = std::clamp(index, 0, Count());
        count = std::clamp(count, 0, Count() - index);
        if (!count) return;
        items_.erase(items_.begin() + index, items_.begin() + index + count);
        adapter_->RemoveItems(index, count, endFixed, true);
    }
    // Items were changed in place.
    void NotifyChanged(bool endFixed = false) { adapter_->Refresh(endFixed, true); }

private:
    ListAdapterBase* adapter_;
    std::vector<T> items_;
};

}  // namespace engine
