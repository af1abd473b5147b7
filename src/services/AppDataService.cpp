/*
 * Turns filter terms into SQL on the product table and runs it, with the player's level,
 * possessions and bookmarks mixed in. GetFilterQuery makes the where part and, for a single
 * category or brand, draws its random order; MainList then adds the bookmarks and that order, and
 * both GetProducts and GetProductIds run the result. Drawn orders, the product count and the daily
 * products are made on first use and kept under one lock. That lock is recursive because the
 * methods holding it call one another.
 */
#include "services/AppDataService.h"

#include "core/AppMode.h"
#include "core/UserPreferenceService.h"
#include "data/UserData.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"

using DB::Category;
using engine::Format;

namespace {

// Turns {3, 7} into "3,7" and an empty list into "". These are ints, so they can go straight into
// the statement's text.
std::string Joined(const std::vector<int>& ids) {
    std::vector<std::string> texts;
    for (int id : ids) texts.push_back(std::to_string(id));
    return engine::Join(texts, ",");
}
// Null while there is no player; the queries then drop the conditions that depend on one, or find
// nothing where they need his list.
std::shared_ptr<UserData> Profile() {
    std::shared_ptr<UserDataService> player = ServiceManager::Instance()->UserDataService;
    return player ? player->UserData : nullptr;
}
std::vector<int> IdsOf(const AppDataService::Terms& terms, FilterTag tag) {
    std::vector<int> ids;
    for (const FilterTerm& term : terms) {
        if (term.Tag == tag) ids.push_back(term.Id);
    }
    return ids;
}
// "product_id = 3 ", or "product_id in (3,7) ".
std::string Among(const char* column, const std::vector<int>& ids, const char* one = "=", const char* many = "in") {
    // And skips an empty clause, so a tag that wasn't asked for leaves no trace in the statement.
    if (ids.empty()) return "";
    return ids.size() == 1 ? Format("{0} {1} {2} ", column, one, ids[0])
                           : Format("{0} {1} ({2}) ", column, many, Joined(ids));
}
// For "brand_id = {0} " and the ids 2 and 5 this gives " (brand_id = 2 OR brand_id = 5 ) ". The
// brackets are needed because the clauses are joined by "and", which binds tighter than OR.
std::string AnyOf(const char* piece, const std::vector<int>& ids) {
    std::vector<std::string> pieces;
    for (int id : ids) pieces.push_back(Format(piece, id));
    return ids.empty() ? "" : " (" + engine::Join(pieces, "OR ") + ") ";
}
// The first clause gets " where ", later ones " and ", so the word where appears once however many
// clauses are empty.
std::string And(const std::string& conditions, const std::string& clause) {
    return clause.empty() ? conditions : conditions + (conditions.empty() ? " where " : " and ") + clause;
}

}  // namespace

// Relies on database_ being declared before connection_ in the class: members are built in that
// order.
AppDataService::AppDataService(const std::string& dbPath) : connection_(database_.Open(dbPath)) {}

void AppDataService::Close() {
    NotifyPropertyBase::Close();
    database_.Close();
}

AppDataService::Ids AppDataService::Numbers(const std::vector<std::string>& texts) {
    Ids ids;
    for (const std::string& text : texts) {
        auto id = engine::ReadInt(text);
        // One bad text rejects the whole list. So does a number that doesn't fit an int, such as
        // 3000000000, instead of being cut down to some other id.
        if (!id || !std::in_range<int>(*id)) throw engine::FormatError("\"" + text + "\" is no id");
        ids.push_back(int(*id));
    }
    return ids;
}
AppDataService::Ids AppDataService::Numbers(const std::string& list) {
    // An empty text means no ids and is caught before it could be read as a number.
    return list.empty() ? Ids() : Numbers(engine::Split(list, ","));
}

// --- Products by terms

