// What all adapters of elements offer their screens, whether they show a list or a grid. Each list of the game is a
// class of its own, so that its template can name it:
//
//   class VoteRewardListAdapter : public ElementListAdapter<VoteRewardElementView, VoteRewardElementViewModel> {};
//
//   Rewards->InitAdapter([this] { Rewards->SetItems(ViewModel()->Rewards); });        in FinishInit
#pragma once

#include "engine/ui/DataList.h"
#include "ui/list/UICollectionView.h"

template <class Base, class TVM>
class ElementAdapter : public Base {
public:
    const engine::DataList<std::shared_ptr<TVM>>& Data() const { return data_; }

    // The first action given runs as soon as the list is ready; others are ignored.
    void InitAdapter(engine::Action<> initAction) {
        if (std::exchange(initCalled_, true)) return;
        if (this->IsInitialised()) {
            initAction();
        } else {
            this->initialised += std::move(initAction);
        }
    }
    virtual void SetItems(std::vector<std::shared_ptr<TVM>> items) { data_.Reset(std::move(items)); }
    void AddItemsAt(int index, const std::vector<std::shared_ptr<TVM>>& items) { data_.Insert(index, items); }
    void RemoveItemsFrom(int index, int count) { data_.Remove(index, count); }
    void AddOneItemAtEnd(std::shared_ptr<TVM> item) { data_.Append(std::move(item)); }

protected:
    void Show(auto& holder) { holder.View->SetItemData(data_[holder.itemIndex], holder.itemIndex); }

private:
    engine::DataList<std::shared_ptr<TVM>> data_{*this};
    bool initCalled_ = false;
};
