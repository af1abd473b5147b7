// What the frame of the game shows and where it leads: the player's wallet and the five main screens.
#pragma once

#include "ui/view/BaseViewModel.h"

enum class MainToggleTag { ChallengeResultToggle = 0, EnterChallengeToggle, ProfileToggle, ShopToggle, InboxToggle };

class HUDViewModel : public BaseViewModel {
public:
    int Coin = 0, Gem = 0, Ticket = 0;
    void SetCoin(int coin);
    void SetGem(int gem);
    void SetTicket(int ticket);
    // The toggle carries the frame that leads a new player on.
    PROPERTY(HighlightInbox, bool)
    PROPERTY(HighlightContest, bool)

    void OnViewShowing() override;
    void OnViewUpdate() override {}

    void OnToggle(MainToggleTag tag, bool isOn);
    // Leads a player who has seen some results to the inbox, and then back to the contests.
    void CheckInboxTutorial();
};
