// Finds everything in the catalogue: products by the terms that screens choose, and the rows of all other tables. Lists
// of products come in a random order that changes with each start of the game, so that no shop window looks the same
// for long. Any thread may ask.
//
//   catalogue->GetProducts(0, 48, {{FilterTag::Category, Category::ShoesId}, {FilterTag::Owned}});
#pragma once

#include <map>
#include <random>

#include "data/Category.h"
#include "data/ContestGoal.h"
#include "data/DatabaseConnection.h"
#include "data/Deal.h"
#include "data/FilterTag.h"
#include "data/GeneralConfig.h"
#include "data/Item.h"
#include "data/Level.h"
#include "data/Product.h"
#include "ui/binding/NotifyPropertyBase.h"

class AppDataService : public NotifyPropertyBase {
public:
    using Product = Kovrel::KVS::DB::Product;
    using Item = Kovrel::KVS::DB::Item;
    using Terms = std::vector<FilterTerm>;
    using Ids = std::vector<int>;
    template <class T>
    using List = Kovrel::KVS::DB::List<T>;
    template <class T>
    using Row = std::shared_ptr<T>;

    // Throws SQLiteException when the file is missing, damaged or empty.
    explicit AppDataService(const std::string& dbPath);
    void Close() override;
    SQLite::ISQLiteConnection& Connection() const { return *connection_; }

    // --- Products by terms. Without `IgnoreLevel` nothing above the player's level is found.
    int GetProductCount();
    List<Product> GetProducts(const Terms& filterList = {}) { return GetProducts(0, 0, filterList); }
    // A page of the main list, which leaves out what is bookmarked; 0 and 0: all of it.
    List<Product> GetProducts(int offset, int count, const Terms& filterList);
    // The same list as ids, to turn its pages without asking anew what belongs to it.
    Ids GetProductIds(const Terms& filterList);
    List<Product> GetBookmarkedProducts(const Terms& filterList);
    List<Product> GetCurrentNewDailyProducts(const Terms& filterList);
    // Drawn at random from what the player doesn't own.
    List<Product> GetNewDailyProducts(int limitCount, bool includedOwned, const Terms& filterList);
    // The ids drawn on the last days, as the loading screen keeps them.
    const Ids& DailyNewProductIds();
    const List<Product>& DailyNewProducts();
    template <class T>
    std::vector<T>& Shuffle(std::vector<T>& list) {
        std::lock_guard hold(lock_);
        for (size_t n = list.size(); n > 1;) {
            size_t k = rng_() % n--;
            std::swap(list[k], list[n]);
        }
        return list;
    }
    static int RanSeed();    // the day of the year
    int RanSeedBySession();  // of this run of the game
    void SetCategoryRandomOrder(const FilterTerm& term);
    void SetBrandRandomOrder(const FilterTerm& term);

    // --- Products by id. Lists leave out ids without a row; a single look-up gives none.
    List<Product> GetProductsByProductId(bool keepOrder, const Ids& productIds);
    List<Product> GetProductsByProductId(const Ids& productIds) { return GetProductsByProductId(false, productIds); }
    List<Product> GetProductsByProductId(bool keepOrder, const std::vector<std::string>& productIds) {
        return GetProductsByProductId(keepOrder, Numbers(productIds));
    }
    Row<Product> GetProdcutByProdcutId(int productId);
    List<Product> GetProdcutByItemIds(const Ids& itemIds);
    Row<Product> GetProdcutByItemId(int itemId);
    List<Product> GetProdcutByCategoryId(int catId);
    List<Product> GetProdcutByBrandId(int brandId);
    SQLite::TableQuery<Product> GetProductsE() { return connection_->Table<Product>(); }
    // The first expression and the first pose among the ids, whatever the player's level and bookmarks.
    void GetAnimations(const std::function<void(Row<Product> expression, Row<Product> pose)>& callBack,
                       const Ids& productIds);

