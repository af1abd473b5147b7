// The steps that contest screens take into the rest of the game.
#pragma once

#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "engine/base/Action.h"

// "+250 coins", for what was credited already. Several show one after the other.
void ShowEarned(CurrencyType type, int amount, engine::Action<> onClosed = nullptr);
// "Yours now", for a product that the player owns already.
void ShowReceived(const std::shared_ptr<Kovrel::KVS::DB::Product>& product);
// The player owns it from now on and is shown it. False when there is no product, or the player had it before.
bool GiveProduct(const std::shared_ptr<Kovrel::KVS::DB::Product>& product);
// The look on the avatar, each of its products to be looked at.
void PreviewLook(int zoomLevel, const std::string& background,
                 const Kovrel::KVS::DB::List<Kovrel::KVS::DB::Product>& products, engine::Action<> onClosed);
// The HUD leads a new player on to the inbox.
void CheckInboxTutorial();
// The deal of the day stands in the contest hub.
bool IsDealShown();
// The first career's result opens the deals.
void StartDeals();
