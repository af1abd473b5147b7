// The cell of a product. It is used again and again while the player scrolls, and never shows another product's
// picture.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "screens/dressup/DressupElementViewModel.h"
#include "ui/list/UICollectionView.h"
#include "ui/widget/BubbleText.h"

// SetItemData is the way in: it may be called many times on one cell, with another product or with
// none. UpdateUI, OnProgressChanged and OnBubbleChanged are then run by the bindings.
class DressupElementView : public UICollectionView<DressupElementViewModel> {
    DESCRIBED(DressupElementView)
public:
    // Tints the background and the buy button while the product is marked as worn; otherwise both
    // are white.
    engine::Color EquippedColor;
    engine::Ref<engine::Image> Background;
    engine::Ref<engine::Text> ProductName;
    engine::Ref<engine::Image> Icon;
    engine::Ref<engine::SceneObject> LoadingIcon;
    // WearingBuyBtn appears only together with BuyBtn, when the product is also marked as worn.
    // Both lead to the same handler in the model.
    engine::Ref<engine::Button> WearBtn, BuyBtn, WearingBuyBtn;
    // Position last given to SetItemData; -1 before the first call.
    int Index = -1;
    int ProductId = 0;
    engine::Ref<engine::Text> ProductIdText;  // for testers
    engine::Ref<engine::Text> BrandName, Cost, SeasonText;
    engine::Ref<engine::Image> ProductBookmark;
    engine::Ref<engine::Button> BookmarkBtn;
    engine::Ref<engine::Image> CurrencyIcon;
    engine::Ref<engine::ProgressBar> ProgressBar;
    engine::Ref<engine::Image> ProductNewFlag;
    engine::Ref<engine::Text> ProductNewFlagText;
    engine::Ref<engine::Image> ProductOwnedFlag;
    engine::Ref<engine::Text> ProductOwnedFlagText;
    engine::Ref<::BubbleText> BubbleText;
    engine::Ref<engine::SceneObject> WornFrame;  // around what she wears

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<DressupElementViewModel> itemData, int itemIndex) override;
    // Requires a view model that is not null.
    void ApplyBindings();

private:
    void ShowBookmark();
    void ShowPicture(const std::string& path);
    void UpdateUI();
    void OnProgressChanged();
    void OnBubbleChanged(bool show);
    void ShowTakeOffBubbleAgain();
};