    // --- Rows of other tables
    Row<Item> GetItemByItemId(int itemId);  // throws InvalidOperationError when there is none
    List<Item> GetItemByItemId(const Ids& itemIds);
    engine::OrderedMap<std::string, Row<Item>> GetItems();  // the first ten by name
    Row<Kovrel::KVS::DB::Animation> GetAnimation(int animationId);
    List<Kovrel::KVS::DB::AppLibrary3dLayerConflicts> GetAppLibrary3DLayerConflict(const Ids& layerIds);
    List<Kovrel::KVS::DB::Brand> GetBrandListByItemContentType(int itemContentType);
    List<Kovrel::KVS::DB::Brand> GetBrandList();
    Row<Kovrel::KVS::DB::Brand> GetBrandById(int brandId);
    Row<Kovrel::KVS::DB::MetaCategory> GetMetaCategory(int id);
    Row<Kovrel::KVS::DB::Category> GetCategoryById(int catId);
    List<Kovrel::KVS::DB::Category> GetCategoryById(const Ids& catIds);
    List<Kovrel::KVS::DB::Category> GetCategoryByMetaCategoryId(int metaId);
    List<Kovrel::KVS::DB::Category> GetCategory(int uiGroup);  // below 1: all
    List<Kovrel::KVS::DB::FeatureTag> GetFeatureTagList();
    List<Kovrel::KVS::DB::FeatureTag> GetFeatureTagById(const Ids& ids);
    List<Kovrel::KVS::DB::FeatureTag> GetFeatureTagById(const std::string& ids) {
        return GetFeatureTagById(Numbers(ids));
    }
    Row<Kovrel::KVS::DB::FeatureTag> GetFeatureTagById(int featureTagId);
    List<Kovrel::KVS::DB::ColorTag> GetColorTagList();
    List<Kovrel::KVS::DB::ColorTag> GetColorTagById(const Ids& ids);
    List<Kovrel::KVS::DB::ColorTag> GetColorTagById(const std::string& ids) { return GetColorTagById(Numbers(ids)); }
    Row<Kovrel::KVS::DB::ColorTag> GetColorTagById(int colorTagId);
    Row<Kovrel::KVS::DB::GeneralConfig> GetGeneralConfig(const std::string& key);
    List<Kovrel::KVS::DB::IAP> GetIAPList();
    List<Kovrel::KVS::DB::Convertion> GetConvertionList();
    List<Kovrel::KVS::DB::Deal> GetDealListByTheme(int dealThemeId);
    List<Kovrel::KVS::DB::DealTheme> GetDealThemeList();
    Row<Kovrel::KVS::DB::DealTheme> GetDealTheme(int key);
    Row<Kovrel::KVS::DB::Deal> GetDeal(int key);
    Row<Kovrel::KVS::DB::Deal> GetDealByDealThemeId(int key);
    Row<Kovrel::KVS::DB::Deal> GetDealByProductId(int productId);
    List<Kovrel::KVS::DB::DealContent> GetDealContentIdList(int dealId);
    const List<Kovrel::KVS::DB::ContestGoal>& GetContestGoal();
    Row<Kovrel::KVS::DB::Popup> GetPopup(const std::string& key);
    Row<Kovrel::KVS::DB::InboxMsg> GetInboxMsg(const std::string& key);

    // The statement's condition for these terms: "" or " where ...".
    std::string GetFilterQuery(const Terms& filterList);

private:
    static Ids Numbers(const std::vector<std::string>& texts);
    static Ids Numbers(const std::string& list);
    List<Product> Select(const std::string& conditions, const std::string& more);
    std::string MainList(const Terms& filterList);
    std::string RandomOrder();
    std::string OrderOf(const Terms& filterList);
    std::string DrawOrder(int count, const std::function<int(int)>& productAt);

    DatabaseConnection database_;
    std::shared_ptr<SQLite::ISQLiteConnection> connection_;
    std::recursive_mutex lock_;  // of all below
    int productCount_ = -1, ranSeedBySession_ = -1;
    std::string randomOrder_;
    std::map<int, std::string> categoryRandomOrder_, brandRandomOrder_;
    std::minstd_rand rng_{std::random_device()()};
    std::optional<Ids> dailyNewProductIds_;
    std::optional<List<Product>> dailyNewProducts_;
    std::optional<List<Kovrel::KVS::DB::ContestGoal>> contestGoals_;
};
