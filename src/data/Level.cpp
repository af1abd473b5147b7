/*
 * Joins catalogue rows with what lies elsewhere: their texts in the language database, found under
 * the same id, and the products that a level unlocks. Each lookup is given a mutable member of the
 * row to keep its result in, which is why the getters can be const. The text getters then pick one
 * member from the language row.
 */
#include "data/Level.h"

#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"

namespace Kovrel::KVS::DB {

using Localization::TextOf;

void Level::Describe(engine::TypeBuilder<Level>& type) {
    type.Table("level");
    KEY(LevelId);
    COLUMNS(TotalXp, RequireXp, RewardTicket, RewardGem, RewardCoin);
}

std::shared_ptr<Localization::Level> Level::LevelLang() const {
    return Kept(lang_, [&] { return Ask::Texts()->GetLevelById(LevelId); });
}
std::string Level::LevelUpMessage() const {
    return TextOf(LevelLang(), &Localization::Level::LevelUpMessage, LevelId);
}
const List<Product>& Level::Products() const {
    // The result refers to the list inside this row, so it mustn't be used after the row is gone.
    return *Kept(products_, [&] { return Ask::Catalogue()->GetProducts({{FilterTag::Level, LevelId}}); });
}
int Level::Reached(int xp) const {
    // With TotalXp 100 and RequireXp 50, an experience of 80 gives 0, 120 gives 20 and 200 gives
    // 50. RequireXp mustn't be negative, since std::clamp needs its bounds in order.
    return std::clamp(xp - TotalXp, 0, RequireXp);
}
const List<Product>& Level::NextLevelProducts() const {
    return *Kept(nextProducts_, [&] {
        // Level 4 asks for the products of level 5. IgnoreLevel is needed because those lie above
        // a player who is still on this level, and would otherwise be held back.
        return Ask::Catalogue()->GetProducts({{FilterTag::Level, LevelId + 1}, {FilterTag::IgnoreLevel, 1}});
    });
}

void Popup::Describe(engine::TypeBuilder<Popup>& type) {
    type.Table("popup");
    KEY(PopupId);
    COLUMNS(Tag);
}

std::shared_ptr<Localization::Popup> Popup::PopupLang() const {
    return Kept(lang_, [&] { return Ask::Texts()->GetCPopupById(PopupId); });
}
std::string Popup::Title() const {
    return TextOf(PopupLang(), &Localization::Popup::Title, PopupId);
}
std::string Popup::Text() const {
    return TextOf(PopupLang(), &Localization::Popup::Text, PopupId);
}
std::string Popup::ButtonText() const {
    return TextOf(PopupLang(), &Localization::Popup::ButtonText, PopupId);
}

void InboxMsg::Describe(engine::TypeBuilder<InboxMsg>& type) {
    type.Table("inbox_msg");
    KEY(InboxMsgId);
    COLUMNS(Tag, Coin, Gem, Ticket, HasImage, AutoShow, KeepInInbox);
}

std::shared_ptr<Localization::InboxMsg> InboxMsg::InboxMsgLang() const {
    return Kept(lang_, [&] { return Ask::Texts()->GetInboxMsgById(InboxMsgId); });
}
std::string InboxMsg::Title() const {
    return TextOf(InboxMsgLang(), &Localization::InboxMsg::Title, InboxMsgId);
}
std::string InboxMsg::Text() const {
    return TextOf(InboxMsgLang(), &Localization::InboxMsg::Text, InboxMsgId);
}
std::string InboxMsg::ButtonText() const {
    return TextOf(InboxMsgLang(), &Localization::InboxMsg::ButtonText, InboxMsgId);
}
std::string InboxMsg::ImagePath() const {
    // Built from the id alone, whether or not HasImage is set.
    return engine::Format("Images/2x/InboxMsg/{0}.etc2.pvr", InboxMsgId);
}

}  // namespace Kovrel::KVS::DB
