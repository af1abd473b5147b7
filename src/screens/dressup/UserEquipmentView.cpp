/*
 * Lists the products being worn and offers those not owned yet in a buy box. Init wires the back
 * button; FinishInit follows the view model's signals and sets up the list two frames later, which
 * is why the list's followers first ask whether it is inited. UpdateBuyUI refreshes the box and
 * the empty text together when NotOwnedItem is signalled. Going back may also finish a tutorial
 * step of the dress-up screen before the panel closes.
 */
#include "screens/dressup/UserEquipmentView.h"

#include "data/Product.h"
#include "screens/dressup/DressupView.h"
#include "screens/steps/BuyBox.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Stat = StatisticsService::FirstStat;

void UserEquipmentView::Describe(TypeBuilder<UserEquipmentView>& type) {
    type.Base<UIView<UserEquipmentViewModel>>();
    FIELDS(Title, ProductListView, BackBtn, BackBtnTarget, EmptyText, BuyItemContainer, BuyTitle, BuyMsg, BuyBtnText,
           BuyBtn, CoinText, GemText, CoinContainer, GemContainer);
}

void UserEquipmentView::Init() {
    UIView::Init();
    OnTap(MEMBER(*this, BackBtn), &UserEquipmentView::OnBack);
}

void UserEquipmentView::OnBack() {
    auto panel = ViewModel();
    auto player = ServiceManager::Instance()->UserDataService;
    auto screen = panel->DressupViewModel;
    // Counts only while the button is highlighted and the step hasn't been logged yet; a panel
    // without a dress-up screen skips it. The step is logged before CheckAndEnableTutorial, so
    // that it is already on record when the tutorial is checked.
    if (screen && screen->HighlightEquippedBackButton && !player->ContainFirstStat(Stat::Finish_Equip_And_Undo)) {
        player->LogFirstStat(Stat::Finish_Equip_And_Undo);
        screen->CheckAndEnableTutorial();
    }
    UIViewController::Instance()->CloseView(panel, true);
}

void UserEquipmentView::FinishInit() {
    UIView::FinishInit();
    UserEquipmentViewModel& panel = *ViewModel();
    // The panel may be closed within these two frames, hence the guards for the view and its
    // model. The list is read only then, so a reload signalled earlier can be ignored without
    // losing items.
    GameManager::Instance->DelayFrame(2, WhileAlive(this, [this] {
                                          if (!ViewModel()) return;
                                          products_.InitListView(*ProductListView, "DressupElementViewGroup",
                                                                 ViewModel()->ProductVMList);
                                      }));
    Follow(MEMBER(panel, ReFreshProductList), [this] {
        if (products_.IsInited()) products_.RefreshAllShownItem();
    });
    // Hands over the list anew, for when the items themselves have changed; the refresh above
    // keeps the items and only renews the shown ones.
    Follow(MEMBER(panel, ReloadProductList), [this] {
        if (products_.IsInited()) products_.SetNewItemList(ViewModel()->ProductVMList);
    });
    Follow(
        MEMBER(panel, NotOwnedItem), [this] { UpdateBuyUI(); }, true);
    OnTap(MEMBER(*this, BuyBtn), [&panel] { panel.OnBuyBtnClicked(); });
    if (auto screen = panel.DressupViewModel) {
        Follow(MEMBER(*screen, HighlightEquippedBackButton), &UserEquipmentView::HighlightBack, true);
    }
    Title->SetText(GlobalNamingText().WearingItems());
    EmptyText->SetText(GlobalNamingText().NothingChosen());
}

void UserEquipmentView::HighlightBack(bool on) {
    auto& effects = *UIEffectManager::Instance;
    if (!on) return effects.DisableHighlight(BackBtnTarget);
    MaskParam mask;
    mask.withMask = true;
    mask.isUILayerOverlay = UIViewController::Instance()->IsUIOverlayLayer(TypeOf<DressupView>());
    // A tap on the highlight clicks the real button, so it goes through OnBack and logs the step
    // like an ordinary tap.
    mask.highlightCallback = WhileAlive(this, [this] { BackBtn->Click(); });
    effects.Highlight(BackBtnTarget, false, mask);
}

void UserEquipmentView::UpdateBuyUI() {
    auto& panel = *ViewModel();
    auto& products = panel.NotOwnedItem;
    // The text needs both lists empty: a single product that isn't owned is enough to hide it,
    // even when the buy box stays hidden.
    EmptyText->Owner().SetActive(panel.ProductVMList.empty() && products.empty());
    // The first career is free of shopping; a photo for her page never is.
    bool free = panel.DressupViewModel && panel.DressupViewModel->Career &&
                ServiceManager::Instance()->UserDataService->CompletedCareer() < 1;
    // In a career with none completed yet, three missing products still show no box; after the
    // first completed career they do. Without a career, free is false and the products alone
    // decide.
    BuyItemContainer->SetActive(!free && !products.empty());
    // Filled even while the container is hidden, so the texts and prices belong to the current
    // products whenever it is shown.
    FillBuyBox(products, {BuyTitle, BuyMsg, BuyBtnText, nullptr, CoinText, GemText, CoinContainer, GemContainer});
}
