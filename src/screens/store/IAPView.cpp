/*
 * Builds the premium store as one scrolling screen with grids for gems, coins and tickets, a deal
 * banner, daily rewards and video rewards. The model sorts the catalogue into three lists when it
 * is constructed, and the view gives each list its own grid through ShowList and Fill. FinishInit
 * also follows the active deals, the number of submitted contests and the state of the video, so
 * that those sections appear and disappear while the screen is open.
 */
#include "screens/store/IAPView.h"

#include "engine/run/Tween.h"
#include "engine/ui/Layout.h"
#include "game/GameManager.h"
#include "screens/shell/HUDView.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

// The count has to be greater than this, so the daily rewards appear from the fifth submitted
// contest on.
static constexpr int ContestsBeforeDailyGift = 4;

IAPViewModel::IAPViewModel() {
    auto catalogue = Kovrel::KVS::Ask::Catalogue();
    for (auto& pack : catalogue->GetIAPList()) {
        // Sorted by Sku: a pack without "gems" in it doesn't appear in this store.
        if (pack->Sku.find("gems") == std::string::npos) continue;
        GemIAPElementList.push_back(std::make_shared<IAPElementViewModel>());
        GemIAPElementList.back()->IAP = pack;
    }
    for (auto& convertion : catalogue->GetConvertionList()) {
        auto type = convertion->TargetTypeEnum();
        bool coins = type == CurrencyType::CURRENCY_COIN;
        // Conversions into anything but coins or tickets have no grid here and are left out.
        if (!coins && type != CurrencyType::CURRENCY_TICKET) continue;
        auto& list = coins ? CoinIAPElementList : TicketIAPElementList;
        list.push_back(std::make_shared<IAPElementViewModel>());
        list.back()->Convertion = convertion;
    }
}

void IAPView::Describe(TypeBuilder<IAPView>& type) {
    type.Base<UIView<IAPViewModel>>();
    FIELDS(Title, GemTitle, CoinTitle, TicketTitle, DailyRewardsTitle, GemIAPListAdapter, CoinIAPListAdapter,
           TicketIAPListAdapter, BackBtn, AP, DealBannerView, DailyRewardsContainer, AdRewardsContainer,
           DailyRewardsView, AdRewardsView, Scroll);
}

void IAPView::Init() {
    UIView::Init();
    OnTap(MEMBER(*this, BackBtn), &IAPView::Leave);
    DailyRewardsTitle->SetText(GlobalNamingText().DailyReward());
}

void IAPView::Leave() {
    // The view is closed only in the callback of the "Close" animation, so that it stays visible
    // while that plays.
    AP->Play("Close",
             WhileAlive(this, [this](auto&&...) { UIViewController::Instance()->CloseView(ViewModel(), true); }));
}

// For whoever is sent here and has scrolled away from them.
void IAPView::ShowGems() {
    // Position 1 is the top of the scroll area, where the tween moves from wherever the player is
    // now.
    Tween::To([this] { return Scroll->VerticalPosition(); }, [this](float now) { Scroll->SetVerticalPosition(now); },
              1.f, 0.5f)
        .Target(this);
}

void IAPView::FinishInit() {
    UIView::FinishInit();
    StayBelowTopBar();
    // The frame's own arrow leads back as well, where it shows one.
    auto hud = UIViewController::Instance()->GetView<HUDView>();
    // Two arrows would do the same, so the own one is hidden and the title's offset goes to zero
    // to use the space.
    if (hud && hud->BackBtn->Owner().ActiveSelf()) {
        BackBtn->Owner().SetActive(false);
        engine::RectOf(*Title).SetOffsetMin(Vec2(0));
    }
    auto& texts = GlobalNamingText();
    Title->SetText(texts.PremiumStore());
    GemTitle->SetText(texts.Gems());
    CoinTitle->SetText(texts.Coins());
    TicketTitle->SetText(texts.Tickets());
    IAPViewModel& model = *ViewModel();
    ShowList(GemIAPListAdapter, &IAPViewModel::GemIAPElementList, MEMBER(model, GemIAPElementList));
    ShowList(CoinIAPListAdapter, &IAPViewModel::CoinIAPElementList, MEMBER(model, CoinIAPElementList));
    ShowList(TicketIAPListAdapter, &IAPViewModel::TicketIAPElementList, MEMBER(model, TicketIAPElementList));

    auto services = ServiceManager::Instance();
    auto& deals = *services->DealService;
    Follow(
        MEMBER(deals, ActiveDealThemeList), [this] { CheckShowDealBanner(); }, true);
    auto& player = *services->UserDataService;
    Follow(
        MEMBER(player, SubmittedChallengeCount), [this] { CheckDailyRewardsView(); }, true);
    CheckAdsRewardView();
}

