#include "screens/store/PurchaseSheetView.h"

#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using namespace Kovrel::KVS;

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

// As a phone's shop names it.
static std::string TitleOf(const std::string& productId) {
    auto catalogue = Ask::Catalogue();
    if (auto deal = catalogue->Connection().QueryFirst<DB::Deal>("Select * from deal where sku = ?", productId))
        return deal->DealName();
    for (auto& pack : catalogue->GetIAPList()) {
        if (pack->Sku == productId) return CurrencyTool::AmountText(std::to_string(pack->Gain), pack->CurrencyType());
    }
    return productId;
}

void PurchaseSheetView::FinishInit() {
    UIView::FinishInit();
    auto& product = ViewModel()->Product;
    Title->SetText(product.LocalizedPrice);
    Message->SetText(TitleOf(product.Id));
    YesText->SetText(GlobalNamingText().Buy());
    NoText->SetText(GlobalNamingText().Cancel());
    OnTap(MEMBER(*this, YesBtn), [this] { ViewModel()->Decide(true); });
    OnTap(MEMBER(*this, NoBtn), [this] { ViewModel()->Decide(false); });
}
