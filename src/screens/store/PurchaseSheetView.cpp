#include "screens/store/PurchaseSheetView.h"

#include "ui/view/UIViewController.h"

using namespace engine;

void PurchaseSheetViewModel::Init(StoreProduct product, LocalAppStore::Answer answer) {
    Product = std::move(product);
    answer_ = std::move(answer);
}
void PurchaseSheetViewModel::Decide(bool pays) {
    auto answer = std::exchange(answer_, nullptr);
    if (!answer) return;
    answer(pays ? std::nullopt : std::optional(PurchaseFailureReason::UserCancelled));
    UIViewController::Instance()->CloseView(*this);
}

void PurchaseSheetView::Describe(TypeBuilder<PurchaseSheetView>& type) {
    type.Base<UIView<PurchaseSheetViewModel>>();
    FIELDS(Title, Message, YesText, NoText, YesBtn, NoBtn);
}

void PurchaseSheetView::FinishInit() {
    UIView::FinishInit();
    auto& product = ViewModel()->Product;
    Title->SetText(product.LocalizedPrice);
    Message->SetText(product.Id);
    YesText->SetText(GlobalNamingText().Buy());
    NoText->SetText(GlobalNamingText().Cancel());
    OnTap(MEMBER(*this, YesBtn), [this] { ViewModel()->Decide(true); });
    OnTap(MEMBER(*this, NoBtn), [this] { ViewModel()->Decide(false); });
}
