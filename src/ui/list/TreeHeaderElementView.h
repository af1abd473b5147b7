// The header of a tree's group. Its toggle opens and closes the group; an arrow shows which it is.
#pragma once

#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "ui/list/TreeHeaderViewModel.h"
#include "ui/list/UICollectionView.h"

// Shows the title of a group and whether it is open, and reports its toggle. A change of the
// toggle calls the view-model's OnHeaderClicked first, then OnExpandClicked, which
// SetClickCallBack replaces. The view keeps no open state: the arrow turns when SetItemData or
// SetExpand is told the state.
template <class TViewModel>
class TreeHeaderElementView : public UICollectionView<TViewModel> {
public:
    using Described = TreeHeaderElementView;
    static void Describe(engine::TypeBuilder<TreeHeaderElementView>& type) {
        type.template Base<UICollectionView<TViewModel>>();
        FIELDS(ExpandToggle, Title, mArrow);
    }
    engine::Ref<engine::Toggle> ExpandToggle;
    engine::Ref<engine::Text> Title;
    engine::Ref<engine::SceneObject> mArrow;
    engine::Action<TViewModel&> OnExpandClicked;
    int TreeItemIndex = -1;

    void FinishInit() override {
        UICollectionView<TViewModel>::FinishInit();
        if (!ExpandToggle) return;
        // The toggle's own value is ignored. The view-model is looked up at the time of the click,
        // because the view may show another group by then.
        ExpandToggle->onValueChanged += [this](bool) {
            auto viewModel = this->ViewModel();
            if (!viewModel) return;
            viewModel->OnHeaderClicked(*viewModel);
            OnExpandClicked(*viewModel);
        };
    }
    using UICollectionView<TViewModel>::SetItemData;
    void SetItemData(std::shared_ptr<TViewModel> vm, int treeItemIndex, bool mIsExpand) override {
        SetItemData(vm, treeItemIndex);
        TreeItemIndex = treeItemIndex;
        if (!vm) return;
        // Lets a click name its group later: TreeListViewHandler toggles the record at this index.
        vm->SetTreeItemIndex(treeItemIndex);
        Title->SetText(vm->DisplayName);
        SetExpand(mIsExpand);
    }
    void SetExpand(bool expand) {
        if (mArrow) mArrow->GetTransform().SetLocalEuler({0, 0, expand ? 90 : 180});
    }
    void SetClickCallBack(engine::Action<TViewModel&> callback) override { OnExpandClicked = std::move(callback); }
};
