/*
 * Works out which products can be worn together and brings the avatar's outfit in line with that.
 * With and Without compute a new list from the current one without touching the avatar: clashing
 * pieces drop out, then Filled adds the starter pieces that nothing worn pushes away. The two
 * Checked calls pass that list to ChangeInto, which hands it to the controller and then covers for
 * pieces that didn't go on. Clashes are decided by IsItemConflictedFull, whose first argument is
 * the piece that wants to go on. Nothing is kept here between calls; the controller holds what is
 * worn.
 */
#include "character/IEquipmentControllerExtensions.h"

#include "data/Category.h"
#include "data/GeneralConfig.h"
#include "data/Product.h"
#include "services/AppDataService.h"

using DB::Category;
using DB::ProductType;
using Kovrel::KVS::Ask::Catalogue;
using Product = IEquipmentControllerExtensions::Product;
using Products = IEquipmentControllerExtensions::Products;
using CosmeticPart = IEquipmentControllerExtensions::CosmeticPart;

static bool IsAmong(int category, std::initializer_list<int> categories) {
    return std::ranges::count(categories, category) > 0;
}

// By id: the saved outfit and the tapped product are rows of their own.
static bool IsAmong(const Products& products, const Product& item) {
    return std::any_of(products.begin(), products.end(), [&](auto& one) { return one->ProductId == item->ProductId; });
}

// A bikini takes the place of a top when it covers the chest.
static bool CoversChest(const Product& item) {
    // One of the two ids is enough. A product without an item counts as not covering.
    auto thing = item->Item();
    return thing && std::ranges::any_of(thing->GetConflictLayerIds(), [](int id) { return id == 68 || id == 1; });
}

// What everybody begins with gives way to whatever covers the same half of the body.
static bool DefaultGivesWay(const Product& basic, const Product& other) {
    const int category = other->CategoryId;
    if (IsAmong(basic->CategoryId, {Category::TopsId, Category::Bras})) {
        if (IsAmong(category, {Category::DressesId, Category::TopsId, Category::SwimWearId, Category::LingerieId,
                               Category::Jumpsuits, Category::Bras})) {
            return true;
        }
        // Only the upper half asks about the chest: a bikini with layer ids {68, 5} pushes a
        // starter top away, one with {5} alone doesn't by this rule, and a starter skirt gives way
        // to both.
        return category == Category::Bikinis && CoversChest(other);
    }
    return IsAmong(basic->CategoryId, {Category::SkirtsId, Category::ShortsId, Category::PantsId, Category::Panties}) &&
           IsAmong(category, {Category::DressesId, Category::SkirtsId, Category::ShortsId, Category::SwimWearId,
                              Category::LingerieId, Category::Jumpsuits, Category::Panties, Category::Bikinis});
}

// Looks up the conflict rows of the first item's layers and searches their second column for a
// layer of the second item. The lookup runs one way only, so swapping the arguments can change the
// answer. A missing item or an empty layer list clashes with nothing.
static bool LayersClash(const Product& item1, const Product& item2) {
    auto first = item1->Item(), second = item2->Item();
    if (!first || !second || first->GetConflictLayerIds().empty()) return false;
    auto& layers = second->GetConflictLayerIds();
    return std::ranges::any_of(Catalogue()->GetAppLibrary3DLayerConflict(first->GetConflictLayerIds()),
                               [&](auto& row) { return std::ranges::count(layers, row->AppLibrary3dLayer2Id) > 0; });
}

bool IEquipmentControllerExtensions::IsItemConflictedFull(const Product& item1, const Product& item2,
                                                          const Products& defaultItems) {
    const bool default1 = IsAmong(defaultItems, item1), default2 = IsAmong(defaultItems, item2);
    // Has to come first: starter pieces never clash with each other, so Fillers needn't test them
    // against one another.
    if (default1 && default2) return false;
    if (default1 && DefaultGivesWay(item1, item2)) return true;
    if (default2 && DefaultGivesWay(item2, item1)) return true;
    // One Json product is enough to leave layers out of it: it clashes within its own category and
    // with nothing else.
    if (item1->ProductType() == ProductType::Json || item2->ProductType() == ProductType::Json) {
        return item1->CategoryId == item2->CategoryId;
    }
    return LayersClash(item1, item2);
}