std::string AppDataService::GetFilterQuery(const Terms& filterList) {
    // No terms, no conditions: the level limit is left out as well.
    if (filterList.empty()) return "";
    auto ids = [&](FilterTag tag) { return IdsOf(filterList, tag); };
    Ids ignore = ids(FilterTag::IgnoreLevel), categories = ids(FilterTag::Category), brands = ids(FilterTag::Brand);
    // The term counts only with the id 1; with another id the level limit stays.
    bool ignoreLevel = std::find(ignore.begin(), ignore.end(), 1) != ignore.end();
    std::string ownership, unlock;
    if (auto profile = Profile()) {
        bool owned = !ids(FilterTag::Owned).empty(), notOwned = !ids(FilterTag::NotOwned).empty();
        // Asking for both or for neither cancels out. If the player owns nothing the brackets are
        // empty, which SQLite accepts: "in ()" then finds nothing and "not in ()" everything.
        if (owned != notOwned)
            ownership = Format("product_id {0} ({1}) ", owned ? "in" : "not in", Joined(profile->OwenedProducts));
        if (!ignoreLevel) unlock = Format("unlock_level <= {0} ", profile->UserLevel);
    }
    // A side effect that MainList depends on: OrderOf looks up the order drawn here. With two
    // categories or more none is drawn for them.
    if (categories.size() == 1) SetCategoryRandomOrder({FilterTag::Category, categories[0]});
    if (brands.size() == 1) SetBrandRandomOrder({FilterTag::Brand, brands[0]});

    std::string query;
    // All clauses must hold together, while the ids within one clause are alternatives, except for
    // the excluded products. The angle brackets in the tag patterns mark the ends of a number, so
    // that tag 1 doesn't match <12>.
    for (const std::string& clause :
         {Among("product_id", ids(FilterTag::SpecificItem)),
          Among("product_id", ids(FilterTag::NotSpecificItem), "!=", "not in"), AnyOf("category_id = {0} ", categories),
          AnyOf("brand_id = {0} ", brands), AnyOf("feature_tags LIKE '%<{0}>%' ", ids(FilterTag::Feature)),
          AnyOf("color_tags LIKE '%<{0}>%' ", ids(FilterTag::Color)), ownership,
          Among("meta_category_id", ids(FilterTag::MetaCategory)), Among("unlock_level", ids(FilterTag::Level)), unlock,
          Among("deal_id", ids(FilterTag::Deal))}) {
        query = And(query, clause);
    }
    return query;
}

AppDataService::List<AppDataService::Product> AppDataService::Select(const std::string& conditions,
                                                                     const std::string& more) {
    DatabaseConnection::Scope scope(database_);
    return connection_->Query<Product>("Select * from product " + conditions + more);
}

std::string AppDataService::MainList(const Terms& filterList) {
    // Has to run before OrderOf below, because it draws the order that OrderOf finds.
    std::string query = GetFilterQuery(filterList);
    auto profile = Profile();
    if (profile && !profile->BookmarkedProducts.empty())
        query = And(query, Format(" product_id not in ({0}) ", Joined(profile->BookmarkedProducts)));
    // No space follows ORDER BY here, so each order text must begin with one.
    return query + " ORDER BY" + OrderOf(filterList);
}
AppDataService::List<AppDataService::Product> AppDataService::GetProducts(int offset, int count,
                                                                          const Terms& filterList) {
    std::string limit;
    if (offset != 0 || count != 0)
        limit = offset < 1 ? Format(" limit {0}", count) : Format(" limit {0}, {1}", offset, count);
    return Select(MainList(filterList), limit);
}
AppDataService::Ids AppDataService::GetProductIds(const Terms& filterList) {
    DatabaseConnection::Scope scope(database_);
    Ids ids;
    // Reads the single column row by row, without building products. The scope above lasts until
    // the last row is read.
    auto rows = connection_->Start("Select product_id from product " + MainList(filterList), {});
    while (rows.Next()) ids.push_back(int(rows.Values().front().ToInt()));
    return ids;
}

AppDataService::List<AppDataService::Product> AppDataService::GetBookmarkedProducts(const Terms& filterList) {
    std::string query = GetFilterQuery(filterList);
    auto profile = Profile();
    // Without a player or bookmarks the answer is empty, not unfiltered.
    if (!profile || profile->BookmarkedProducts.empty()) return {};
    return Select(And(query, Format(" product_id in ({0}) ", Joined(profile->BookmarkedProducts))), "");
}

