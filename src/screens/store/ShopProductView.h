// What the cells of the shop and of the deals have in common: a product with its picture, brand, season and price, or
// that it is the player's already.
#pragma once

#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/list/UICollectionView.h"

namespace Kovrel::KVS::DB {
class Product;
}

class ShopProductViewModel : public UICollectionViewModel {
public:
    using ProductPtr = std::shared_ptr<DB::Product>;

    std::string ProductIcon, BrandPath;  // pictures
    engine::Action<ShopProductViewModel&> OnProductBtnClickedAction;

    const ProductPtr& Product() const { return product_; }
    void SetProduct(ProductPtr product);
    bool IsOwned() const;
    void OnProductBtnClicked() { OnProductBtnClickedAction(*this); }

private:
    ProductPtr product_;
};

class ShopProductView : public UICollectionView<ShopProductViewModel> {
    DESCRIBED(ShopProductView)
public:
    engine::Ref<engine::Text> ProductName, Cost, SeasonText, ProductIdText, ProductOwnedFlagText;
    engine::Ref<engine::RawImage> Icon, BrandImage;
    engine::Ref<engine::SceneObject> LoadingIcon, PriceContainer, ProductOwnedFlag;
    engine::Ref<engine::Image> CurrencyIcon;
    engine::Ref<engine::Button> ProductBtn;
    int Index = -1, ProductId = 0, AssetId = 0;
    std::shared_ptr<RawImageBindAction> ThumbnailBind, BrandBind;

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<ShopProductViewModel> itemData, int itemIndex) override;

    // The number of a product where testers want to see it, else "".
    static std::string ForTesters(int productId);

protected:
    void ShowOwned(bool owned);

private:
    void ApplyBindings();
};
