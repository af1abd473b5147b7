// The shop: everything there is to wear, by novelty, by brand or by category.
#pragma once

#include "engine/ui/LayoutGroups.h"
#include "engine/ui/Toggle.h"
#include "screens/dressup/IconAdapters.h"
#include "screens/store/ProductStoreViewModel.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class ProductStoreView : public UIView<ProductStoreViewModel>, public ISingletonView {
    DESCRIBED(ProductStoreView)
public:
    engine::Ref<engine::Toggle> NewToggle, BrandToggle, CategoryToggle;
    engine::Ref<engine::Text> NewArrivalsText, ByBrandText, ByCategoryText;
    engine::Ref<engine::SceneObject> ProductListContainer, BrandListContainer, BrandHeaderContainer,
        CategoryListContainer;
    engine::Ref<BasicIconElementView> BrandHeaderView;
    engine::Ref<engine::Button> BrandHeaderBackBtn;
    engine::Ref<::CategoryElementListAdapter> CategoryElementListAdapter;
    engine::Ref<::BrandElementListAdapter> BrandElementListAdapter;
    engine::Ref<::ProductStoreProductListAdapter> ProductStoreProductListAdapter;
    engine::Ref<engine::VerticalLayoutGroup> VerticalLayoutGroup;
    engine::Ref<engine::Transform> Panel;  // where the deal banner hangs
    bool init = true;                      // until the first tab is shown, which makes no sound

    void FinishInit() override;

private:
    void BindBrands();
    void BindCategories();
    void BindProducts();
    void BindTab(engine::Ref<engine::Toggle>& toggle, ProductStoreTab tab);
    void OnMainToggleChanged(engine::Toggle& toggle, ProductStoreTab tab, bool isOn);
    bool UpdateBrandUI();
};
