#include "services/DealService.h"

#include "core/UserPreferenceService.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/run/Task.h"
#include "services/AppDataService.h"
#include "services/GameScreens.h"
#include "services/IAPManager.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"

using namespace engine;
using namespace Kovrel::KVS::Ask;

static constexpr const char* PurchasedDeals = "purchased_deal_list";
static constexpr int NewPlayersTheme = 1;
static constexpr double LeastHours = 4;  // for who comes after a theme's last day

static std::vector<int> PurchasedThemes() {
    return ServiceManager::Instance()->UserPreferenceService->GetList<int>(PurchasedDeals);
}

void DealService::Init() {
    if (!Player()->ContainFirstStat(StatisticsService::FirstStat::FIRST_CAREER_RESULT_REWARD) &&
        PurchasedThemes().empty()) {
        ActiveDealThemeList = {};
        return;
    }
    auto reading = Run([catalogue = Catalogue()] { return catalogue->GetDealThemeList(); });
    reading.ThenOnMain(WhileAlive(this, [this](const Task<ThemeList>& done) { Prepare(done.Result()); }));
}

void DealService::CloseOutdated() {
    auto isOver = [](auto& theme) {
        auto state = theme->DealThemeObject();
        return state && state->IsOutdated();
    };
    if (std::any_of(ActiveDealThemeList.begin(), ActiveDealThemeList.end(), isOver)) Init();
}

void DealService::Prepare(const ThemeList& themes) {
    ThemeList active;
    bool changed = false;
    for (auto& theme : themes) {
        changed |= BringUpToDate(*theme);
        auto state = theme->DealThemeObject();
        if (!state->IsPurchased && IsActiveDealTheme(*state)) active.push_back(theme);
    }
    std::stable_sort(active.begin(), active.end(), [](auto& a, auto& b) {
        return a->DealThemeObject()->StartDate > b->DealThemeObject()->StartDate;
    });
    bool announces = !active.empty() || !ActiveDealThemeList.empty();
    ActiveDealThemeList = std::move(active);
    if (changed) Player()->Save();
    Inited = true;
    Log::Line("DealService Init: True");
    if (announces) Announce();
}

// Makes the player's state of a theme, or moves it along with the theme's dates. True when something changed.
bool DealService::BringUpToDate(const DealTheme& theme) {
    auto state = theme.DealThemeObject();
    DateTime start = GetActualStartDate(theme);
    if (!state) {
        Player()->UpdateDealThemeObject(CreateNewDealThemeObject(theme, false), false);
        return true;
    }
    if (IsActiveDealTheme(*state)) return false;  // an offer runs to the end of the clock that she saw
    if (state->EndDate > CurrentTime()) {         // it had begun, and her phone's clock was set back since
        state->StartDate = std::min(start, CurrentTime().AddSeconds(-1));
        state->EndDate = std::min(state->EndDate, EndFromNow(theme));
        return true;
    }
    bool moved = start > state->StartDate, started = CurrentTime() > start;
    if (!moved && !(started && state->EndDate == DateTime::MinValue())) return false;
    state->StartDate = start;
    state->EndDate = started ? EndFromNow(theme) : DateTime::MinValue();
    if (moved && state->EndDate < CurrentTime()) state->HasRead = false;
    return true;
}

DateTime DealService::EndFromNow(const DealTheme& theme) const {
    return theme.Duration <= 0 ? theme.EndDay : CurrentTime().AddHours(theme.Duration);
}

std::shared_ptr<DealThemeObject> DealService::CreateNewDealThemeObject(const DealTheme& dt, bool forceActivate) const {
    auto state = std::make_shared<DealThemeObject>();
    state->DealThemeId = dt.DealThemeId;
    state->StartDate = forceActivate ? CurrentTime() : GetActualStartDate(dt);
    if (CurrentTime() < state->StartDate) return state;
    state->EndDate = EndFromNow(dt);
    if (dt.Duration <= 0 && dt.EndDay < state->StartDate) state->EndDate = state->StartDate.AddHours(LeastHours);
    return state;
}

DateTime DealService::GetActualStartDate(const DealTheme& dt) const {
    return std::max(dt.StartDay, Player()->UserData->FirstLogInDate.AddHours(dt.HoursSinceInstall));
}
bool DealService::IsActiveDealTheme(const DealThemeObject& state) const {
    return CurrentTime() > state.StartDate && state.EndDate > CurrentTime();
}

