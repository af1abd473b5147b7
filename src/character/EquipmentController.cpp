/*
 * Dresses the avatar from a list of worn products, equipList_. By category and type a product
 * becomes a spawned garment, paint on her skin, or a colour or face shape read from JSON, and
 * putting it on or taking it off answers which part of her skin has to be refreshed. Change wraps
 * such work and brings colours, eyes and heels in line with the new list. Animations of garments
 * are started separately, and removed together with the garment. Without an avatar the list is
 * still kept, but nothing is shown.
 */
#include "character/EquipmentController.h"

#include "assets/efa/archive/EfaBundle.h"
#include "character/AssetEfaManager.h"
#include "character/import/AnimationClipBuilder.h"
#include "character/import/CharacterComponent.h"
#include "character/import/EfaLoader.h"
#include "character/material/MaterialComponent.h"
#include "core/SystemInfo.h"
#include "data/Category.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"

using namespace engine;
using namespace Kovrel::Efa;
using DB::Category;
using DB::ProductType;

void EquipmentController::Describe(TypeBuilder<EquipmentController>& type) {
    type.Base<Component>();
}

// Only stores the settings. A garment that she wears already keeps the textures with which it was
// spawned, and her skin follows at the next RefreshMaterials.
void EquipmentController::SetQuality(EquipmentQualityEnum equipmentQuality) {
    using Quality = ShaderBinaryBlend::Quality;
    using Colorbits = ShaderBinaryBlend::Colorbits;
#if defined(__APPLE__)
    constexpr bool IOS = true;
#else
    constexpr bool IOS = false;
#endif
    EquipmentQuality = equipmentQuality;
    QualityStruct quality;
    quality.Colorbits = IOS ? Colorbits::ARGB : Colorbits::RGB565;
    switch (equipmentQuality) {
        case EquipmentQualityEnum::DRESSUP:
            break;
        case EquipmentQualityEnum::BOUTIQUE:
            quality.Quality = IOS ? Quality::R128 : Quality::R64;
            // Only this case limits the textures of garments. The others leave both limits at the
            // defaults of the struct.
            quality.MaxTextureResolution = int(IOS ? ::AssetEfaManager::BoutiqueAvatarEquipmentFashionIOS
                                                   : ::AssetEfaManager::BoutiqueAvatarEquipmentFashion);
            quality.MaxMipLevel = 6;
            break;
        case EquipmentQualityEnum::DIALOG:
            if (IOS && Kovrel::SystemInfo::SystemMemorySize() <= 1024) quality.Quality = Quality::R256;
            break;
        case EquipmentQualityEnum::NONE:
            quality.Quality = IOS ? Quality::R128 : Quality::R64;
            break;
        default:
            return;
    }
    EquipmentQualityStruct = quality;
}

// --- Putting on and taking off

bool EquipmentController::IsWearable(const Product& item) {
    const int category = item.CategoryId;
    return category != Category::PoseId && category != Category::Expression && category != Category::MakeUpSetId;
}

// The answer is None after a garment, which brings materials of its own. The flag is not read:
// refreshing her skin is left to the caller.
EquipmentController::CosmeticPart EquipmentController::EquipItem(const ProductPtr& item, bool) {
    if (!IsWearable(*item) || IsEquipped(item)) return CosmeticPart::None;
    auto equipment = std::make_shared<Equipment>();
    equipment->Product = item;
    // Entered before its file is asked for. When the file turns out not to have come, the entry is
    // removed again, so IsEquipped says no and a later try is possible.
    equipList_.Set(item->ProductId, equipment);
    if (!item->Item()) {
        Log::Error(Format("The product {0} has no item.", item->ProductId));
        return CosmeticPart::None;
    }
    const CosmeticPart part = GetCosmeticPart(item);
    if (item->ProductType() != ProductType::Efa) return part;  // ReloadJsonItems shows it
    if (part != CosmeticPart::None) {
        const CosmeticPart painted = EquipCosmetics(equipment);
        // What the file paints is more exact than the category: a tattoo may answer UpperLimbs
        // where its layers gave FullBody. Face paint names none of the body regions, so Head from
        // the category is used.
        return painted == CosmeticPart::None ? part : painted;
    }
    EquipAsset(*equipment);
    // Only a failed spawn takes the product out. Without an avatar or a manager nothing was tried,
    // and it stays in the list.
    if (!equipment->efaRootComponent && CharacterComponent && AssetEfaManager) {
        equipList_.Remove(item->ProductId);  // it hasn't come
        return CosmeticPart::None;
    }
    if (item->CategoryId == Category::HairStyles && equipment->efaRootComponent) {
        if (auto shader = EfaLoader::GetOrCreateShader(EfaLoader::DefaultHairShader)) {
            for (auto& material : equipment->efaRootComponent->Materials) material->SetShader(shader);
            // It still lies over the clothes: they would cover the soft ends of the strands.
            for (auto& part : equipment->efaRootComponent->MaterialComponents) part->ApplyRenderQueue();
        }
    }
    EquippedAsset(*equipment);
    return CosmeticPart::None;
}

