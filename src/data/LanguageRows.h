// The rows of a language database: the texts of one catalogue row each, under that row's id.
#pragma once

#include "core/database/DataAccessObject.h"

namespace Kovrel::KVS::Localization {

// Shares its name with a catalogue class in the DB namespace, as others here do, so code that uses
// both has to qualify it.
struct Product : Data::Row<Product> {
    DESCRIBED(Product)
    int ProductId = 0;
    std::string Name;
};
// A missing brand or category gives an empty name.
struct Brand : Data::Row<Brand> {
    DESCRIBED(Brand)
    int BrandId = 0;
    std::string DisplayName;
};
struct Category : Data::Row<Category> {
    DESCRIBED(Category)
    int CategoryId = 0;
    std::string DisplayName;
};
// Unlike brands, a missing colour or feature is an error: both names are read through NameOf,
// which throws. It needs the member to be called DisplayName.
struct ColorTag : Data::Row<ColorTag> {
    DESCRIBED(ColorTag)
    int ColorTagId = 0;
    std::string DisplayName;
};
struct FeatureTag : Data::Row<FeatureTag> {
    DESCRIBED(FeatureTag)
    int FeatureTagId = 0;
    std::string DisplayName;
};
// The fixed texts of the screens, found by their tag.
struct GlobalNaming : Data::Row<GlobalNaming> {
    DESCRIBED(GlobalNaming)
    int GlobalNamingId = 0;
    // Tag is what the screens search by; the id plays no part in that.
    std::string Tag, Text;
};
struct Career : Data::Row<Career> {
    DESCRIBED(Career)
    int CareerId = 0;
    std::string Title, Description, ShortDescription;
};
struct CareerHint : Data::Row<CareerHint> {
    DESCRIBED(CareerHint)
    int CareerHintId = 0;
    std::string HintMessage;
};
struct CareerRequirement : Data::Row<CareerRequirement> {
    DESCRIBED(CareerRequirement)
    int CareerRequirementId = 0;
    std::string Description;
};
// The catalogue's popup holds only the tag and reads these three texts from here, under its own
// PopupId.
struct Popup : Data::Row<Popup> {
    DESCRIBED(Popup)
    int PopupId = 0;
    std::string Title, Text, ButtonText;
};
struct DealTheme : Data::Row<DealTheme> {
    DESCRIBED(DealTheme)
    int DealThemeId = 0;
    std::string Title;
};
struct Deal : Data::Row<Deal> {
    DESCRIBED(Deal)
    int DealId = 0;
    std::string Title;
};
struct InboxMsg : Data::Row<InboxMsg> {
    // The key is called InboxId here but InboxMsgId in the catalogue. Both must hold the same
    // number, because the catalogue row looks up its texts with its own id.
    DESCRIBED(InboxMsg)
    int InboxId = 0;
    std::string Title, Text, ButtonText;
};
struct MetaCategory : Data::Row<MetaCategory> {
    DESCRIBED(MetaCategory)
    int MetaCategoryId = 0;
    std::string DisplayName;
};
// Rewards and experience stand in the catalogue's level; only the message depends on the language.
struct Level : Data::Row<Level> {
    DESCRIBED(Level)
    int LevelId = 0;
    std::string LevelUpMessage;
};
struct ContestGoal : Data::Row<ContestGoal> {
    DESCRIBED(ContestGoal)
    int ContestGoalId = 0;
    std::string Title, RewardText, Description;
};

}  // namespace Kovrel::KVS::Localization
