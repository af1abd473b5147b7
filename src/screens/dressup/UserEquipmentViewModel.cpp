#include "screens/dressup/UserEquipmentViewModel.h"

#include "character/CharacterManager.h"
#include "data/Deal.h"
#include "data/Product.h"
#include "game/GameManager.h"
#include "screens/dressup/DressupViewModel.h"
#include "screens/store/NotEnoughCurrencyPopupView.h"
#include "screens/store/ProductPreviewView.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using enum CurrencyType;
using Kovrel::KVS::DB::Product;
using Stat = StatisticsService::FirstStat;

static constexpr int GuidedCareerId = 2;

void UserEquipmentViewModel::Init(::DressupViewModel* vm, Action<DressupElementViewModel&> onProductClicked) {
    DressupViewModel = vm;
    auto& avatar = *CharacterManager::Instance;
    const auto& own = avatar.MainCharacter()->DefaultItems;
    for (int id : avatar.GetEquippedItemIds()) {
        if (std::any_of(own.begin(), own.end(), [id](auto& item) { return item->ProductId == id; })) continue;
        auto cell = std::make_shared<DressupElementViewModel>();
        cell->SetProduct(ServiceManager::Instance()->AppDataService->GetProdcutByProdcutId(id));
        cell->OnWearBtnClicked = {this, &UserEquipmentViewModel::OnWearingButtonClicked};
        ProductVMList.push_back(std::move(cell));
    }
    _OnProductClicked = std::move(onProductClicked);
    SetNotOwnedItem(avatar.GetEquippedAndNotOwnedItem(CharacterManager::ProductPart::All));
    RegisterBind(vm->Bind(this, MEMBER(*vm, ShowTakeOffItemBubble),
                          [this](bool show) {
                              if (show && !ProductVMList.empty()) ProductVMList.front()->SetShowBubble(true);
                          }),
                 true);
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
    SetNotOwnedItem(CharacterManager::Instance->GetEquippedAndNotOwnedItem(CharacterManager::ProductPart::All));
}

void UserEquipmentViewModel::Refresh() {
    OnPropertyChanged(MEMBER(*this, ReFreshProductList));
    SetNotOwnedItem(CharacterManager::Instance->GetEquippedAndNotOwnedItem(CharacterManager::ProductPart::All));
}

int UserEquipmentViewModel::Sum(CurrencyType currency) const {
    int sum = 0;
    for (auto& product : NotOwnedItem) {
        if ((product->CurrencyType() == CURRENCY_GEM) == (currency == CURRENCY_GEM)) sum += product->Amount;
    }
    return sum;
}

bool UserEquipmentViewModel::ContainsDealProduct() const {
    return std::any_of(NotOwnedItem.begin(), NotOwnedItem.end(), [](auto& one) { return one->IsUsageDealProduct(); });
}

void UserEquipmentViewModel::OnBuyBtnClicked() {
    auto self = shared_from_this();
    if (ContainsDealProduct()) {
        auto deal = std::find_if(NotOwnedItem.begin(), NotOwnedItem.end(),
                                 [](auto& product) { return product->IsUsageDealProduct(); });
        ShowDealUI(**deal);
    } else if (NotOwnedItem.size() == 1) {
        OfferOne(NotOwnedItem.front());
    } else if (NotOwnedItem.size() > 1) {
        BuyAll();
    }
    UIViewController::Instance()->CloseView(std::static_pointer_cast<BaseViewModel>(self), true);
}

// All or nothing: both sums are there before the first one is paid.
void UserEquipmentViewModel::BuyAll() {
    auto& game = *GameManager::Instance;
    auto player = UserDataService();
    int coins = Sum(CURRENCY_COIN), gems = Sum(CURRENCY_GEM);
    bool enough = true;
    auto check = [&enough](bool canPay) { enough = enough && canPay; };
    game.SpendCurrency(CURRENCY_COIN, coins, check, TransactionPlace::NONE, true, false, "");
    game.SpendCurrency(CURRENCY_GEM, gems, check, TransactionPlace::NONE, true, false, "");
    if (!enough) return ShowMissing(coins, gems);

    game.SpendCurrency(CURRENCY_COIN, coins, nullptr, TransactionPlace::ChallangeDressup, false, true, "");
    game.SpendCurrency(CURRENCY_GEM, gems, nullptr, TransactionPlace::ChallangeDressup, false, true, "");
    for (auto& product : NotOwnedItem) {
        player->AddToOwnedItem({product->ProductId});
        bool withGems = product->CurrencyType() == CURRENCY_GEM;
        ServiceManager::Instance()->StatisticsService->LogItemAcquired(
            product->Name, StatisticsService::AcquisitionType::Soft, "ProductPreview", float(product->Amount),
            "Product", float(player->GetBalance(withGems ? CURRENCY_GEM : CURRENCY_COIN)),
            withGems ? "CURRENCY_GEM" : "CURRENCY_COIN", "0", "");
    }
    if (DressupViewModel) DressupViewModel->UpdateElement();
}

void UserEquipmentViewModel::OfferOne(const ProductPtr& product) {
    Open<ProductPreviewView>([screen = DressupViewModel, product](ProductPreviewViewModel& preview) {
        if (screen) {
            screen->SetProductPreviewViewModel(
                std::static_pointer_cast<ProductPreviewViewModel>(preview.shared_from_this()));
        }
        auto& avatar = *CharacterManager::Instance;
        if (!avatar.IsEquipped(product)) avatar.WearProduct(product);
        preview.Init(product, false, [screen] {
            if (screen) screen->UpdateElement();
        });
    });
}

void UserEquipmentViewModel::ShowDealUI(const Product& p) const {
    DressupElementViewModel::OpenDealOf(p);
}

void UserEquipmentViewModel::ShowMissing(int coins, int gems) const {
    Open<NotEnoughCurrencyPopupView>([player = UserDataService(), coins, gems](NotEnoughCurrencyPopupViewModel& popup) {
        std::vector<NotEnoughCurrencyInfo> missing;
        for (auto [currency, cost] : {std::pair(CURRENCY_GEM, gems), std::pair(CURRENCY_COIN, coins)}) {
            if (player->GetBalance(currency) < cost) missing.emplace_back(currency, cost);
        }
        popup.Init(missing);
    });
}