EquipmentController::CosmeticPart EquipmentController::UnequipItem(const ProductPtr& item, bool) {
    auto* found = item ? equipList_.Find(item->ProductId) : nullptr;
    if (!found) return CosmeticPart::None;
    // A copy of the pointer, because removing the entry could free the object, which is still
    // needed to find its customizer or its garment.
    const EquipmentPtr equipment = *found;
    equipList_.Remove(item->ProductId);
    const CosmeticPart part = GetCosmeticPart(item);
    // A colour or face shape leaves her with the next ReloadJsonItems, which reads the list
    // without it.
    if (item->ProductType() != ProductType::Efa) return part;
    if (part != CosmeticPart::None) {
        const CosmeticPart painted = UnequipCosmetics(equipment);
        return painted == CosmeticPart::None ? part : painted;
    }
    UnequipAsset(*equipment);
    UnequippedAsset(*equipment);
    return CosmeticPart::None;
}

// One piece that can't be put on doesn't leave her without the others.
EquipmentController::CosmeticPart EquipmentController::EquipAllItems(const Products& items, bool refreshAllMaterials) {
    CosmeticPart part = CosmeticPart::None;
    for (auto& item : items) Guarded([&] { part |= EquipItem(item, false); });
    // The parts are gathered first, so her skin is refreshed once for the whole list and not after
    // each piece. With the flag off, the caller has to refresh what is returned.
    if (refreshAllMaterials && part != CosmeticPart::None) RefreshMaterials(part);
    return part;
}
EquipmentController::CosmeticPart EquipmentController::UnequipItems(const Products& items, bool refreshAllMaterials) {
    CosmeticPart part = CosmeticPart::None;
    for (auto& item : items) part |= UnequipItem(item, false);
    if (refreshAllMaterials && part != CosmeticPart::None) RefreshMaterials(part);
    return part;
}

// Worn 1, 2, 3 and wanted 2, 4: first 1 and 3 come off, then 4 goes on, and 2 is not touched.
// Nothing is refreshed here, the returned part tells what needs it.
EquipmentController::CosmeticPart EquipmentController::ChangeInto(const Products& items) {
    Products off = GetEquippedItems();
    std::erase_if(off, [&](auto& worn) {
        return std::any_of(items.begin(), items.end(), [&](auto& one) { return one->ProductId == worn->ProductId; });
    });
    const CosmeticPart part = UnequipItems(off, false);
    return part | EquipAllItems(items, false);  // what she wears already stays
}

// Changes of clothes belong inside this call, since EquipItem and UnequipItem alone leave colours,
// eye shader and heels as they were. What `change` returns decides whether her skin is refreshed,
// so it must name the parts that it touched.
EquipmentController::CosmeticPart EquipmentController::Change(const std::function<CosmeticPart()>& change) {
    if (CharacterComponent) ApplyColors(NewColors());  // make-up keeps what it finds, and must not find them
    const CosmeticPart part = change();
    ShadeEyes();
    ReloadJsonItems(part, part != CosmeticPart::None);
    AdjustHeelHeight();
    return part;
}

bool EquipmentController::IsEquipped(const ProductPtr& item) const {
    return item && equipList_.Contains(item->ProductId);
}
EquipmentController::Products EquipmentController::GetEquippedItems() const {
    Products products;
    for (auto& [id, equipment] : equipList_) products.push_back(equipment->Product);
    return products;
}

// --- Her skin

static CosmeticPart TattooPart(const EquipmentController::Item& item) {
    static constexpr int UpperLimbsTattooConflictIds[] = {105, 110, 112, 114, 115, 116, 117, 122, 123,
                                                          126, 127, 128, 129, 130, 133, 62,  63};
    static constexpr int LowerLimbsTattooConflictIds[] = {113, 120, 124, 125, 65, 64, 1};
    // The first number found in either table decides: {105, 113} gives UpperLimbs, {113, 105}
    // gives LowerLimbs, and {7} gives FullBody.
    for (int id : item.GetConflictLayerIds()) {
        if (std::ranges::count(UpperLimbsTattooConflictIds, id)) return CosmeticPart::UpperLimbs;
        if (std::ranges::count(LowerLimbsTattooConflictIds, id)) return CosmeticPart::LowerLimbs;
    }
    return CosmeticPart::FullBody;
}

