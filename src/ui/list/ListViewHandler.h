// Shows a list of elements in a list view: the inbox, the settings, the prizes of a contest. A screen keeps one for
// each of its lists:
//
//   letters_.InitListView(*ListView, "InBoxElementView", model.InBoxVMList);       in FinishInit
//   letters_.SetNewItemList(model.InBoxVMList, false);                             whenever it has changed
#pragma once

#include "ui/list/ListHandler.h"
#include "ui/list/UICollectionView.h"

// Keeps the elements and feeds them to a list view one place at a time. InitListView stores the
// list before it gives the view a count and a callback; from then on the view asks Provide for an
// item, which is bound to the element at that index. Dragging runs Fetch, whose completion
// replaces the whole list and sets the new count. SetNewItemList does the same from outside, and
// it needs InitListView to have run, because it uses the stored listView_.
template <class TView, class TViewModel>
class ListViewHandler : public ListHandler {
public:
    using ViewModelList = std::vector<std::shared_ptr<TViewModel>>;
    // Gets more elements and hands over the whole list, old ones included, at once or later.
    using FetchMoreData = std::function<void(std::function<void(ViewModelList)> completion)>;

    void InitListView(engine::ListView& listView, std::string templateName, ViewModelList viewModelList,
                      FetchMoreData fetchData = nullptr, const engine::ListView::StartParams* initParam = nullptr) {
        Start(listView, std::move(templateName));
        fetchMore_ = std::move(fetchData);
        viewModelList_ = std::move(viewModelList);
        Restart(viewModelList_.size());
        engine::Ref self(this);
        listView.Init(
            Count(), [self](int index) { return self ? self->Provide(index) : nullptr; }, initParam);
        // Made once and kept, so that a repeated InitListView removes this very action before
        // adding it again and a snap is not reported twice.
        if (!snapped_) {
            snapped_ = [self] {
                if (self) self->Snapped();
            };
        }
        listView.onNearestChanged.Remove(snapped_);
        listView.onNearestChanged += snapped_;
        listView.onDragging = [self] {
            if (self) self->Fetch();
        };
    }
    void SetNewItemList(ViewModelList list, bool reposition) {
        viewModelList_ = std::move(list);
        Restart(viewModelList_.size());
        listView_->SetItemCount(Count(), reposition);
    }
    void JumpTo(int index) { listView_->MoveToIndex(index); }
    // Told which item the list comes to rest at.
    void RegisterOnSnapChanged(engine::Action<int> callBack) { onSnapChanged_ = std::move(callBack); }
    std::shared_ptr<TViewModel> GetItemDataByIndex(int index) const {
        // An index outside the list gives null, which Provide passes on as "no item".
        return index >= 0 && index < Count() ? viewModelList_[size_t(index)] : nullptr;
    }
    static void SetElementWidth(engine::ListView& listView, std::string_view templateName, float width) {
        for (auto& one : listView.templates) {
            if (!one || one->name != templateName) continue;
            engine::RectTransform::From(*one)->SetSizeWithAnchors(engine::Axis::Horizontal, width);
        }
    }

private:
    int Count() const { return int(viewModelList_.size()); }
    engine::ListItem* Provide(int index) {
        auto itemData = GetItemDataByIndex(index);
        if (!itemData) return nullptr;
        engine::ListItem* item = listView_->NewItem(templateName_);
        // A template whose item is not a TView ends in std::bad_cast here.
        auto& view = dynamic_cast<TView&>(*item);
        // The exchange returns the old flag, so Init runs when an item is first handed out and is
        // skipped when it is used again.
        if (!std::exchange(item->initHandlerCalled, true)) view.Init();
        view.SetItemData(std::move(itemData), index);
        return item;
    }
    void Snapped() {
        int index = listView_->NearestIndex();
        // Places outside 0 to ItemCount() - 1, as in an empty list, are not reported.
        if (index >= 0 && index < listView_->ItemCount()) onSnapChanged_(index);
    }
    void Fetch() {
        if (!fetchMore_ || isFetching_ || !NeedsMore()) return;
        // Set before the call, since the completion may run at once: set afterwards, it would stay
        // true and block later fetches.
        isFetching_ = true;
        fetchMore_([self = engine::Ref(this)](ViewModelList list) {
            // The completion may come late, when the handler no longer exists.
            if (!self) return;
            self->viewModelList_ = std::move(list);
            self->Fetched(self->viewModelList_.size());
            self->listView_->SetItemCount(self->Count(), false);
            self->isFetching_ = false;
        });
    }

    ViewModelList viewModelList_;
    FetchMoreData fetchMore_;
    engine::Action<int> onSnapChanged_;
    engine::Action<> snapped_;
    bool isFetching_ = false;
};
