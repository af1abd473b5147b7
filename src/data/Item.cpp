/*
 * Maps the item table and derives from an item's ids the files to load, the lift of a shoe and the
 * layers it takes. File names are built anew on each call from the asset, texture or template id,
 * while the layer list is made once and kept in the item. The chosen texture file and that list
 * are no columns, so they exist only in memory.
 */
#include "data/Item.h"

#include "engine/base/Text.h"

namespace Kovrel::KVS::DB {

using engine::Format;

void Item::Describe(engine::TypeBuilder<Item>& type) {
    type.Table("item");
    KEY(ItemId);
    COLUMNS(ItemName);
    INDEXED_COLUMNS(CategoryId, AssetType);
    COLUMNS(JsonData);
    INDEXED_COLUMNS(JsonType);
    COLUMNS(AppLibraryJsonAssetId);
    // Columns with a number in their name are spelled out, here and below, with an underscore
    // before the number, as in `color_tag_id_1`. Renaming such a member leaves its column as it
    // is.
    COLUMN(AppLibrary3DAssetId, "app_library_3d_asset_id");
    COLUMN(AppLibrary3DTextureId, "app_library_3d_texture_id");
    COLUMN(AppLibrary3DTemplateId, "app_library_3d_template_id");
    INDEXED_COLUMNS(MetaCategoryId);
    COLUMN(ColorTagId1, "color_tag_id_1");
    COLUMN(ColorTagId2, "color_tag_id_2");
    COLUMN(ColorTagId3, "color_tag_id_3");
    COLUMN(FeatureTagId1, "feature_tag_id_1");
    COLUMN(FeatureTagId2, "feature_tag_id_2");
    COLUMN(FeatureTagId3, "feature_tag_id_3");
    COLUMN(FeatureTagId4, "feature_tag_id_4");
    COLUMN(FeatureTagId5, "feature_tag_id_5");
    COLUMN(FeatureTagId6, "feature_tag_id_6");
    COLUMNS(RenderQueue);
    COLUMN(ConflictLayerId1, "conflict_layer_id_1");
    COLUMN(ConflictLayerId2, "conflict_layer_id_2");
    COLUMN(ConflictLayerId3, "conflict_layer_id_3");
    COLUMN(ConflictLayerId4, "conflict_layer_id_4");
    COLUMNS(IsAwardItem, IsLimitedBrandItem);
    INDEXED_COLUMNS(BrandId, CollectionId, DealId, ParentCategoryId);
    COLUMNS(ItemType);
}

std::string Item::EfaThumbnailFileName() const {
    return Format("3DPackages/Asset/{0}.etc2.pvr", AppLibrary3DAssetId);
}
std::string Item::JsonThumbnailFileName() const {
    return Format("3DPackages/Json/{0}.etc2.pvr", AppLibraryJsonAssetId);
}
std::string Item::Thumbnail() const {
    // Whatever isn't "efa" takes the second branch, even an empty AssetType. An "efa" item with
    // asset id 12 gives "Images/2x/3DPackages/Asset/12.etc2.pvr".
    return "Images/2x/" + (IsEfaAsset() ? EfaThumbnailFileName() : JsonThumbnailFileName());
}
std::string Item::MaterialColorHdPvretc2PackageFileName() const {
    return Format("3DPackages/Material/texture_c_hd_pvretc2.{0}.efa", AppLibrary3DTextureId);
}
std::string Item::TemplatePackageFileName() const {
    return Format("3DPackages/Template/template.{0}.efa", AppLibrary3DTemplateId);
}
std::string Item::EfaFileName() const {
    // An empty name means that nothing was chosen, so setting an empty one brings back the texture
    // package.
    return efaFileName_.empty() ? MaterialColorHdPvretc2PackageFileName() : efaFileName_;
}

// Looks up the item's template in a fixed table: template 277 gives 0.005, template 618 gives 0.1.
// A template that isn't listed, as with anything but a raised shoe, gives 0.
float Item::ShoeHeight() const {
    struct Height {
        float height;
        std::vector<int> templates;
    };
    static const std::vector<Height> Heights = {
        {0.005f, {3, 277}},
        {0.01f, {49, 50, 51, 52, 143, 166, 169, 192, 202, 272, 614, 615, 701}},
        {0.015f, {2, 21, 27, 32, 77, 158, 183, 184, 213, 578}},
        {0.02f, {1, 36, 167, 397, 738}},
        {0.025f, {82, 83, 760}},
        {0.03f, {185}},
        {0.035f, {244, 357}},
        {0.045f, {57}},
        {0.055f, {188, 235}},
        {0.1f, {618}},
    };
    // No template stands in two groups, so their order doesn't matter. If one were entered twice,
    // the first group would win.
    for (const Height& one : Heights) {
        if (std::find(one.templates.begin(), one.templates.end(), AppLibrary3DTemplateId) != one.templates.end()) {
            return one.height;
        }
    }
    return 0;
}

const std::vector<int>& Item::GetConflictLayerIds() const {
    // The optional tells "not made yet" from "takes no layers", so an empty list isn't built
    // again. Later changes to the ConflictLayerId members don't reach a list that is already made.
    if (!conflictLayerIds_) {
        conflictLayerIds_.emplace();
        for (int layer : {ConflictLayerId1, ConflictLayerId2, ConflictLayerId3, ConflictLayerId4}) {
            // Unused columns hold 0 and are skipped: 4, 0, 7, 0 becomes {4, 7}.
            if (layer >= 1) conflictLayerIds_->push_back(layer);
        }
    }
    return *conflictLayerIds_;
}

}  // namespace Kovrel::KVS::DB
