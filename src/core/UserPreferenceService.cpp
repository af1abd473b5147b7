#include "core/UserPreferenceService.h"

#include "core/ProjectPath.h"
#include "engine/base/Log.h"

UserPreferenceService::UserPreferenceService() {
    std::string path = ProjectPath::SAVE_PATH() + ProjectPath::USER_PREFS;
    if (engine::Guarded([&] { preference_.OpenOrCreate(path); })) return;
    if (!engine::Guarded([&] { preference_.Rescue(path); })) preference_.Close();
}
