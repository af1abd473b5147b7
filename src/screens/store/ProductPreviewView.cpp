#include "screens/store/ProductPreviewView.h"

#include "core/util/ImageExtensions.h"
#include "data/Category.h"
#include "engine/base/Text.h"
#include "screens/store/BookmarkIcon.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

static constexpr float PanelSeconds = 0.6f, BrandWidth = 150;

void ProductPreviewView::Describe(TypeBuilder<ProductPreviewView>& type) {
    type.Base<UIView<ProductPreviewViewModel>>();
    FIELDS(Positioner, ExpandBtnImage, ExpandBtn, ZoomBtn, BookmarkBtn, BuyBtn, WatcdAdBtn, BackBtn, ToolLayout,
           SingleProductLayout, MultiProductLayout, NewTag, ProductListView, ProductIcon, ProductBrand, ProductName,
           ProductSeason, TagText, BuyText, WatchAdDescription, WatchAdDescriptionLine2, ProductBookmark,
           CurrencyDisplayView);
}

void ProductPreviewView::FinishInit() {
    UIView::FinishInit();
    auto& rect = RectTransform();
    rect.SetOffsetMax({rect.OffsetMax().x, -UIViewController::Instance()->TopOffset()});
    auto preview = ViewModel();
    ToolLayout->SetActive(preview->ShowAvatar);
    RegisterBind(preview->Bind(this, MEMBER(*preview, PanelPosition), [this](float pivot) { MovePanel(pivot); }),
                 false);
    products_.InitListView(*ProductListView, "DressupElementViewGroup", preview->ProductVMList);
    BindProduct();
}

// --- The panel

void ProductPreviewView::BindProduct() {
    auto preview = ViewModel();
    RegisterBind(preview->Bind(this, MEMBER(*preview, SelectedProduct), [this] { ShowProduct(); }), true);
    auto onClick = [&](const auto& button, void (ProductPreviewViewModel::*call)()) {
        RegisterBind(Bind(this, button, [this, call] { (*ViewModel().*call)(); }), false);
    };
    onClick(MEMBER(*this, BackBtn), &ProductPreviewViewModel::OnBackClicked);
    onClick(MEMBER(*this, BuyBtn), &ProductPreviewViewModel::OnBuyBtnClicked);
    onClick(MEMBER(*this, WatcdAdBtn), &ProductPreviewViewModel::OnWatcdAdBtnClicked);
    RegisterBind(preview->Bind(this, MEMBER(*preview, AdLoaded), [this] { ShowWatchButton(); }), true);
    RegisterBind(preview->Bind(this, MEMBER(*preview, AdWatched), [this] { ShowDiscount(); }), true);
    auto bookmark = [this] {
        auto model = ViewModel();
        model->OnBookmarkBtnClicked();
        if (model->SelectedProduct) BookmarkIcon::Show(*ProductBookmark, model->SelectedProduct->HasBookmark());
    };
    RegisterBind(Bind(this, MEMBER(*this, BookmarkBtn), bookmark), false);
}

static std::string TagsOf(const Kovrel::KVS::DB::Product& product) {
    std::vector<std::string> tags;
    for (auto& color : product.ColorTagList()) tags.push_back("#" + color->LocaleDisplayName());
    for (auto& feature : product.FeatureTagList()) tags.push_back("#" + feature->LocaleDisplayName());
    return Join(tags, "\t");
}

void ProductPreviewView::ShowProduct() {
    auto shown = ViewModel()->SelectedProduct;
    SingleProductLayout->SetActive(shown != nullptr);
    MultiProductLayout->SetActive(shown == nullptr);
    if (!shown) return;
    auto& product = *shown;
    NewTag->SetActive(product.IsNew());
    ProductName->SetText(product.LocaleName());
    ProductSeason->SetText(product.Season);
    BookmarkIcon::Show(*ProductBookmark, product.HasBookmark());
    TagText->SetText(TagsOf(product));
    ShowPrice();
    auto& texts = GlobalNamingText();
    WatchAdDescription->SetText(Format(texts.WatchAdsDiscount(), product.DiscountPercent));
    WatchAdDescriptionLine2->SetText(texts.Watch());
    RawImageBindAction().OnValueChanged(*ProductIcon, product.Thumbnail());
    auto brand = product.Brand();
    ProductBrand->Owner().SetActive(brand != nullptr);
    if (!brand) return;
    RawImageBindAction logo;
    logo.OnRawImageLoaded = [](RawImage& image) {
        CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::WIDTH, BrandWidth);
    };
    logo.OnValueChanged(*ProductBrand, brand->BrandSmallImagePath());
}

void ProductPreviewView::ShowPrice() {
    auto product = ViewModel()->SelectedProduct;
    bool owned = product->IsOwned();
    CurrencyDisplayView->SetProduct(*product);
    CurrencyDisplayView->Owner().SetActive(!owned);
    BuyBtn->SetInteractable(!owned);
    BuyText->SetText(owned ? GlobalNamingText().Owned() : GlobalNamingText().Buy());
    ShowDiscount();
    ShowWatchButton();
}

void ProductPreviewView::ShowDiscount() {
    auto preview = ViewModel();
    auto product = preview->SelectedProduct;
    if (preview->AdWatched || (product && product->IsOwned())) {
        WatcdAdBtn->SetInteractable(false);
        if (auto* image = WatcdAdBtn->Owner().GetComponent<Image>()) image->SetColor(AtlasManager::Instance->LightGrey);
    }
    CurrencyDisplayView->EnableDiscountUI(preview->HasDiscount());
}
void ProductPreviewView::ShowWatchButton() {
    auto preview = ViewModel();
    auto product = preview->SelectedProduct;
    WatcdAdBtn->Owner().SetActive(preview->AdLoaded && product && !product->IsOwned());
}

void ProductPreviewView::MovePanel(float pivot) {
    Tween::To([this] { return Positioner->Pivot().x; },
              [this](float x) {
                  Positioner->SetPivot({x, Positioner->Pivot().y});
              },
              pivot, PanelSeconds)
        .Target(Positioner.Get());
}

void ProductPreviewView::OnDestroyed() {
    rotateTween_.Kill();
    UIView::OnDestroyed();
}
