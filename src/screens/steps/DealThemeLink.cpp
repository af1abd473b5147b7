/*
 * Decides whether a contest can lead on to a deal theme, and with what label. Each call looks the
 * theme up by its id again, and asking may add the player's state for it as a side effect.
 */
#include "screens/steps/DealThemeLink.h"

#include "data/GlobalNamingText.h"
#include "data/LocalizationService.h"
#include "data/ProfileRecords.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"

static DealThemeLink::Theme Find(int dealThemeId) {
    return dealThemeId > 0 ? ServiceManager::Instance()->AppDataService->GetDealTheme(dealThemeId) : nullptr;
}

DealThemeLink::Theme DealThemeLink::Open(int dealThemeId) {
    auto theme = Find(dealThemeId);
    if (!theme) return nullptr;
    auto state = theme->DealThemeObject();
    if (!state || state->IsOutdated()) {
        ServiceManager::Instance()->DealService->AddNewDealTheme(dealThemeId);
        // Read again, since `state` still holds what was there before the theme was added.
        state = theme->DealThemeObject();
    }
    return state && state->IsPurchased ? nullptr : theme;
}

bool DealThemeLink::IsShown(int dealThemeId) {
    // An id of 0 or less hides the button; a positive one that finds no theme shows it.
    return dealThemeId > 0 && (!Find(dealThemeId) || Open(dealThemeId));
}

std::string DealThemeLink::ButtonText(int dealThemeId) {
    auto theme = Find(dealThemeId);
    auto texts = ServiceManager::Instance()->LocalizationService;
    return theme ? engine::Format(texts->GlobalNamingText.ViewDeal(), theme->Title()) : "";
}