bool DealService::IsOnOffer(const DB::Product& product) const {
    auto theme = Inited ? product.DealTheme() : nullptr;
    auto state = theme ? theme->DealThemeObject() : nullptr;
    return state && IsActiveDealTheme(*state);
}

DealService::ThemePtr DealService::NUXTheme() {
    return Kovrel::KVS::Kept(nuxTheme_, [] { return Catalogue()->GetDealTheme(NewPlayersTheme); });
}

// One that is still listed though its time was over makes room for the new one. What she has bought stays bought.
DealService::ThemePtr DealService::AddNewDealTheme(int id) {
    auto theme = Catalogue()->GetDealTheme(id);
    if (!theme) return nullptr;
    auto state = CreateNewDealThemeObject(*theme, true), known = theme->DealThemeObject();
    state->IsPurchased = known && known->IsPurchased;
    std::erase_if(ActiveDealThemeList, [&](auto& one) { return one->DealThemeId == id; });
    if (!state->IsPurchased) ActiveDealThemeList.push_back(theme);
    Player()->UpdateDealThemeObject(state, true);
    Announce();
    return theme;
}

void DealService::SetDealThemePurchased(ThemePtr dt) {
    auto state = dt->DealThemeObject();
    if (!state) {
        state = CreateNewDealThemeObject(*dt, true);
        Player()->UpdateDealThemeObject(state, false);
    }
    state->IsPurchased = true;
    ThemeList left = ActiveDealThemeList;
    std::erase_if(left, [&](auto& one) { return one->DealThemeId == dt->DealThemeId; });
    ActiveDealThemeList = std::move(left);
    UpdateDealThemeObject(*dt);
    auto purchased = PurchasedThemes();
    if (std::find(purchased.begin(), purchased.end(), dt->DealThemeId) == purchased.end()) {
        purchased.push_back(dt->DealThemeId);
        ServiceManager::Instance()->UserPreferenceService->SetList(PurchasedDeals, purchased);
    }
    if (!Inited) Init();
}

void DealService::UpdateDealThemeObject(const DealTheme& dt) {
    if (auto state = dt.DealThemeObject()) Player()->UpdateDealThemeObject(state, true);
    Announce();
}

int DealService::GetActiveListIndex(const DealTheme& dt) const {
    auto& all = ActiveDealThemeList;
    auto found = std::find_if(all.begin(), all.end(), [&](auto& one) { return one->DealThemeId == dt.DealThemeId; });
    return found == all.end() ? 0 : int(found - all.begin());
}

std::string DealService::GetDealLocalizedPrice(const Deal& deal) const {
    return IAPManager::PriceText(deal.Sku, deal.Price);
}

ValueMap DealService::GetLatestDealParams(int dealId, const ValueMap& extra) const {
    if (dealId == 0) return {};
    for (auto& theme : ActiveDealThemeList) {
        for (auto& deal : theme->DealList()) {
            if (deal->DealId != dealId) continue;
            ValueMap all{{"dealName", deal->DealName()}, {"dealID", dealId}, {"dealPriceUSD", deal->Price}};
            for (auto& [name, value] : extra) all.Set(name, value);
            return all;
        }
    }
    return {};
}
ValueMap DealService::GetLatestDealParams() const {
    auto theme = LatestTheme();
    return theme && !theme->DealList().empty() ? GetLatestDealParams(theme->DealList().front()->DealId) : ValueMap();
}

DealService::ThemePtr DealService::FirstOnOffer() const {
    for (auto& theme : ActiveDealThemeList) {
        auto state = theme->DealThemeObject();
        if (state && !state->IsPurchased) return theme;
    }
    return nullptr;
}

void DealService::CheckShowDealBanner(Transform& showPlace, int layoutElementIndex) {
    auto theme = FirstOnOffer();
    if (!theme) return GameScreens::Call(GameScreens::Get().CloseDealBanner);
    ServiceManager::Instance()->StatisticsService->LogEvent(StatisticsService::DealFunnel::DealBannerShow,
                                                            GetLatestDealParams());
    GameScreens::Call(GameScreens::Get().OpenDealBanner, showPlace, theme, theme->DealThemeObject(),
                      layoutElementIndex);
}