AppDataService::List<AppDataService::Product> AppDataService::GetCurrentNewDailyProducts(const Terms& filterList) {
    std::string query = GetFilterQuery(filterList);
    const Ids& ids = DailyNewProductIds();
    return ids.empty() ? List<Product>() : Select(And(query, Format(" product_id in ({0}) ", Joined(ids))), "");
}

AppDataService::List<AppDataService::Product> AppDataService::GetNewDailyProducts(int limitCount, bool,
                                                                                  const Terms& filterList) {
    std::string query = GetFilterQuery(filterList);
    auto profile = Profile();
    if (profile && !profile->OwenedProducts.empty())
        query = And(query, Format(" product_id not in ({0}) ", Joined(profile->OwenedProducts)));
    query = And(query, " not is_hidden ");  // nobody would see them
    if (AppMode::Current().DebugMode) engine::Log::Line(std::to_string(RanSeed()));
    // SQLite draws anew on each call, unlike the orders below, which stay the same for the whole
    // run.
    return Select(query, Format(" order by random()  limit {0}", limitCount));
}

const AppDataService::Ids& AppDataService::DailyNewProductIds() {
    std::lock_guard hold(lock_);
    // The reference returned points into this cache, and SetDailyNewProductIds empties it: copy
    // the ids if they must outlive that call.
    if (!dailyNewProductIds_)
        dailyNewProductIds_ = ServiceManager::Instance()->UserPreferenceService->GetList<int>("DailyNew");
    return *dailyNewProductIds_;
}
void AppDataService::SetDailyNewProductIds(const Ids& ids) {
    // Stored before the caches are dropped. The other way round, another thread could fill them
    // again with the old ids in between.
    ServiceManager::Instance()->UserPreferenceService->SetList("DailyNew", ids);
    std::lock_guard hold(lock_);
    dailyNewProductIds_.reset();
    dailyNewProducts_.reset();
}
const AppDataService::List<AppDataService::Product>& AppDataService::DailyNewProducts() {
    std::lock_guard hold(lock_);
    if (!dailyNewProducts_) {
        dailyNewProducts_ = GetProductsByProductId(false, DailyNewProductIds());
        // Shuffled once when filled, so the order holds until new ids are set.
        Shuffle(*dailyNewProducts_);
    }
    return *dailyNewProducts_;
}

// --- Random orders: fifty products that this run of the game puts in front

static engine::DateTime Now() {
    return TimeManager::Instance ? TimeManager::Instance->CurrentTime() : engine::DateTime::UtcNow();
}
int AppDataService::RanSeed() {
    return Now().Split().dayOfYear;
}
int AppDataService::RanSeedBySession() {
    std::lock_guard hold(lock_);
    // Below zero means not taken yet. The first call fixes a value from 0 to 999 for the rest of
    // the run.
    if (ranSeedBySession_ < 0) ranSeedBySession_ = Now().Split().millisecond;
    return ranSeedBySession_;
}

int AppDataService::GetProductCount() {
    std::lock_guard hold(lock_);
    if (productCount_ < 0) productCount_ = connection_->Table<Product>().Count();
    // Draws the general order now that the count is known. Until this method has run, lists
    // without an order of their own category or brand come by product_id.
    RandomOrder();
    return productCount_;
}

