// What a catalogue row asks the running game for: linked rows, texts in the player's language, the player's records.
// The service registry answers; rows ask it on every call, since services come late and are replaced at run time.
// The content builder works without any of them.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/DateTime.h"

class CareerInfo;
class DealThemeObject;
class IAPObject;
enum class CareerStatus;
enum class IAPType;
namespace Kovrel::KVS {
namespace Localization {
class LocalizationService;
}
namespace DB {
class Animation;
class Brand;
class Career;
class CareerCondition;
class CareerHint;
class CareerRequirement;
class Category;
class ColorTag;
class ContestGoalInfo;
class Deal;
class DealContent;
class DealTheme;
class FeatureTag;
class Item;
class Product;
template <class T>
using List = std::vector<std::shared_ptr<T>>;
}  // namespace DB

// The catalogue queries that rows need. Ids without a row are left out of lists; a single row may be none.
class IAppDataService {
public:
    virtual ~IAppDataService() = default;
    virtual std::shared_ptr<DB::Item> GetItemByItemId(int itemId) = 0;  // throws when there is none
    virtual std::shared_ptr<DB::Animation> GetAnimation(int animationId) = 0;
    virtual std::shared_ptr<DB::Brand> GetBrandById(int brandId) = 0;
    virtual std::shared_ptr<DB::Category> GetCategoryById(int categoryId) = 0;
    virtual std::shared_ptr<DB::FeatureTag> GetFeatureTagById(int tagId) = 0;
    virtual DB::List<DB::FeatureTag> GetFeatureTagById(const std::vector<int>& ids) = 0;
    virtual DB::List<DB::ColorTag> GetColorTagById(const std::vector<int>& ids) = 0;
    virtual DB::List<DB::Category> GetCategoryById(const std::vector<int>& ids) = 0;
    virtual std::shared_ptr<DB::Product> GetProdcutByProdcutId(int productId) = 0;
    virtual DB::List<DB::Product> GetProductsByProductId(bool keepOrder, const std::vector<int>& ids) = 0;
    // The products that open at a level; those above the player's own level only when that is ignored.
    virtual DB::List<DB::Product> GetProductsOfLevel(int level, bool ignorePlayerLevel) = 0;
    virtual std::shared_ptr<DB::Deal> GetDealByProductId(int productId) = 0;
    virtual DB::List<DB::Deal> GetDealListByTheme(int dealThemeId) = 0;
    virtual std::shared_ptr<DB::DealTheme> GetDealTheme(int dealThemeId) = 0;
    virtual DB::List<DB::DealContent> GetDealContentIdList(int dealId) = 0;
    virtual const std::vector<int>& DailyNewProductIds() = 0;
};

class ICareerService {
public:
    virtual ~ICareerService() = default;
    virtual DB::List<DB::CareerHint> GetCareerHintListByCareerId(int careerId) = 0;
    virtual DB::List<DB::CareerCondition> GetCareerConditionListByCareerId(int careerId) = 0;
    virtual DB::List<DB::CareerRequirement> GetCareerRequirementListByCareerId(int careerId) = 0;
    virtual std::shared_ptr<CareerInfo> CreateCareerInfo(const DB::Career& career, CareerStatus status,
                                                         bool notify) = 0;
};

// The player's profile. A record that the player doesn't have yet is none.
class IUserDataService {
public:
    virtual ~IUserDataService() = default;
    virtual std::optional<int> PlayerLevel() = 0;  // none before the profile is loaded
    virtual bool OwnsProduct(int productId) = 0;   // false before the profile is loaded
    virtual bool HasBookmarked(int productId) = 0;
    virtual bool ToggleBookmark(int productId) = 0;
    virtual std::shared_ptr<CareerInfo> FindCareerInfo(int careerId) = 0;
    virtual bool IsUnlockedCareerHint(int careerId, int hintId) = 0;
    virtual std::shared_ptr<DB::ContestGoalInfo> FindContestGoalInfo(int goalId) = 0;
    virtual void UpdateContestGoalInfo(std::shared_ptr<DB::ContestGoalInfo> info) = 0;
    virtual int SubmittedChallengeCount() = 0;
    virtual std::shared_ptr<DealThemeObject> FindDealThemeObject(int dealThemeId) = 0;
    // The purchase record of an offer, or a new one that isn't kept, with these values written into it.
    virtual std::shared_ptr<IAPObject> GetIAPObject(IAPType type, int id, float price, const std::string& sku) = 0;
};

class DataServices {
public:
    virtual ~DataServices() = default;
    // Each is none until its service exists.
    virtual std::shared_ptr<IAppDataService> Catalogue() = 0;
    virtual std::shared_ptr<ICareerService> Careers() = 0;
    virtual std::shared_ptr<IUserDataService> Player() = 0;
    virtual std::shared_ptr<Localization::LocalizationService> Texts() = 0;
    virtual std::string GetPreference(const std::string& key) = 0;
    virtual engine::DateTime CurrentTime() = 0;  // the game clock
    virtual bool DebugMode() = 0;

    // The registry names itself here and is forgotten with its last owner.
    static void Use(std::weak_ptr<DataServices> registry);
    static std::shared_ptr<DataServices> Current();  // none outside a running game
};

// For the rows: the service, or an InvalidOperationError that says which one is missing.
namespace Ask {
std::shared_ptr<IAppDataService> Catalogue();
std::shared_ptr<ICareerService> Careers();
std::shared_ptr<IUserDataService> Player();
std::shared_ptr<Localization::LocalizationService> Texts();
engine::DateTime CurrentTime();
int PlayerLevel();                           // fails before the profile is loaded
void WarnDevelopers(std::string_view text);  // to the log, not in players' games
}  // namespace Ask

// A row's link to another row: asked for once and kept as long as the row. None is asked for again.
template <class T, class F>
const T& Kept(T& kept, F&& ask) {
    if (!kept) kept = ask();
    return kept;
}

}  // namespace Kovrel::KVS
