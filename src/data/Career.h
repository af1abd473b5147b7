// A career: a story challenge for one player. The look has to contain what the requirements ask for, the conditions
// raise its score, hints can be bought, and after a while the result is out.
#pragma once

#include "core/database/DataAccessObject.h"
#include "data/ContestRequirement.h"
#include "data/Currency.h"
#include "data/DataServices.h"

namespace Kovrel::KVS {
namespace Localization {
struct Career;
struct CareerHint;
}  // namespace Localization
namespace DB {

class Career : public Data::Row<Career> {
    DESCRIBED(Career)
public:
    int CareerId = 0;  // careers follow each other by number
    int RewardProductId = 0, OptionalZoomLevel = 0, OptionalRotateAngle = 0, ReqTicket = 0;
    std::string PresetCategoryString, PresetProductString;  // JSON arrays of ids
    float ResultTime = 0;                                   // hours

    // Earned with a video; as long as this row object.
    bool ExtraScore = false, DoubleReward = false;

    std::string MoodboardPath() const;
    std::string FashionPath() const;
    std::string MoodboardIconPath() const;
    std::shared_ptr<Localization::Career> CareerLang() const;
    std::string Title() const;
    std::string Description() const;
    std::string ShortDescription() const;
    const List<CareerHint>& CareerHintList() const;
    const List<DB::CareerCondition>& CareerCondition() const;
    const List<CareerRequirement>& CareerRequirementList() const;
    const List<Category>& PresetCategory() const;  // in the order of the catalogue
    const List<Product>& PresetProduct() const;
    // The player's record. Asking for it makes and saves a locked one when there is none.
    std::shared_ptr<::CareerInfo> CareerInfo() const;
    bool IsWaitingForResult() const;

private:
    mutable std::shared_ptr<Localization::Career> lang_;
    mutable std::optional<List<CareerHint>> hints_;
    mutable std::optional<List<DB::CareerCondition>> conditions_;
    mutable std::optional<List<CareerRequirement>> requirements_;
    mutable std::optional<List<Category>> presetCategories_;
    mutable std::optional<List<Product>> presetProducts_;
};

// One thing that the worn products must show. Each pair of ids accepts either; 0 accepts everything.
class CareerRequirement : public Data::Row<CareerRequirement> {
    DESCRIBED(CareerRequirement)
public:
    int CareerRequirementId = 0, CareerId = 0;
    int requireIndex = 0;  // place in the list, from 1
    std::string Description;
    int Quantity = 0;  // -1: nothing worn may match
    std::string Season;
    bool isaward = false;  // only contest awards match
    int SeasonId = 0;
    int BrandId = 0, BrandOrId = 0, MetaId = 0, MetaOrId = 0, CatSubId = 0, CatSubOrId = 0, ProductId = 0,
        ProductOrId = 0, ColorId = 0, ColorOrId = 0, FeatureId = 0, FeatureOrId = 0;

    int FullfillCount = 0;  // worn products that matched at the last check
};

// What raises the score of a look: each worn product that meets all three brings the points.
class CareerCondition : public Data::Row<CareerCondition> {
    DESCRIBED(CareerCondition)
public:
    using ContestRequirementType = ContestRequirement::ContestRequirementType;
    using LabelType = ContestRequirement::LabelType;

    int CareerConditionId = 0, CareerId = 0;
    int CategoryId = 0, TagId = 0, ColorId = 0;  // 0: any
    int Score = 0;

    int FullfillCount = 0, DressupFullfillCount = 0;
    bool IsMetRequirement = false;
};

class CareerHint : public Data::Row<CareerHint> {
    DESCRIBED(CareerHint)
public:
    int CareerHintId = 0, CareerId = 0, Order = 0;
    std::string CurrencyType;
    int Cost = 0;

    std::shared_ptr<Localization::CareerHint> CareerHintLang() const;
    std::string HintMessage() const;
    bool IsUnlocked() const;
    ::CurrencyType CurrencyTypeEnum() const { return CurrencyTool::GetCurrencyType(CurrencyType); }
    std::string CurrencyIcon() const { return CurrencyTool::GetCurrencyIcon(CurrencyTypeEnum()); }

private:
    mutable std::shared_ptr<Localization::CareerHint> lang_;
};

}  // namespace DB
}  // namespace Kovrel::KVS
