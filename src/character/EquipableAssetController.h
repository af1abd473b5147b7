// Keeps an outfit by the layers that its pieces take, for whatever can be worn: each change tells what to put on, what
// stays and what to take off, and free layers are filled with default pieces. It shows nothing itself. The avatar of
// the game is dressed by EquipmentController, which has rules of its own.
//
//   EquipableAssetController<Item> outfit(worn, defaults);            pieces tell what they displace
//   EquipableAssetController<Conflict, Item> outfit(rows, worn);      a table of layers tells it
#pragma once

#include <algorithm>
#include <unordered_map>

#include "data/Item.h"
#include "engine/base/OrderedMap.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"

namespace Kovrel::CharacterSystem {

// The number of a layer, or the type of a colour or face shape. A number never equals a text.
using LayerKey = std::variant<int, std::string>;

// The number of type arguments picks the form: one for pieces that name the layers they displace,
// two for a table of layers together with the pieces, none for pieces known by their interface.
// This general form has no body, so three types do not compile.
template <class... Types>
class EquipableAssetController;

template <class TEquipableAsset>
class EquipableAssetController<TEquipableAsset> {
public:
    using Asset = std::shared_ptr<TEquipableAsset>;
    using Assets = std::vector<Asset>;
    using Layers = std::vector<LayerKey>;

    // What the last change did, each list without duplicates. A piece in AssetsToRemove is in
    // neither of the other lists, so one that came and was displaced within the same change is
    // reported as removed only.
    struct AssetChanges {
        Assets AssetsToEquip, AssetsNoChange, AssetsToRemove;
    };
    // The same thing to wear, also when it is another object.
    struct EquipableAssetComparer {
        static bool Equals(const Asset& a, const Asset& b) {
            // Two empty pointers are equal, and an empty one equals no piece.
            if (!a || !b) return a == b;
            return a->AssetType == b->AssetType && a->AppLibrary3DAssetId == b->AppLibrary3DAssetId &&
                   a->AppLibraryJsonAssetId == b->AppLibraryJsonAssetId;
        }
        // Built from the same three fields as Equals, so equal pieces hash alike. The piece must
        // not be null.
        static size_t GetHashCode(const Asset& a) {
            return std::hash<std::string>()(a->AssetType) * 31 + size_t(a->AppLibrary3DAssetId) * 17 +
                   size_t(a->AppLibraryJsonAssetId);
        }
    };

    // While the object is being built, GetConflictedLayers resolves to this class's own version. A
    // class that overrides it therefore starts from the Unset constructor.
    explicit EquipableAssetController(const Assets& equippedAssets = {},
                                      std::optional<Assets> primaryDefaultAssets = std::nullopt,
                                      bool disableConflictLayersCheckAtCreate = false) {
        SetupEquipableAssets(equippedAssets, std::move(primaryDefaultAssets), disableConflictLayersCheckAtCreate);
    }
    virtual ~EquipableAssetController() = default;

    const Assets& EquippedAssets() const { return equipped_; }
    const std::optional<Assets>& PrimaryDefaultAssets() const { return primary_; }
    const std::optional<Assets>& SecondaryDefaultAssets() const { return secondary_; }
    const std::optional<Assets>& LastSetAssets() const { return lastSet_; }
    const std::optional<Assets>& LastAddAssets() const { return lastAdd_; }
    const std::optional<Assets>& LastRemoveAssets() const { return lastRemove_; }
    const AssetChanges& Changes() const { return changes_; }
    const engine::OrderedMap<LayerKey, Asset>& LayerAssets() const { return layers_; }

    // Tried last and first. They count from the next change on.
    void SetPrimaryDefaultAssets(std::optional<Assets> assets) { primary_ = std::move(assets); }
    void SetSecondaryDefaultAssets(std::optional<Assets> assets) { secondary_ = std::move(assets); }

    // The lists come by value: one may be a list of this very outfit, which is about to change.

