/*
 * Describes the tables of a language database, all in one pattern: a key and one or more text
 * columns. LocalizationService reads the rows through these descriptions.
 */
#include "data/LanguageRows.h"

namespace Kovrel::KVS::Localization {

// Defines Describe for one row type. The arguments after the key are the text columns, at least
// one of them, and each must be a member of the struct.
#define TEXTS(Class, table, Id, ...)                         \
    void Class::Describe(engine::TypeBuilder<Class>& type) { \
        type.Table(table);                                   \
        KEY(Id);                                             \
        COLUMNS(__VA_ARGS__);                                \
    }
// These are the types of the Localization namespace. Some tables, such as `level` and `popup`,
// have the same name as a catalogue table but other columns.
TEXTS(Product, "product", ProductId, Name)
TEXTS(Brand, "brand", BrandId, DisplayName)
TEXTS(Category, "category", CategoryId, DisplayName)
TEXTS(ColorTag, "color_tag", ColorTagId, DisplayName)
TEXTS(FeatureTag, "feature_tag", FeatureTagId, DisplayName)
TEXTS(GlobalNaming, "global_naming", GlobalNamingId, Tag, Text)
TEXTS(Career, "career", CareerId, Title, Description, ShortDescription)
TEXTS(CareerHint, "career_hint", CareerHintId, HintMessage)
TEXTS(CareerRequirement, "career_requirement", CareerRequirementId, Description)
TEXTS(Popup, "popup", PopupId, Title, Text, ButtonText)
TEXTS(DealTheme, "deal_theme", DealThemeId, Title)
TEXTS(Deal, "deal", DealId, Title)
TEXTS(InboxMsg, "inbox_msg", InboxId, Title, Text, ButtonText)
TEXTS(MetaCategory, "meta_category", MetaCategoryId, DisplayName)
TEXTS(Level, "level", LevelId, LevelUpMessage)
TEXTS(ContestGoal, "contest_goal", ContestGoalId, Title, RewardText, Description)

}  // namespace Kovrel::KVS::Localization
