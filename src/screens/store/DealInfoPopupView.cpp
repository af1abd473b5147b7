/*
 * Shows one deal of a theme at a time and lets the player buy it, page through the themes or go on
 * to the details. The model's Init filters the themes and picks one, then UpdateDealTheme derives
 * the deal, icons and picture from it and announces the changes. The view follows SelectedDeal and
 * ImagePath and redraws from the model, while a game tick keeps the remaining time current. Arrows
 * change only the theme index and run through UpdateDealTheme again, so the derived fields stay in
 * step with the theme.
 */
#include "screens/store/DealInfoPopupView.h"

#include "core/SoundManager.h"
#include "core/UIThreadDispatcher.h"
#include "data/Product.h"
#include "data/UserData.h"
#include "engine/run/Threads.h"
#include "game/GameManager.h"
#include "screens/store/DealDetailPopupView.h"
#include "screens/store/DealPrice.h"
#include "screens/store/PurchaseThanks.h"
#include "services/DealService.h"
#include "services/IAPService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr size_t Pieces = 5;

static std::shared_ptr<DealService> Deals() {
    return ServiceManager::Instance()->DealService;
}

void DealInfoPopupViewModel::Init(ThemeList dealThemeList, int index) {
    // The wanted theme is remembered by pointer, because removing themes shifts the indices. With
    // an empty theme at 0 and index 2 asked for, the same theme is found again at 1.
    auto first = index >= 0 && index < int(dealThemeList.size()) ? dealThemeList[size_t(index)] : nullptr;
    DealThemeList = std::move(dealThemeList);
    std::erase_if(DealThemeList, [](auto& theme) { return !theme || theme->DealList().empty(); });
    if (DealThemeList.empty()) {
        // Init runs in the callback given to Open, so closing is put off by a frame.
        GameManager::Instance->DelayFrame(1, WhileAlive(this, [this] { OnCloseBtnClicked(); }));
        return;
    }
    auto found = std::find(DealThemeList.begin(), DealThemeList.end(), first);
    // An index outside the list, or a wanted theme that was just removed, falls back to the first
    // theme.
    CurrentDealThemeIndex = found == DealThemeList.end() ? 0 : int(found - DealThemeList.begin());
    UpdateDealTheme();
    auto services = ServiceManager::Instance();
    services->UserDataService->LogFirstStat(StatisticsService::FirstStat::FIRST_DEAL_SHOWN);
    // This has to come after UpdateDealTheme, which sets the SelectedDeal that is read here.
    services->StatisticsService->LogEvent(StatisticsService::DealFunnel::DealPopupShow,
                                          Deals()->GetLatestDealParams(SelectedDeal->DealId));
}

DealInfoPopupViewModel::ThemePtr DealInfoPopupViewModel::CurrentDealTheme() const {
    // Init and Move keep the index within the list as long as the list isn't empty.
    return DealThemeList.empty() ? nullptr : DealThemeList[size_t(CurrentDealThemeIndex)];
}

// Looks only at the first three deals, from the third down, and takes the first that isn't owned.
// If the third is owned and the second isn't, the result is 1. If all of them are owned, it is the
// last one looked at, so that there is still a deal to show. The theme must have at least one
// deal, which the filter in Init ensures.
int DealInfoPopupViewModel::LargestToBuy(const DB::DealTheme& theme) {
    constexpr int Largest = 2;
    auto& deals = theme.DealList();
    int last = std::min(Largest, int(deals.size()) - 1), at = last;
    while (at >= 0 && deals[size_t(at)]->IsOwned()) --at;
    return at < 0 ? last : at;
}

