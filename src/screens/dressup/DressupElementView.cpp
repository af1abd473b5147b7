/*
 * Draws one product in a cell and passes the player's taps to its view model. SetItemData fills in
 * what is fixed for the product and ApplyBindings connects the rest, so that later changes to
 * wearing, ownership, download progress or the tutorial bubble redraw only the parts concerned.
 * UpdateUI derives the buttons, marks and flags from the model's current state and can be run at
 * any time while there is a model. Because cells are reused, each part is set or hidden for the
 * new product rather than left from the last one.
 */
#include "screens/dressup/DressupElementView.h"

#include "core/SoundManager.h"
#include "core/util/ImageExtensions.h"
#include "data/Category.h"
#include "data/MainUIAtlas.h"
#include "data/Product.h"
#include "data/UserData.h"
#include "game/GameManager.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/animation/Animations.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/binding/PictureLoad.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

void DressupElementView::Describe(TypeBuilder<DressupElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(EquippedColor, Background, ProductName, Icon, LoadingIcon, WearBtn, BuyBtn, WearingBuyBtn, ProductIdText,
           BrandName, Cost, SeasonText, ProductBookmark, BookmarkBtn, CurrencyIcon, ProgressBar, ProductNewFlag,
           ProductNewFlagText, ProductOwnedFlag, ProductOwnedFlagText, BubbleText, WornFrame);
}

void DressupElementView::SetItemData(std::shared_ptr<DressupElementViewModel> itemData, int itemIndex) {
    // Comes first because ShowBookmark and ApplyBindings read the model back through ViewModel().
    UICollectionView::SetItemData(itemData, itemIndex);
    Index = itemIndex;
    auto product = itemData ? itemData->Product() : nullptr;
    // 0 stands for a cell without a product.
    ProductId = product ? product->ProductId : 0;
    auto& game = *GameManager::Instance;
    bool forTesters = product && game.DebugMode && game.ShowDebugUI;
    ProductIdText->SetText(forTesters ? std::to_string(ProductId) + "\n" + product->Usage : "");
    ShowBookmark();
    ProductNewFlagText->SetText(GlobalNamingText().New());
    ProductOwnedFlagText->SetText(GlobalNamingText().Owned());
    if (itemData) ApplyBindings();
}

void DressupElementView::ShowBookmark() {
    auto model = ViewModel();
    bool liked = model && model->Product() && model->Product()->HasBookmark();
    auto& atlas = *AtlasManager::Instance;
    CoreExtensions::ImageExtensions::SetSprite(*ProductBookmark, *atlas.MainUIAtlas,
                                               liked ? MainUIAtlas::LikeOn : MainUIAtlas::LikeOff,
                                               liked ? atlas.LikeOnColor : atlas.LikeOffColor);
}

// Needs a view model, which SetItemData checks before calling. The product in it may still be
// missing, and then the texts are empty and the brand is hidden.
void DressupElementView::ApplyBindings() {
    auto model = ViewModel();
    auto product = model->Product();
    ProductName->SetText(model->Name());
    ShowPicture(model->Thumbnail());
    auto brand = product ? product->Brand() : nullptr;
    if (brand) BrandName->SetText(brand->LocaleDisplayName());
    // Without a brand the old name stays in the text, so the whole object is hidden.
    BrandName->Owner().SetActive(brand != nullptr);
    CurrencyIcon->Owner().SetActive(!product || !product->IsUsageDealProduct());
    SeasonText->SetText(product ? product->LocaleSeason() : "");
    CurrencyIcon->SetSprite(product ? AtlasManager::Instance->MainUIAtlas->GetSprite(product->CurrencySpriteName())
                                    : nullptr);

    DressupElementViewModel& cell = *model;
    OnTap(MEMBER(*this, WearBtn), &Model::OnWearButtonClicked);
    OnTap(MEMBER(*this, BuyBtn), &Model::OnBuyButtonClicked);
    OnTap(MEMBER(*this, WearingBuyBtn), [&cell] {
        SoundManager::Instance()->Play(SoundTag::NormalButton);
        cell.OnBuyButtonClicked();
    });
    // Nothing here follows the bookmark, so the heart is redrawn by hand, after the model has
    // toggled it.
    OnTap(MEMBER(*this, BookmarkBtn), [this, &cell] {
        cell.OnBookmarkButtonClicked();
        ShowBookmark();
    });
    // IsWearing and IsOwned are computed on request. These bindings only say when to ask again;
    // UpdateUI reads the values itself.
    Follow(MEMBER(cell, IsWearing), &DressupElementView::UpdateUI);
    Follow(MEMBER(cell, IsOwned), &DressupElementView::UpdateUI);
    // A purchase or a discount changes the player's profile and not this cell's model, so the
    // profile is followed too.
    auto& profile = *Kovrel::KVS::Ask::Player()->UserData;
    Follow(MEMBER(profile, OwenedProducts), &DressupElementView::UpdateUI);
    Follow(MEMBER(profile, DiscountedProducts), &DressupElementView::UpdateUI);
    Follow(MEMBER(cell, ShowProgressBar), &DressupElementView::UpdateUI);
    Follow(MEMBER(cell, Progress), &DressupElementView::OnProgressChanged);
    Follow(MEMBER(cell, ShowBubble), &DressupElementView::OnBubbleChanged, true);
    UpdateUI();
}

