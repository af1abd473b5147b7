// What a product costs. With a discount the new price stands beside the old one, which is struck through.
#pragma once

#include "data/DataServices.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"

namespace Kovrel::KVS::DB {
class Product;
}

class CurrencyDisplayViewModel : public BaseViewModel {};

class CurrencyDisplayView : public UIView<CurrencyDisplayViewModel> {
    DESCRIBED(CurrencyDisplayView)
public:
    engine::Ref<engine::Image> NormalCostCurrencyIcon, DiscountCostCurrencyIcon;
    engine::Ref<engine::Text> ProductNormalCost;
    engine::Ref<engine::RectTransform> MidLine;  // through the old price
    engine::Ref<engine::Text> ProductDiscountCost;
    engine::Ref<engine::RectTransform> ProductDiscountContainer;

    // Without its discount, until that is asked for.
    void SetProduct(const DB::Product& product);
    void EnableDiscountUI(bool isEnable);
};
