// The daily gift, free once a day of the game clock: when there is one, taking it, and the popups that show what was in
// it. The premium store's panel and the small stand-alone view share it.
#pragma once

#include "data/CurrencyType.h"
#include "ui/view/BaseViewModel.h"

class DailyGiftViewModel : public BaseViewModel {
public:
    bool IsFulfilled() const;  // there is one now
    std::string NextDate() const;
    // Credits it and shows it.
    void GiveReward();

protected:
    // Remembers that today's was taken.
    void MarkCollected();
    static int DailyAmount(CurrencyType type);
};
