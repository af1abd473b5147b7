// Rewards are multiplied by what the makers set from outside, so that a weekend can pay double.
#pragma once

#include "services/FirebaseRemoteConfigService.h"

// 1 for what is missing, unreadable or 0.
float RemoteMultiplier(FirebaseRemoteConfigService::Tag tag);
// Whole coins: 7.5 gives 8, 4.5 gives 4.
int Multiplied(float multiplier, int amount);
