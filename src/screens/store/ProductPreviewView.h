// The product preview: the avatar wears it at the left, the panel with its picture, price and the red button stands at
// the right. Fingers turn her, bring her closer and look her up and down.
//
//   Open<ProductPreviewView>([product](auto& preview) { preview.Init(product, true); });
#pragma once

#include "engine/run/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/dressup/DressupElementView.h"
#include "screens/store/ProductPreviewViewModel.h"
#include "ui/list/GridListViewHandler.h"
#include "ui/touch/UIDragDetector.h"
#include "ui/view/INormalView.h"
#include "ui/view/UIView.h"
#include "ui/widget/CurrencyDisplayView.h"

class OrthographicCameraSetup;

class ProductPreviewView : public UIView<ProductPreviewViewModel>, public INormalView {
    DESCRIBED(ProductPreviewView)
public:
    engine::Ref<engine::RectTransform> Positioner, ExpandBtnImage;
    engine::Ref<engine::Button> ExpandBtn, ZoomBtn, BookmarkBtn, BuyBtn, WatcdAdBtn, BackBtn;
    engine::Ref<engine::SceneObject> ToolLayout, SingleProductLayout, MultiProductLayout, NewTag;
    engine::Ref<engine::ListView> ProductListView;
    engine::Ref<engine::RawImage> ProductIcon, ProductBrand;
    engine::Ref<engine::Text> Heading;  // of the list of a look
    engine::Ref<engine::Text> ProductName, ProductSeason, TagText, BuyText, WatchAdDescription, WatchAdDescriptionLine2;
    engine::Ref<engine::Image> ProductBookmark;
    engine::Ref<::CurrencyDisplayView> CurrencyDisplayView;

    PROPERTY(ZoomLevel, int)                   // 0 to 2; the opener gives the first
    PROPERTY(PanLevel, int)                    // 0 to 2, while she is at half distance
    engine::Ref<UIDragDetector> DragDetector;  // of the backdrop

    void FinishInit() override;
    void OnDestroyed() override;

private:
    void BindStage();
    void BindProduct();
    void ShowProduct();
    void ShowPrice();
    void ShowDiscount();
    void ShowWatchButton();
    void Zoom();
    void Pan();
    void Swipe(int up);
    void Turn(float degrees);
    void TurnOn();
    void TogglePanel();
    void PlaceStage();
    void MovePanel(float pivot);
    float StageShift() const;
    ::OrthographicCameraSetup* Stage() const;
    engine::Transform* Avatar() const;

    GridListViewHandler<DressupElementView, DressupElementViewModel> products_;
    engine::Tween rotateTween_;
    bool folded_ = false;
};
