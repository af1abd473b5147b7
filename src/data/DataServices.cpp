/*
 * Gives catalogue rows and profile records one way to the running game's services. The getters for
 * the catalogue, careers, player and texts go through Need(), which throws when the service isn't
 * there. The clock and the preferences have a fallback for when no game runs.
 */
#include "data/DataServices.h"

#include "core/AppMode.h"
#include "core/UserPreferenceService.h"
#include "data/UserData.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"

namespace Kovrel::KVS {

// Takes a pointer to the manager's member, so that the member is read afresh on each call. The
// shared pointer it returns keeps the service alive for the caller even if the manager gets
// another one meanwhile.
template <class T, class M>
static std::shared_ptr<T> Need(M ServiceManager::*service, const char* name) {
    std::shared_ptr<T> found;
    if (ServiceManager::Exists()) found = (*ServiceManager::Instance()).*service;
    if (!found) throw engine::InvalidOperationError(std::string("There is no ") + name + " yet");
    return found;
}

std::shared_ptr<AppDataService> Ask::Catalogue() {
    return Need<AppDataService>(&ServiceManager::AppDataService, "catalogue");
}
std::shared_ptr<CareerService> Ask::Careers() {
    return Need<CareerService>(&ServiceManager::CareerService, "career service");
}
std::shared_ptr<UserDataService> Ask::Player() {
    return Need<UserDataService>(&ServiceManager::UserDataService, "player profile");
}
bool Ask::KnowsPlayer() {
    // Doesn't throw, unlike Player(), so it can be asked first.
    return ServiceManager::Exists() && ServiceManager::Instance()->UserDataService;
}
std::shared_ptr<Localization::LocalizationService> Ask::Texts() {
    return Need<Localization::LocalizationService>(&ServiceManager::LocalizationService, "language");
}
std::string Ask::Preference(const std::string& key) {
    return ServiceManager::Exists() ? ServiceManager::Instance()->UserPreferenceService->GetString(key) : "";
}
int Ask::PlayerLevel() {
    return Player()->UserData->UserLevel;
}
engine::DateTime Ask::CurrentTime() {
    return TimeManager::Instance ? TimeManager::Instance->CurrentTime() : engine::DateTime::UtcNow();
}
void Ask::WarnDevelopers(std::string_view text) {
    // Without a manager there is no player to spare, so the warning is logged whatever the mode.
    if (!ServiceManager::Exists() || AppMode::Current().DebugMode) engine::Log::Warning(text);
}

}  // namespace Kovrel::KVS
