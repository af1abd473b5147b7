/*
 * Maps the store's tables and links their rows to texts, products and the player's purchases. A
 * theme leads to its deals, a deal to its content rows, and those to product ids, from which both
 * the product list and the ownership checks are made. What comes from the catalogue or the
 * language is kept in the row after the first look-up, while the player's state is asked for on
 * every call because it changes during the game.
 */
#include "data/Deal.h"

#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"

namespace Kovrel::KVS::DB {

using engine::Format;
using Localization::TextOf;

void IAP::Describe(engine::TypeBuilder<IAP>& type) {
    type.Table("iap");
    COLUMN(IAPId, "iap_id", .key = true);
    COLUMNS(Type, Cost, Gain, Currency, Description, Sku, Highlight);
}
::CurrencyType IAP::CurrencyType() const {
    return engine::ContainsIgnoreCase(Currency, "gem") ? ::CurrencyType::CURRENCY_GEM : ::CurrencyType::CURRENCY_COIN;
}
std::string IAP::ImagePath() const {
    return Format("Images/2x/IAP/{0}.etc2.pvr", IAPId);
}
std::shared_ptr<::IAPObject> IAP::IAPObject() const {
    IAPType type = CurrencyType() == ::CurrencyType::CURRENCY_GEM ? IAPType::GEM : IAPType::COIN;
    // Cost has to hold a number even if the app store's own price is shown, since ParsePrice()
    // throws otherwise.
    return Ask::Player()->GetIAPObject(type, IAPId, ParsePrice(Cost), Sku);
}

void Convertion::Describe(engine::TypeBuilder<Convertion>& type) {
    type.Table("convertion");
    KEY(ConvertionId);
    COLUMNS(SourceType, SourceAmount, TargetType, TargetAmount, USD);
}
std::string Convertion::ImagePath() const {
    return Format("Images/2x/Convertion/{0}.etc2.pvr", ConvertionId);
}

void DealTheme::Describe(engine::TypeBuilder<DealTheme>& type) {
    type.Table("deal_theme");
    KEY(DealThemeId);
    COLUMNS(StartDay, EndDay, Duration, Gem, Cash, Ticket, HoursSinceInstall);
}
std::shared_ptr<Localization::DealTheme> DealTheme::DealThemeLang() const {
    return Kept(lang_, [&] { return Ask::Texts()->GetDealTheme(DealThemeId); });
}
std::string DealTheme::Title() const {
    return TextOf(DealThemeLang(), &Localization::DealTheme::Title, DealThemeId);
}
std::string DealTheme::ImagePath() const {
    return Format("Images/2x/DealTheme/{0}.etc2.pvr", DealThemeId);
}
std::string DealTheme::BannerImagePath() const {
    return Format("Images/2x/DealTheme/Banner/{0}.etc2.pvr", DealThemeId);
}
const List<Deal>& DealTheme::DealList() const {
    // The optional tells "not asked yet" from "no deals": an empty list is kept too and not asked
    // for again. The reference points into this row and mustn't outlive it.
    return *Kept(deals_, [&] { return Ask::Catalogue()->GetDealListByTheme(DealThemeId); });
}
std::shared_ptr<::DealThemeObject> DealTheme::DealThemeObject() const {
    return Ask::Player()->GetDealThemeObject(DealThemeId);
}

void Deal::Describe(engine::TypeBuilder<Deal>& type) {
    type.Table("deal");
    KEY(DealId);
    COLUMNS(DealThemeId, PreviewProductId, ItemCount, Price, Sku, Order);
}
std::shared_ptr<Localization::Deal> Deal::DealLang() const {
    return Kept(lang_, [&] { return Ask::Texts()->GetDeal(DealId); });
}
std::string Deal::DealName() const {
    return TextOf(DealLang(), &Localization::Deal::Title, DealId);
}
std::shared_ptr<Product> Deal::PreviewProduct() const {
    return Kept(preview_, [&] { return Ask::Catalogue()->GetProdcutByProdcutId(PreviewProductId); });
}
std::shared_ptr<DB::DealTheme> Deal::DealTheme() const {
    return Kept(theme_, [&] { return Ask::Catalogue()->GetDealTheme(DealThemeId); });
}
// Reduces the content rows to their product ids once. DealProducts(), OwnedCount() and IsOwned()
// all build on this list.
const std::vector<int>& Deal::DealProductIds() const {
    return *Kept(productIds_, [&] {
        std::vector<int> ids;
        for (auto& content : Ask::Catalogue()->GetDealContentIdList(DealId)) ids.push_back(content->ProductId);
        return ids;
    });
}
const List<Product>& Deal::DealProducts() const {
    return *Kept(products_, [&] { return Ask::Catalogue()->GetProductsByProductId(true, DealProductIds()); });
}
int Deal::OwnedCount() const {
    // Counts entries of the id list, so an id that is listed twice counts twice, in step with the
    // size that IsOwned() compares with.
    return int(std::ranges::count_if(DealProductIds(), [](int id) { return Ask::Player()->Owns(id); }));
}
bool Deal::IsOwned() const {
    // With three ids, owning two gives 2 == 3 and the deal isn't owned. A deal without products
    // would give 0 == 0 and pass as owned, hence the first check.
    return !DealProductIds().empty() && OwnedCount() == int(DealProductIds().size());
}
std::shared_ptr<::IAPObject> Deal::IAPObject() const {
    // The type goes along with the id because deals and packs are numbered in separate tables, so
    // a deal and a pack can have the same number.
    return Ask::Player()->GetIAPObject(IAPType::DEAL, DealId, ParsePrice(Price), Sku);
}

void DealContent::Describe(engine::TypeBuilder<DealContent>& type) {
    type.Table("deal_content");
    KEY(DealContentId);
    COLUMNS(DealId, ProductId);
}

void InitialBundle::Describe(engine::TypeBuilder<InitialBundle>& type) {
    type.Table("initial_bundle");
    KEY(InitialBundleId);
    // FilePath isn't among the columns, so loading a row leaves it empty.
    COLUMNS(Table, ItemId, Tag);
}

}  // namespace Kovrel::KVS::DB
