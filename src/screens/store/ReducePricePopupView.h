// Shows for three seconds what a product costs after a video, and what it cost before.
#pragma once

#include "data/DataServices.h"
#include "data/Product.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"
#include "ui/widget/CurrencyDisplayView.h"

class ReducePricePopupViewModel : public BaseViewModel {
public:
    std::shared_ptr<DB::Product> Product;
    void Init(std::shared_ptr<DB::Product> product) { Product = std::move(product); }
};

class ReducePricePopupView : public UIView<ReducePricePopupViewModel>, public IPopupView {
    DESCRIBED(ReducePricePopupView)
public:
    engine::Ref<::CurrencyDisplayView> CurrencyDisplayView;
    engine::Ref<engine::Image> ProductIcon;
    engine::Ref<engine::Text> Message;

    void FinishInit() override;
};
