/*
 * Looks up a popup's texts by its tag and opens it with a button that runs the caller's action,
 * plus an optional second one; an unknown tag only logs a warning.
 */
#include "screens/steps/CataloguePopup.h"

#include "data/Level.h"
#include "engine/base/Log.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"

bool OpenCataloguePopup(const char* tag, std::function<void()> onYes, std::optional<PopupButtonInfo> no) {
    auto row = ServiceManager::Instance()->AppDataService->GetPopup(tag);
    if (!row) return engine::Log::Warning(std::string("The catalogue has no popup ") + tag), false;
    auto yes = [onYes](PopupViewModel&) {
        if (onYes) onYes();
    };
    OpenPopup(row->Title(), "\n" + row->Text() + "\n", {row->ButtonText(), yes}, std::move(no));
    return true;
}
