// Where contests and careers lead the player: to the dress-up screen, into the store, to the deals.
#pragma once

#include <functional>

#include "data/Career.h"
#include "data/Contest.h"
#include "data/CurrencyType.h"
#include "data/Deal.h"

// `onOpened` once the screen stands.
void DressUpFor(const std::shared_ptr<Kovrel::KVS::DB::Contest>& contest, std::function<void()> onOpened);
void DressUpFor(const std::shared_ptr<Kovrel::KVS::DB::Career>& career, std::function<void()> onOpened);

using Costs = std::vector<std::pair<CurrencyType, int>>;
// Tells what of these the player is short of. `onBack` when the popup was closed, but not into the store.
void ShowMissingCurrencies(const Costs& costs, std::function<void()> onBack = nullptr);

void OpenDeals(const std::shared_ptr<Kovrel::KVS::DB::DealTheme>& theme, std::function<void()> onClosed = nullptr);

// On the HUD's button, while there is a HUD.
void ShowUnreadContests(int count);
