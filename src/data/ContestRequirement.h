// What a contest asks of an entry, as the contest server sends it, and the item that a contest gives away.
#pragma once

#include "data/Item.h"

namespace Kovrel::KVS::DB {

// One thing that the worn products must show. Each pair of ids accepts either; 0 accepts everything. The JSON names are
// the members' names.
class ContestRequirement : public Data::Row<ContestRequirement> {
    DESCRIBED(ContestRequirement)
public:
    struct ContestRequirementType {
        static constexpr const char *None = "None", *FashionDressStaff = "FashionDressStaff",
                                    *BoutiqueStockItem = "BoutiqueStockItem",
                                    *BoutiqueDressStaff = "BoutiqueDressStaff",
                                    *BoutiqueFurniture = "BoutiqueFurniture", *BoutiqueMannequin = "BoutiqueMannequin";
    };
    // What the value of a ContestRequirementContent is.
    struct LabelType {
        static constexpr const char *Brand = "Brand", *Deal = "Deal", *Collection = "Collection",
                                    *AwardItem = "AwardItem", *Type = "Type", *SpecificItem = "SpecificItem",
                                    *Color = "Color", *Feature = "feature", *SpecificPose = "SpecificPose",
                                    *SpecificExpression = "SpecificExpression";
    };

    int ContestRequirementId = 0, ContestId = 0;
    int RequireIndex = 0;  // the screens sort by it
    std::string Description;
    bool NeedUnique = false;  // a product that is worn twice counts once
    int Quantity = 0;         // -1: nothing worn may match
    int Season = 0;
    int DealId = 0, DealOrId = 0;  // a filter that the screens offer
    int BrandId = 0, BrandOrId = 0;
    int isaward = 0;  // 1 or more: only contest awards match
    int MetaId = 0, MetaOrId = 0, CatSubId = 0, CatSubOrId = 0, ProductId = 0, ProductOrId = 0, ColorId = 0,
        ColorOrId = 0, FeatureId = 0, FeatureOrId = 0;

    int FullfillCount = 0;  // worn products that matched at the last check
    int DressupFullfillCount = 0;
    bool IsMetRequirement = false;
};

// A label and its value that belong to a requirement.
class ContestRequirementContent : public Data::Row<ContestRequirementContent> {
    DESCRIBED(ContestRequirementContent)
public:
    int ContestRequirementContentId = 0, ContestRequirementId = 0;
    std::string Label;  // a LabelType
    int IntValue = 0, IntValueOr = 0;
};

class ContestRewardItem : public IDressupObject {
public:
    ContestRewardItem(int contestId, int itemId, std::string name)
        : ContestId(contestId), ItemId(itemId), Name(std::move(name)) {}

    const int ContestId, ItemId;
    const std::string Name;
    bool IsShowingInfo = false;

    std::shared_ptr<DB::Item> Item() const override;  // throws when the catalogue lacks it
    int GetItemId() const { return ItemId; }
    int UnlockId() const { return ItemId; }
    const std::string& GetName() const { return Name; }
    int SortId() const { return ContestId; }
    std::string GetThumbnail() const { return Item()->Thumbnail(); }
    bool RequiresPurchaseInDressup() const { return true; }
    bool IsProduct() const { return false; }
    bool IsHidden() const { return false; }
    int ColorTagId1() const { return Item()->ColorTagId1; }
    int ColorTagId2() const { return Item()->ColorTagId2; }
    int ColorTagId3() const { return Item()->ColorTagId3; }
    int FeatureTagId1() const { return Item()->FeatureTagId1; }
    int FeatureTagId2() const { return Item()->FeatureTagId2; }
    int FeatureTagId3() const { return Item()->FeatureTagId3; }
    int FeatureTagId4() const { return Item()->FeatureTagId4; }
    int FeatureTagId5() const { return Item()->FeatureTagId5; }
    int FeatureTagId6() const { return Item()->FeatureTagId6; }
    // Nothing but the contest stands between the player and the item.
    int GetMinVipLevel() const { return 0; }
    int GetUnlockLevel() const { return 0; }
    int GetUnlockQuestId() const { return 0; }
    int GetProductId() const { return 0; }
    int GetQuestEventId() const { return 0; }
    engine::DateTime GetDailyLimitedDate() const { return {}; }

private:
    mutable std::shared_ptr<DB::Item> item_;
};

}  // namespace Kovrel::KVS::DB
