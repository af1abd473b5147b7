#include "screens/store/ShopProductView.h"

#include "core/util/ImageExtensions.h"
#include "data/Category.h"
#include "data/Item.h"
#include "data/Product.h"
#include "game/GameManager.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

void ShopProductViewModel::SetProduct(ProductPtr product) {
    if (product == product_) return;
    product_ = std::move(product);
    ProductIcon = product_ ? product_->Thumbnail() : "";
    auto brand = product_ ? product_->Brand() : nullptr;
    BrandPath = brand ? brand->BrandSmallImagePath() : "";
    OnPropertyChanged("Product", MEMBER(*this, ProductIcon));
}
bool ShopProductViewModel::IsOwned() const {
    return product_ && product_->IsOwned();
}

void ShopProductView::Describe(TypeBuilder<ShopProductView>& type) {
    type.Base<ListItemView>();
    FIELDS(ProductName, Cost, SeasonText, ProductIdText, ProductOwnedFlagText, Icon, BrandImage, LoadingIcon,
           PriceContainer, ProductOwnedFlag, CurrencyIcon, ProductBtn);
}

std::string ShopProductView::ForTesters(int productId) {
    auto& game = GameManager::Instance;
    return game && game->DebugMode && game->ShowDebugUI ? std::to_string(productId) : "";
}

void ShopProductView::Init() {
    UICollectionView::Init();
    if (ThumbnailBind) return;
    ThumbnailBind = std::make_shared<RawImageBindAction>();
    ThumbnailBind->OnRawImageLoaded = [loading = LoadingIcon](RawImage&) {
        if (loading) loading->SetActive(false);
    };
    BrandBind = std::make_shared<RawImageBindAction>();
    BrandBind->OnRawImageLoaded = [](RawImage& image) {
        CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::WIDTH, 90);
    };
}

// Nothing of the product that the cell showed before may remain.
void ShopProductView::SetItemData(std::shared_ptr<ShopProductViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    Index = itemIndex;
    ThumbnailBind->OnUnRegister(*Icon);
    BrandBind->OnUnRegister(*BrandImage);
    auto product = itemData ? itemData->Product() : nullptr;
    ProductId = product ? product->ProductId : 0;
    auto item = product ? product->Item() : nullptr;
    AssetId = item ? item->AppLibrary3DTextureId : 0;
    CurrencyIcon->SetSprite(product ? AtlasManager::Instance->MainUIAtlas->GetSprite(product->CurrencySpriteName())
                                    : nullptr);
    ProductIdText->SetText(product ? ForTesters(ProductId) : "");
    GetTransform().SetLocalScale(Vec3(1));
    if (product) ApplyBindings();
}

void ShopProductView::ShowOwned(bool owned) {
    ProductOwnedFlag->SetActive(owned);
    PriceContainer->SetActive(!owned);
    Cost->SetText(ViewModel()->Product()->PriceText());  // a video may have lowered it
}

void ShopProductView::ApplyBindings() {
    auto cell = ViewModel();
    auto& product = *cell->Product();
    ProductName->SetText(product.LocaleName());
    ProductOwnedFlagText->SetText(GlobalNamingText().Owned());
    ShowOwned(cell->IsOwned());
    CurrencyIcon->Owner().SetActive(!product.IsUsageDealProduct());
    SeasonText->SetText(product.LocaleSeason());
    LoadingIcon->SetActive(true);
    ThumbnailBind->OnValueChanged(*Icon, cell->ProductIcon);
    BrandBind->OnValueChanged(*BrandImage, cell->BrandPath);
    OnTap(MEMBER(*this, ProductBtn), &Model::OnProductBtnClicked);
}
