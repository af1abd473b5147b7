/*
 * Shows a product's normal and discounted cost, each with the same currency icon.
 */
#include "ui/widget/CurrencyDisplayView.h"

#include "data/Product.h"
#include "ui/binding/ImageBindAction.h"

using namespace engine;

void CurrencyDisplayView::Describe(TypeBuilder<CurrencyDisplayView>& type) {
    type.Base<UIView<CurrencyDisplayViewModel>>();
    FIELDS(NormalCostCurrencyIcon, DiscountCostCurrencyIcon, ProductNormalCost, MidLine, ProductDiscountCost,
           ProductDiscountContainer);
}

void CurrencyDisplayView::SetProduct(const DB::Product& product) {
    ProductNormalCost->SetText(std::to_string(product.Amount));
    // Filled in even while it is hidden, so that EnableDiscountUI has only to show it.
    ProductDiscountCost->SetText(std::to_string(product.DiscountedCost));
    ImageBindAction icons;
    for (auto& icon : {NormalCostCurrencyIcon, DiscountCostCurrencyIcon}) {
        icons.OnValueChanged(*icon, product.CurrencySpriteName());
    }
    // Each new product starts without the discount, so EnableDiscountUI(true) must come after
    // SetProduct.
    EnableDiscountUI(false);
}

void CurrencyDisplayView::EnableDiscountUI(bool isEnable) {
    ProductDiscountContainer->Owner().SetActive(isEnable);
    MidLine->Owner().SetActive(isEnable);
}
