// A piece in the shop: with a green flag when it is new, and the heart.
#pragma once

#include "screens/store/ShopProductView.h"
#include "ui/list/PagedGridAdapter.h"

class ProductStoreElementViewModel : public ShopProductViewModel {
public:
    engine::Action<ProductStoreElementViewModel&> OnBookmarkBtnClickedAction;
    void OnBookmarkBtnClicked();
};

class ProductStoreElementView : public ShopProductView {
    DESCRIBED(ProductStoreElementView)
public:
    engine::Ref<engine::Button> BookmarkBtn;
    engine::Ref<engine::Image> ProductBookmark;
    engine::Ref<engine::SceneObject> ProductNewFlag;
    engine::Ref<engine::Text> ProductNewFlagText;

    using ShopProductView::SetItemData;
    void SetItemData(std::shared_ptr<ShopProductViewModel> itemData, int itemIndex) override;
    void ShowState();  // liked, new or hers; again after the preview
};

using MyGridItemViewsHolder = ElementCellHolder<ProductStoreElementView>;
class ProductStoreProductListAdapter : public PagedGridAdapter<ProductStoreElementView, ProductStoreElementViewModel> {
};