    // The outfit before is forgotten, not taken off.
    AssetChanges SetEquippedAssets(Assets assets) {
        // Emptied before the new pieces come, so that nothing of the old outfit turns up in the
        // changes or keeps a layer from a default.
        equipped_.clear();
        layers_.clear();
        AddAssets(assets);
        // Comes after AddAssets, which has noted the same list as added. Remember clears that
        // note, and only lastSet_ stays.
        Remember(lastSet_, std::move(assets));
        return changes_;
    }
    // As it is: nothing is displaced and nothing added.
    AssetChanges ResetEquippedAssets(Assets assets) {
        // The flag stops both the displacing and the filling with defaults during this call. If A
        // and B both take layer 3, both stay in EquippedAssets and the later one holds the layer.
        disableConflictLayersCheck_ = true;
        SetEquippedAssets(assets);
        disableConflictLayersCheck_ = false;
        return changes_;
    }
    // The pieces come in list order, so a later one can displace an earlier one. With nothing worn
    // and no defaults, adding A and then B, which displaces A, gives AssetsToEquip {B},
    // AssetsToRemove {A} and an outfit of B.
    AssetChanges AddAssets(Assets assets) {
        changes_ = {};
        for (auto& asset : assets) AddAsset(asset);
        FinalizeChanges();
        Remember(lastAdd_, std::move(assets));
        return changes_;
    }
    // Can also put something on, because FinalizeChanges gives freed layers to defaults. A default
    // that is itself taken off here stays off for this change, and a later one may bring it back.
    AssetChanges RemoveAssets(Assets assets) {
        changes_ = {};
        for (auto& asset : assets) RemoveAsset(asset);
        FinalizeChanges();
        Remember(lastRemove_, std::move(assets));
        return changes_;
    }

    Asset GetAssetAtLayer(const LayerKey& layer) const {
        const Asset* holder = layers_.Find(layer);
        return holder ? *holder : nullptr;
    }
    // Each of them is taken; a layer that is named twice never counts as taken.
    bool IsLayerUsed(const Layers& layers) const {
        // An empty list counts as used, since 0 of 0 layers are taken, and IsLayerAvailable calls
        // it available too. With layers 1 and 4 held, {1, 4} is used, while {1, 2} is neither used
        // nor available.
        const auto used = [&](auto& entry) { return std::ranges::find(layers, entry.first) != layers.end(); };
        return size_t(std::count_if(layers_.begin(), layers_.end(), used)) == layers.size();
    }
    bool IsLayerAvailable(const Layers& layers) const {
        return std::none_of(layers.begin(), layers.end(), [&](auto& layer) { return layers_.Contains(layer); });
    }

    // Writes the outfit and the last change as JSON, a piece as its type and number, such as
    // efa#12. In the changes the kind of the piece chooses between its two numbers, elsewhere its
    // type does.
    void Save(const std::string& path) const {
        auto list = [](const Assets& assets, auto isEfa) {
            engine::ValueList texts;
            for (auto& asset : assets) texts.push_back(TextOf(*asset, isEfa(*asset)));
            return texts;
        };
        const auto byKind = [](auto& asset) { return asset.IsEfaAsset(); };
        const auto byType = [](auto& asset) { return asset.AssetType == "efa"; };
        engine::ValueMap holders;
        for (auto& [layer, asset] : layers_) holders.Set(TextOf(layer), TextOf(*asset, byType(*asset)));
        const engine::ValueMap changes{{"to_equip", list(changes_.AssetsToEquip, byKind)},
                                       {"no_change", list(changes_.AssetsNoChange, byKind)},
                                       {"to_remove", list(changes_.AssetsToRemove, byKind)}};
        engine::Files::Write(path, engine::WriteJson(engine::ValueMap{{"changes", changes},
                                                                      {"equipped", list(equipped_, byType)},
                                                                      {"layerasset", holders},
                                                                      {"cachedlayer", engine::ValueMap()}}));
    }

    static std::string TextOf(const LayerKey& layer) {
        const int* number = std::get_if<int>(&layer);
        return number ? std::to_string(*number) : std::get<std::string>(layer);
    }

protected:
    struct Unset {};
    // Leaves the outfit empty. The derived constructor calls SetupEquipableAssets once its own
    // table is in place.
    explicit EquipableAssetController(Unset) {}

    void SetupEquipableAssets(const Assets& equippedAssets, std::optional<Assets> primaryDefaultAssets,
                              bool disableConflictLayersCheckAtCreate) {
        // The defaults go in first, because setting the outfit already fills free layers with
        // them.
        SetPrimaryDefaultAssets(std::move(primaryDefaultAssets));
        disableConflictLayersCheckAtCreate ? ResetEquippedAssets(equippedAssets) : SetEquippedAssets(equippedAssets);
    }

