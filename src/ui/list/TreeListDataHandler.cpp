/*
 * Lays the groups of a tree out as one run of places. Init and Addheader keep a header in
 * headerList_ and a record at the same index in elementList_, which holds the child count, the
 * open state and the range of places. Changes only set isDirty_; the ranges are worked out again
 * when the total or a place is next asked for.
 */
#include "ui/list/TreeListDataHandler.h"

#include "engine/base/Common.h"

void TreeListDataHandler::Init(Headers headerList, bool expanded) {
    headerList_ = std::move(headerList);
    elementList_.clear();
    // Needed even when there are no headers: the records were just freed, and UpdateIndexes then
    // drops lastQueryResult_, which may point to one.
    isDirty_ = true;
    for (auto& header : headerList_) AddTreeItem(header->ChildCount(), expanded);
}
void TreeListDataHandler::Addheader(std::shared_ptr<TreeHeaderViewModel> header, bool expanded) {
    // Comes first, because the header is moved away in the next step.
    AddTreeItem(header->ChildCount(), expanded);
    headerList_.push_back(std::move(header));
}
void TreeListDataHandler::AddTreeItem(int count, bool isExpand) {
    auto record = std::make_shared<TreeElementViewModel>();
    record->mTreeItemIndex = int(elementList_.size());
    record->mChildCount = count;
    record->mIsExpand = isExpand;
    elementList_.push_back(std::move(record));
    isDirty_ = true;
}

void TreeListDataHandler::SetItemChildCount(int treeIndex, int count) {
    auto* record = GetTreeItem(treeIndex);
    if (!record || !GetItemDataByIndex(treeIndex)) return;
    record->mChildCount = count;
    isDirty_ = true;
}
void TreeListDataHandler::RemoveTreeItem(int headIndex, int index) {
    if (auto header = GetItemDataByIndex(headIndex)) header->RemoveChild(index);
    isDirty_ = true;
}
void TreeListDataHandler::ToggleItemExpand(int treeIndex) {
    auto* record = GetTreeItem(treeIndex);
    if (!record) return;
    record->mIsExpand = !record->mIsExpand;
    isDirty_ = true;
}

bool TreeListDataHandler::IsTreeItemExpand(int treeIndex) const {
    auto* record = GetTreeItem(treeIndex);
    return record && record->mIsExpand;
}
TreeElementViewModel* TreeListDataHandler::GetTreeItem(int treeIndex) const {
    return treeIndex >= 0 && treeIndex < int(elementList_.size()) ? elementList_[size_t(treeIndex)].get() : nullptr;
}
std::shared_ptr<TreeHeaderViewModel> TreeListDataHandler::GetItemDataByIndex(int index) const {
    return index >= 0 && index < int(headerList_.size()) ? headerList_[size_t(index)] : nullptr;
}

void TreeListDataHandler::UpdateIndexes() {
    if (!isDirty_) return;
    isDirty_ = false;
    lastQueryResult_ = nullptr;
    int next = 0;
    for (auto& record : elementList_) {
        record->mBeginIndex = next;
        // A closed group ends at its header. With 3 children open and then 2 children closed, the
        // ranges are 0 to 3 and 4 to 4, and the total is 5.
        record->mEndIndex = next + (record->mIsExpand ? record->mChildCount : 0);
        next = record->mEndIndex + 1;
    }
}
int TreeListDataHandler::GetTotalItemAndChildCount() {
    UpdateIndexes();
    return elementList_.empty() ? 0 : elementList_.back()->mEndIndex + 1;
}
TreeElementViewModel* TreeListDataHandler::QueryTreeItemByTotalIndex(int totalIndex) {
    // Asking for the total also brings the ranges up to date, which the lines below depend on.
    if (totalIndex < 0 || totalIndex >= GetTotalItemAndChildCount()) return nullptr;
    if (!lastQueryResult_ || totalIndex < lastQueryResult_->mBeginIndex || totalIndex > lastQueryResult_->mEndIndex) {
        auto endsBefore = [](auto& record, int index) { return record->mEndIndex < index; };
        // The ends ascend, so the first record that does not end before the index holds it. With
        // ends 3 and 4, index 4 passes over the first and finds the second. The check above
        // ensures that there is one.
        lastQueryResult_ = std::lower_bound(elementList_.begin(), elementList_.end(), totalIndex, endsBefore)->get();
    }
    return lastQueryResult_;
}
