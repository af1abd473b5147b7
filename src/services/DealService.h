// Deals are offers with a clock: a theme of a few deals that opens for each player at her own time and closes again.
// This service knows which themes are open, and keeps each player's times in the profile.
//
//   Bind to ActiveDealThemeList to follow it; deals->CheckShowDealBanner(list, 0) shows the newest above a list.
#pragma once

#include "data/DataServices.h"
#include "data/Deal.h"
#include "data/ProfileRecords.h"
#include "engine/base/Value.h"

namespace engine {
class Transform;
}

class DealService : public NotifyPropertyBase {
public:
    using Deal = DB::Deal;
    using DealTheme = DB::DealTheme;
    using ThemePtr = std::shared_ptr<DealTheme>;
    using ThemeList = DB::List<DealTheme>;

    // Open now and not bought, those that opened last first. Announced with each change, also of a theme's state.
    ThemeList ActiveDealThemeList;
    bool Inited = false;

    // Finds out which themes are open; the list follows a little later. Nobody sees a deal before her first career's
    // reward.
    void Init();
    // Called while the game runs: a deal that is over makes room for the next one.
    void CloseOutdated();
    ThemePtr LatestTheme() const { return ActiveDealThemeList.empty() ? nullptr : ActiveDealThemeList.front(); }
    ThemePtr NUXTheme();  // the one for new players

    // Opens a theme now, whatever its dates: for who follows a link to it.
    ThemePtr AddNewDealTheme(int id);
    std::shared_ptr<DealThemeObject> CreateNewDealThemeObject(const DealTheme& dt, bool forceActivate) const;
    engine::DateTime GetActualStartDate(const DealTheme& dt) const;  // for this player
    bool IsActiveDealTheme(const DealThemeObject& state) const;
    bool IsOnOffer(const DB::Product& product) const;  // in a deal that is open now
    void SetDealThemePurchased(ThemePtr dt);
    void UpdateDealThemeObject(const DealTheme& dt);  // after a change of its state
    int GetActiveListIndex(const DealTheme& dt) const;

    std::string GetDealLocalizedPrice(const Deal& deal) const;
    // The name, id and price of an open deal for the statistics, followed by `extra`; nothing for any other.
    engine::ValueMap GetLatestDealParams(int dealId, const engine::ValueMap& extra = {}) const;
    // Of the first deal of the latest theme.
    engine::ValueMap GetLatestDealParams() const;

    // Shows the newest theme as a banner inside `showPlace`, or takes the banner away when there is none.
    void CheckShowDealBanner(engine::Transform& showPlace, int layoutElementIndex);
    ThemePtr FirstOnOffer() const;

private:
    void Prepare(const ThemeList& themes);
    bool BringUpToDate(const DealTheme& theme);
    engine::DateTime EndFromNow(const DealTheme& theme) const;
    void Announce() { OnPropertyChanged(MEMBER(*this, ActiveDealThemeList)); }

    ThemePtr nuxTheme_;
};