// Goes by the category, and only for a tattoo by the layers of its item. EquipItem takes None to
// mean a garment and spawns it, so a new category of paint has to be named here.
EquipmentController::CosmeticPart EquipmentController::GetCosmeticPart(const ProductPtr& item) const {
    switch (item->CategoryId) {
        case Category::MakeUpSetId:
        case Category::LensColorId:
        case Category::FaceSkinMakeup:
        case Category::Blush:
        case Category::Eyeshadow:
        case Category::Eyebrows:
        case Category::Lips:
        case Category::FacialFeatures:
        case Category::FacialDeco:
        case Category::Eyelashes:
        case Category::HeadSkin:
            return CosmeticPart::Head;
        case Category::SkinTone:
            return CosmeticPart::All;
        case Category::SkinType:
        case Category::BodyTexture:
            return CosmeticPart::FullBody;
        case Category::Tattoo: {
            auto thing = item->Item();
            return thing ? TattooPart(*thing) : CosmeticPart::FullBody;
        }
        default:
            return CosmeticPart::None;
    }
}

// The regions of her body that a product paints.
static CosmeticPart PaintedPart(const MaterialCustomizer& customizer) {
    CosmeticPart part = CosmeticPart::None;
    for (auto& item : customizer.items) {
        if (item.matName == "body") part |= CosmeticPart::body;
        if (item.matName == "LowerLimbs") part |= CosmeticPart::LowerLimbs;
        if (item.matName == "UpperLimbs") part |= CosmeticPart::UpperLimbs;
    }
    return part;
}

static void LogLoadError(const std::string& file) {
    Log::Error("Error loading: " + file);
}

EquipmentController::CosmeticPart EquipmentController::EquipCosmetics(const EquipmentPtr& equipment) {
    if (!CharacterComponent || !AssetEfaManager) return CosmeticPart::None;
    auto bundle = AssetEfaManager->GetTextureEfa(equipment->Product->Item()->EfaFileName(), LogLoadError);
    if (!bundle->Loaded) equipList_.Remove(equipment->Product->ProductId);  // it hasn't come
    if (!bundle->MaterialCustomizer || bundle->MaterialCustomizer->IsEmpty()) return CosmeticPart::None;
    // She gets the clone and not the customizer of the bundle, so the textures are handed over
    // before the copy is made.
    bundle->MaterialCustomizer->DecompressedTextures = bundle->DecompressedTextures;
    auto customizer = bundle->MaterialCustomizer->Clone();
    CharacterComponent->ApplyMaterialCustomizer(customizer);
    // UnequipCosmetics has to unapply the very object that was applied, so it is kept here. The
    // key is the Equipment, which is a new one each time the product is put on.
    AppliedMaterialCustomizers.Set(equipment, customizer);
    return PaintedPart(*customizer);
}
EquipmentController::CosmeticPart EquipmentController::UnequipCosmetics(const EquipmentPtr& equipment) {
    // Nothing is found when the file brought no customizer, and UnequipItem then answers with the
    // category's part.
    auto* found = AppliedMaterialCustomizers.Find(equipment);
    if (!CharacterComponent || !found) return CosmeticPart::None;
    const auto customizer = *found;
    CharacterComponent->UnapplyMaterialCustomizer(customizer);
    AppliedMaterialCustomizers.Remove(equipment);
    return PaintedPart(*customizer);
}

// Notes the product and gives it the decoded textures of its file. The materials of the avatar are
// not touched here.
void EquipmentController::EquipCosmetics_New(const EquipmentPtr& equipment) {
    AppliedCosmeticsList.push_back(equipment);
    auto item = equipment->Product->Item();
    if (!item || !AssetEfaManager) return;
    auto bundle = AssetEfaManager->GetTextureEfa(item->EfaFileName(), LogLoadError);
    equipment->DecompressedTextures = bundle->DecompressedTextures;
    if (!bundle->MaterialCustomizer || bundle->MaterialCustomizer->IsEmpty()) Log::Error("No material customizers?");
    if (bundle->DecompressedTextures.empty()) Log::Error("No texture!!!");
}
bool EquipmentController::IsNonFacicalCosmetics(const Product& item) {
    return item.CategoryId == Category::LensColorId || item.CategoryId == Category::Eyelashes;
}
// Reads the list that EquipCosmetics_New fills, not equipList_.
EquipmentController::Products EquipmentController::GetEquippedCosmeticsItems() const {
    Products products;
    for (auto& equipment : AppliedCosmeticsList) products.push_back(equipment->Product);
    return products;
}

