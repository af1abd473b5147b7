// What taking part pays, whatever the result: the info panels of contests and careers tell it, a first submission pays
// it.
#pragma once

#include "core/binding/NotifyPropertyBehaviour.h"
#include "engine/ui/Text.h"
#include "ui/view/BaseViewModel.h"

class EntryRewardsViewModel : public BaseViewModel {
public:
    PROPERTY(ShowRewardEntry, bool)  // switched on by the makers
    PROPERTY(ShowRewardEntryCoins, bool)
    PROPERTY(ShowRewardEntryGems, bool)
    std::string RewardEntryCoins, RewardEntryGems;

    bool ShowsAny() const { return ShowRewardEntry && (ShowRewardEntryCoins || ShowRewardEntryGems); }

protected:
    void ReadEntryRewards(bool paid);
};

// Where a panel tells them.
struct EntryRewardControls {
    engine::Ref<engine::SceneObject> CoinContainer, GemContainer, TitleContainer, Container;
    engine::Ref<engine::Text> CoinText, GemText;
};
void ShowEntryRewards(NotifyPropertyBehaviour& view, EntryRewardsViewModel& panel, const EntryRewardControls& controls);
