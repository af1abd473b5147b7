// Finds everything in the catalogue: products by the terms that screens choose, and the rows of all other tables. Lists
// of products come in a random order that changes with each start of the game, so that no shop window looks the same
// for long. Any thread may ask.
//
//   catalogue->GetProducts(0, 48, {{FilterTag::Category, Category::ShoesId}, {FilterTag::Owned}});
#pragma once

#include <map>
#include <random>

#include "core/binding/NotifyPropertyBase.h"
#include "data/Category.h"
#include "data/ContestGoal.h"
#include "data/DataServices.h"
#include "data/DatabaseConnection.h"
#include "data/Deal.h"
#include "data/FilterTag.h"
#include "data/GeneralConfig.h"
#include "data/Item.h"
#include "data/Level.h"
#include "data/Product.h"

class AppDataService : public NotifyPropertyBase {
public:
    using Product = DB::Product;
    using Item = DB::Item;
    using Terms = std::vector<FilterTerm>;
    using Ids = std::vector<int>;
    template <class T>
    using List = DB::List<T>;
    template <class T>
    using Row = std::shared_ptr<T>;

    // Throws SQLiteException when the file is missing, damaged or empty.
    explicit AppDataService(const std::string& dbPath);
    void Close() override;
    SQLite::ISQLiteConnection& Connection() const { return *connection_; }
    // For whoever asks piece by piece: `auto together = catalogue->AskTogether();` holds until the end of the block.
    [[nodiscard]] DatabaseConnection::Scope AskTogether() { return DatabaseConnection::Scope(database_); }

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
    void SetDailyNewProductIds(const Ids& ids);  // of a new day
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
    List<Product> GetProductsByProductId(const std::vector<std::string>& productIds) {
        return GetProductsByProductId(false, productIds);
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
    void GetAnimations(const std::function<void(Row<Product> expression, Row<Product> pose)>& callBack,
                       const std::vector<std::string>& productIds) {
        GetAnimations(callBack, Numbers(productIds));
    }

    // --- Rows of other tables
    Row<Item> GetItemByItemId(int itemId);  // throws InvalidOperationError when there is none
    List<Item> GetItemByItemId(const Ids& itemIds);
    List<Item> GetItemByItemId(const std::vector<std::string>& itemIds) { return GetItemByItemId(Numbers(itemIds)); }
    engine::OrderedMap<std::string, Row<Item>> GetItems();  // the first ten by name
    Row<DB::Animation> GetAnimation(int animationId);
    List<DB::AppLibrary3dLayerConflicts> GetAppLibrary3DLayerConflict(const Ids& layerIds);
    List<DB::Brand> GetBrandListByItemContentType(int itemContentType);
    List<DB::Brand> GetBrandList();
    Row<DB::Brand> GetBrandById(int brandId);
    Row<DB::MetaCategory> GetMetaCategory(int id);
    Row<DB::Category> GetCategoryById(int catId);
    List<DB::Category> GetCategoryById(const Ids& catIds);
    List<DB::Category> GetCategoryById(const std::vector<std::string>& catIds) {
        return GetCategoryById(Numbers(catIds));
    }
    List<DB::Category> GetCategoryByMetaCategoryId(int metaId);
    List<DB::Category> GetCategory(int uiGroup);  // below 1: all
    List<DB::FeatureTag> GetFeatureTagList();
    List<DB::FeatureTag> GetFeatureTagById(const Ids& ids);
    List<DB::FeatureTag> GetFeatureTagById(const std::string& ids) { return GetFeatureTagById(Numbers(ids)); }
    Row<DB::FeatureTag> GetFeatureTagById(int featureTagId);
    List<DB::ColorTag> GetColorTagList();
    List<DB::ColorTag> GetColorTagById(const Ids& ids);
    List<DB::ColorTag> GetColorTagById(const std::string& ids) { return GetColorTagById(Numbers(ids)); }
    Row<DB::ColorTag> GetColorTagById(int colorTagId);
    Row<DB::GeneralConfig> GetGeneralConfig(const std::string& key);
    List<DB::IAP> GetIAPList();
    List<DB::Convertion> GetConvertionList();
    List<DB::Deal> GetDealListByTheme(int dealThemeId);
    List<DB::DealTheme> GetDealThemeList();
    Row<DB::DealTheme> GetDealTheme(int key);
    Row<DB::Deal> GetDeal(int key);
    Row<DB::Deal> GetDealByDealThemeId(int key);
    Row<DB::Deal> GetDealByProductId(int productId);
    List<DB::DealContent> GetDealContentIdList(int dealId);
    const List<DB::ContestGoal>& GetContestGoal();
    Row<DB::Popup> GetPopup(const std::string& key);
    Row<DB::InboxMsg> GetInboxMsg(const std::string& key);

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
    std::optional<List<DB::ContestGoal>> contestGoals_;
};
