// What goes together: putting a product on takes off what it clashes with, and where a slot gets empty, what every
// player begins with comes back.
#pragma once

#include "character/EquipmentController.h"

struct IEquipmentControllerExtensions {
    using Product = EquipmentController::ProductPtr;
    using Products = EquipmentController::Products;
    using CosmeticPart = EquipmentController::CosmeticPart;

    static CosmeticPart EquipItemChecked(EquipmentController& controller, const Product& item,
                                         const Products& defaultItems, bool refreshAllMaterials);
    static CosmeticPart UnequipItemChecked(EquipmentController& controller, const Product& equippedItem,
                                           const Products& defaultItems, bool refreshAllMaterials);
    // --- By the rules alone, for an outfit that isn't on her yet
    static Products With(Products outfit, const Product& item, const Products& defaultItems);
    static Products Without(Products outfit, const Product& item, const Products& defaultItems);

    // Where a slot of the outfit is empty, starter clothes take it.
    static Products Filled(Products outfit, const Products& defaultItems);

    // Puts on an outfit as it is, in place of what she wears. Where a piece of it can't be had, starter clothes fill
    // the gap.
    static CosmeticPart ChangeInto(EquipmentController& controller, const Products& outfit,
                                   const Products& defaultItems);
    // Whether putting on `item1` pushes `item2` away. Not the same the other way round.
    static bool IsItemConflictedFull(const Product& item1, const Product& item2, const Products& defaultItems);
};
