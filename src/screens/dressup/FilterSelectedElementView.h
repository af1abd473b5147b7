// The chip of a chosen criterion above the groups of the filter panel. A tap takes the choice back.
#pragma once

#include "data/FilterTag.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroups.h"
#include "engine/ui/Text.h"
#include "ui/list/TreeElementView.h"

class FilterSelectedElementViewModel : public TreeElementViewModel {
public:
    std::string DisplayName;
    FilterTag Tag = FilterTag::None;
    int Id = 0;
    engine::Action<FilterSelectedElementViewModel&> OnClicked;

    void OnBtnClicked() { OnClicked(*this); }
};

class FilterSelectedElementView : public TreeElementView<FilterSelectedElementViewModel> {
    DESCRIBED(FilterSelectedElementView)
public:
    engine::Ref<engine::Text> DisplayName;
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::HorizontalLayoutGroup> layout;  // what the chip holds
    engine::Ref<engine::RectTransform> layoutRT;
    engine::Action<> OnApplyFinish;  // the chip has its size

    using TreeElementView::SetItemData;
    void SetItemData(std::shared_ptr<FilterSelectedElementViewModel> itemData, engine::Action<> onFinish);
    void SetItemData(std::shared_ptr<FilterSelectedElementViewModel> itemData, int headerIndex, int itemIndex) override;
    void ApplyBindings();
};