// Needs a current theme, so callers check for an empty list first.
void DealInfoPopupViewModel::UpdateDealTheme() {
    auto theme = CurrentDealTheme();
    TargetDealIndex = LargestToBuy(*theme);
    SelectedDeal = theme->DealList()[size_t(TargetDealIndex)];
    auto state = theme->DealThemeObject();
    if (!state) {  // a link may lead here before the player's own times are known
        state = Deals()->CreateNewDealThemeObject(*theme, true);
        UserDataService()->UpdateDealThemeObject(state, false);
    }
    // A theme counts as read as soon as it comes up, also when the player reaches it by an arrow.
    state->HasRead = true;
    Deals()->UpdateDealThemeObject(*theme);
    DealItemIcons.clear();
    for (auto& product : SelectedDeal->DealProducts()) {
        if (DealItemIcons.size() < Pieces) DealItemIcons.push_back(product->Thumbnail());
    }
    ImagePath = theme->ImagePath();
    OnPropertyChanged(MEMBER(*this, ImagePath));
    // Announced after the icons are filled, because the view's ShowDeal reads them together with
    // the deal.
    OnPropertyChanged(MEMBER(*this, SelectedDeal));
}

void DealInfoPopupViewModel::Move(int by) {
    if (DealThemeList.empty()) return;
    int count = int(DealThemeList.size());
    // Adding the count keeps the sum from going negative, so that the index wraps at both ends.
    // With 3 themes, going from 0 by -1 gives (0 - 1 + 3) % 3 = 2, and going from 2 by 1 gives 0.
    CurrentDealThemeIndex = (CurrentDealThemeIndex + by + count) % count;
    UpdateDealTheme();
}

void DealInfoPopupViewModel::OnBuyBtnClicked() {
    // DealPrice::Show already disables the button for an owned deal; this check also holds when
    // the handler is called in another way.
    if (!SelectedDeal || SelectedDeal->IsOwned()) return;
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    auto services = ServiceManager::Instance();
    services->StatisticsService->LogEvent(StatisticsService::DealFunnel::DealBuyClick,
                                          Deals()->GetLatestDealParams(SelectedDeal->DealId));
    auto iap = SelectedDeal->IAPObject();
    // Used twice: after the thanks for a purchase, and as the last callback of Purchase. The
    // thanks themselves hold only the purchase object, so they don't depend on the popup still
    // being there.
    auto close = WhileAlive(this, [this] { OnCloseBtnClicked(); });
    services->IAPService->Purchase(
        iap,
        [iap, close]() mutable {
            ShowPurchase(*iap);
            close();
        },
        close);
}
void DealInfoPopupViewModel::OnInfoBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    // The whole list goes along with both indices, so that the details know which popup to lead
    // back to. They are copies, which matters because this popup closes right after.
    Open<DealDetailPopupView>([themes = DealThemeList, theme = CurrentDealThemeIndex, deal = TargetDealIndex](
                                  DealDetailPopupViewModel& popup) { popup.Init(themes, theme, deal); });
    OnCloseBtnClicked();
}
void DealInfoPopupViewModel::OnCloseBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}

// --- The view

void DealInfoPopupView::Describe(TypeBuilder<DealInfoPopupView>& type) {
    type.Base<UIView<DealInfoPopupViewModel>>().Marker<IPopupView>();
    FIELDS(CloseBtn, LeftBtn, RightBtn, DealBuyBtn, DealInfoBtn, DealImageBtn, ThemeName, Title, RemainTime, DealCost,
           OwnedNote, ItemCountLabel, ItemTextLabel, TotalTextLabel, BestItemLabel, Image, Images, OwnedMarks);
    OPTIONAL_FIELDS(DealInfoElementListAdapter);
}