std::string AppDataService::DrawOrder(int count, const std::function<int(int)>& productAt) {
    // The generator treats seed 0 like seed 1; adding one keeps those two apart.
    std::minstd_rand random(unsigned(RanSeedBySession()) + 1);
    random.discard(8);  // neighbouring seeds begin alike
    std::string order = " CASE product_id ";
    // The same product may be drawn twice, and CASE takes the first match: for 7, 3, 7 product 7
    // stands at place 1 and place 3 stays empty. Whatever isn't drawn shares 51 and comes last.
    // The count must be above zero, as it is the divisor.
    for (int place = 1; place <= 50; ++place)
        order += Format("when {0} then {1} ", productAt(int(random() % unsigned(count))), place);
    return order + " ELSE 51 END";
}
std::string AppDataService::RandomOrder() {
    std::lock_guard hold(lock_);
    if (randomOrder_.empty() && productCount_ > 0)
        randomOrder_ = DrawOrder(productCount_, [](int at) { return at + 1; });
    return randomOrder_.empty() ? " product_id" : randomOrder_;
}
void AppDataService::SetCategoryRandomOrder(const FilterTerm& term) {
    std::lock_guard hold(lock_);
    if (categoryRandomOrder_.contains(term.Id)) return;
    auto products = GetProdcutByCategoryId(term.Id);
    // Nothing is remembered for an empty category, so it is looked up again next time, and
    // DrawOrder never gets a count of zero.
    if (products.empty()) return;
    categoryRandomOrder_[term.Id] =
        DrawOrder(int(products.size()), [&](int at) { return products[size_t(at)]->ProductId; });
}
void AppDataService::SetBrandRandomOrder(const FilterTerm& term) {
    std::lock_guard hold(lock_);
    if (brandRandomOrder_.contains(term.Id)) return;
    auto products = GetProdcutByBrandId(term.Id);
    if (products.empty()) return;
    brandRandomOrder_[term.Id] =
        DrawOrder(int(products.size()), [&](int at) { return products[size_t(at)]->ProductId; });
}
std::string AppDataService::OrderOf(const Terms& filterList) {
    std::lock_guard hold(lock_);
    // Category goes before brand: with one of each, the category's order wins. Several ids of a
    // tag, or one without a drawn order, pass on to the next and at last to the general order.
    for (auto [tag, orders] :
         {std::pair(FilterTag::Category, &categoryRandomOrder_), std::pair(FilterTag::Brand, &brandRandomOrder_)}) {
        Ids ids = IdsOf(filterList, tag);
        auto order = ids.size() == 1 ? orders->find(ids[0]) : orders->end();
        if (order != orders->end()) return order->second;
    }
    return RandomOrder();
}

// --- Products by id

AppDataService::List<AppDataService::Product> AppDataService::GetProductsByProductId(bool keepOrder,
                                                                                     const Ids& productIds) {
    if (productIds.empty()) return {};
    std::string order;
    if (keepOrder) {
        // For the ids 9 and 4 the order is "CASE product_id WHEN 9 THEN 1 WHEN 4 THEN 2 END". An
        // id given twice still yields one row, at its first place.
        order = " ORDER BY CASE product_id";
        for (size_t i = 0; i < productIds.size(); ++i) order += Format(" WHEN {0} THEN {1}", productIds[i], i + 1);
        order += " END";
    }
    return connection_->Query<Product>(
        Format("Select * from product where product_id in ({0}){1}", Joined(productIds), order));
}
AppDataService::Row<AppDataService::Product> AppDataService::GetProdcutByProdcutId(int productId) {
    return connection_->QueryFirst<Product>("Select * from product where product_id = ? LIMIT 1", productId);
}
AppDataService::List<AppDataService::Product> AppDataService::GetProdcutByItemIds(const Ids& itemIds) {
    return connection_->Query<Product>(Format("Select * from product where item_id in ({0})", Joined(itemIds)));
}
AppDataService::Row<AppDataService::Product> AppDataService::GetProdcutByItemId(int itemId) {
    // Several products may share an item; this takes whichever the database yields first,
    // GetProdcutByItemIds all of them.
    return connection_->QueryFirst<Product>("Select * from product where item_id = ? LIMIT 1", itemId);
}
AppDataService::List<AppDataService::Product> AppDataService::GetProdcutByCategoryId(int catId) {
    return connection_->Query<Product>("Select * from product where category_id = ?", catId);
}
AppDataService::List<AppDataService::Product> AppDataService::GetProdcutByBrandId(int brandId) {
    return connection_->Query<Product>("Select * from product where brand_id = ?", brandId);
}

void AppDataService::GetAnimations(const std::function<void(Row<Product>, Row<Product>)>& callBack,
                                   const Ids& productIds) {
    Row<Product> expression, pose;
    // The order of the ids isn't kept here, so the first match is the first row that the database
    // yields.
    for (auto& product : GetProductsByProductId(false, productIds)) {
        if (product->CategoryId == Category::Expression && !expression) expression = product;
        if (product->CategoryId == Category::PoseId && !pose) pose = product;
    }
    // Called once, before this method returns; either product is null if none of its kind was
    // found.
    callBack(expression, pose);
}