// What every player begins with, as far as nothing that is worn clashes with it.
static Products Fillers(const Products& worn, const Products& defaultItems) {
    Products fillers;
    for (auto& item : defaultItems) {
        const auto type = item->ProductType();
        // Starter animations are never filled in, and what is worn already isn't added twice.
        if (type == ProductType::BodyAnimation || type == ProductType::FaceAnimation || IsAmong(worn, item)) continue;
        if (std::none_of(worn.begin(), worn.end(), [&](auto& one) {
                return IEquipmentControllerExtensions::IsItemConflictedFull(item, one, defaultItems);
            })) {
            fillers.push_back(item);
        }
    }
    return fillers;
}
static void Append(Products& outfit, const Products& more) {
    outfit.insert(outfit.end(), more.begin(), more.end());
}

Products IEquipmentControllerExtensions::Filled(Products outfit, const Products& defaultItems) {
    Append(outfit, Fillers(outfit, defaultItems));
    return outfit;
}
Products IEquipmentControllerExtensions::With(Products outfit, const Product& item, const Products& defaultItems) {
    // Chosen by her, starter clothes go on like any others.
    const Products giveWay = IsAmong(defaultItems, item) ? Products() : defaultItems;
    // The same product is spared by id and keeps its place in the order; a Json product would
    // otherwise clash with itself, having its own category.
    std::erase_if(outfit, [&](auto& worn) {
        return worn->ProductId != item->ProductId && IsItemConflictedFull(item, worn, giveWay);
    });
    if (EquipmentController::IsWearable(*item) && !IsAmong(outfit, item)) outfit.push_back(item);
    return Filled(std::move(outfit), defaultItems);
}
Products IEquipmentControllerExtensions::Without(Products outfit, const Product& item, const Products& defaultItems) {
    const bool worn = std::erase_if(outfit, [&](auto& one) { return one->ProductId == item->ProductId; }) > 0;
    // If the product wasn't worn, the list comes back unfilled. A starter piece that is taken off
    // returns at once through Filled unless something still worn clashes with it.
    return worn ? Filled(std::move(outfit), defaultItems) : outfit;
}

CosmeticPart IEquipmentControllerExtensions::ChangeInto(EquipmentController& controller, const Products& outfit,
                                                        const Products& defaultItems) {
    CosmeticPart part = controller.ChangeInto(outfit);
    Products missing = outfit;
    // Asked only after the controller has changed her, so what is left are the wearable pieces
    // that failed to go on.
    std::erase_if(missing, [&](auto& item) { return !controller.IsWearable(*item) || controller.IsEquipped(item); });
    if (missing.empty()) return part;
    Products fillers = Fillers(controller.GetEquippedItems(), defaultItems);
    // Keeps only starters that a missing piece would have pushed away, so slots the outfit leaves
    // empty stay empty. If a dress fails, a starter top and skirt step in, unless something worn
    // clashes with them.
    std::erase_if(fillers, [&](auto& item) {
        return std::none_of(missing.begin(), missing.end(),
                            [&](auto& gone) { return IsItemConflictedFull(item, gone, defaultItems); });
    });
    // No refresh here: both parts are joined, so that the caller repaints once.
    return part | controller.EquipAllItems(fillers, false);
}

static CosmeticPart Refresh(EquipmentController& controller, CosmeticPart part, bool refreshAllMaterials) {
    // The part is returned even without a refresh, so the caller can still repaint it later.
    if (part != CosmeticPart::None && refreshAllMaterials) controller.RefreshMaterials(part);
    return part;
}

CosmeticPart IEquipmentControllerExtensions::EquipItemChecked(EquipmentController& controller, const Product& item,
                                                              const Products& defaultItems, bool refreshAllMaterials) {
    if (item->CategoryId == Category::Expression) return CosmeticPart::None;
    if (item->CategoryId == Category::PoseId && controller.IsEquipped(item)) return CosmeticPart::None;
    return Refresh(controller,
                   ChangeInto(controller, With(controller.GetEquippedItems(), item, defaultItems), defaultItems),
                   refreshAllMaterials);
}

CosmeticPart IEquipmentControllerExtensions::UnequipItemChecked(EquipmentController& controller,
                                                                const Product& equippedItem,
                                                                const Products& defaultItems,
                                                                bool refreshAllMaterials) {
    return Refresh(
        controller,
        ChangeInto(controller, Without(controller.GetEquippedItems(), equippedItem, defaultItems), defaultItems),
        refreshAllMaterials);
}
