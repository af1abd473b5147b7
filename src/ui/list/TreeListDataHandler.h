// The groups of a tree as the one list that is shown: each header, followed by its children while the group is open.
// Tells for any place in that list which group it belongs to. Screens make a new one whenever their groups change.
#pragma once

#include "ui/list/TreeHeaderViewModel.h"

class TreeListDataHandler {
public:
    using Headers = std::vector<std::shared_ptr<TreeHeaderViewModel>>;

    void Init(Headers headerList, bool expanded);
    void Addheader(std::shared_ptr<TreeHeaderViewModel> header, bool expanded);
    void AddTreeItem(int count, bool isExpand);
    void SetItemChildCount(int treeIndex, int count);
    // Takes the child out of its group; SetItemChildCount takes its place out of the list.
    void RemoveTreeItem(int headIndex, int index);
    void ToggleItemExpand(int treeIndex);

    bool IsTreeItemExpand(int treeIndex) const;
    // None outside the groups.
    TreeElementViewModel* GetTreeItem(int treeIndex) const;
    std::shared_ptr<TreeHeaderViewModel> GetItemDataByIndex(int index) const;

    int GetTotalItemAndChildCount();
    // The group that the place in the list belongs to; none beyond the list.
    TreeElementViewModel* QueryTreeItemByTotalIndex(int totalIndex);

private:
    void UpdateIndexes();

    Headers headerList_;
    std::vector<std::shared_ptr<TreeElementViewModel>> elementList_;  // one for each group
    TreeElementViewModel* lastQueryResult_ = nullptr;                 // lists ask for one place after the other
    bool isDirty_ = true;
};