// Takes the quality as it is at this moment, so SetQuality has to come before.
void EquipmentController::RefreshMaterials(CosmeticPart cosmeticPart) {
    if (!CharacterComponent) return;
    const QualityStruct& quality = EquipmentQualityStruct;
    CharacterComponent->RefreshMaterial(cosmeticPart, quality.Compressed, quality.Quality, quality.Colorbits,
                                        quality.TextureFormat);
}

// --- Garments

void EquipmentController::EquipAsset(Equipment& equipment) {
    if (!CharacterComponent || !AssetEfaManager) return;
    auto item = equipment.Product->Item();
    EfaRootComponent* root =
        AssetEfaManager->SpawnAsset(item->TemplatePackageFileName(), item->EfaFileName(), LogLoadError,
                                    EquipmentQualityStruct.MaxMipLevel, EquipmentQualityStruct.MaxTextureResolution);
    // efaRootComponent stays empty, which EquipItem reads as a garment that has not come.
    if (!root) return;
    CharacterComponent->Apply(*root);
    root->Owner().Walk([this](SceneObject& object) {
        object.layer = Owner().layer;
        return true;
    });
    // Comes after the fitting and the layers, so the garment is switched on when both are done.
    root->Owner().SetActive(true);
    equipment.efaRootComponent = root;
    for (auto& material : root->MaterialComponents) {
        if (!material) continue;
        // The two numbers add up: 3 from the product and 2 from the part give an offset of 5. The
        // shader's _Layer gets the 3 alone, and is left as it is when the product has zero or
        // less.
        material->SetRenderQueueOffset(item->RenderQueue + material->RenderQueue);
        if (item->RenderQueue > 0) material->Material->SetFloat("_Layer", float(item->RenderQueue));
    }
}
void EquipmentController::UnequipAsset(Equipment& equipment) {
    if (!CharacterComponent || !equipment.efaRootComponent) return;
    // Comes first, because finding the clips may need the garment's root. Then the garment is
    // unfitted, and only after that given back to the manager; the pointer is cleared since the
    // root is no longer ours.
    RemoveAssetAnimation(equipment);
    CharacterComponent->Unapply(*equipment.efaRootComponent);
    AssetEfaManager->DespawnAsset(equipment.efaRootComponent);
    equipment.efaRootComponent = nullptr;
}

// --- Colours and face shapes

std::shared_ptr<EquipmentController::MaterialCustomizer> EquipmentController::NewColors() const {
    // Holds no colour yet, so handing it to ApplyColors as it is just takes the last ones off.
    // CharacterComponent must be set.
    auto colors = std::make_shared<MaterialCustomizer>();
    colors->AssetId = "MaterialCustomizer for " + CharacterComponent->Owner().name;
    return colors;
}

// The last ones go first: a colour that was taken off must not stay on her lips.
void EquipmentController::ApplyColors(const std::shared_ptr<MaterialCustomizer>& colors) {
    if (colors_) CharacterComponent->UnapplyMaterialCustomizer(colors_);
    // An empty set is not kept, so the next call has nothing to unapply.
    colors_ = colors->IsEmpty() ? nullptr : colors;
    if (colors_) CharacterComponent->ApplyMaterialCustomizer(colors_);
}

void EquipmentController::CombineJson(const Item& item, MaterialCustomizer& customizer) {
    static constexpr std::string_view Kinds[] = {"eyebrow_color", "eye_color", "eyelash_color", "lip_color",
                                                 "skin_color"};
    // Other JSON kinds, such as face_shape, are passed over.
    if (!std::ranges::count(Kinds, item.JsonType)) return;
    try {
        const Value record = ParseJson(item.JsonData);
        auto channel = [&](const char* name) {
            auto* value = record.Map() ? record.Map()->Find(name) : nullptr;
            // Thrown before AddColor is reached, so a record without one of its channels adds no
            // colour at all. The catch below keeps the failure to this one product.
            if (!value) throw FormatError(std::string("no ") + name);
            return float(value->ToNumber());
        };
        // A record with r 1, g 0.5 and b 0 becomes (1, 0.5, 0, 1): the colour is always opaque.
        const Color color{channel("r"), channel("g"), channel("b"), 1};
        customizer.AddColor(item.JsonType, color);
        if (item.JsonType == "skin_color") SkinColor = color;
    } catch (const std::exception& e) {
        Log::Warning(Format("itemId: {0} {1}", item.ItemId, e.what()));
    }
}

