// An icon to choose by, with its name below: a category, a brand or a currency, in grids and lists of several screens.
#pragma once

#include "core/util/ImageExtensions.h"
#include "data/FilterTag.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "ui/list/UICollectionView.h"
#include "ui/widget/BasicHeaderView.h"

class CategoryHighlightViewModel;

class BasicIconElementViewModel : public UICollectionViewModel {
public:
    // Grids that group their icons fill rows up with cells that show nothing.
    enum class CellType { VALID = 0, FOR_ROW_COMPLETION, IN_ROW_SEPARATING_CATEGORIES };

    FilterTag Tag = FilterTag::None;
    std::string IconName;  // a sprite of the main atlas, or the path or address of a picture
    std::string ItemName;
    int Id = 0;
    PROPERTY(Selected, bool)
    engine::Action<BasicIconElementViewModel&> OnBtnClicked;
    bool AdjustRatio = false;
    engine::Ref<BasicHeaderViewModel> parentCategory;  // the group that it stands in
    CellType Type = CellType::VALID;

    void OnButtonClicked();
};

class BasicIconElementView : public UICollectionView<BasicIconElementViewModel> {
    DESCRIBED(BasicIconElementView)
public:
    engine::Ref<engine::Text> Name;
    engine::Ref<engine::Image> Icon;
    engine::Ref<engine::Button> Btn;
    int Index = -1;
    std::string IconPath;
    engine::Ref<engine::RectTransform> HighlightTarget;  // what the tutorial frames
    // Loaded pictures get this side as long as the target's, or as the icon's own where there is no target.
    CoreExtensions::ImageAnchor ImageAnchor = CoreExtensions::ImageAnchor::HEIGHT;
    float DefaultLength = 0;
    engine::Ref<engine::RectTransform> DefaultLengthTarget;
    engine::Ref<engine::Image> SelectedImage;  // may be none

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<BasicIconElementViewModel> itemData, int itemIndex) override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void BindHighlight(const BasicIconElementViewModel& icon);
    void ShowIcon(BasicIconElementViewModel& icon);
    void RemoveHighlight();
    void OnClicked();
};
