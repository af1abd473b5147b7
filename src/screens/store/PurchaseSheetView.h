// The payment sheet of a game that runs on a desktop, where no phone brings its own. Nothing is charged.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "platform/local/LocalAppStore.h"
#include "ui/view/UIView.h"

class PurchaseSheetViewModel : public BaseViewModel {
public:
    StoreProduct Product;
    void Init(StoreProduct product, LocalAppStore::Answer answer);
    void Decide(bool pays);

private:
    LocalAppStore::Answer answer_;
};

class PurchaseSheetView : public UIView<PurchaseSheetViewModel> {
    DESCRIBED(PurchaseSheetView)
public:
    engine::Ref<engine::Text> Title, Message, YesText, NoText;
    engine::Ref<engine::Button> YesBtn, NoBtn;

    void FinishInit() override;
};