void EquipmentController::ApplyFaceShape(const Item& item) {
    // Noted before the data is read. A broken shape is then not tried again by each
    // ReloadJsonItems, and taking it off still brings the neutral shape back.
    lastAppliedFaceShapeId_ = item.ItemId;
    try {
        const Value shape = ParseJson(item.JsonData);
        if (!shape.Map()) throw FormatError("no face shape");
        CharacterComponent->ApplyFaceShape(*shape.Map());
    } catch (const std::exception& e) {
        Log::Warning(Format("itemId: {0} {1}", item.ItemId, e.what()));
    }
}

void EquipmentController::ReloadJsonItems(CosmeticPart part, bool refresh) {
    if (!CharacterComponent) return;
    // The colours are collected anew from the worn products instead of being patched, so one that
    // was taken off drops out by itself.
    auto colors = NewColors();
    bool hasFaceShape = false;
    for (auto& product : GetEquippedItems()) {
        if (product->ProductType() != ProductType::Json) continue;
        auto item = product->Item();
        if (!item) continue;
        if (item->JsonType != "face_shape") {
            CombineJson(*item, *colors);
            continue;
        }
        hasFaceShape = true;
        if (item->ItemId != lastAppliedFaceShapeId_) ApplyFaceShape(*item);
    }
    // One that was taken off must not stay either.
    if (!hasFaceShape && std::exchange(lastAppliedFaceShapeId_, 0) != 0) CharacterComponent->ApplyFaceShape({});
    ApplyColors(colors);
    // Last, so that the refresh works with the new colours.
    if (refresh) RefreshMaterials(part);
}
// Shows a single product on top of the present colours without going through the list, and does
// not enter it there.
void EquipmentController::ReloadJsonItem(const ProductPtr& equippedItem) {
    if (!CharacterComponent || equippedItem->ProductType() != ProductType::Json) return;
    auto item = equippedItem->Item();
    if (!item) return;
    if (item->JsonType == "face_shape") {
        ApplyFaceShape(*item);
    } else {
        // A copy, because ApplyColors first has to unapply colors_ just as it was applied. Adding
        // the new colour to the applied set itself would change it before that.
        auto colors = colors_ ? colors_->Clone() : NewColors();
        CombineJson(*item, *colors);
        ApplyColors(colors);
    }
    RefreshAllMaterials();
}

// A lens brings its own iris, a colour tints hers.
void EquipmentController::ShadeEyes() {
    if (!CharacterComponent || !CharacterComponent->Head()) return;
    // A product of the lens category that is JSON only tints her iris, so it does not count as a
    // lens.
    const bool lens = std::any_of(equipList_.begin(), equipList_.end(), [](auto& worn) {
        const Product& product = *worn.second->Product;
        return product.CategoryId == Category::LensColorId && product.ProductType() == ProductType::Efa;
    });
    auto shader = EfaLoader::GetOrCreateShader(lens ? EfaLoader::DefaultEyeLensShader : EfaLoader::DefaultEyeShader);
    for (auto& part : CharacterComponent->Head()->MaterialComponents) {
        // The eye is recognised by the name of its material, so a head whose material is named
        // otherwise keeps its shader.
        const bool eye = part && part->Material && part->Material->name.find("eye_color") != std::string::npos;
        if (eye && shader && part->Material->GetShader() != shader) part->Material->SetShader(shader);
    }
}

// --- Heels

