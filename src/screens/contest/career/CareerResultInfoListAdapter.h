// A plain list of results without content of their own yet.
#pragma once

#include "engine/ui/DataList.h"
#include "engine/ui/ListAdapter.h"

struct MyListItemModel {};
struct MyListItemViewsHolder : engine::ViewsHolder {};

class CareerResultInfoListAdapter : public engine::ListAdapter<engine::ListParams, MyListItemViewsHolder> {
public:
    engine::DataList<MyListItemModel> Data{*this};

    void SetItems(std::vector<MyListItemModel> items) { Data.Reset(std::move(items)); }
    void AddItemsAt(int index, const std::vector<MyListItemModel>& items) { Data.Insert(index, items); }
    void RemoveItemsFrom(int index, int count) { Data.Remove(index, count); }
    void RetrieveDataAndUpdate(int count);  // adds that many after a moment

protected:
    void UpdateViewsHolder(MyListItemViewsHolder&) override {}
};
