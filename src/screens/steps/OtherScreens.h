// The steps that contests and careers take into the rest of the game: to the dress-up screen, into the store, to the
// deals, and to what the player has earned.
#pragma once

#include <functional>

#include "data/Career.h"
#include "data/Contest.h"
#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "data/Deal.h"
#include "engine/base/Action.h"

// `onOpened` once the screen stands.
void DressUpFor(const std::shared_ptr<DB::Contest>& contest, std::function<void()> onOpened);
void DressUpFor(const std::shared_ptr<DB::Career>& career, std::function<void()> onOpened);

using Costs = std::vector<std::pair<CurrencyType, int>>;
// All of these or nothing. False when the player is short.
bool PayAll(const Costs& costs, TransactionPlace place);
// Tells what of these the player is short of. `onBack` when the popup was closed, but not into the store.
void ShowMissingCurrencies(const Costs& costs, std::function<void()> onBack = nullptr);

// "+250 coins", for what was credited already. Several show one after the other.
void ShowEarned(CurrencyType type, int amount, engine::Action<> onClosed = nullptr);
// "Yours now", for a product that the player owns already.
void ShowReceived(const std::shared_ptr<DB::Product>& product);
// The player has it from now on and is shown it.
void GiveCurrency(CurrencyType type, int amount, TransactionPlace place);
// False when there is none, or the player had it before.
bool GiveProduct(int productId);

// The look on the avatar, each of its products to be looked at.
void PreviewLook(int zoomLevel, const std::string& background, const DB::List<DB::Product>& products,
                 engine::Action<> onClosed);

void OpenDeals(const std::shared_ptr<DB::DealTheme>& theme, std::function<void()> onClosed = nullptr);
// The deal of the day stands in the contest hub.
bool IsDealShown();
// The first career's result opens the deals.
void StartDeals();

// On the HUD's button, while there is a HUD.
void ShowUnreadContests(int count);
// The HUD leads a new player on to the inbox.
void CheckInboxTutorial();
