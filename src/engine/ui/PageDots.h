// A row of dots below a pager: one for each page, the current one in its own colour and wider.
#pragma once

#include "engine/ui/Graphic.h"

namespace engine {

class VirtualScroll;

class PageDots : public Graphic {
    DESCRIBED(PageDots)
public:
    // The pager that it follows; the list above it in the tree where none is set.
    Ref<VirtualScroll> list;
    Color currentColor;
    float dotSize = 16, gap = 16;

    int PageCount() const { return count_; }
    void SetPageCount(int count);

    void Paint(const Painter& painter) const override;
    void OnStart() override;
    void OnDestroyed() override;

protected:
    void Measure(Axis axis, LayoutSize& size) const override;

private:
    void Moved();
    int count_ = 0;
    float place_ = 0;  // between the pages
};

}  // namespace engine
