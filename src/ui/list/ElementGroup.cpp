/*
 * Fits a row template to the list's width by cloning or removing cells, then spaces them evenly
 * and reports whether anything changed.
 */
#include "ui/list/ElementGroup.h"

using namespace engine;

void ElementGroup::Describe(TypeBuilder<ElementGroup>& type) {
    type.Base<Component>();
    FIELDS(mItemList);
}

void ElementGroup::Init() {
    for (auto& cell : mItemList) cell->Init();
}

// Needs at least one cell, as the first is both measure and model. At width 1000 with cells of
// 300, three fit, the spacing is 100 / 4 = 25, and they stand at 25, 350 and 675.
bool ElementGroup::Arrange(float width) {
    auto& row = RectOf(*this);
    float cellWidth = mItemList.at(0)->RectTransform().Width();
    // Cells that fill the row exactly shall not fall out of it by a rounding.
    size_t count = cellWidth > 0 ? std::max(1u, unsigned(width / cellWidth + 0.001f)) : 1;
    float spacing = std::max(0.f, (width - float(count) * cellWidth) / float(count + 1));

    // The size delta adds to the span of the anchors: fully stretched ones need 0, anchors at one
    // point the whole width.
    Vec2 size(width * (1 - (row.AnchorMax().x - row.AnchorMin().x)), row.SizeDelta().y);
    bool changed = mItemList.size() != count || row.SizeDelta() != size;
    row.SetSizeDelta(size);
    while (mItemList.size() < count) {
        SceneObject& cell = Instantiate(mItemList[0]->Owner(), &row);
        cell.GetTransform().SetLocalScale(Vec3(1));
        cell.GetTransform().SetLocalEuler(Vec3(0));
        mItemList.push_back(cell.GetComponent<ListItemView>());
    }
    while (mItemList.size() > count) {
        DestroyNow(&mItemList.back()->Owner());
        mItemList.pop_back();
    }
    float x = spacing;
    for (auto& cell : mItemList) {
        Vec2 place(x, 0);
        changed |= cell->RectTransform().AnchoredPosition() != place;
        cell->RectTransform().SetAnchoredPosition(place);
        x += cellWidth + spacing;
    }
    return changed;
}
