// The icons by which products are chosen, in groups with a title each: categories, accessories, brands. Every group
// begins in a row of its own, below the row with its title.
#pragma once

#include "engine/ui/GridAdapter.h"
#include "engine/ui/LayoutGroups.h"
#include "ui/widget/BasicIconElementView.h"

struct MyGridParams : engine::GridParams {
    DESCRIBED(MyGridParams)
    float _HeaderSize = 50;
    float HeaderSize() const { return _HeaderSize; }
};

struct MyCellViewsHolder : engine::CellViewsHolder {
    engine::Ref<BasicIconElementView> View;
    void CollectViews() override;
    // Cells that only fill a row up take no room.
    void UpdateViews(const std::shared_ptr<BasicIconElementViewModel>& model, const MyGridParams& parameters);
    void SetVisible(bool enabled);
};

struct MyCellGroupViewsHolder : engine::CellGroupViewsHolder {
    engine::Ref<engine::ContentSizeFitter> contentSizeFitterComponent;
    engine::Ref<BasicHeaderView> View;
    void CollectViews() override;
    void ShowHeader(const BasicHeaderViewModel& vm);
    void ClearHeader();
};

class DressupCategoryListAdapter : public engine::GridAdapter<MyGridParams, MyCellViewsHolder, MyCellGroupViewsHolder> {
public:
    using Icons = std::vector<std::shared_ptr<BasicIconElementViewModel>>;
    using Categories = std::vector<std::shared_ptr<BasicHeaderViewModel>>;

    std::string TitleAbove;  // the panel's, right above: the first group doesn't repeat it
    Icons Data;              // as they are shown: with those that fill up the rows
    void ResetData(Categories categories);
    void Refresh(bool endFixed = false, bool keepVelocity = false) override;
    // `perRow` cells for each title, then the icons of its group and what completes their last row.
    static Icons Flatten(const Categories& categories, int perRow);

protected:
    void UpdateCellViewsHolder(MyCellViewsHolder& cell) override;
    void UpdateCellGroup(MyCellGroupViewsHolder& row) override;
    void OnCellsPerRowChanged() override { ResetData(_Categories); }

private:
    Categories _Categories;
};
