/*
 * Maps the catalogue's categories, meta categories, brands and tags to row objects, and derives
 * their picture paths and translated names. Paths are put together from a sprite name or an id;
 * names come from the text service by id, not from the DisplayName column. Only MetaCategory keeps
 * its text row, while the others ask again at each call.
 */
#include "data/Category.h"

#include "data/DataServices.h"
#include "data/LocalizationService.h"
#include "engine/base/Text.h"

namespace Kovrel::KVS::DB {

using engine::Format;

void Category::Describe(engine::TypeBuilder<Category>& type) {
    type.Table("category");
    KEY(CategoryId);
    INDEXED_COLUMNS(ParentCategoryId);
    COLUMNS(SpriteName, DisplayName, Order, UnlockLevel, OnlyForYou, CanDressup, MetaCategoryId, DressupUnlockLevel);
    // Goes through the two accessors instead of the plain member, so that ReadTabGroup can correct
    // the value on loading.
    type.Property<&Category::StoredTabGroup, &Category::ReadTabGroup>("UITabGroup", {.column = "ui_tab_group"});
}

// Bikinis are shown with the fashion, whatever the catalogue says.
void Category::ReadTabGroup(int group) {
    // Needs CategoryId to be set already, so keep the key ahead of this property in Describe. A
    // bikini row (45) stored with group 2 ends up with 1.
    UITabGroup = CategoryId == Bikinis ? int(CategoryUITabGroupEnum::FASHION) : group;
}

std::string Category::ImagePath() const {
    return Format("Category/{0}.etc2.pvr", SpriteName);
}
std::string Category::CategoryImagePath() const {
    return "Images/2x/" + ImagePath();
}
CategoryUITabGroupEnum Category::UITabGroupEnum() const {
    // The column may hold a number that the enum lacks: 3 becomes POSE, 0 or 4 become NONE.
    return UITabGroup >= 1 && UITabGroup <= 3 ? CategoryUITabGroupEnum(UITabGroup) : CategoryUITabGroupEnum::NONE;
}
std::string Category::LocaleDisplayName() const {
    return Ask::Texts()->GetCategoryDisplayName(CategoryId);
}

void MetaCategory::Describe(engine::TypeBuilder<MetaCategory>& type) {
    type.Table("meta_category");
    KEY(MetaCategoryId);
    COLUMNS(DisplayName, SpriteName);
}

std::shared_ptr<Localization::MetaCategory> MetaCategory::MetaLang() const {
    return Kept(lang_, [&] { return Ask::Texts()->GetMetaCategory(MetaCategoryId); });
}
std::string MetaCategory::LocaleDisplayName() const {
    return Localization::TextOf(MetaLang(), &Localization::MetaCategory::DisplayName, MetaCategoryId);
}
// Already has the Images/2x/ prefix, unlike the ImagePath of Category and Brand.
std::string MetaCategory::ImagePath() const {
    return Format("Images/2x/MetaCategory/{0}.etc2.pvr", SpriteName);
}

void Brand::Describe(engine::TypeBuilder<Brand>& type) {
    type.Table("brand");
    COLUMNS(DisplayName);
    KEY(BrandId);
    COLUMNS(Order, ItemContentType);
}

std::string Brand::ImagePath() const {
    return Format("Brand/{0}.etc2.pvr", BrandId);
}
// Brand 7 has Brand/7.etc2.pvr as its normal picture and Brand/7b.etc2.pvr as the small one.
std::string Brand::SmallImagePath() const {
    return Format("Brand/{0}b.etc2.pvr", BrandId);
}
std::string Brand::LocaleDisplayName() const {
    return Ask::Texts()->GetBrandDisplayName(BrandId);
}

void ColorTag::Describe(engine::TypeBuilder<ColorTag>& type) {
    type.Table("color_tag");
    KEY(ColorTagId);
    COLUMNS(DisplayName, Red, Green, Blue);
}

std::string ColorTag::LocaleDisplayName() const {
    return Ask::Texts()->GetColorTagDisplayName(ColorTagId);
}

void FeatureTag::Describe(engine::TypeBuilder<FeatureTag>& type) {
    type.Table("feature_tag");
    KEY(FeatureTagId);
    COLUMNS(DisplayName);
}

std::string FeatureTag::Thumbnail() const {
    return Format("FeatureTag/icon/{0}.etc2.pvr", FeatureTagId);
}
std::string FeatureTag::LocaleDisplayName() const {
    return Ask::Texts()->GetFeatureTagDisplayName(FeatureTagId);
}

}  // namespace Kovrel::KVS::DB