void DealInfoPopupView::FinishInit() {
    // Removed first and added again at the end, so that a second run of FinishInit doesn't leave
    // two tick handlers.
    GameManager::Instance->RemoveOnGameTick({this, &DealInfoPopupView::OnTick});
    UIView::FinishInit();
    auto popup = ViewModel();
    auto& texts = GlobalNamingText();
    OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseBtnClicked);
    bool several = popup->DealThemeList.size() > 1;
    // With a single theme the arrows would only lead back to it, so they are neither bound nor
    // shown.
    if (several) {
        OnTap(MEMBER(*this, LeftBtn), &Model::MoveToPreviousDealTheme);
        OnTap(MEMBER(*this, RightBtn), &Model::MoveToNextDealTheme);
    }
    LeftBtn->Owner().SetActive(several);
    RightBtn->Owner().SetActive(several);
    Follow(
        MEMBER(*popup, SelectedDeal), [this] { ShowDeal(); }, true);
    ThemeName->SetText(texts.LimitedTimeDeal());
    Follow(MEMBER(*popup, ImagePath), MEMBER(*this, Image), true);
    OnTap(MEMBER(*this, DealBuyBtn), &Model::OnBuyBtnClicked);
    OnTap(MEMBER(*this, DealInfoBtn), &Model::OnInfoBtnClicked);
    OnTap(MEMBER(*this, DealImageBtn), &Model::OnInfoBtnClicked);
    BestItemLabel->SetText(texts.Best() + "\n" + texts.Item());
    TotalTextLabel->SetText(texts.Total());
    ItemTextLabel->SetText(texts.Items());
    GameManager::Instance->AddOnGameTick({this, &DealInfoPopupView::OnTick});
}

void DealInfoPopupView::ShowDeal() {
    auto deal = ViewModel()->SelectedDeal;
    // No deal is selected if Init found no usable theme and the popup is about to close.
    if (!deal) return;
    // Brings the remaining time up to date with the new theme without waiting for the next tick.
    OnTick();
    DealPrice::Show(*deal, *DealBuyBtn, *DealCost, *OwnedNote, GlobalNamingText().Buy());
    // Counts all pieces of the deal, also those beyond the five that have an icon.
    ItemCountLabel->SetText(std::to_string(deal->DealProductIds().size()));
    ShowPieces();
}

// They follow the theme. A place without a piece is empty.
void DealInfoPopupView::ShowPieces() {
    auto& icons = ViewModel()->DealItemIcons;
    for (size_t i = 0; i < Images.size(); ++i) {
        RawImageBindAction load;
        // Cleared before loading, so that a picture of the previous theme doesn't stay. Going from
        // five pieces to three leaves the last two places empty.
        load.OnUnRegister(*Images[i]);
        if (i < icons.size()) load.OnValueChanged(*Images[i], icons[i]);
    }
    auto& pieces = ViewModel()->SelectedDeal->DealProducts();
    // Icons were collected in the order of DealProducts, so mark and picture with the same index
    // belong to the same piece. Marks beyond the last piece are switched off.
    for (size_t i = 0; i < OwnedMarks.size(); ++i) OwnedMarks[i]->SetActive(i < pieces.size() && pieces[i]->IsOwned());
}

// Runs on game ticks and from ShowDeal. If the model, theme or its times are missing, the text
// stays as it was.
void DealInfoPopupView::OnTick() {
    auto popup = ViewModel();
    auto theme = popup ? popup->CurrentDealTheme() : nullptr;
    auto state = theme ? theme->DealThemeObject() : nullptr;
    if (state)
        RemainTime->SetText(UIViewController::GetTimeDisplay(state->EndDate - TimeManager::Instance->CurrentTime()));
}

void DealInfoPopupView::OnUpdateDealInfoElementList() {
    if (!IsMainThread()) {
        // Queues itself once more, and that second call passes the check because it runs on the
        // main thread.
        UIThreadDispatcher::EnqueueOnMainThread(WhileAlive(this, [this] { OnUpdateDealInfoElementList(); }));
        return;
    }
    auto popup = ViewModel();
    // The adapter is an optional field, so a layout may come without it. An empty list leaves the
    // rows unchanged.
    if (popup && !popup->DealInfoVMList.empty() && DealInfoElementListAdapter &&
        DealInfoElementListAdapter->IsInitialised())
        DealInfoElementListAdapter->SetItems(popup->DealInfoVMList);
}

void DealInfoPopupView::OnDestroyed() {
    // Without this the game tick would go on calling a destroyed view. The manager may already be
    // gone at this point, hence the check.
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &DealInfoPopupView::OnTick});
    UIView::OnDestroyed();
}
