// The panel of what the avatar wears apart from her own things: each piece can be taken off and put on again, and what
// the player doesn't own yet is bought with one tap.
#pragma once

#include "data/DataServices.h"
#include "screens/dressup/DressupElementViewModel.h"
#include "screens/steps/WornProducts.h"

class DressupViewModel;

class UserEquipmentViewModel : public BaseViewModel {
public:
    using ProductPtr = std::shared_ptr<DB::Product>;

    std::vector<std::shared_ptr<DressupElementViewModel>> ProductVMList;
    bool ReFreshProductList = false;                   // signal: draw the cells again
    bool ReloadProductList = false;                    // signal: show ProductVMList anew
    PROPERTY(NotOwnedItem, WornProducts::List)         // worn, pose and expression included
    engine::Ref<::DressupViewModel> DressupViewModel;  // the screen that it belongs to

    // Once, by that screen. It hears of each piece that was taken off or put on here.
    void Init(::DressupViewModel* vm, engine::Action<DressupElementViewModel&> onProductClicked);
    void OnWearingButtonClicked(DressupElementViewModel& obj);
    void OnBuyBtnClicked();
    bool ContainsDealProduct() const;
    void ShowDealUI(const DB::Product& p) const;

    // What she wears has changed elsewhere.
    void Refresh();

private:
    void ListWorn();
    void CountNotOwned();
    void OfferOne(const ProductPtr& product);

    engine::Action<DressupElementViewModel&> _OnProductClicked;
};
