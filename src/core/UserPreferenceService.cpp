/*
 * Gives the shared preferences database the player's file, after closing what it had open; a
 * failed open leaves it closed, and TryOpen can be called again.
 */
#include "core/UserPreferenceService.h"

#include "core/ProjectPath.h"
#include "engine/base/Log.h"

UserPreferenceService::UserPreferenceService() {
    preference_.Close();
    TryOpen();
}

bool UserPreferenceService::TryOpen() {
    if (IsOpen()) return true;
    std::string path = ProjectPath::PersistentDataPath() + "/" + ProjectPath::USER_PREFS;
    if (!engine::Guarded([&] { preference_.OpenOrCreate(path); })) preference_.Close();
    return IsOpen();
}
