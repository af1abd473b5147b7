/*
 * Turns taps on a product into changes of the avatar, previews, deal popups or bookmarks. Wearing
 * goes through CharacterManager, which reports back through a callback that ends in
 * OnProductWeared; that finishes the progress bar and tells the list's owner. Whether the product
 * is worn or owned is not stored here but asked for each time. Actions without a product do
 * nothing.
 */
#include "screens/dressup/DressupElementViewModel.h"

#include "character/CharacterManager.h"
#include "data/Deal.h"
#include "data/Product.h"
#include "game/GameManager.h"
#include "screens/dressup/DressupViewModel.h"
#include "screens/steps/OtherScreens.h"
#include "screens/store/ProductPreviewView.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void DressupElementViewModel::SetProduct(ProductPtr product) {
    // Compares pointers, so another object for the same product counts as a change and is
    // announced.
    if (product == product_) return;
    product_ = std::move(product);
    OnPropertyChanged(MEMBER(*this, Product));
}

std::shared_ptr<DB::Item> DressupElementViewModel::Item() const {
    return product_ ? product_->Item() : nullptr;
}
std::string DressupElementViewModel::Name() const {
    return product_ ? product_->LocaleName() : "";
}
std::string DressupElementViewModel::Thumbnail() const {
    return product_ ? product_->Thumbnail() : "";
}
bool DressupElementViewModel::IsWearing() const {
    return product_ && CharacterManager::Instance && CharacterManager::Instance->IsEquipped(product_);
}
bool DressupElementViewModel::IsOwned() const {
    return product_ && product_->IsOwned();
}

void DressupElementViewModel::OnWearButtonClicked() {
    if (!product_) return;
    if (!CanWearProduct) return OnProductWeared();
    auto progress = WhileAlive(this, [this](const std::string&, int64_t done, int64_t total) {
        // Both numbers are set before either change is announced, because the cell divides
        // Progress by Total as soon as it hears of it.
        Progress = done;
        Total = total;
        ShowProgressBar = true;
        OnPropertyChanged(MEMBER(*this, Progress));
        OnPropertyChanged(MEMBER(*this, ShowProgressBar));
    });
    // A pose can't just go: a second tap gives her back the one that everybody has.
    CharacterManager& avatar = *CharacterManager::Instance;
    ProductPtr next = product_;
    if (IsWearing() && product_->ProductType() == DB::ProductType::BodyAnimation) next = avatar.DefaultPose();
    if (IsWearing() && product_->ProductType() == DB::ProductType::FaceAnimation) next = avatar.DefaultExpression();
    // If there is no default pose or expression to go back to, the product itself is passed on.
    // For other kinds of product a second tap passes the same product again.
    avatar.WearProduct(next ? next : product_, Reported(), nullptr, progress);
}

// The cell stays until its owner has heard of it, also when other products are shown by then.
std::function<void()> DressupElementViewModel::Reported() {
    // Captures a shared pointer, so the model must itself be owned by one. Progress reports above
    // are wrapped in WhileAlive instead, since they don't have to keep the cell.
    return [self = std::static_pointer_cast<DressupElementViewModel>(shared_from_this())] { self->OnProductWeared(); };
}

// The full bar stays for a moment.
void DressupElementViewModel::OnProductWeared() {
    // 1 of 1 makes the cell draw 100 percent, also when no download ever reported a size.
    Progress = Total = 1;
    OnPropertyChanged(MEMBER(*this, Progress));
    GameManager::Instance->Delay(0.2f, WhileAlive(this, [this] {
                                     ShowProgressBar = false;
                                     OnPropertyChanged(MEMBER(*this, ShowProgressBar));
                                 }));
    // Called at once, not after the 0.2 seconds for which the bar remains.
    OnWearBtnClicked(*this);
}

void DressupElementViewModel::OnBuyButtonClicked() {
    if (!product_) return;
    if (!CanWearProduct) return OnProductWeared();
    // While a preview is already open, buying doesn't open a second one: the tap puts the product
    // on, or only reports if she wears it.
    if (UIViewController::Instance()->GetView<ProductPreviewView>()) {
        if (IsWearing()) return OnProductWeared();
        return PutOn();
    }
    if (product_->IsUsageDealProduct()) return OpenDealOf(*product_);
    Open<ProductPreviewView>([this](ProductPreviewViewModel& preview) {
        // The grid may belong to another kind of screen, and then no one is handed the preview's
        // model.
        if (auto screen = dynamic_cast<DressupViewModel*>(ParentViewModel.Get())) {
            screen->SetProductPreviewViewModel(
                std::static_pointer_cast<ProductPreviewViewModel>(preview.shared_from_this()));
        }
        // Checked first, because wearing a worn pose or another product again might change it
        // instead of leaving it on.
        if (!IsWearing()) PutOn();
        preview.Init(product_, false, WhileAlive(this, [this] { OnProductWeared(); }));
    });
}

void DressupElementViewModel::PutOn() {
    CharacterManager::Instance->WearProduct(product_, Reported());
}

// What the data sheets mark as part of a deal may have none.
void DressupElementViewModel::OpenDealOf(const DB::Product& product) {
    if (auto theme = product.DealTheme()) OpenDeals(theme);
}

void DressupElementViewModel::OnBookmarkButtonClicked() {
    if (!product_) return;
    // Toggled before the owner is told, so listeners read the new state.
    product_->ToggleBookmark();
    OnBookmarkBtnClickedAction(*this);
}