// Each grid is as high as its rows; the screen scrolls as a whole.
void IAPView::Fill(IAPElementListAdapter& grid, List list) {
    auto model = ViewModel();
    if (!model) return;
    auto& offers = (*model).*list;
    if (auto* element = grid.Owner().GetComponent<LayoutElement>()) {
        // Integer division that rounds up: 7 offers with 3 in a row give (7 + 2) / 3 = 3 rows.
        float rows = float((int(offers.size()) + grid.CellsPerRow() - 1) / grid.CellsPerRow());
        float cell = engine::RectTransform::From(*grid.Parameters.itemTemplate)->Height();
        // The spacing lies between rows only, so one is taken off again. Three rows of 100 with a
        // spacing of 10 give 3 * 110 - 10 = 320. Without offers the result would be -10, hence the
        // lower limit of 0.
        element->SetPreferredHeight(std::max(0.f, rows * (cell + grid.Spacing()) - grid.Spacing()));
    }
    grid.SetItems(offers);
}
// Connects a grid with its list in two ways: the adapter fills it once it is ready, and later
// changes of the list fill it again.
void IAPView::ShowList(Ref<IAPElementListAdapter>& grid, List list, const MemberOf<IAPViewModel::Offers>& member) {
    auto model = ViewModel();
    grid->Parameters.preFetchedItemsCount = model->NumbersPerFetch;
    grid->InitAdapter(WhileAlive(this, [this, grid, list] { Fill(*grid, list); }));
    auto changed = [this, grid, list] {
        // A change before the adapter is ready can be skipped, because the first fill reads the
        // list as it is then.
        if (!grid->IsInitialised()) return;
        grid->ScrollTo(0);
        Fill(*grid, list);
    };
    Follow(member, changed);
}
void IAPView::ReloadGemIAPList() {
    Fill(*GemIAPListAdapter, &IAPViewModel::GemIAPElementList);
}
void IAPView::ReloadCoinIAPList() {
    Fill(*CoinIAPListAdapter, &IAPViewModel::CoinIAPElementList);
}
void IAPView::ReloadTicketIAPList() {
    Fill(*TicketIAPListAdapter, &IAPViewModel::TicketIAPElementList);
}

void IAPView::CheckShowDealBanner() {
    auto services = ServiceManager::Instance();
    auto& deals = *services->DealService;
    auto theme = deals.FirstOnOffer();
    DealBannerView->Owner().SetActive(theme != nullptr);
    // Without a theme on offer the banner is hidden, and neither the event nor the banner's Init
    // is wanted.
    if (!theme) return;
    services->StatisticsService->LogEvent(StatisticsService::DealFunnel::DealBannerShow, deals.GetLatestDealParams());
    DealBannerView->ViewModel()->Init(theme, theme->DealThemeObject(), 0);
}

// Runs again when the number of submitted contests changes, so the section can appear while the
// store is open.
void IAPView::CheckDailyRewardsView() {
    auto& player = *ServiceManager::Instance()->UserDataService;
    bool shown = player.SubmittedChallengeCount() > ContestsBeforeDailyGift;
    DailyRewardsContainer->SetActive(shown);
    if (!shown) return;
    DailyRewardsView->ViewModel()->Init();
    // Moves the section to the top only while there is a bonus to collect; otherwise it keeps its
    // place in the layout.
    if (ViewModel()->GiftFirst && player.HasDailyBonus()) DailyRewardsContainer->GetTransform().SetAsFirstSibling();
    // The highlight is for players who have never collected a daily reward and have one waiting.
    if (!player.ContainFirstStat(StatisticsService::FirstStat::CollectedDailyReward) && player.HasDailyBonus())
        HighlightDailyRewards();
}
// It hangs above or below all packs, whose height is known in the next frame.
void IAPView::HighlightDailyRewards() {
    GameManager::Instance->DelayFrame(2, WhileAlive(this, [this] {
                                          // 1 scrolls to the top, where GiftFirst has put the
                                          // section, and 0 to the bottom, where it is otherwise.
                                          Scroll->SetVerticalPosition(ViewModel()->GiftFirst ? 1 : 0);
                                          UIEffectManager::Instance->Highlight(&DailyRewardsView->RectTransform(),
                                                                               false);
                                      }));
}
void IAPView::DisableHighlightDailyRewards() {
    // Must name the same rectangle as the call to Highlight, since that is how the effect is
    // found.
    UIEffectManager::Instance->DisableHighlight(&DailyRewardsView->RectTransform());
}

void IAPView::CheckAdsRewardView() {
    auto video = AdRewardsView->ViewModel();
    video->Init();
    // The container follows the loaded state, so the section is visible only while there is a
    // video to watch.
    Follow(
        MEMBER(*video, AdLoaded), [this](bool loaded) { AdRewardsContainer->SetActive(loaded); }, true);
}
