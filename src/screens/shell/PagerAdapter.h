// Pages from side to side: the winners of a contest, the tutorial. The page that fills most of the area counts: one
// that she only drags a corner of into sight springs back.
#pragma once

#include "ui/list/ElementListAdapter.h"

template <class T, class TVM>
class PagerAdapter : public ElementListAdapter<T, TVM> {
public:
    std::function<void(int page)> OnPageChanged;

    void Clear() { this->ClearVisibleItems(); }
    bool IsPage(int page) const { return this->ViewsHolderIfVisible(page) != nullptr; }
    void ScrollToPage(int index, float dur = 0.7f) { this->SmoothScrollTo(index, dur, 0.5f, 0.5f, true); }

    void OnLateUpdate() override {
        ElementListAdapter<T, TVM>::OnLateUpdate();
        if (!this->Alive() || !this->IsInitialised() || this->ItemCount() == 0) return;
        if (int page = this->NearestIndex(); std::exchange(told_, page) != page && OnPageChanged) OnPageChanged(page);
    }

protected:
    void UpdateViewsHolder(ElementViewHolder<T>& holder) override {
        if (holder.itemIndex == told_) told_ = -1;  // it shows something else now
        this->Show(holder);
    }

private:
    int told_ = -1;
};
