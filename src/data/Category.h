// The frame of the catalogue: categories (dresses, shoes, poses ...), the meta categories above them, brands, and the
// colour and feature tags that products carry and that players filter by.
#pragma once

#include "core/database/DataAccessObject.h"
#include "engine/base/Math.h"

namespace Kovrel::KVS {
namespace Localization {
struct MetaCategory;
}
namespace DB {

// The values are those of the ui_tab_group column, and UITabGroupEnum casts to them after testing
// for 1 to 3. A new group needs that test widened too, or its categories come out as NONE.
enum class CategoryUITabGroupEnum { NONE = 0, FASHION = 1, LOOK = 2, POSE = 3 };

class Category : public Data::Row<Category> {
    DESCRIBED(Category)
public:
    // Compared with CategoryId, so the numbers have to agree with the keys of the category table.
    // They do not run in the order of the list, and 10, 36, 48 and 49 are not used here. Eyeshadow
    // (38) and EyeShadow (58) differ by one capital letter only and are separate ids.
    static constexpr int None = 0, DressesId = 1, TopsId = 2, SkirtsId = 3, ShortsId = 4, ShoesId = 5, BagsId = 6,
                         CoatsId = 7, PantsId = 8, PursesId = 9, SwimWearId = 11, LingerieId = 12, MakeUpSetId = 13,
                         HairStyles = 17, FaceSkinMakeup = 18, LensColorId = 14, PoseId = 19, SkinTone = 16,
                         FaceShape = 15, Accessory = 20, Earrings = 21, Glasses = 22, HandAccessories = 23, Hats = 24,
                         Necklaces = 25, Jumpsuits = 27, Rings = 26, Sleepwear = 28, Hosiery = 29, Gloves = 30,
                         Bras = 31, Panties = 32, Scarves = 33, Anklets = 34, SkinType = 35, Blush = 37, Eyeshadow = 38,
                         Eyebrows = 39, Lips = 40, FacialFeatures = 41, FacialDeco = 42, Eyelashes = 43, HeadSkin = 44,
                         Bikinis = 45, BodyTexture = 46, Tattoo = 47, Belts = 50, Toners = 51, Cleansers = 52,
                         Serums = 53, Moisturizers = 54, EyeCreams = 55, MakeupRemovers = 56, MakeupPacks = 57,
                         EyeShadow = 58, Foundation = 59, BlushAndPowders = 60, LipLiners = 61, EyeLiners = 62,
                         EyebrowPencils = 63, Concealers = 64, Lipstick = 65, LipBalm = 66, LipGloss = 67, Mascara = 68,
                         NailPolish = 69, Magazines = 70, Models = 71, Bracelets = 72, Watches = 73, Expression = 74,
                         Nails = 75;

    int CategoryId = 0, ParentCategoryId = 0;
    std::string SpriteName, DisplayName;  // players read LocaleDisplayName
    int Order = 0, UnlockLevel = 0;
    bool OnlyForYou = false, CanDressup = false;
    // UITabGroup is a plain int, so it can hold a number outside the enum; read it through
    // UITabGroupEnum to have such numbers turned into NONE.
    int MetaCategoryId = 0, DressupUnlockLevel = 0, UITabGroup = 0;

    std::string ImagePath() const;
    std::string CategoryImagePath() const;
    CategoryUITabGroupEnum UITabGroupEnum() const;
    std::string LocaleDisplayName() const;

private:
    // Gives the group as ReadTabGroup left it, so for bikinis it is 1 and not the number from the
    // catalogue.
    int StoredTabGroup() { return UITabGroup; }
    void ReadTabGroup(int group);
};

class MetaCategory : public Data::Row<MetaCategory> {
    DESCRIBED(MetaCategory)
public:
    static constexpr int BeautyId = 2, PosesId = 3, AccessoriesId = 6;

    int MetaCategoryId = 0;
    std::string DisplayName, SpriteName;

    std::shared_ptr<Localization::MetaCategory> MetaLang() const;
    std::string LocaleDisplayName() const;
    std::string ImagePath() const;

private:
    // Filled by MetaLang; mutable because the getters that need it are const. A copied row shares
    // the same text object.
    mutable std::shared_ptr<Localization::MetaCategory> lang_;
};

// Its pictures are named after BrandId, so a brand needs no sprite column.
class Brand : public Data::Row<Brand> {
    DESCRIBED(Brand)
public:
    std::string DisplayName;
    int BrandId = 0, Order = 0;
    int ItemContentType = 0;  // the dress-up screen lists the brands of one group at a time

    std::string ImagePath() const;
    std::string SmallImagePath() const;
    std::string BrandImagePath() const { return "Images/2x/" + ImagePath(); }
    std::string BrandSmallImagePath() const { return "Images/2x/" + SmallImagePath(); }
    std::string LocaleDisplayName() const;
};

class ColorTag : public Data::Row<ColorTag> {
    DESCRIBED(ColorTag)
public:
    // ImagePath tests for this id alone; the other tags are shown by Color.
    static constexpr int Multicolour = 13;

    int ColorTagId = 0;
    std::string DisplayName;
    // Color passes these on unscaled, so the table must use the range of engine::Color.
    float Red = 0, Green = 0, Blue = 0;

    engine::Color Color() const { return {Red, Green, Blue}; }
    // Shown in place of a swatch, which has one colour only.
    std::string ImagePath() const { return ColorTagId == Multicolour ? "Images/2x/Color/multi_color.etc2.pvr" : ""; }
    std::string LocaleDisplayName() const;  // throws when the language lacks it
};

class FeatureTag : public Data::Row<FeatureTag> {
    DESCRIBED(FeatureTag)
public:
    int FeatureTagId = 0;
    std::string DisplayName;

    std::string Thumbnail() const;
    // Thumbnail leaves out the image folder and this adds it: tag 5 gives
    // Images/2x/FeatureTag/icon/5.etc2.pvr.
    std::string FeatureTagThumbnail() const { return "Images/2x/" + Thumbnail(); }
    std::string LocaleDisplayName() const;  // throws when the language lacks it
};

}  // namespace DB
}  // namespace Kovrel::KVS
