// Fills a SimpleListView: the elements are few, and each gets a view of its own. Items come in from nothing, so their
// template needs the effect "Pop", which lets them grow.
#pragma once

#include "ui/list/SimpleListView.h"
#include "ui/list/UICollectionView.h"

template <class TView, class TViewModel>
class SimpleListViewHandler {
public:
    using ViewModelList = std::vector<std::shared_ptr<TViewModel>>;

    void InitListView(SimpleListView& listView, const ViewModelList& viewModelList) {
        listView_ = &listView;
        SetNewItemList(viewModelList);
    }
    void SetNewItemList(const ViewModelList& list) {
        listView_->ResetListView();
        for (size_t i = 0; i < list.size(); ++i) {
            engine::SceneObject& item = engine::Instantiate(*listView_->Template, listView_->Content);
            item.GetTransform().SetLocalScale(engine::Vec3(0));
            item.SetActive(true);
            engine::Ref(item.GetComponent<TView>())->SetItemData(list[i], int(i));
        }
    }

private:
    engine::Ref<SimpleListView> listView_;
};
