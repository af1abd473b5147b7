// A row of the filter panel: a name with an icon or a dot of its colour, and a tick.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/dressup/FilterElementViewModel.h"
#include "ui/list/TreeElementView.h"

class FilterElementView : public TreeElementView<FilterElementViewModel> {
    DESCRIBED(FilterElementView)
public:
    engine::Ref<engine::Text> Name;
    engine::Ref<engine::Image> ImageIcon, ColorIcon;
    engine::Ref<engine::SceneObject> ColorEdge;  // without it white is no colour on a white page
    engine::Color GreyColor;                     // of categories' icons
    engine::Ref<engine::Button> SelectBtn;
    engine::Ref<engine::Image> SelectImage;

    using TreeElementView::SetItemData;
    void SetItemData(std::shared_ptr<FilterElementViewModel> itemData, int headerIndex, int itemIndex) override;

private:
    void ShowIcon(const FilterElementViewModel& row);
};
