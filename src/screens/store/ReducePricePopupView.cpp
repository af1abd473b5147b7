#include "screens/store/ReducePricePopupView.h"

#include "screens/store/ProductPopup.h"

void ReducePricePopupView::Describe(engine::TypeBuilder<ReducePricePopupView>& type) {
    type.Base<UIView<ReducePricePopupViewModel>>().Marker<IPopupView>();
    FIELDS(CurrencyDisplayView, ProductIcon, Message);
}

void ReducePricePopupView::FinishInit() {
    UIView::FinishInit();
    auto popup = ViewModel();
    CurrencyDisplayView->SetProduct(*popup->Product);
    CurrencyDisplayView->EnableDiscountUI(true);
    ProductPopup::ShowIcon(ProductIcon, *popup->Product);
    ProductPopup::CloseLater(popup);
}
