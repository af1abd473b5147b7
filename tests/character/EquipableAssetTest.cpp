#include "character/EquipableAssetControllerDebugger.h"
#include "data/DataServices.h"
#include "data/GeneralConfig.h"
#include "support/Testing.h"

using namespace Kovrel::CharacterSystem;
using DB::AppLibrary3dLayerConflicts;
using DB::Item;

namespace {

using Outfit = EquipableAssetController<AppLibrary3dLayerConflicts, Item>;
using Assets = Outfit::Assets;

Outfit::Asset Garment(int id, std::initializer_list<int> layers) {
    auto item = std::make_shared<Item>();
    item->AssetType = "efa";
    item->AppLibrary3DAssetId = id;
    int* places[] = {&item->ConflictLayerId1, &item->ConflictLayerId2, &item->ConflictLayerId3};
    for (size_t i = 0; i < layers.size(); ++i) *places[i] = layers.begin()[i];
    return item;
}
Outfit::Asset Tint(int id, const char* type) {
    auto item = std::make_shared<Item>();
    item->AssetType = "json";
    item->JsonType = type;
    item->AppLibraryJsonAssetId = id;
    return item;
}
std::string Ids(const Assets& assets) {
    std::string text;
    for (auto& one : assets) text += std::to_string(one->AppLibrary3DAssetId + one->AppLibraryJsonAssetId) + " ";
    return text;
}
// Put on, stays, taken off.
std::string Told(const Outfit::AssetChanges& changes) {
    return Ids(changes.AssetsToEquip) + "| " + Ids(changes.AssetsNoChange) + "| " + Ids(changes.AssetsToRemove);
}

// Tops take layer 1, trousers 2, dresses both; each displaces what lies on its layers. A coat (3) hides the top.
std::vector<AppLibrary3dLayerConflicts> Rows() {
    std::vector<AppLibrary3dLayerConflicts> rows(4);
    const std::pair<int, int> pairs[] = {{1, 1}, {2, 2}, {3, 3}, {3, 1}};
    for (size_t i = 0; i < rows.size(); ++i)
        std::tie(rows[i].AppLibrary3dLayer1Id, rows[i].AppLibrary3dLayer2Id) = pairs[i];
    return rows;
}

}  // namespace

TEST(EquipableAssets, AnOutfitGivesWayAndFallsBackToItsDefaults) {
    const auto top = Garment(1, {1}), trousers = Garment(2, {2}), dress = Garment(3, {1, 2}), coat = Garment(4, {3}),
               plainTop = Garment(5, {1}), red = Tint(6, "lip_color"), pink = Tint(7, "lip_color");
    Outfit outfit(Rows(), {top, trousers, red}, Assets{plainTop});
    EXPECT_EQ(Told(outfit.Changes()), "1 2 6 | | ");
    EXPECT_EQ(Told(outfit.AddAssets({Garment(1, {1})})), "| 1 2 6 | ");  // the same top again
    EXPECT_EQ(Told(outfit.AddAssets({dress, pink})), "3 7 | | 1 2 6 ");
    EXPECT_EQ(Told(outfit.RemoveAssets({dress, dress, coat})), "5 | 7 | 3 ");
    EXPECT_EQ(Told(outfit.AddAssets({coat})), "4 | 7 | 5 ");  // not put back in the change that took it off
    EXPECT_EQ(Told(outfit.AddAssets({top})), "1 | 7 4 | ");   // one way only
    EXPECT_EQ(Told(outfit.RemoveAssets({top})), "5 | 7 4 | 1 ");
    EXPECT_EQ(Told(outfit.SetEquippedAssets({trousers})), "2 5 | | ");  // the old outfit is forgotten
    EXPECT_EQ(Told(outfit.ResetEquippedAssets({top, dress})), "1 3 | | ");
    EXPECT_EQ(Told(outfit.ResetEquippedAssets(outfit.EquippedAssets())), "1 3 | | ");
    EXPECT_EQ(Told(outfit.ResetEquippedAssets(*outfit.LastSetAssets())), "1 3 | | ");
    EXPECT_EQ(outfit.GetAssetAtLayer(1), dress);
    EXPECT_EQ(outfit.GetAssetAtLayer("lip_color"), nullptr);
    EXPECT_TRUE(outfit.IsLayerUsed({1, 2}) && outfit.IsLayerUsed({}) && outfit.IsLayerAvailable({3, "1"}));
    EXPECT_FALSE(outfit.IsLayerUsed({1, 3}) || outfit.IsLayerUsed({1, 1}) || outfit.IsLayerAvailable({3, 2}));
}

TEST(EquipableAssets, AnOutfitCanBeReadAsText) {
    TestFolder folder;
    Outfit outfit(Rows(), {Garment(4, {3}), Tint(6, "lip_color")});
    outfit.Save(folder.File("outfit.json"));
    const auto saved = engine::ReadJsonFile(folder.File("outfit.json"));
    EXPECT_EQ(engine::WriteJson(*saved.Map()->Find("layerasset")), R"({"3":"efa#4","lip_color":"json#6"})");
    EXPECT_EQ(engine::WriteJson(*saved.Map()->Find("equipped")), R"(["efa#4","json#6"])");

    struct Debugger : Debug::AbstractEquipableAssetControllerDebugger<Item> {
    } debugger;
    debugger.EquipableAssetController = std::make_shared<EquipableAssetController<Item>>(outfit.EquippedAssets());
    debugger.OnUpdate();
    EXPECT_EQ(*debugger.LayersAndAssets,
              (std::vector<std::string>{"3 -> 3DAsset#4 (efa) [3 -> ]", "lip_color -> 3DAsset#6 (json) [ -> ]"}));
    EXPECT_FALSE(debugger.LastAddAssets);
}
