#include "screens/store/PurchaseThanks.h"

#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "screens/steps/OtherScreens.h"
#include "services/AppDataService.h"
#include "ui/view/PopupView.h"

using namespace engine;
using namespace Kovrel::KVS::Ask;

static void ShowEach(std::initializer_list<std::pair<CurrencyType, int>> rewards) {
    for (auto [type, amount] : rewards) {
        if (amount > 0) ShowEarned(type, amount);
    }
}

void ShowPurchase(const IAPObject& iap) {
    using enum CurrencyType;
    if (iap.IAPType != IAPType::DEAL) {
        for (auto& pack : Catalogue()->GetIAPList()) {
            if (pack->IAPId == iap.Id) ShowEach({{pack->CurrencyType(), pack->Gain}});
        }
        return;
    }
    auto deal = Catalogue()->GetDeal(iap.Id);
    auto theme = deal ? deal->DealTheme() : nullptr;
    if (!theme) return;
    auto& texts = Texts()->GlobalNamingText;
    OpenPopup(JoinWords({texts.Purchase(), texts.Success()}), Format(texts.DealSuccess(), deal->ItemCount),
              {texts.Okay(), nullptr});
    ShowEach({{CURRENCY_COIN, theme->Cash}, {CURRENCY_GEM, theme->Gem}, {CURRENCY_TICKET, theme->Ticket}});
}