    static Layers LayersOf(const std::vector<int>& ids) { return Layers(ids.begin(), ids.end()); }
    // The answer is a reference: for a 3D piece into assetLayers_, where it stays valid, for a
    // JSON piece into jsonLayer_, which the next JSON piece overwrites.
    const Layers& GetAssetLayers(const Asset& asset) {
        if (asset->IsJsonAsset()) return jsonLayer_ = {asset->JsonType};
        auto known = assetLayers_.find(asset->AppLibrary3DAssetId);
        // Remembered by the 3D number, so objects that share the number share the first answer. A
        // piece of neither kind gets the empty list.
        if (known == assetLayers_.end() && asset->IsEfaAsset())
            known = assetLayers_.emplace(asset->AppLibrary3DAssetId, LayersOf(asset->GetConflictLayerIds())).first;
        return known == assetLayers_.end() ? none_ : known->second;
    }
    // Those whose holders it displaces.
    virtual Layers GetConflictedLayers(const Asset& asset) {
        // A colour or face shape displaces the holder of its own type, so a second lip_color takes
        // the place of the first.
        return asset->IsJsonAsset() ? Layers{asset->JsonType} : LayersOf(asset->GetConflictedLayerIds());
    }

    void AddAsset(const Asset& asset) {
        if (!asset || Worn(asset) || (!asset->IsEfaAsset() && !asset->IsJsonAsset())) return;
        // Must come before the layers are entered: afterwards the new piece would be their holder,
        // and the old one could no longer be found through them.
        if (!disableConflictLayersCheck_) Displace(asset);
        for (auto& layer : GetAssetLayers(asset)) layers_.Set(layer, asset);
        changes_.AssetsToEquip.push_back(asset);
    }
    void RemoveAsset(const Asset& asset) {
        if (asset && Worn(asset) && (asset->IsEfaAsset() || asset->IsJsonAsset())) TakeOff(asset);
    }

private:
    static std::string TextOf(const TEquipableAsset& asset, bool efa) {
        return asset.AssetType + "#" + std::to_string(efa ? asset.AppLibrary3DAssetId : asset.AppLibraryJsonAssetId);
    }
    static bool Holds(const Assets& assets, const Asset& asset) {
        return std::any_of(assets.begin(), assets.end(),
                           [&](auto& one) { return EquipableAssetComparer::Equals(one, asset); });
    }
    // Judged by the layers and not by equipped_, which is brought up to date only in
    // FinalizeChanges. So pieces that came or went earlier in the same change count already.
    bool Worn(const Asset& asset) const {
        return std::any_of(layers_.begin(), layers_.end(),
                           [&](auto& entry) { return EquipableAssetComparer::Equals(entry.second, asset); });
    }
    // Each once, in the order of coming, without those in `except`.
    static Assets Distinct(const Assets& assets, const Assets& except = {}) {
        Assets distinct;
        for (auto& asset : assets) {
            if (!Holds(distinct, asset) && !Holds(except, asset)) distinct.push_back(asset);
        }
        return distinct;
    }
    // Takes the list by value, since the three lists are cleared before it is stored. Afterwards
    // exactly one of them is set.
    void Remember(std::optional<Assets>& last, Assets assets) {
        lastSet_ = lastAdd_ = lastRemove_ = std::nullopt;
        last = std::move(assets);
    }

    // The holders are copied out before a layer is freed. One that holds layers 2 and 3 can be
    // listed twice, and TakeOff skips it the second time because it is in AssetsToRemove by then.
    void Displace(const Asset& asset) {
        Assets holders;
        for (auto& layer : GetConflictedLayers(asset)) {
            const Asset holder = GetAssetAtLayer(layer);
            if (holder && !EquipableAssetComparer::Equals(holder, asset)) holders.push_back(holder);
        }
        for (auto& holder : holders) TakeOff(holder);
    }
    void TakeOff(const Asset& asset) {
        if (Holds(changes_.AssetsToRemove, asset)) return;
        // Frees the other layers of the piece too, not just the one that the newcomer displaces.
        for (auto& layer : GetAssetLayers(asset)) layers_.Remove(layer);
        changes_.AssetsToRemove.push_back(asset);
    }

