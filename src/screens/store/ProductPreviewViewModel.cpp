#include "screens/store/ProductPreviewViewModel.h"

#include "character/CharacterManager.h"
#include "character/IEquipmentControllerExtensions.h"
#include "game/GameManager.h"
#include "screens/dressup/DressupBackgroundView.h"
#include "screens/steps/RewardVideo.h"
#include "screens/store/BuyProductCompletePopupView.h"
#include "screens/store/ProductPreviewView.h"
#include "screens/store/ReducePricePopupView.h"
#include "services/AdMobService.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr int SecondsToDress = 15;

void ProductPreviewViewModel::Init(ProductPtr product, bool showAvatar, Action<> onBuyProductComplete) {
    SelectedProduct = product;
    Init(Products{std::move(product)}, showAvatar, std::move(onBuyProductComplete));
}
void ProductPreviewViewModel::Init(Products products, bool showAvatar, Action<> onBuyProductComplete) {
    Init(0, "", std::move(products), showAvatar, std::move(onBuyProductComplete));
}
void ProductPreviewViewModel::Init(int zoomLevel, const std::string& bgPath, Products products, bool showAvatar,
                                   Action<> onBuyProductComplete) {
    onBuyProductComplete_ = std::move(onBuyProductComplete);
    ProductList = std::move(products);
    ShowAvatar = showAvatar;
    if (auto* view = dynamic_cast<ProductPreviewView*>(View.Get())) view->ZoomLevel = std::clamp(zoomLevel, 0, 2);
    if (ShowAvatar) ShowOnAvatar(bgPath);
    for (auto& product : ProductList) {
        auto cell = std::make_shared<::DressupElementViewModel>();
        cell->CanWearProduct = cell->CanHighlightProduct = false;
        cell->SetProduct(product);
        cell->OnWearBtnClicked = {this, &ProductPreviewViewModel::OnWearingButtonClicked};
        ProductVMList.push_back(cell);
    }
    PrepareVideo();
}

// An open backdrop is used as it is.
void ProductPreviewViewModel::ShowOnAvatar(const std::string& bgPath) {
    if (auto open = UIViewController::Instance()->GetView<DressupBackgroundView>()) {
        DressupBackgroundViewModel = open->ViewModel();
    } else {
        ownsBackdrop_ = true;
        Open<DressupBackgroundView>(WhileAlive(this, [this, bgPath](::DressupBackgroundViewModel& backdrop) {
            backdrop.ImagePath = bgPath;
            DressupBackgroundViewModel =
                std::static_pointer_cast<::DressupBackgroundViewModel>(backdrop.shared_from_this());
        }));
    }
    auto& characters = *CharacterManager::Instance;
    characters.ShowCharacter(true);
    if (SelectedProduct && characters.IsEquipped(SelectedProduct)) return;
    ShowLoadingIcon();
    SetLoadingTimeOut(SecondsToDress, WhileAlive(this, [this] { CloseLoadingIcon(); }));
    auto dressed = WhileAlive(this, [this] { CloseLoadingIcon(); });
    if (SelectedProduct) {
        characters.WearProduct(SelectedProduct, dressed);
    } else {
        characters.WearProduct(IEquipmentControllerExtensions::Filled(ProductList, characters.DefaultItems()), dressed);
    }
}

void ProductPreviewViewModel::OnWearingButtonClicked(::DressupElementViewModel& cell) {
    auto& product = *cell.Product();
    if (product.IsUsageDealProduct() && !product.IsOwned()) return ::DressupElementViewModel::OpenDealOf(product);
    SelectedProduct = cell.Product();
    OnPropertyChanged(MEMBER(*this, SelectedProduct));
    PrepareVideo();  // the last one may have been watched for another piece
}
void ProductPreviewViewModel::Deselect() {
    SelectedProduct = nullptr;
    OnPropertyChanged(MEMBER(*this, SelectedProduct));
}
void ProductPreviewViewModel::Leave() {
    if (ProductList.size() > 1 && SelectedProduct) return Deselect();
    UIViewController::Instance()->CloseView(*this);
}
void ProductPreviewViewModel::OnBackClicked() {
    Leave();
}

// --- Buying

void ProductPreviewViewModel::OnBuyBtnClicked() {
    if (!SelectedProduct || SelectedProduct->IsOwned()) return;  // a second tap must not pay again
    if (SelectedProduct->IsUsageDealProduct()) return ::DressupElementViewModel::OpenDealOf(*SelectedProduct);
    auto services = ServiceManager::Instance();
    services->UserDataService->LogFirstStat(StatisticsService::FirstStat::CHALLENGE_PURCHASE_ITEM,
                                            services->ContestService->GetCurrentContestParams());
    int cost = SelectedProduct->Price();
    GameManager::Instance->SpendCurrency(
        SelectedProduct->CurrencyType(), cost,
        [this, cost](bool paid) {
            if (paid) OnBought(cost);
        },
        TransactionPlace::ProductPreview);
}

void ProductPreviewViewModel::OnBought(int cost) {
    auto services = ServiceManager::Instance();
    auto& player = *services->UserDataService;
    auto product = SelectedProduct;
    AdWatched = false;
    player.AddToOwnedItem({product->ProductId});
    services->StatisticsService->LogItemAcquired(
        product->Name, StatisticsService::AcquisitionType::Soft, "ProductPreview", float(cost), "Product",
        float(player.GetBalance(product->CurrencyType())), EnumText(product->CurrencyType()), "0");
    if (onBuyProductComplete_) onBuyProductComplete_();
    OnPropertyChanged(MEMBER(*this, SelectedProduct));
    Open<BuyProductCompletePopupView>([this, product](BuyProductCompletePopupViewModel& popup) {
        popup.Init(product, false);
        popup.OnClosed.Add(WhileAlive(this, [this] { Leave(); }));
    });
}

// --- The video

void ProductPreviewViewModel::PrepareVideo() {
    auto ads = ServiceManager::Instance()->AdMobService;
    AdLoaded = ads->IsRewardAdLoaded();
    OnPropertyChanged(MEMBER(*this, AdLoaded));
    if (AdLoaded) return;
    ads->RequestRewardBasicRewardAd(WhileAlive(this, [this] {
        AdLoaded = true;
        OnPropertyChanged(MEMBER(*this, AdLoaded));
    }));
}
void ProductPreviewViewModel::OnWatcdAdBtnClicked() {
    if (AdWatched || HasDiscount()) return;
    RewardVideo::Show(WhileAlive(this, [this] { OnAdWatched(); }));
}
void ProductPreviewViewModel::OnAdWatched() {
    AdWatched = true;
    if (SelectedProduct) UserDataService()->AddDiscount(SelectedProduct->ProductId);
    OnPropertyChanged(MEMBER(*this, AdWatched));
    if (SelectedProduct)
        Open<ReducePricePopupView>(
            [product = SelectedProduct](ReducePricePopupViewModel& popup) { popup.Init(product); });
}

void ProductPreviewViewModel::OnBookmarkBtnClicked() {
    if (SelectedProduct) SelectedProduct->ToggleBookmark();
}

// She gets back what she wore before.
void ProductPreviewViewModel::Close() {
    if (std::exchange(ShowAvatar, false)) {
        if (auto& characters = CharacterManager::Instance) {
            characters->UndoAll();
            characters->ShowCharacter(false);
        }
        if (ownsBackdrop_ && DressupBackgroundViewModel)
            UIViewController::Instance()->CloseView(DressupBackgroundViewModel, true);
    }
    BaseViewModel::Close();
}
