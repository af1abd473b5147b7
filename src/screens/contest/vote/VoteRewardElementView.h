// One thing that voting earns, as a tile: coins, gems, tickets or a product.
#pragma once

#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "data/Product.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/list/ElementListAdapter.h"

class VoteRewardElementViewModel : public UICollectionViewModel {
public:
    std::shared_ptr<DB::Product> Product;  // or else a currency
    ::CurrencyType CurrencyType = ::CurrencyType::CURRENCY_NONE;
    int Amount = 0;

    std::string CurrencySpriteName() const;
    void Init(::CurrencyType currencyType, int amount);
    void Init(std::shared_ptr<DB::Product> product) { Product = std::move(product); }
    void OnBtnClicked() {}
};

class VoteRewardElementView : public UICollectionView<VoteRewardElementViewModel> {
    DESCRIBED(VoteRewardElementView)
public:
    engine::Ref<engine::Image> Icon;
    engine::Ref<engine::RawImage> RawIcon;
    engine::Ref<engine::Text> Name;
    engine::Ref<engine::SceneObject> LoadingIcon;
    engine::Ref<engine::Button> Btn;
    std::shared_ptr<RawImageBindAction> ThumbnailBind;

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<VoteRewardElementViewModel> itemData, int itemIndex) override;

private:
    void ApplyBindings();
    void SetProductBinding();
    void SetCurrencyBindings();
};

class VoteRewardListAdapter : public ElementListAdapter<VoteRewardElementView, VoteRewardElementViewModel> {};
