/*
 * Offers the deals of one theme on up to three tabs, lists the products of the chosen deal and
 * sells it. A toggle that goes on makes the model rebuild its product cells and report them
 * together with `CurrentDeal`; the view follows both and refreshes the grid and the price.
 * `CurrentDeal` is also what the buy button sells, so the price and the purchase go by the same
 * field. The close button leads back to the theme's popup, while a purchase just closes this one.
 */
#include "screens/store/DealDetailPopupView.h"

#include "core/UIThreadDispatcher.h"
#include "core/util/ToggleExtensions.h"
#include "data/Product.h"
#include "engine/run/Threads.h"
#include "game/GameManager.h"
#include "screens/store/DealInfoPopupView.h"
#include "screens/store/DealPrice.h"
#include "screens/store/PurchaseThanks.h"
#include "screens/store/TabMotion.h"
#include "services/IAPService.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void DealDetailPopupViewModel::Init(ThemeList list, int themeListIndex, int dealListIndex) {
    // With three themes, 5 becomes 2 and -1 becomes 0; an empty list gives 0. The size is needed
    // here, so this has to come before the list is moved away.
    PreviousDealThemeIndex = std::clamp(themeListIndex, 0, std::max(0, int(list.size()) - 1));
    PreviousDealThemeList = std::move(list);
    Init(PreviousDealThemeList.empty() ? nullptr : PreviousDealThemeList[size_t(PreviousDealThemeIndex)],
         dealListIndex);
}
void DealDetailPopupViewModel::Init(ThemePtr dealTheme, int index) {
    DealTheme = std::move(dealTheme);
    // Without a theme there is nothing to show, and `FinishInit` stops early too. Closing waits a
    // frame, so that the popup isn't closed from within its own `Init`.
    if (!DealTheme) return GameManager::Instance->DelayFrame(1, WhileAlive(this, [this] { Close_(); }));
    auto& deals = DealTheme->DealList();
    // An empty list gives min(index, -1), so -1, and then 0. `std::clamp` wouldn't do here, as its
    // upper bound must not lie below the lower one.
    DealElementIndex = std::max(0, std::min(index, int(deals.size()) - 1));
    CurrentDeal = deals.empty() ? nullptr : deals[size_t(DealElementIndex)];
}

void DealDetailPopupViewModel::OnMainToggled(DealDetailTab tab, bool check) {
    // The toggle that goes off is ignored; the one that goes on fills the list alone.
    if (check) UpdateDealTContents(int(tab));
}

// A tab without a deal shows nothing, and what can be bought stays.
void DealDetailPopupViewModel::UpdateDealTContents(int index) {
    auto& deals = DealTheme->DealList();
    DealProductVMList.clear();
    if (index < int(deals.size())) {
        CurrentDeal = deals[size_t(index)];
        for (auto& product : CurrentDeal->DealProducts()) {
            auto cell = std::make_shared<DealProductElementViewModel>();
            cell->SetProduct(product);
            cell->OnProductBtnClickedAction = {this, &DealDetailPopupViewModel::OnProductBtnClickedAction};
            DealProductVMList.push_back(cell);
        }
    }
    OnPropertyChanged(MEMBER(*this, CurrentDeal));
    OnPropertyChanged(MEMBER(*this, DealProductVMList));
}

void DealDetailPopupViewModel::Close_() {
    UIViewController::Instance()->CloseView(*this);
}
void DealDetailPopupViewModel::OnBtnClicked() {
    // The callback takes copies instead of `this`, because this popup is closed right after. A
    // player who came from a list of themes gets that list back at the same place, otherwise just
    // the one theme.
    Open<DealInfoPopupView>([themes = PreviousDealThemeList, index = PreviousDealThemeIndex,
                             theme = DealTheme](DealInfoPopupViewModel& popup) {
        themes.empty() ? popup.Init(theme) : popup.Init(themes, index);
    });
    Close_();
}
void DealDetailPopupViewModel::OnBuyBtnClicked() {
    if (!CurrentDeal || CurrentDeal->IsOwned()) return;
    auto iap = CurrentDeal->IAPObject();
    // The store may answer after the popup has gone; closing is then skipped. Both callbacks of
    // the purchase end in it.
    auto close = WhileAlive(this, [this] { Close_(); });
    ServiceManager::Instance()->IAPService->Purchase(
        iap,
        [iap, close]() mutable {
            // `iap` is captured by itself, so the thanks appear for the deal that was bought, even
            // when the popup is gone by then.
            ShowPurchase(*iap);
            close();
        },
        close);
}

