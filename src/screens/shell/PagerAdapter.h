// Pages from side to side: the winners of a contest, the tutorial. Only a page that is really seen is filled, so
// whoever is told of a page knows that the player looks at it.
#pragma once

#include "ui/list/ElementListAdapter.h"

template <class T, class TVM>
class PagerAdapter : public ElementListAdapter<T, TVM> {
public:
    std::function<void(int page)> OnPageChanged;

    void Clear() { this->ClearVisibleItems(); }
    bool IsPage(int page) const { return this->ViewsHolderIfVisible(page) != nullptr; }
    void ScrollToPage(int index, float dur = 0.7f) { this->SmoothScrollTo(index, dur, 0.5f, 0.5f, true); }

protected:
    void UpdateViewsHolder(ElementViewHolder<T>& holder) override {
        if (OnPageChanged) OnPageChanged(holder.itemIndex);
        this->Show(holder);
    }
};
