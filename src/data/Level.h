// A player level (what it takes, what it pays, what it unlocks), and the texts that the game shows by tag: popups and
// the messages that it puts into the inbox itself.
#pragma once

#include "core/database/DataAccessObject.h"
#include "data/DataServices.h"

namespace Kovrel::KVS {
namespace Localization {
struct InboxMsg;
struct Level;
struct Popup;
}  // namespace Localization
namespace DB {

class Level : public Data::Row<Level> {
    DESCRIBED(Level)
public:
    int LevelId = 0;
    int TotalXp = 0, RequireXp = 0;  // the experience at which the level begins, and what passes it
    int RewardTicket = 0, RewardGem = 0, RewardCoin = 0;

    std::shared_ptr<Localization::Level> LevelLang() const;
    std::string LevelUpMessage() const;
    int Reached(int xp) const;                       // of RequireXp, with that experience
    const List<Product>& Products() const;           // unlocked here; nothing above the player's level
    const List<Product>& NextLevelProducts() const;  // whatever the player's level
    std::string ImagePath() const { return "Images/2x/Others/LevelUp.etc2.pvr"; }

private:
    mutable std::shared_ptr<Localization::Level> lang_;
    mutable std::optional<List<Product>> products_, nextProducts_;
};

class Popup : public Data::Row<Popup> {
    DESCRIBED(Popup)
public:
    int PopupId = 0;
    std::string Tag;  // "Popup_Tutorial"

    std::shared_ptr<Localization::Popup> PopupLang() const;
    std::string Title() const;
    std::string Text() const;
    std::string ButtonText() const;

private:
    mutable std::shared_ptr<Localization::Popup> lang_;
};

class InboxMsg : public Data::Row<InboxMsg> {
    DESCRIBED(InboxMsg)
public:
    int InboxMsgId = 0;
    std::string Tag;  // "InboxMsg_Welcome"
    int Coin = 0, Gem = 0, Ticket = 0;
    bool HasImage = false;
    bool AutoShow = false;     // opens as a popup when it is delivered
    bool KeepInInbox = false;  // stays in the inbox

    std::shared_ptr<Localization::InboxMsg> InboxMsgLang() const;
    std::string Title() const;
    std::string Text() const;
    std::string ButtonText() const;
    std::string ImagePath() const;

private:
    mutable std::shared_ptr<Localization::InboxMsg> lang_;
};

}  // namespace DB
}  // namespace Kovrel::KVS
