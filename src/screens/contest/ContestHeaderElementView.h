// The title above a group of the contest hub. A group without a title has no header.
#pragma once

#include "ui/list/TreeHeaderElementView.h"

class ContestHeaderElementViewModel : public TreeHeaderViewModel {
public:
    std::string Title;
};

class ContestHeaderElementView : public TreeHeaderElementView<ContestHeaderElementViewModel> {
    DESCRIBED(ContestHeaderElementView)
public:
    engine::Ref<engine::RectTransform> RT;

    void Init() override;
    using TreeHeaderElementView::SetItemData;
    void SetItemData(std::shared_ptr<ContestHeaderElementViewModel> vm, int treeItemIndex, bool isExpand) override;

private:
    std::optional<engine::Vec2> cachedSize_;  // as designed
};
