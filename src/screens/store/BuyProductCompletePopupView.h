// Says for three seconds that a product is the player's now: bought, won or given.
#pragma once

#include "data/DataServices.h"
#include "data/Product.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class BuyProductCompletePopupViewModel : public BaseViewModel {
public:
    std::shared_ptr<DB::Product> Product;
    void Init(std::shared_ptr<DB::Product> product, bool playSound);
};

class BuyProductCompletePopupView : public UIView<BuyProductCompletePopupViewModel>, public IPopupView {
    DESCRIBED(BuyProductCompletePopupView)
public:
    engine::Ref<engine::Image> ProductIcon;
    engine::Ref<engine::Text> Message, ProductName;

    void FinishInit() override;
};
