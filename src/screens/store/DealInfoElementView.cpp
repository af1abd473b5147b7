/*
 * Fills a row with a deal's name, size, price and picture, and leads a tap on to the popup with
 * the theme's deals. The model needs both Deal and DT before the row can be tapped, because the
 * tap handler reads both.
 */
#include "screens/store/DealInfoElementView.h"

#include "data/Product.h"
#include "screens/store/DealDetailPopupView.h"
#include "screens/store/ShopProductView.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void DealInfoElementViewModel::OnSelectBtnClicked() {
    // Order counts from 1 and the popup's index from 0, so a deal with Order 1 opens at index 0.
    Open<DealDetailPopupView>(
        [theme = DT, index = Deal->Order - 1](DealDetailPopupViewModel& popup) { popup.Init(theme, index); });
    if (auto popup = GetParentViewModel<BaseViewModel>()) UIViewController::Instance()->CloseView(popup, true);
}

void DealInfoElementView::Describe(TypeBuilder<DealInfoElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Title, ItemCount, SelectBtnText, ProductIdText, PreviewImage, SelectBtn);
}

void DealInfoElementView::SetItemData(std::shared_ptr<DealInfoElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    // Without an item the row keeps its earlier texts and picture.
    if (!itemData) return;
    auto& deal = *itemData->Deal;
    auto& texts = GlobalNamingText();
    Title->SetText(deal.DealName());
    // Counts below 2 take the singular, so 1 gives "1" with Item and 2 gives "2" with Items.
    ItemCount->SetText(std::to_string(deal.ItemCount) + " " + (deal.ItemCount < 2 ? texts.Item() : texts.Items()));
    SelectBtnText->SetText(deal.IsOwned() ? texts.Owned()
                                          : ServiceManager::Instance()->DealService->GetDealLocalizedPrice(deal));
    ProductIdText->SetText(ShopProductView::ForTesters(deal.PreviewProductId));
    if (auto product = deal.PreviewProduct()) ImageBindAction().OnValueChanged(*PreviewImage, product->Thumbnail());
    OnTap(MEMBER(*this, SelectBtn), &Model::OnSelectBtnClicked);
}
