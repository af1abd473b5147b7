// One part of a reward: an amount of a currency, or a product. See RewardPopupView.
#pragma once

#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/list/ElementListAdapter.h"

// Stands for either a product or an amount of a currency, told apart solely by whether Product is
// null. Each Init sets its own half and leaves the other as it was: a currency Init after a
// product Init would still give a product row.
class RewardElementViewModel : public UICollectionViewModel {
public:
    std::shared_ptr<DB::Product> Product;  // none: a currency
    ::CurrencyType CurrencyType = ::CurrencyType::CURRENCY_NONE;
    int Amount = 0;

    void Init(std::shared_ptr<DB::Product> product) { Product = std::move(product); }
    // Product must still be null here for the row to show as a currency; an amount of 50 then
    // reads "50".
    void Init(::CurrencyType currencyType, int amount) { CurrencyType = currencyType, Amount = amount; }
    std::string CurrencySpriteName() const;
    void OnBtnClicked() {}
};

class RewardElementView : public UICollectionView<RewardElementViewModel> {
    DESCRIBED(RewardElementView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::RawImage> RawIcon;  // of a product
    engine::Ref<engine::Image> Icon;        // of a currency
    engine::Ref<engine::Text> Name;
    engine::Ref<engine::SceneObject> LoadingIcon;
    // Belongs to the row, not to the element: its load callback is set once in Init, and each
    // product shown later is bound through it.
    RawImageBindAction ThumbnailBind;

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<RewardElementViewModel> itemData, int itemIndex) override;
};

class RewardElementListAdapter : public ElementListAdapter<RewardElementView, RewardElementViewModel> {};
