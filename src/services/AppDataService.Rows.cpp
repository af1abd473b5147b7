// The catalogue's other tables.

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"

using namespace Kovrel::KVS::DB;
using SQLite::Col;

// Has to remain the same type as the class's List, or the definitions below no longer match their
// declarations.
template <class T>
using Rows = std::vector<std::shared_ptr<T>>;

std::shared_ptr<Item> AppDataService::GetItemByItemId(int itemId) {
    auto item = connection_->QueryFirst<Item>("Select * from item where item_id = ? limit 1", itemId);
    // Unlike the other single look-ups here, a missing row is an error: the caller gets an
    // exception and never a null pointer.
    if (!item) throw engine::InvalidOperationError(engine::Format("There is no item {0}", itemId));
    return item;
}
// One statement serves all ids. An id without a row is missing from the result and a repeated id
// gives its row once, so match the rows by ItemId and not by their position.
Rows<Item> AppDataService::GetItemByItemId(const Ids& itemIds) {
    return connection_->Table<Item>().Where(Col(&Item::ItemId).In(itemIds)).ToList();
}
engine::OrderedMap<std::string, std::shared_ptr<Item>> AppDataService::GetItems() {
    DatabaseConnection::Scope scope(database_);
    engine::OrderedMap<std::string, std::shared_ptr<Item>> items;
    // The statement names no order, so these are whichever ten rows the database yields first; the
    // name is just the key. Two items of the same name share one entry, which can leave fewer than
    // ten.
    for (auto& item : connection_->Query<Item>("Select * from item limit 10")) items.Set(item->ItemName, item);
    return items;
}
std::shared_ptr<Animation> AppDataService::GetAnimation(int animationId) {
    // Gives a null pointer when no row matches, as do the other look-ups by QueryFirst, so test
    // the result before using it.
    return connection_->QueryFirst<Animation>("Select * from animation where animation_id = ? LIMIT 1", animationId);
}
// Compares this one column with the ids. A conflict that names one of them in another column is
// not found.
Rows<AppLibrary3dLayerConflicts> AppDataService::GetAppLibrary3DLayerConflict(const Ids& layerIds) {
    return connection_->Table<AppLibrary3dLayerConflicts>()
        .Where(Col(&AppLibrary3dLayerConflicts::AppLibrary3dLayer1Id).In(layerIds))
        .ToList();
}
Rows<Brand> AppDataService::GetBrandListByItemContentType(int itemContentType) {
    return connection_->Query<Brand>("Select * from brand where item_content_type = ?", itemContentType);
}
// Read from the table on every call and kept nowhere, so hold on to the result instead of asking
// again in a loop.
Rows<Brand> AppDataService::GetBrandList() {
    return connection_->Query<Brand>("Select * from brand");
}
std::shared_ptr<Brand> AppDataService::GetBrandById(int brandId) {
    return connection_->QueryFirst<Brand>("Select * from brand where brand_id = ?", brandId);
}
std::shared_ptr<MetaCategory> AppDataService::GetMetaCategory(int id) {
    return connection_->QueryFirst<MetaCategory>("Select * from meta_category where meta_category_id = ?", id);
}
std::shared_ptr<Category> AppDataService::GetCategoryById(int catId) {
    return connection_->QueryFirst<Category>("Select * from category where category_id = ?", catId);
}
Rows<Category> AppDataService::GetCategoryById(const Ids& catIds) {
    return connection_->Table<Category>().Where(Col(&Category::CategoryId).In(catIds)).ToList();
}
Rows<Category> AppDataService::GetCategoryByMetaCategoryId(int metaId) {
    return connection_->Query<Category>("Select * from category where meta_category_id = ?", metaId);
}
Rows<Category> AppDataService::GetCategory(int uiGroup) {
    // With 0 the whole table is read, with 2 just the rows whose ui_tab_group is 2.
    return uiGroup < 1 ? connection_->Query<Category>("Select * from category")
                       : connection_->Query<Category>("Select * from category where ui_tab_group = ?", uiGroup);
}
Rows<FeatureTag> AppDataService::GetFeatureTagList() {
    return connection_->Query<FeatureTag>("Select * from feature_tag");
}
// The overload that takes a text ends here too: "3,7" becomes the ids 3 and 7 first.
Rows<FeatureTag> AppDataService::GetFeatureTagById(const Ids& ids) {
    return connection_->Table<FeatureTag>().Where(Col(&FeatureTag::FeatureTagId).In(ids)).ToList();
}
std::shared_ptr<FeatureTag> AppDataService::GetFeatureTagById(int featureTagId) {
    return connection_->QueryFirst<FeatureTag>("Select * from feature_tag where feature_tag_id = ?", featureTagId);
}
Rows<ColorTag> AppDataService::GetColorTagList() {
    return connection_->Query<ColorTag>("Select * from color_tag");
}
Rows<ColorTag> AppDataService::GetColorTagById(const Ids& ids) {
    return connection_->Table<ColorTag>().Where(Col(&ColorTag::ColorTagId).In(ids)).ToList();
}
std::shared_ptr<ColorTag> AppDataService::GetColorTagById(int colorTagId) {
    return connection_->QueryFirst<ColorTag>("Select * from color_tag where color_tag_id = ?", colorTagId);
}
std::shared_ptr<GeneralConfig> AppDataService::GetGeneralConfig(const std::string& key) {
    // The key is bound to the question mark and not written into the statement, so quotes in it do
    // no harm to the SQL.
    return connection_->QueryFirst<GeneralConfig>("Select * from general_config where key = ?", key);
}
Rows<IAP> AppDataService::GetIAPList() {
    return connection_->Query<IAP>("Select * from iap");
}
Rows<Convertion> AppDataService::GetConvertionList() {
    return connection_->Query<Convertion>("Select * from convertion");
}
Rows<Deal> AppDataService::GetDealListByTheme(int dealThemeId) {
    // Sorted by the deals' own Order column; the look-ups of a single deal below have no such
    // order.
    return connection_->Table<Deal>().Where(Col(&Deal::DealThemeId) == dealThemeId).OrderBy(&Deal::Order).ToList();
}
Rows<DealTheme> AppDataService::GetDealThemeList() {
    return connection_->Query<DealTheme>("Select * from deal_theme");
}
std::shared_ptr<DealTheme> AppDataService::GetDealTheme(int key) {
    return connection_->QueryFirst<DealTheme>("Select * from deal_theme where deal_theme_id = ?", key);
}
std::shared_ptr<Deal> AppDataService::GetDeal(int key) {
    return connection_->QueryFirst<Deal>("Select * from deal where deal_id = ?", key);
}
std::shared_ptr<Deal> AppDataService::GetDealByDealThemeId(int key) {
    // A theme may have several deals, and without an order the database decides which comes first.
    // Use GetDealListByTheme where the order matters.
    return connection_->QueryFirst<Deal>("Select * from deal where deal_theme_id = ?", key);
}
std::shared_ptr<Deal> AppDataService::GetDealByProductId(int productId) {
    // Goes through the contents: the inner select finds the deals that hold the product, the outer
    // one fetches the deal itself. If the product lies in deals 4 and 6, one of the two is
    // returned, and the statement doesn't say which.
    return connection_->QueryFirst<Deal>(
        "Select deal.* from deal where deal.deal_id in (select deal_content.deal_id from "
        "deal_content where deal_content.product_id = ?)",
        productId);
}
// Whole rows of the link table, not bare ids; the products they name have to be looked up
// separately.
Rows<DealContent> AppDataService::GetDealContentIdList(int dealId) {
    return connection_->Query<DealContent>("Select * from deal_content where deal_id = ?", dealId);
}
const Rows<ContestGoal>& AppDataService::GetContestGoal() {
    std::lock_guard hold(lock_);
    // Read once and then kept as long as the service lives; an empty table is remembered too,
    // because the optional then holds an empty list. The lock stops two threads from filling it at
    // the same time. Callers get a reference to this very list, so it must not be replaced while
    // they use it.
    if (!contestGoals_) contestGoals_ = connection_->Query<ContestGoal>("Select * from contest_goal");
    return *contestGoals_;
}
std::shared_ptr<Popup> AppDataService::GetPopup(const std::string& key) {
    // The key is looked for in the tag column, as in GetInboxMsg.
    return connection_->QueryFirst<Popup>("Select * from popup where tag = ?", key);
}
std::shared_ptr<InboxMsg> AppDataService::GetInboxMsg(const std::string& key) {
    return connection_->QueryFirst<InboxMsg>("Select * from inbox_msg where tag = ?", key);
}
