/*
 * Shows a product that the player has just got, with its icon and name, and arranges for the popup
 * to close by itself. The model's `Init` must have run with a real product before `FinishInit`,
 * which reads it without a check.
 */
#include "screens/store/BuyProductCompletePopupView.h"

#include "core/SoundManager.h"
#include "screens/store/ProductPopup.h"

void BuyProductCompletePopupViewModel::Init(std::shared_ptr<DB::Product> product, bool playSound) {
    if (playSound) SoundManager::Instance()->Play(SoundTag::Item);
    Product = std::move(product);
}

void BuyProductCompletePopupView::Describe(engine::TypeBuilder<BuyProductCompletePopupView>& type) {
    type.Base<UIView<BuyProductCompletePopupViewModel>>().Marker<IPopupView>();
    FIELDS(ProductIcon, Message, ProductName);
}

void BuyProductCompletePopupView::FinishInit() {
    UIView::FinishInit();
    auto popup = ViewModel();
    ProductPopup::ShowIcon(ProductIcon, *popup->Product);
    Message->SetText(GlobalNamingText().CollectItemTitle());
    ProductName->SetText(popup->Product->LocaleName());
    ProductPopup::CloseLater(popup);
}