// --- The view

void DealDetailPopupView::Describe(TypeBuilder<DealDetailPopupView>& type) {
    type.Base<UIView<DealDetailPopupViewModel>>().Marker<IPopupView>();
    FIELDS(ToggleA, ToggleB, ToggleC, TitleA, TitleB, TitleC, Title, Description, CostLabel, OwnedNote,
           DealProductElementViewListAdapter, BuyBtn, CloseBtn);
}

void DealDetailPopupView::FinishInit() {
    UIView::FinishInit();
    auto popup = ViewModel();
    if (!popup->DealTheme) return;
    auto& grid = *DealProductElementViewListAdapter;
    // The grid holds the model only weakly and so doesn't keep it alive; once the model is gone,
    // it fetches an empty list.
    grid.FetchMore = [weak = std::weak_ptr(popup)] {
        auto model = weak.lock();
        return model ? model->FetchProductList() : DealDetailPopupViewModel::ProductCells();
    };
    // The same refresh hangs on the adapter and on the model's list, because the cells can't be
    // set before the grid is initialised.
    grid.InitAdapter({this, &DealDetailPopupView::OnUpdateDPElementList});
    Follow(MEMBER(*popup, DealProductVMList), [this] { OnUpdateDPElementList(); });
    Follow(
        MEMBER(*popup, CurrentDeal), [this] { OnCurrentDealChanged(); }, true);
    OnTap(MEMBER(*this, CloseBtn), &Model::OnBtnClicked);
    OnTap(MEMBER(*this, BuyBtn), &Model::OnBuyBtnClicked);
    Description->SetText(GlobalNamingText().DealPickOne());
    Title->SetText(popup->DealTheme->Title());

    auto& deals = popup->DealTheme->DealList();
    const std::pair<Ref<Toggle>, Ref<engine::Text>> tabs[] = {{ToggleA, TitleA}, {ToggleB, TitleB}, {ToggleC, TitleC}};
    for (size_t i = 0; i < std::size(tabs); ++i) {
        auto [toggle, title] = tabs[i];
        auto changed = [this, i](bool on) {
            // `tabs` is a local that is gone when a toggle changes later, so the handler keeps the
            // index and picks the toggle from the view's members.
            const Ref<Toggle> toggles[] = {ToggleA, ToggleB, ToggleC};
            OnMainToggleChanged(*toggles[i], DealDetailTab(i), on);
        };
        toggle->onValueChanged.Add(WhileAlive(this, changed));
        // With two deals the third toggle is hidden and its title stays untouched.
        toggle->Owner().SetActive(i < deals.size());
        if (i < deals.size()) title->SetText(deals[i]->DealName());
    }
    // Set after all the handlers are in place, so that they can answer the change. A deal index of
    // 3 or more has no toggle, and none is set.
    if (size_t(popup->DealElementIndex) < std::size(tabs))
        CoreExtensions::ToggleExtensions::Set(*tabs[size_t(popup->DealElementIndex)].first, true, true);
}

void DealDetailPopupView::OnMainToggleChanged(Toggle& toggle, DealDetailTab tab, bool check) {
    TabMotion::Show(toggle, check, Ease::OutQuad);
    if (auto popup = ViewModel()) popup->OnMainToggled(tab, check);
}

void DealDetailPopupView::OnCurrentDealChanged() {
    // Without a current deal the button and the price stay as they are.
    if (auto deal = ViewModel()->CurrentDeal) DealPrice::Show(*deal, *BuyBtn, *CostLabel, *OwnedNote);
}

void DealDetailPopupView::OnUpdateDPElementList() {
    // The grid is touched only on the main thread: from another one the call queues itself and
    // returns, and it runs later if the view is still alive.
    if (!IsMainThread()) {
        UIThreadDispatcher::EnqueueOnMainThread(WhileAlive(this, [this] { OnUpdateDPElementList(); }));
        return;
    }
    auto popup = ViewModel();
    auto& grid = DealProductElementViewListAdapter;
    if (popup && !popup->DealProductVMList.empty() && grid->IsInitialised()) grid->SetItems(popup->DealProductVMList);
}
