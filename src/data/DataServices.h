// How catalogue rows and profile records reach the services of the running game: linked rows, texts in the player's
// language, the player's own records. They ask on every call, since services come late and are replaced at run time.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/DateTime.h"

class AppDataService;
class CareerInfo;
class CareerService;
class DealThemeObject;
class IAPObject;
class UserDataService;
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

// The service, or an InvalidOperationError that says which one is missing. The content builder works without any.
namespace Ask {
std::shared_ptr<AppDataService> Catalogue();
std::shared_ptr<CareerService> Careers();
std::shared_ptr<UserDataService> Player();
bool KnowsPlayer();  // the profile is there
std::shared_ptr<Localization::LocalizationService> Texts();
std::string Preference(const std::string& key);  // "" outside a running game
engine::DateTime CurrentTime();                  // the game clock
int PlayerLevel();
void WarnDevelopers(std::string_view text);  // to the log, not in players' games
}  // namespace Ask

// A row's link to another row: asked for once and kept as long as the row. None is asked for again.
template <class T, class F>
const T& Kept(T& kept, F&& ask) {
    if (!kept) kept = ask();
    return kept;
}

}  // namespace Kovrel::KVS

namespace DB = Kovrel::KVS::DB;  // the rows of the catalogue
