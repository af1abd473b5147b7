// Shows elements one below or beside the other: rewards, prizes, careers, category icons. See ElementAdapter.
#pragma once

#include "ui/list/ElementAdapter.h"

template <class T>
struct ElementViewHolder : engine::ViewsHolder {
    engine::Ref<T> View;
    void CollectViews() override { View = Root<T>(); }
};

template <class T, class TVM>
class ElementListAdapter : public ElementAdapter<engine::ListAdapter<engine::ListParams, ElementViewHolder<T>>, TVM> {
protected:
    void UpdateViewsHolder(ElementViewHolder<T>& holder) override { this->Show(holder); }
};
