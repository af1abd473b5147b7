/*
 * Opens the screens and popups that contests and careers lead to, and moves currency and products
 * to and from the player. The openers work alike: a callback prepares the view's model and hooks
 * up what is to happen next. The giving functions credit the player first and open their popup
 * afterwards, so the gift doesn't depend on how the popup is closed. What concerns the HUD is
 * skipped while there is none.
 */
#include "screens/steps/OtherScreens.h"

#include "data/Product.h"
#include "game/GameManager.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/BasicRewardPopupView.h"
#include "screens/shell/HUDView.h"
#include "screens/store/BuyProductCompletePopupView.h"
#include "screens/store/DealBannerView.h"
#include "screens/store/DealInfoPopupView.h"
#include "screens/store/NotEnoughCurrencyPopupView.h"
#include "screens/store/ProductPreviewView.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

// `onOpened` is called without a check, so it must hold a function. The callback captures copies
// and doesn't depend on the caller's references.
void DressUpFor(const std::shared_ptr<DB::Contest>& contest, std::function<void()> onOpened) {
    Open<DressupView>([=](DressupViewModel& dressup) {
        dressup.InitContest(contest);
        onOpened();
    });
}

void DressUpFor(const std::shared_ptr<DB::Career>& career, std::function<void()> onOpened) {
    Open<DressupView>([=](DressupViewModel& dressup) {
        dressup.InitCareer(career);
        onOpened();
    });
}

// Every cost is checked before the first one is spent, so a shortage of gems can't leave the coins
// already paid. Each entry is checked by itself, so a currency may stand in the list only once,
// with its whole sum. An empty list counts as paid.
bool PayAll(const Costs& costs, TransactionPlace place) {
    auto player = ServiceManager::Instance()->UserDataService;
    if (!std::all_of(costs.begin(), costs.end(),
                     [&](auto& cost) { return player->CanSpendCurrency(cost.first, cost.second); })) {
        return false;
    }
    for (auto [type, cost] : costs) GameManager::Instance->SpendCurrency(type, cost, nullptr, place);
    return true;
}

void ShowMissingCurrencies(const Costs& costs, std::function<void()> onBack) {
    Open<NotEnoughCurrencyPopupView>([costs, onBack](NotEnoughCurrencyPopupViewModel& popup) {
        auto player = ServiceManager::Instance()->UserDataService;
        std::vector<NotEnoughCurrencyInfo> missing;
        for (auto [type, cost] : costs) {
            // The popup gets the full price, not the gap: with 30 coins and a cost of 50 it is
            // told 50. A balance that equals the cost isn't missing.
            if (player->GetBalance(type) < cost) missing.emplace_back(type, cost);
        }
        popup.Init(missing);
        popup.OnClosed += [&popup, onBack] {
            // `GoToIAP` is read when the popup closes, because only then is it known which way the
            // player took.
            if (onBack && !popup.GoToIAP) onBack();
        };
    });
}

void ShowEarned(CurrencyType type, int amount, engine::Action<> onClosed) {
    Open<BasicRewardPopupView>([=](BasicRewardPopupViewModel& popup) {
        popup.Init(type, amount);
        popup.OnClosed += onClosed;
    });
}

void ShowReceived(const std::shared_ptr<DB::Product>& product) {
    Open<BuyProductCompletePopupView>(
        [product](BuyProductCompletePopupViewModel& popup) { popup.Init(product, true); });
}

void GiveCurrency(CurrencyType type, int amount, TransactionPlace place) {
    ServiceManager::Instance()->UserDataService->EarnCurrency(type, amount, place, "");
    ShowEarned(type, amount);
}

// A piece that this phone's catalogue doesn't know yet is the player's all the same: it comes with the next one.
bool GiveProduct(int productId) {
    auto services = ServiceManager::Instance();
    // Asked before anything is added, so a product that is given twice brings neither a second
    // popup nor a second true.
    if (productId <= 0 || services->UserDataService->Owns(productId)) return false;
    services->UserDataService->AddToOwnedItem({productId});
    if (auto product = services->AppDataService->GetProdcutByProdcutId(productId)) ShowReceived(product);
    return true;
}

void PreviewLook(int zoomLevel, const std::string& background, const DB::List<DB::Product>& products,
                 engine::Action<> onClosed) {
    Open<ProductPreviewView>([=](ProductPreviewViewModel& preview) {
        preview.Init(zoomLevel, background, products, true);
        // Drops whatever hangs on the event by now. It has to come after `Init` and before the
        // caller's own action is added, or that action would be lost too.
        preview.OnClosed.Clear();
        preview.OnClosed += onClosed;
    });
}

void OpenDeals(const std::shared_ptr<DB::DealTheme>& theme, std::function<void()> onClosed) {
    Open<DealInfoPopupView>([theme, onClosed](DealInfoPopupViewModel& popup) {
        popup.Init(theme);
        popup.OnClosed += onClosed;
    });
}

bool IsDealShown() {
    return bool(UIViewController::Instance()->GetView<DealBannerView>());
}

void StartDeals() {
    ServiceManager::Instance()->DealService->Init();
}

void ShowUnreadContests(int count) {
    if (auto hud = UIViewController::Instance()->GetView<HUDView>()) hud->UpdateEnterChallengeIndicatorUI(count);
}

void CheckInboxTutorial() {
    if (auto hud = UIViewController::Instance()->GetView<HUDView>()) hud->ViewModel()->CheckInboxTutorial();
}
