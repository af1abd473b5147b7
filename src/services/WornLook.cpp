/*
 * Tells what the avatar wears from one of two sources: the outfit last published or, while there
 * is none, the profile's equipped products. The outfit is handed over under a lock as a shared
 * pointer to const, so a reader on another thread keeps the one it took while a newer one takes
 * its place. The lock covers that pointer alone; the profile and the catalogue are read outside
 * it.
 */
#include "services/WornLook.h"

#include "data/GeneralConfig.h"
#include "data/Ids.h"
#include "data/Product.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"

using Kovrel::KVS::Ask::Catalogue;
using Kovrel::KVS::Ask::Player;

static std::mutex outfitLock;
static std::shared_ptr<const WornOutfit> published;

void WornLook::Publish(std::shared_ptr<const WornOutfit> outfit) {
    std::lock_guard hold(outfitLock);
    published = std::move(outfit);
}
std::shared_ptr<const WornOutfit> WornLook::Outfit() {
    std::lock_guard hold(outfitLock);
    return published;
}

// A key without a row gives an empty list, and then Products(false) leaves nothing out.
static std::vector<int> Configured(const char* key) {
    auto row = Catalogue()->GetGeneralConfig(key);
    return row ? ParseIdArray(row->Value) : std::vector<int>();
}
std::vector<int> WornLook::DefaultIds() {
    return Configured(GeneralConfigTag::DefaultItems);
}
std::vector<int> WornLook::PresetIds() {
    return Configured(GeneralConfigTag::PresetItems);
}

WornLook::List WornLook::Products(bool includedDefault) {
    List worn;
    if (auto outfit = Outfit()) {
        worn = outfit->Products;
        // Either may be null, and then it adds no entry.
        for (auto& look : {outfit->Pose, outfit->Expression}) {
            if (look) worn.push_back(look);
        }
    } else {
        worn = Player()->GetEquippedProductList();
    }
    if (includedDefault) return worn;
    auto defaults = DefaultIds();
    std::erase_if(worn, [&](auto& product) {
        return std::find(defaults.begin(), defaults.end(), product->ProductId) != defaults.end();
    });
    return worn;
}

std::vector<int> WornLook::AllIds() {
    std::vector<int> ids;
    for (auto& product : Products(true)) ids.push_back(product->ProductId);
    return ids;
}
// With products 4 and 9 and pose 12 in the outfit, false gives 4, 9, and true gives 4, 9, 12 less
// what the player doesn't own.
std::vector<int> WornLook::Ids(bool onlyOwned) {
    auto ids = Player()->UserData->EquippedProducts;
    if (auto outfit = Outfit()) {
        ids.clear();
        // Her pose and her expression count among what she owns only.
        for (auto& product : onlyOwned ? Products(true) : outfit->Products) ids.push_back(product->ProductId);
    }
    if (onlyOwned) std::erase_if(ids, [](int id) { return !Player()->Owns(id); });
    return ids;
}
