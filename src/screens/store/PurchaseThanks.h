// The popups after a payment: what the player has got, one after the other. The goods are hers already.
#pragma once

#include "data/ProfileRecords.h"

void ShowPurchase(const IAPObject& iap);
