/*
 * Reads a factor for rewards from the remote configuration and applies it to whole amounts.
 */
#include "screens/steps/RemoteMultiplier.h"

#include "engine/base/Math.h"
#include "engine/base/Text.h"
#include "services/ServiceManager.h"

float RemoteMultiplier(FirebaseRemoteConfigService::Tag tag) {
    auto value = engine::ReadFloat(ServiceManager::Instance()->FirebaseRemoteConfigService->GetConfigValueByTag(tag));
    // 0 counts as not set, since it would wipe out the whole reward.
    return value && *value != 0 ? float(*value) : 1;
}

int Multiplied(float multiplier, int amount) {
    return int(engine::RoundHalfToEven(double(multiplier * float(amount))));
}
