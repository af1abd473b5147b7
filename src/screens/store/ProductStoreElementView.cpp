#include "screens/store/ProductStoreElementView.h"

#include "data/Product.h"
#include "data/UserData.h"
#include "screens/store/BookmarkIcon.h"
#include "services/UserDataService.h"

using namespace engine;

void ProductStoreElementViewModel::OnBookmarkBtnClicked() {
    Product()->ToggleBookmark();
    OnBookmarkBtnClickedAction(*this);
}

void ProductStoreElementView::Describe(TypeBuilder<ProductStoreElementView>& type) {
    type.Base<ShopProductView>();
    FIELDS(BookmarkBtn, ProductBookmark, ProductNewFlag, ProductNewFlagText);
}

void ProductStoreElementView::SetItemData(std::shared_ptr<ShopProductViewModel> itemData, int itemIndex) {
    ShopProductView::SetItemData(itemData, itemIndex);
    auto cell = std::dynamic_pointer_cast<ProductStoreElementViewModel>(itemData);
    if (!cell || !cell->Product()) return;
    ProductNewFlagText->SetText(GlobalNamingText().New());
    OnTap(MEMBER(*this, BookmarkBtn), [this, cell] {
        cell->OnBookmarkBtnClicked();
        BookmarkIcon::Show(*ProductBookmark, cell->Product()->HasBookmark());
    });
    Follow(MEMBER(*Kovrel::KVS::Ask::Player()->UserData, OwenedProducts), &ProductStoreElementView::ShowState, true);
}

void ProductStoreElementView::ShowState() {
    auto cell = ViewModel();
    if (!cell || !cell->Product()) return;
    BookmarkIcon::Show(*ProductBookmark, cell->Product()->HasBookmark());
    bool owned = cell->IsOwned();
    ShowOwned(owned);
    ProductNewFlag->SetActive(!owned && cell->Product()->IsNew());
}
