#include "screens/dressup/UserEquipmentViewModel.h"

#include "character/CharacterManager.h"
#include "data/Deal.h"
#include "data/Product.h"
#include "screens/dressup/DressupViewModel.h"
#include "screens/store/ProductPreviewView.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using DB::Product;
using Stat = StatisticsService::FirstStat;

static constexpr int GuidedCareerId = 2;

void UserEquipmentViewModel::Init(::DressupViewModel* vm, Action<DressupElementViewModel&> onProductClicked) {
    DressupViewModel = vm;
    _OnProductClicked = std::move(onProductClicked);
    Refresh();
    auto bubble = [this](bool show) {
        if (show && !ProductVMList.empty()) ProductVMList.front()->SetShowBubble(true);
    };
    RegisterBind(vm->Bind(this, MEMBER(*vm, ShowTakeOffItemBubble), bubble), true);
    auto& profile = *UserDataService()->UserData;  // a deal can be bought from here while the panel stays
    RegisterBind(profile.Bind(this, MEMBER(profile, OwenedProducts), [this] { CountNotOwned(); }), false);
    RegisterBind(profile.Bind(this, MEMBER(profile, DiscountedProducts), [this] { CountNotOwned(); }), false);
}

void UserEquipmentViewModel::ListWorn() {
    auto& avatar = *CharacterManager::Instance;
    ProductVMList.clear();
    auto add = [this](std::shared_ptr<Product> product) {
        auto cell = std::make_shared<DressupElementViewModel>();
        cell->ParentViewModel = DressupViewModel;
        cell->SetProduct(std::move(product));
        cell->OnWearBtnClicked = {this, &UserEquipmentViewModel::OnWearingButtonClicked};
        ProductVMList.push_back(std::move(cell));
    };
    const auto& own = avatar.MainCharacter()->DefaultItems;
    for (int id : avatar.GetEquippedItemIds()) {
        if (std::any_of(own.begin(), own.end(), [id](auto& item) { return item->ProductId == id; })) continue;
        add(ServiceManager::Instance()->AppDataService->GetProdcutByProdcutId(id));
    }
    // She sees each thing that she would pay for.
    for (auto part : {CharacterManager::ProductPart::Pose, CharacterManager::ProductPart::Expression}) {
        for (auto& product : avatar.GetEquippedAndNotOwnedItem(part)) add(product);
    }
}

void UserEquipmentViewModel::OnWearingButtonClicked(DressupElementViewModel& obj) {
    auto player = UserDataService();
    auto career = DressupViewModel ? DressupViewModel->Career : nullptr;
    if (career && career->CareerId == GuidedCareerId && obj.ShowBubble &&
        !player->ContainFirstStat(Stat::Take_Off_Item_Clicked)) {
        player->LogFirstStat(Stat::Take_Off_Item_Clicked);
        obj.SetShowBubble(false);
        DressupViewModel->CheckAndEnableTutorial();
    }
    OnPropertyChanged(MEMBER(*this, ReFreshProductList));
    _OnProductClicked(obj);
    CountNotOwned();
}

void UserEquipmentViewModel::Refresh() {
    ListWorn();
    OnPropertyChanged(MEMBER(*this, ReloadProductList));
    CountNotOwned();
}

void UserEquipmentViewModel::CountNotOwned() {
    SetNotOwnedItem(CharacterManager::Instance->GetEquippedAndNotOwnedItem(CharacterManager::ProductPart::All));
}

bool UserEquipmentViewModel::ContainsDealProduct() const {
    return WornProducts::DealProduct(NotOwnedItem) != nullptr;
}

void UserEquipmentViewModel::OnBuyBtnClicked() {
    auto self = shared_from_this();
    if (auto product = WornProducts::DealProduct(NotOwnedItem)) {
        ShowDealUI(*product);
    } else if (NotOwnedItem.size() == 1) {
        OfferOne(NotOwnedItem.front());
    } else if (NotOwnedItem.size() > 1) {
        WornProducts::Buy(NotOwnedItem);
    }
    UIViewController::Instance()->CloseView(*this);
}

void UserEquipmentViewModel::OfferOne(const ProductPtr& product) {
    Open<ProductPreviewView>([screen = DressupViewModel, product](ProductPreviewViewModel& preview) {
        if (screen) {
            screen->SetProductPreviewViewModel(
                std::static_pointer_cast<ProductPreviewViewModel>(preview.shared_from_this()));
        }
        auto& avatar = *CharacterManager::Instance;
        if (!avatar.IsEquipped(product)) avatar.WearProduct(product);
        preview.Init(product, false);
    });
}

void UserEquipmentViewModel::ShowDealUI(const Product& p) const {
    DressupElementViewModel::OpenDealOf(p);
}
