// Shows a tree in a list view: the contests by their state, the filters by their kind. A tap on a header opens or
// closes its group.
#pragma once

#include "engine/base/Log.h"
#include "ui/list/StickeyHeadHandler.h"
#include "ui/list/TreeElementView.h"

// Drives a list view from a TreeListDataHandler. The view asks Provide for a place, which the data
// handler resolves to a group, and the item becomes either its header or one of its children. A
// click on a header, in the list or pinned, reaches OnExpandClicked, which flips the group's
// record and recounts the list. InitListView has to come first, since the other calls use the list
// view and the data that it stores.
template <class THeaderView, class THeaderViewModel, class TElementView, class TElementViewModel>
class TreeListViewHandler : public engine::Living {
public:
    void InitListView(engine::ListView& listView, std::shared_ptr<TreeListDataHandler> treeListDataHandler,
                      std::string headerTemplateName, std::string elementTemplateName,
                      const engine::ListView::StartParams* initParam = nullptr) {
        if (!treeListDataHandler) throw engine::ArgumentNullError("treeListDataHandler");
        listView_ = &listView;
        treeListDataHandler_ = std::move(treeListDataHandler);
        headerTemplateName_ = std::move(headerTemplateName);
        elementTemplateName_ = std::move(elementTemplateName);
        listView.Init(
            treeListDataHandler_->GetTotalItemAndChildCount(),
            [self = engine::Ref(this)](int index) { return self ? self->Provide(index) : nullptr; }, initParam);
    }
    void SetTreeListDataHandler(std::shared_ptr<TreeListDataHandler> treeListDataHandler, bool resetPos) {
        // Checked before anything is replaced, so after the throw the old tree is still in place.
        if (!treeListDataHandler) throw engine::ArgumentNullError("treeListDataHandler");
        treeListDataHandler_ = std::move(treeListDataHandler);
        // The list goes first: the pinned header finds its group through the numbers on the items
        // shown, which have to belong to the new tree by then.
        Recount(resetPos);
        if (stickeyHead_) stickeyHead_->SetTreeListDataHandler(treeListDataHandler_);
    }
    void OnExpandClicked(THeaderViewModel& vm) {
        engine::Log::Line("OnExpandClicked");
        // The index is the one that the header view stored when it was shown; at -1, before that,
        // ToggleItemExpand does nothing.
        treeListDataHandler_->ToggleItemExpand(vm.TreeItemIndex());
        Recount(false);
    }
    // The header is one more of the kind, which the screen puts at the upper edge of the list.
    void AddStickeyHeadHandler(THeaderView& stickeyHeadItem) {
        // The pinned header holds its own pointer to the data, which is why SetTreeListDataHandler
        // has to pass a new one on.
        stickeyHead_ = std::make_unique<StickeyHeadHandler<THeaderView, THeaderViewModel>>(*listView_, stickeyHeadItem,
                                                                                           treeListDataHandler_);
        stickeyHead_->SetClickCallBack(ExpandClick());
    }

private:
    void Recount(bool resetPos) {
        listView_->SetItemCount(treeListDataHandler_->GetTotalItemAndChildCount(), resetPos);
        // After a toggle the same place can belong to another element, and an arrow turns only
        // when its header is bound again.
        listView_->RefreshAllShown();
    }
    engine::Action<THeaderViewModel&> ExpandClick() {
        return [self = engine::Ref(this)](THeaderViewModel& vm) {
            if (self) self->OnExpandClicked(vm);
        };
    }
    engine::ListItem* Provide(int index) {
        auto* record = treeListDataHandler_->QueryTreeItemByTotalIndex(index);
        int group = record ? record->mTreeItemIndex : -1;
        auto header = treeListDataHandler_->GetItemDataByIndex(group);
        if (!header) return nullptr;
        if (!record->IsChild(index)) {
            auto [item, view, isNew] = NewItem<TreeHeaderElementView<THeaderViewModel>>(headerTemplateName_, group, 0);
            // Once for each item is enough: the callback is given the view-model of the click, so
            // it serves whichever group the view shows later.
            if (isNew) view->SetClickCallBack(ExpandClick());
            view->SetItemData(ExpectViewModel<THeaderViewModel>(header), group, record->mIsExpand);
            return item;
        }
        // With a group whose header stands at place 4, place 5 is child 5 - 4 - 1 = 0.
        int childIndex = record->GetChildIndex(index);
        auto child = ExpectViewModel<TElementViewModel>(header->GetChild(childIndex));
        // Happens when the record counts more children than the header has, as between
        // RemoveTreeItem and SetItemChildCount.
        if (!child) return nullptr;
        auto [item, view, isNew] = NewItem<TreeElementView<TElementViewModel>>(elementTemplateName_, group, childIndex);
        if (isNew) view->Init();
        view->SetItemData(std::move(child), group, childIndex);
        return item;
    }
    template <class View>
    std::tuple<engine::ListItem*, View*, bool> NewItem(const std::string& templateName, int group, int childIndex) {
        engine::ListItem* item = listView_->NewItem(templateName);
        // StickeyHead reads this number to tell which group an item belongs to, so headers and
        // children both carry it.
        item->userNumber1 = group;
        item->userNumber2 = childIndex;
        // The last value is true only the first time that the item is handed out. An item of
        // another view class throws std::bad_cast.
        return {item, &dynamic_cast<View&>(*item), !std::exchange(item->initHandlerCalled, true)};
    }

    engine::Ref<engine::ListView> listView_;
    std::shared_ptr<TreeListDataHandler> treeListDataHandler_;
    std::string headerTemplateName_, elementTemplateName_;
    std::unique_ptr<StickeyHeadHandler<THeaderView, THeaderViewModel>> stickeyHead_;
};
