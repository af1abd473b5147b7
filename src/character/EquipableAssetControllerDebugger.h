// Shows an outfit's controller as lines of text, refreshed with every frame, for whoever looks at the scene while the
// game runs.
#pragma once

#include "character/EquipableAssetController.h"
#include "engine/base/Text.h"
#include "engine/scene/Component.h"

namespace Kovrel::CharacterSystem::Debug {

// The protected constructor leaves it to a derived class to be put in a scene. The controller is
// only read here, and the virtual methods let the derived class word the lines differently.
template <class TEquipableAsset>
class AbstractEquipableAssetControllerDebugger : public engine::Component {
public:
    using Controller = CharacterSystem::EquipableAssetController<TEquipableAsset>;
    using Asset = typename Controller::Asset;
    using Assets = typename Controller::Assets;
    using Lines = std::optional<std::vector<std::string>>;

    std::shared_ptr<Controller> EquipableAssetController;
    // Unset means that the controller has no such list, an empty list that there is nothing in it.
    // They are copies: the next OnUpdate replaces them, and writing to them does not change the
    // outfit.
    Lines DefaultAssets, SecondaryDefaultAssets, LastSetAssets, LastAddAssets, LastRemoveAssets, EquippedAssets,
        AssetsToRemove, AssetsToEquip, AssetsNoChange, LayersAndAssets;

    virtual Lines ToStringArray(const std::optional<Assets>& assets) const {
        if (!assets) return std::nullopt;
        std::vector<std::string> lines;
        for (auto& asset : *assets) lines.push_back(AssetToString(asset));
        return lines;
    }
    // "3DAsset#12 (efa) [1,4 -> 2]": the layers that it takes and those that it displaces.
    virtual std::string AssetToString(const Asset& asset) const {
        auto list = [](const std::vector<int>& ids) {
            std::vector<std::string> texts;
            for (int id : ids) texts.push_back(std::to_string(id));
            return engine::Join(texts, ",");
        };
        // The JSON number stands in when the 3D number is 0, so a colour with the numbers 0 and 7
        // is shown as 3DAsset#7.
        const int id = asset->AppLibrary3DAssetId != 0 ? asset->AppLibrary3DAssetId : asset->AppLibraryJsonAssetId;
        return engine::Format("3DAsset#{0} ({1}) [{2} -> {3}]", id, asset->AssetType,
                              list(asset->GetConflictLayerIds()), list(asset->GetConflictedLayerIds()));
    }
    virtual Lines LayerToStringArray(const engine::OrderedMap<LayerKey, Asset>& layersAndAssets) const {
        std::vector<std::string> lines;
        // One line for each layer, so a piece that takes layers 1 and 4 appears twice.
        for (auto& [layer, asset] : layersAndAssets)
            lines.push_back(Controller::TextOf(layer) + " -> " + AssetToString(asset));
        return lines;
    }

    void OnUpdate() override {
        // Without a controller the lines stay as they last were.
        if (!EquipableAssetController) return;
        const Controller& outfit = *EquipableAssetController;
        DefaultAssets = ToStringArray(outfit.PrimaryDefaultAssets());
        SecondaryDefaultAssets = ToStringArray(outfit.SecondaryDefaultAssets());
        EquippedAssets = ToStringArray(outfit.EquippedAssets());
        AssetsToEquip = ToStringArray(outfit.Changes().AssetsToEquip);
        AssetsToRemove = ToStringArray(outfit.Changes().AssetsToRemove);
        AssetsNoChange = ToStringArray(outfit.Changes().AssetsNoChange);
        // At most one of these three is set, since the controller forgets the other two with each
        // change.
        LastAddAssets = ToStringArray(outfit.LastAddAssets());
        LastRemoveAssets = ToStringArray(outfit.LastRemoveAssets());
        LastSetAssets = ToStringArray(outfit.LastSetAssets());
        LayersAndAssets = LayerToStringArray(outfit.LayerAssets());
    }

protected:
    AbstractEquipableAssetControllerDebugger() = default;
};

}  // namespace Kovrel::CharacterSystem::Debug
