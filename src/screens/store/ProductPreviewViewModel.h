// Looks at one product, or at all pieces of a look, on the avatar, and buys them with coins or gems. A short video
// makes the product that is shown cheaper.
#pragma once

#include "data/DataServices.h"
#include "data/Product.h"
#include "screens/dressup/DressupElementViewModel.h"

class DressupBackgroundViewModel;
struct AdReward;

class ProductPreviewViewModel : public BaseViewModel {
public:
    using ProductPtr = std::shared_ptr<DB::Product>;
    using Products = std::vector<ProductPtr>;

    Products ProductList;
    ProductPtr SelectedProduct;  // none while the list of a look is shown
    bool ShowAvatar = false;     // else the dress-up screen shows her already
    std::vector<std::shared_ptr<::DressupElementViewModel>> ProductVMList;
    std::shared_ptr<::DressupBackgroundViewModel> DressupBackgroundViewModel;
    bool AdLoaded = false, AdWatched = false;
    PROPERTY(PanelPosition, float)

    // Before the view is shown. `onBuyProductComplete` runs after each purchase here.
    void Init(ProductPtr product, bool showAvatar, engine::Action<> onBuyProductComplete = nullptr);
    void Init(Products products, bool showAvatar, engine::Action<> onBuyProductComplete = nullptr);
    void Init(int zoomLevel, const std::string& bgPath, Products products, bool showAvatar,
              engine::Action<> onBuyProductComplete = nullptr);

    bool HasDiscount() const { return SelectedProduct && SelectedProduct->HasDiscount(); }
    void OnWearingButtonClicked(::DressupElementViewModel& cell);
    void OnBackClicked();
    void OnBuyBtnClicked();
    void OnWatcdAdBtnClicked();
    void OnBookmarkBtnClicked();
    void MovePanel(float v) { SetPanelPosition(v); }
    void Close() override;

private:
    void ShowOnAvatar(const std::string& bgPath);
    void OnBought(int cost);
    void PrepareVideo();
    void OnAdWatched();
    void Deselect();
    void Leave();  // to the list, or out

    engine::Action<> onBuyProductComplete_;
    bool ownsBackdrop_ = false;
};
