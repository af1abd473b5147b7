/*
 * Sets the label, the note and the state of a buy button from what the player already owns of the
 * deal.
 */
#include "screens/store/DealPrice.h"

#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"

void DealPrice::Show(const Kovrel::KVS::DB::Deal& deal, engine::Button& button, engine::Text& cost,
                     engine::Text& ownedNote, const std::string& verb) {
    auto services = ServiceManager::Instance();
    auto& texts = services->LocalizationService->GlobalNamingText;
    bool owned = deal.IsOwned();
    int known = deal.OwnedCount();
    std::string price = services->DealService->GetDealLocalizedPrice(deal);
    if (!verb.empty()) price += " " + verb;
    cost.SetText(owned ? texts.Owned() : price);
    // With 2 of 5 pieces owned the note shows 2 and 5. It is hidden when none is owned, and also
    // when the deal counts as owned.
    ownedNote.SetText(engine::Format(texts.DealPartlyOwned(), known, deal.DealProductIds().size()));
    ownedNote.Owner().SetActive(known > 0 && !owned);
    button.SetInteractable(!owned);
}
