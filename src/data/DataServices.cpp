#include "data/DataServices.h"

#include <mutex>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace Kovrel::KVS {

namespace {
std::mutex registryLock;
std::weak_ptr<DataServices> theRegistry;

template <class T>
std::shared_ptr<T> Need(std::shared_ptr<T> (DataServices::*service)(), const char* name) {
    auto registry = DataServices::Current();
    auto found = registry ? ((*registry).*service)() : nullptr;
    if (!found) throw engine::InvalidOperationError(std::string("There is no ") + name + " yet");
    return found;
}
}  // namespace

void DataServices::Use(std::weak_ptr<DataServices> registry) {
    std::lock_guard hold(registryLock);
    theRegistry = std::move(registry);
}

std::shared_ptr<DataServices> DataServices::Current() {
    std::lock_guard hold(registryLock);
    return theRegistry.lock();
}

std::shared_ptr<IAppDataService> Ask::Catalogue() {
    return Need(&DataServices::Catalogue, "catalogue");
}
std::shared_ptr<ICareerService> Ask::Careers() {
    return Need(&DataServices::Careers, "career service");
}
std::shared_ptr<IUserDataService> Ask::Player() {
    return Need(&DataServices::Player, "player profile");
}
std::shared_ptr<Localization::LocalizationService> Ask::Texts() {
    return Need(&DataServices::Texts, "language");
}
int Ask::PlayerLevel() {
    auto level = Player()->PlayerLevel();
    if (!level) throw engine::InvalidOperationError("The player profile isn't loaded yet");
    return *level;
}
engine::DateTime Ask::CurrentTime() {
    auto registry = DataServices::Current();
    return registry ? registry->CurrentTime() : engine::DateTime::UtcNow();
}
void Ask::WarnDevelopers(std::string_view text) {
    auto registry = DataServices::Current();
    if (!registry || registry->DebugMode()) engine::Log::Warning(text);
}

}  // namespace Kovrel::KVS
