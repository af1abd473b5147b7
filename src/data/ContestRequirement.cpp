/*
 * Maps a contest's requirements and their labelled values to their tables, and finds the catalogue
 * item behind a contest's reward.
 */
#include "data/ContestRequirement.h"

#include "data/DataServices.h"
#include "services/AppDataService.h"

namespace Kovrel::KVS::DB {

// FullfillCount, DressupFullfillCount and IsMetRequirement are left out: they hold the outcome of
// a check and have no column.
void ContestRequirement::Describe(engine::TypeBuilder<ContestRequirement>& type) {
    type.Table("contest_requirement");
    KEY(ContestRequirementId);
    COLUMNS(ContestId, RequireIndex, Description, NeedUnique, Quantity, Season);
    // From here on, ids whose column has no "Id" in its name need that name spelled out.
    COLUMN(DealId, "deal");
    COLUMN(DealOrId, "deal_or");
    COLUMN(BrandId, "brand");
    COLUMN(BrandOrId, "brand_or");
    COLUMNS(isaward);
    COLUMN(MetaId, "meta");
    COLUMN(MetaOrId, "meta_or");
    COLUMN(CatSubId, "cat_sub");
    COLUMN(CatSubOrId, "cat_sub_or");
    COLUMN(ProductId, "product");
    COLUMN(ProductOrId, "product_or");
    COLUMN(ColorId, "color");
    COLUMN(ColorOrId, "color_or");
    COLUMN(FeatureId, "feature");
    COLUMN(FeatureOrId, "feature_or");
}

void ContestRequirementContent::Describe(engine::TypeBuilder<ContestRequirementContent>& type) {
    type.Table("contest_requirement_content");
    COLUMN(ContestRequirementContentId, "contest_requirement_content_id", .key = true, .autoIncrement = true);
    INDEXED_COLUMNS(ContestRequirementId);
    COLUMNS(Label, IntValue, IntValueOr);
}

std::shared_ptr<DB::Item> ContestRewardItem::Item() const {
    // The thumbnail, colour and feature getters all come through here, so the kept item spares
    // them a look-up each.
    return Kept(item_, [&] { return Ask::Catalogue()->GetItemByItemId(ItemId); });
}

}  // namespace Kovrel::KVS::DB
