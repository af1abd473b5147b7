// Keeps the header of the group that scrolls by pinned to the upper edge of its tree, until the next group pushes it
// out. The pinned header stands at the origin of its parent, which the screen's template puts there.
#pragma once

#include "ui/list/TreeHeaderElementView.h"
#include "ui/list/TreeListDataHandler.h"

class StickeyHead : public engine::Living {
public:
    // The tree shows other groups now.
    void SetTreeListDataHandler(std::shared_ptr<TreeListDataHandler> treeListDataHandler);

protected:
    StickeyHead(engine::ListView& listView, ListItemView& stickeyHeadItem,
                std::shared_ptr<TreeListDataHandler> treeListDataHandler);
    virtual ~StickeyHead() = default;
    void UpdatePlace();
    virtual void Fill(std::shared_ptr<TreeHeaderViewModel> header, int group, bool expanded) = 0;

private:
    engine::Ref<engine::ListView> listView_;
    engine::Ref<ListItemView> item_;
    std::shared_ptr<TreeListDataHandler> treeListDataHandler_;
    float height_;
    int group_ = -1;  // that it was filled for
};

template <class THeaderView, class THeaderViewModel>
class StickeyHeadHandler final : public StickeyHead {
public:
    StickeyHeadHandler(engine::ListView& listView, THeaderView& stickeyHeadItem,
                       std::shared_ptr<TreeListDataHandler> treeListDataHandler)
        : StickeyHead(listView, stickeyHeadItem, std::move(treeListDataHandler)), view_(&stickeyHeadItem) {
        UpdatePlace();
    }
    void SetClickCallBack(engine::Action<THeaderViewModel&> callback) { view_->SetClickCallBack(std::move(callback)); }

private:
    void Fill(std::shared_ptr<TreeHeaderViewModel> header, int group, bool expanded) override {
        view_->SetItemData(ExpectViewModel<THeaderViewModel>(header), group, expanded);
    }
    engine::Ref<TreeHeaderElementView<THeaderViewModel>> view_;
};
