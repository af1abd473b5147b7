#include "screens/contest/WaysOut.h"

#include "screens/dressup/DressupView.h"
#include "screens/shell/HUDView.h"
#include "screens/store/DealInfoPopupView.h"
#include "screens/store/NotEnoughCurrencyPopupView.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

void DressUpFor(const std::shared_ptr<Kovrel::KVS::DB::Contest>& contest, std::function<void()> onOpened) {
    Open<DressupView>([=](DressupViewModel& dressup) {
        dressup.InitContest(contest);
        onOpened();
    });
}
void DressUpFor(const std::shared_ptr<Kovrel::KVS::DB::Career>& career, std::function<void()> onOpened) {
    Open<DressupView>([=](DressupViewModel& dressup) {
        dressup.InitCareer(career);
        onOpened();
    });
}

void ShowMissingCurrencies(const Costs& costs, std::function<void()> onBack) {
    Open<NotEnoughCurrencyPopupView>([costs, onBack](NotEnoughCurrencyPopupViewModel& popup) {
        auto player = ServiceManager::Instance()->UserDataService;
        std::vector<NotEnoughCurrencyInfo> missing;
        for (auto [type, cost] : costs) {
            if (player->GetBalance(type) < cost) missing.emplace_back(type, cost);
        }
        popup.Init(missing);
        popup.OnClosed += [&popup, onBack] {
            if (onBack && !popup.GoToIAP) onBack();
        };
    });
}

void OpenDeals(const std::shared_ptr<Kovrel::KVS::DB::DealTheme>& theme, std::function<void()> onClosed) {
    Open<DealInfoPopupView>([theme, onClosed](DealInfoPopupViewModel& popup) {
        popup.Init(theme);
        popup.OnClosed += onClosed;
    });
}

void ShowUnreadContests(int count) {
    if (auto hud = UIViewController::Instance()->GetView<HUDView>()) hud->UpdateEnterChallengeIndicatorUI(count);
}
