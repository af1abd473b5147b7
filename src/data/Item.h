// The wearable asset behind a product: which files to load, or which colour or face shape to apply, and the layers of
// the body that it takes. The character puts items on; products name them for the player.
#pragma once

#include "core/database/DataAccessObject.h"

namespace Kovrel::KVS::DB {

class Item : public Data::Row<Item> {
    DESCRIBED(Item)
public:
    int ItemId = 0;
    std::string ItemName;
    int CategoryId = 0;
    std::string AssetType;  // "efa": asset packages; "json": the record in JsonData
    std::string JsonData, JsonType;
    int AppLibraryJsonAssetId = 0, AppLibrary3DAssetId = 0, AppLibrary3DTextureId = 0, AppLibrary3DTemplateId = 0;
    int MetaCategoryId = 0;
    int ColorTagId1 = 0, ColorTagId2 = 0, ColorTagId3 = 0;
    int FeatureTagId1 = 0, FeatureTagId2 = 0, FeatureTagId3 = 0, FeatureTagId4 = 0, FeatureTagId5 = 0,
        FeatureTagId6 = 0;
    int RenderQueue = 0;
    int ConflictLayerId1 = 0, ConflictLayerId2 = 0, ConflictLayerId3 = 0, ConflictLayerId4 = 0;
    bool IsAwardItem = false, IsLimitedBrandItem = false;
    int BrandId = 0, CollectionId = 0, DealId = 0, ParentCategoryId = 0;
    std::string ItemType;

    bool IsEfaAsset() const { return AssetType == "efa"; }
    bool IsJsonAsset() const { return AssetType == "json"; }
    std::string EfaThumbnailFileName() const;
    std::string JsonThumbnailFileName() const;
    std::string Thumbnail() const;
    std::string MaterialColorHdPvretc2PackageFileName() const;
    std::string TemplatePackageFileName() const;
    // The texture package, unless another file was chosen.
    std::string EfaFileName() const;
    void SetEfaFileName(std::string name) { efaFileName_ = std::move(name); }
    float ShoeHeight() const;  // how far the shoe lifts the avatar
    int SpecificId() const { return ItemId; }
    int TypeId() const { return CategoryId; }
    int ParentTypeId() const { return ParentCategoryId; }
    // The layers that the item takes; made on the first call.
    const std::vector<int>& GetConflictLayerIds() const;
    std::vector<int> GetConflictedLayerIds() const { return {}; }

private:
    std::string efaFileName_;
    mutable std::optional<std::vector<int>> conflictLayerIds_;
};

// What the dress-up screen can put on: a product, or the reward of a contest.
class IDressupObject {
public:
    virtual ~IDressupObject() = default;
    virtual std::shared_ptr<DB::Item> Item() const = 0;
};

}  // namespace Kovrel::KVS::DB

namespace Kovrel::CharacterSystem {
using IEquipableAsset = KVS::DB::Item;
}