    void FinalizeChanges() {
        if (!disableConflictLayersCheck_) {
            // Secondary defaults go first and so win a layer: if one takes layer 5, a primary
            // piece that would displace layer 5 is passed over.
            for (auto* defaults : {&secondary_, &primary_}) {
                if (!*defaults) continue;
                for (auto& asset : **defaults) {
                    // Without this, taking off a default piece would put it straight back on.
                    if (!asset || Holds(changes_.AssetsToRemove, asset)) continue;
                    if (IsLayerAvailable(GetConflictedLayers(asset))) AddAsset(asset);
                }
            }
        }
        // The order matters: AssetsToRemove has to be complete before it thins out the other two,
        // and equipped_ must still be the outfit before the change when AssetsNoChange is read
        // from it.
        changes_.AssetsToRemove = Distinct(changes_.AssetsToRemove);
        changes_.AssetsToEquip = Distinct(changes_.AssetsToEquip, changes_.AssetsToRemove);
        changes_.AssetsNoChange = Distinct(equipped_, changes_.AssetsToRemove);
        equipped_ = changes_.AssetsNoChange;
        equipped_.insert(equipped_.end(), changes_.AssetsToEquip.begin(), changes_.AssetsToEquip.end());
        // A piece that takes no layer never counts as worn, so it can be added again while it is
        // in equipped_. It is kept once.
        equipped_ = Distinct(equipped_);
    }

    Assets equipped_;
    std::optional<Assets> primary_, secondary_, lastSet_, lastAdd_, lastRemove_;
    AssetChanges changes_;
    engine::OrderedMap<LayerKey, Asset> layers_;   // who holds each one
    std::unordered_map<int, Layers> assetLayers_;  // by 3D asset: asked for with every change
    // Storage behind the references that GetAssetLayers returns.
    Layers jsonLayer_, none_;
    bool disableConflictLayersCheck_ = false;
};

// A row (1, 2) says: what takes layer 1 displaces what holds layer 2, but not the other way round.
template <class TAppLibrary3DLayerConflict, class TEquipableAsset>
class EquipableAssetController<TAppLibrary3DLayerConflict, TEquipableAsset>
    : public EquipableAssetController<TEquipableAsset> {
public:
    using Base = EquipableAssetController<TEquipableAsset>;
    using typename Base::Asset;
    using typename Base::Assets;
    using typename Base::Layers;

    explicit EquipableAssetController(std::vector<TAppLibrary3DLayerConflict> appLibrary3DLayerConflicts,
                                      const Assets& equippedAssets = {},
                                      std::optional<Assets> primaryDefaultAssets = std::nullopt,
                                      bool disableConflictLayersCheckAtCreate = false)
        : Base(typename Base::Unset()), rows_(std::move(appLibrary3DLayerConflicts)) {
        // Runs after rows_ is filled, because it asks for conflicts at once and by now reaches the
        // override below.
        this->SetupEquipableAssets(equippedAssets, std::move(primaryDefaultAssets), disableConflictLayersCheckAtCreate);
    }
    const std::vector<TAppLibrary3DLayerConflict>& AppLibrary3DLayerConflicts() const { return rows_; }

protected:
    // Joins what each of its layers displaces, without duplicates: with the rows (1, 2), (1, 3)
    // and (4, 2), a piece on layers 1 and 4 displaces {2, 3}. A piece on layer 1 alone displaces
    // another on layer 1 only if there is a row (1, 1).
    Layers GetConflictedLayers(const Asset& asset) override {
        if (asset->IsJsonAsset()) return Base::GetConflictedLayers(asset);
        Layers all;
        for (auto& layer : Layers(this->GetAssetLayers(asset))) {
            for (auto& displaced : GetConflictedLayers(layer)) {
                if (std::ranges::find(all, displaced) == all.end()) all.push_back(displaced);
            }
        }
        return all;
    }
    // An answer is kept even when it is empty, so the table is walked once for each layer. This
    // holds because rows_ does not change after construction.
    const Layers& GetConflictedLayers(const LayerKey& assetLayerId) {
        if (const Layers* known = conflictLayers_.Find(assetLayerId)) return *known;
        Layers displaced;
        for (auto& row : rows_) {
            if (assetLayerId == LayerKey(row.AppLibrary3dLayer1Id)) displaced.push_back(row.AppLibrary3dLayer2Id);
        }
        conflictLayers_.Set(assetLayerId, std::move(displaced));
        return *conflictLayers_.Find(assetLayerId);
    }

private:
    std::vector<TAppLibrary3DLayerConflict> rows_;
    engine::OrderedMap<LayerKey, Layers> conflictLayers_;
};

// Constructors are not inherited, so this form starts without an outfit or defaults and is filled
// through the setters.
template <>
class EquipableAssetController<> : public EquipableAssetController<IEquipableAsset> {};

}  // namespace Kovrel::CharacterSystem
