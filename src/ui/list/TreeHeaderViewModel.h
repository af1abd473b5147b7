// A group of a tree: its title and what belongs to it. The contests that run, the ones that are over; the colours of
// the filter.
#pragma once

#include "ui/list/TreeElementViewModel.h"

class TreeHeaderViewModel : public UICollectionViewModel {
public:
    using Children = std::vector<std::shared_ptr<TreeElementViewModel>>;

    Children mChildItemDataList;
    engine::Action<TreeHeaderViewModel&> OnHeaderClicked;  // the player opens or closes it
    std::string DisplayName;

    int TreeItemIndex() const { return mTreeItemIndex_; }  // -1 before it was shown
    void SetTreeItemIndex(int index) { mTreeItemIndex_ = index; }

    int ChildCount() const { return int(mChildItemDataList.size()); }
    void AddChild(std::shared_ptr<TreeElementViewModel> child) { mChildItemDataList.push_back(std::move(child)); }
    void AddChild(const Children& list) {
        mChildItemDataList.insert(mChildItemDataList.end(), list.begin(), list.end());
    }
    std::shared_ptr<TreeElementViewModel> GetChild(int index) const {
        return index >= 0 && index < ChildCount() ? mChildItemDataList[size_t(index)] : nullptr;
    }
    void SetChild(int index, std::shared_ptr<TreeElementViewModel> vm) {
        mChildItemDataList.at(size_t(index)) = std::move(vm);
    }
    void RemoveChild(int index) {
        if (index >= 0 && index < ChildCount()) mChildItemDataList.erase(mChildItemDataList.begin() + index);
    }
    Children& GetAllElements() { return mChildItemDataList; }

private:
    int mTreeItemIndex_ = -1;
};
