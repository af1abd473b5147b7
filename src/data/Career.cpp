/*
 * Maps the career tables to row objects and fetches what belongs to a career on demand. Beyond its
 * columns, a row gets texts, hints, conditions, requirements and preset goods from the services,
 * by its own id or by a list of ids, and Kept stores them in mutable members of the row. The
 * player's record and the unlocked hints are not stored there but asked for at each call.
 */
#include "data/Career.h"

#include "data/CareerInfo.h"
#include "data/Category.h"
#include "data/Ids.h"
#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/UserDataService.h"

namespace Kovrel::KVS::DB {

using engine::Format;
using Localization::TextOf;

// ExtraScore and DoubleReward are not described here, so they start as false in each new row
// object.
void Career::Describe(engine::TypeBuilder<Career>& type) {
    type.Table("career");
    KEY(CareerId);
    COLUMNS(RewardProductId, OptionalZoomLevel, OptionalRotateAngle, ReqTicket);
    COLUMN(PresetCategoryString, "preset_category");
    COLUMN(PresetProductString, "preset_product");
    COLUMNS(ResultTime);
}

std::string Career::MoodboardPath() const {
    return Format("Images/2x/Career/moodboard/{0}.etc2.pvr", CareerId);
}
std::string Career::FashionPath() const {
    return Format("Images/2x/Career/fashion/{0}.etc2.pvr", CareerId);
}
std::string Career::MoodboardIconPath() const {
    return Format("Images/2x/Career/moodboard/icon/{0}.etc2.pvr", CareerId);
}
std::shared_ptr<Localization::Career> Career::CareerLang() const {
    return Kept(lang_, [&] { return Ask::Texts()->GetCareerById(CareerId); });
}
std::string Career::Title() const {
    return TextOf(CareerLang(), &Localization::Career::Title, CareerId);
}
std::string Career::Description() const {
    return TextOf(CareerLang(), &Localization::Career::Description, CareerId);
}
std::string Career::ShortDescription() const {
    return TextOf(CareerLang(), &Localization::Career::ShortDescription, CareerId);
}
// The reference points into this row, so it must not outlive it; copy the list to keep it longer.
const List<CareerHint>& Career::CareerHintList() const {
    return *Kept(hints_, [&] { return Ask::Careers()->GetCareerHintListByCareerId(CareerId); });
}
const List<DB::CareerCondition>& Career::CareerCondition() const {
    return *Kept(conditions_, [&] { return Ask::Careers()->GetCareerConditionListByCareerId(CareerId); });
}
const List<CareerRequirement>& Career::CareerRequirementList() const {
    return *Kept(requirements_, [&] { return Ask::Careers()->GetCareerRequirementListByCareerId(CareerId); });
}
const List<Category>& Career::PresetCategory() const {
    return *Kept(presetCategories_, [&] {
        // The column holds a JSON array as text. When it has no ids the result is an empty list
        // and the catalogue is not asked.
        auto ids = ParseIdArray(PresetCategoryString);
        return ids.empty() ? List<Category>() : Ask::Catalogue()->GetCategoryById(ids);
    });
}
const List<Product>& Career::PresetProduct() const {
    return *Kept(presetProducts_, [&] {
        auto ids = ParseIdArray(PresetProductString);
        return ids.empty() ? List<Product>() : Ask::Catalogue()->GetProductsByProductId(false, ids);
    });
}
// The player's record comes first, and CareerService makes one with the status LOCK only if there
// is none. Although const, this can thus change the profile.
std::shared_ptr<::CareerInfo> Career::CareerInfo() const {
    auto info = Ask::Player()->GetCareerInfo(CareerId);
    return info ? info : Ask::Careers()->CreateCareerInfo(*this, CareerStatus::LOCK, true);
}
// Goes through CareerInfo, so the question alone can create the record; a fresh one is LOCK and
// gives false. With a ResultDate of 12:00 a submitted career waits at 11:59 but no longer at
// 12:00.
bool Career::IsWaitingForResult() const {
    auto info = CareerInfo();
    return info->Status == CareerStatus::SUBMITED && info->ResultDate > Ask::CurrentTime();
}

void CareerRequirement::Describe(engine::TypeBuilder<CareerRequirement>& type) {
    type.Table("career_requirement");
    KEY(CareerRequirementId);
    COLUMNS(CareerId, requireIndex, Description, Quantity, Season, isaward, SeasonId, BrandId, BrandOrId, MetaId,
            MetaOrId, CatSubId, CatSubOrId, ProductId, ProductOrId, ColorId, ColorOrId, FeatureId, FeatureOrId);
}

void CareerCondition::Describe(engine::TypeBuilder<CareerCondition>& type) {
    type.Table("career_condition");
    KEY(CareerConditionId);
    COLUMNS(CareerId, CategoryId, TagId, ColorId, Score);
}

void CareerHint::Describe(engine::TypeBuilder<CareerHint>& type) {
    type.Table("career_hint");
    KEY(CareerHintId);
    COLUMNS(CareerId, Order, CurrencyType, Cost);
}

std::shared_ptr<Localization::CareerHint> CareerHint::CareerHintLang() const {
    return Kept(lang_, [&] { return Ask::Texts()->GetCareerHintById(CareerHintId); });
}
std::string CareerHint::HintMessage() const {
    return TextOf(CareerHintLang(), &Localization::CareerHint::HintMessage, CareerHintId);
}
// Not kept in the row, so a hint bought meanwhile counts at the next call on the same object.
bool CareerHint::IsUnlocked() const {
    return Ask::Player()->IsUnlockedCareerHint(CareerId, CareerHintId);
}

}  // namespace Kovrel::KVS::DB
