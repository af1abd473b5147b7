// Puts products on one avatar and takes them off: garments hang on her bones, make-up and tattoos are painted on her
// skin, colours and face shapes change what she has. It doesn't ask whether things go together: that is
// IEquipmentControllerExtensions' part. What it returns are the regions of her skin that have to be painted anew.
#pragma once

#include "character/Equipment.h"
#include "character/import/CosmeticPart.h"
#include "character/material/ShaderBinaryBlend.h"
#include "data/DataServices.h"
#include "engine/gpu/TextureFormat.h"
#include "engine/scene/Component.h"

class AssetEfaManager;
namespace engine {
class AnimationPlayer;
class AnimationClip;
}  // namespace engine
namespace Kovrel::Efa {
class CharacterComponent;
}

class EquipmentController : public engine::Component {
    DESCRIBED(EquipmentController)
public:
    using Product = DB::Product;
    using ProductPtr = std::shared_ptr<Product>;
    using Products = DB::List<Product>;
    using Item = DB::Item;
    using Equipment = DB::Equipment;
    using EquipmentPtr = std::shared_ptr<Equipment>;
    using CosmeticPart = Kovrel::Efa::CosmeticPart;
    using MaterialCustomizer = Kovrel::Efa::MaterialCustomizer;

    enum class EquipmentQualityEnum { DRESSUP = 0, BOUTIQUE = 1, DIALOG = 2, NONE = 3 };
    struct QualityStruct {
        bool Compressed = false;
        ShaderBinaryBlend::Quality Quality = ShaderBinaryBlend::Quality::R512;  // of composed skin
        ShaderBinaryBlend::Colorbits Colorbits = ShaderBinaryBlend::Colorbits::RGB565;
        engine::TextureFormat TextureFormat = engine::TextureFormat::RGB565;
        int32_t MaxBatch = 1;
        int32_t MaxTextureResolution = 0;  // 0: no limit
        int32_t MaxMipLevel = 0;
    };

    EquipmentQualityEnum EquipmentQuality = EquipmentQualityEnum::DRESSUP;
    QualityStruct EquipmentQualityStruct;
    engine::Ref<::AssetEfaManager> AssetEfaManager;
    engine::Ref<Kovrel::Efa::CharacterComponent> CharacterComponent;
    engine::OrderedMap<EquipmentPtr, std::shared_ptr<MaterialCustomizer>> AppliedMaterialCustomizers;
    std::vector<EquipmentPtr> AppliedCosmeticsList;
    engine::Color SkinColor{1, 0.7294118f, 0.5882353f, 1};
    engine::Event<const Equipment&> EquippedAsset, UnequippedAsset;

    void SetQuality(EquipmentQualityEnum equipmentQuality);
    CosmeticPart EquipItem(const ProductPtr& item, bool refreshAllMaterials);
    CosmeticPart EquipAllItems(const Products& items, bool refreshAllMaterials);
    CosmeticPart UnequipItem(const ProductPtr& item, bool refreshAllMaterials);
    CosmeticPart UnequipItems(const Products& items, bool refreshAllMaterials);
    CosmeticPart UnequipAllItems(bool refreshAllMaterials) {
        return UnequipItems(GetEquippedItems(), refreshAllMaterials);
    }
    // Exactly these: what isn't among them goes, what isn't on her yet comes.
    CosmeticPart ChangeInto(const Products& items);
    void SyncItems(const Products& items) {
        Change([&] { return ChangeInto(items); });
    }
    // What `change` puts on and takes off may show through colours, lift her, or change how her eyes are drawn.
    // Afterwards all of that is right again.
    CosmeticPart Change(const std::function<CosmeticPart()>& change);
    // Poses, expressions and whole make-up sets are shown otherwise.
    static bool IsWearable(const Product& item);
    bool IsEquipped(const ProductPtr& item) const;
    Products GetEquippedItems() const;  // in the order of putting on
    CosmeticPart GetCosmeticPart(const ProductPtr& item) const;

    // Colours and face shapes of everything that is worn.
    void ReloadJsonItems(CosmeticPart part, bool refresh);
    void ReloadJsonItem(const ProductPtr& equippedItem);
    void RefreshMaterials(CosmeticPart cosmeticPart);
    void RefreshAllMaterials() { RefreshMaterials(CosmeticPart::All); }

    virtual void EquipAsset(Equipment& equipment);
    virtual void UnequipAsset(Equipment& equipment);

    // Heels lift her: the highest of what she wears counts.
    void AdjustHeelHeight();
    void ResetHeelHeight();
    float GetMaxShoeHeight() const;
    float GetMaxHeelHeight() const;

    // Things that move by themselves, or hold her arms in place.
    void PlayAssetAnimations();
    void PlayAssetAnimations(const Products& wornItems);
    void PlayAssetAnimations(const ProductPtr& item);
    void PlayAssetAnimation(const Equipment& equipment);
    void RemoveAssetAnimation(const Equipment& equipment);
    // The avatar's clip player; she gets one when she has none.
    engine::AnimationPlayer& Player();
    // Loops on its layer, in place of what played there.
    static void PlayClip(engine::AnimationPlayer& player, const std::shared_ptr<engine::AnimationClip>& clip, int layer,
                         bool crossFade);

    // Make-up that is only noted down, with its pictures, and paints nothing.
    void EquipCosmetics_New(const EquipmentPtr& equipment);
    void UnequipCosmetics_New(const EquipmentPtr& equipment) { std::erase(AppliedCosmeticsList, equipment); }
    static bool IsNonFacicalCosmetics(const Product& item);
    Products GetEquippedCosmeticsItems() const;
    bool HaveFacialCosmeticsLoaded() const { return !AppliedCosmeticsList.empty(); }
    std::shared_ptr<Item> GetBaseSkinCosmetic() const { return nullptr; }

private:
    CosmeticPart EquipCosmetics(const EquipmentPtr& equipment);
    CosmeticPart UnequipCosmetics(const EquipmentPtr& equipment);
    void CombineJson(const Item& item, MaterialCustomizer& customizer);
    void ApplyFaceShape(const Item& item);
    void ShadeEyes();
    std::shared_ptr<MaterialCustomizer> NewColors() const;
    void ApplyColors(const std::shared_ptr<MaterialCustomizer>& colors);
    using ClipUser = std::function<void(int layer, const std::shared_ptr<engine::AnimationClip>& clip)>;
    void EachClip(const Equipment& equipment, const ClipUser& use);

    engine::OrderedMap<int, EquipmentPtr> equipList_;  // by product
    std::shared_ptr<MaterialCustomizer> colors_;       // as last applied
    int lastAppliedFaceShapeId_ = 0;
};