float EquipmentController::GetMaxShoeHeight() const {
    // The item and the built garment may each name a height, and the largest of all counts: 2 and
    // 3 give 3. Starting from 0, she stands at 0 without shoes.
    float height = 0;
    for (auto& [id, equipment] : equipList_) {
        if (auto item = equipment->Product->Item()) height = std::max(height, item->ShoeHeight());
        if (auto& root = equipment->efaRootComponent) height = std::max(height, root->ShoeHeight);
    }
    return height;
}
// Asks only garments that have been built, so a product without a root adds no heel.
float EquipmentController::GetMaxHeelHeight() const {
    float height = 0;
    for (auto& [id, equipment] : equipList_) {
        if (auto& root = equipment->efaRootComponent) height = std::max(height, root->HeelHeight);
    }
    return height;
}
void EquipmentController::ResetHeelHeight() {
    if (!CharacterComponent) return;
    CharacterComponent->SetShoesParameters(0, 0);
    CharacterComponent->ValidateHeel();
}
// Measured anew on what she wears now, so the height of shoes that were taken off does not linger.
// She is set flat and validated before the new heights go in.
void EquipmentController::AdjustHeelHeight() {
    ResetHeelHeight();
    if (!CharacterComponent) return;
    CharacterComponent->SetShoesParameters(GetMaxHeelHeight(), GetMaxShoeHeight());
    CharacterComponent->ValidateHeel();
}

// --- Things that move

AnimationPlayer& EquipmentController::Player() {
    SceneObject& her = CharacterComponent->Owner();
    auto* player = her.GetComponent<AnimationPlayer>();
    return player ? *player : her.AddComponent<AnimationPlayer>();
}

void EquipmentController::PlayClip(AnimationPlayer& player, const std::shared_ptr<AnimationClip>& clip, int layer,
                                   bool crossFade) {
    // Clips are told apart by name. If the name is known already, the new clip is not added, and
    // the state that is there plays with the layer it got at first.
    if (!player.State(clip->name)) {
        player.AddClip(clip, clip->name);
        auto state = player.State(clip->name);
        state->layer = layer;
        state->wrapMode = ClipWrap::Loop;
    }
    crossFade ? player.CrossFade(clip->name, 0.01f) : player.Play(clip->name);
}

static constexpr int FirstBodyLayer = int(AnimLayers::UpperBody), LastBodyLayer = int(AnimLayers::Other1);

// Playing and removing both go through here, so removal meets the clips of the same bundle that
// were played.
void EquipmentController::EachClip(const Equipment& equipment, const ClipUser& use) {
    if (!CharacterComponent || !AssetEfaManager) return;
    auto item = equipment.Product->Item();
    if (!item) return;
    auto bundle = AssetEfaManager->GetTemplateEfa(item->EfaFileName());
    if (!bundle->HasAnimations()) return;
    // Imported only while the bundle has no clips, so later calls can use those it holds.
    if (bundle->AnimationClips.empty()) {
        AssetEfaManager->ImportAnimation(*bundle, equipment.efaRootComponent, CharacterComponent->GetTransform());
    }
    for (auto& clips : bundle->AnimationClips) {
        // Each step doubles the value, so the layers between first and last have to be single
        // flags.
        for (int layer = FirstBodyLayer; layer <= LastBodyLayer; layer <<= 1) {
            if (auto* clip = clips.Find(AnimLayers(layer)); clip && *clip) use(layer, *clip);
        }
    }
}

void EquipmentController::PlayAssetAnimation(const Equipment& equipment) {
    auto item = equipment.Product->Item();
    // This one holds her arms and leaves the rest to her pose.
    const bool armsOnly = item && item->EfaFileName().find("5227") != std::string::npos;
    int before = -1;
    EachClip(equipment, [&](int layer, const std::shared_ptr<AnimationClip>& clip) {
        AnimationPlayer& player = Player();
        // Counted once, before the first clip of this garment is added. An empty player gives 0,
        // and then all its clips start at once; with 2 clips there already, all of them
        // cross-fade. Counting for each clip would make the second one fade because of the first.
        if (before < 0) before = player.ClipCount();
        if (!armsOnly || layer <= int(AnimLayers::RightArm)) PlayClip(player, clip, layer, before > 0);
    });
}
void EquipmentController::RemoveAssetAnimation(const Equipment& equipment) {
    EachClip(equipment, [&](int, const std::shared_ptr<AnimationClip>& clip) { Player().RemoveClip(clip->name); });
}

void EquipmentController::PlayAssetAnimations() {
    PlayAssetAnimations(GetEquippedItems());
}
void EquipmentController::PlayAssetAnimations(const Products& wornItems) {
    for (auto& item : wornItems) PlayAssetAnimations(item);
}
// Null, products that she does not wear and JSON products are passed over without a message.
void EquipmentController::PlayAssetAnimations(const ProductPtr& item) {
    auto* equipment = item ? equipList_.Find(item->ProductId) : nullptr;
    if (equipment && item->ProductType() == ProductType::Efa) PlayAssetAnimation(**equipment);
}