void DressupElementView::ShowPicture(const std::string& path) {
    // A sprite's name is compared with the path to recognise a picture that is already there. The
    // sprite is cleared before a load starts, so a match is not a leftover of another product.
    if (Icon->GetSprite() && Icon->GetSprite()->name == path) return LoadingIcon->SetActive(false);
    // Without this, a slow load for the previous product could put its picture into the reused
    // cell.
    PictureLoad::Cancel(*Icon);
    Icon->SetSprite(nullptr);
    LoadingIcon->SetActive(true);
    // The callback holds its own reference to the loading icon and tests it, as the load may end
    // much later.
    ImageBindAction().OnValueChanged(*Icon, path, [loading = LoadingIcon] {
        if (loading) loading->SetActive(false);
    });
}

void DressupElementView::UpdateUI() {
    auto model = ViewModel();
    auto product = model->Product();
    bool owned = model->IsOwned();
    Cost->SetText(product ? product->PriceText() : "");
    // Wearing alone is not enough: the list's owner can switch the marking off, and the frame, the
    // tint and the second buy button go with it.
    bool marked = model->IsWearing() && model->CanHighlightProduct;
    // Who has just begun doesn't buy yet.
    bool canBuy = !owned && ServiceManager::Instance()->UserDataService->SubmittedChallengeCount() > 1;
    // With one submitted challenge the count is not above 1 and both buy buttons stay hidden; from
    // the second on they appear for products not owned.
    BuyBtn->Owner().SetActive(canBuy);
    WearingBuyBtn->Owner().SetActive(canBuy && marked);
    const Color& tint = marked ? EquippedColor : Color::White;
    Background->SetColor(tint);
    if (auto* image = BuyBtn->Owner().GetComponent<Image>()) image->SetColor(tint);
    WornFrame->SetActive(marked);
    ProgressBar->Owner().SetActive(model->ShowProgressBar);
    ProductNewFlag->Owner().SetActive(product && !owned && product->IsNew());
    ProductOwnedFlag->Owner().SetActive(owned);
}

void DressupElementView::OnProgressChanged() {
    auto model = ViewModel();
    // Nothing is drawn until the size is known, which also avoids dividing by zero. 300 of 1200
    // bytes give 25; without the conversion to float the integer division would give 0.
    if (model->Total > 0) ProgressBar->SetPercentage(float(model->Progress) / float(model->Total) * 100);
}

void DressupElementView::OnBubbleChanged(bool show) {
    BubbleText->Owner().SetActive(show);
    auto& effects = *UIEffectManager::Instance;
    if (!show) {
        // The highlight is shared by the whole interface, so a cell removes it only when it is the
        // target itself. Otherwise a reused cell could end the highlight of another.
        if (effects.IsHightlightTarget(*this)) effects.DisableHighlight(&RectTransform());
        return;
    }
    BubbleText->SetText(GlobalNamingText().TakeOffItemBubble());
    MaskParam mask;
    mask.withMask = true;
    mask.isUILayerOverlay = UIViewController::Instance()->IsUIOverlayLayer(*TypeInfo::ByName("DressupView"));
    // A tap on the highlighted cell acts as a tap on its wear button, while one on the background
    // only plays the bubble's animation again.
    mask.highlightCallback = {ViewModel().get(), &DressupElementViewModel::OnWearButtonClicked};
    mask.bgCallback = {this, &DressupElementView::ShowTakeOffBubbleAgain};
    effects.Highlight(&RectTransform(), false, mask);
}

void DressupElementView::ShowTakeOffBubbleAgain() {
    if (auto* motion = BubbleText->Owner().GetComponent<Common::ScaleAnimation>()) motion->Play();
}
