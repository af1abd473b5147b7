#include "local-server/Wardrobe.h"

#include <sqlite3.h>

#include "core/database/SQLite.h"
#include "data/Category.h"
#include "data/Ids.h"
#include "data/Product.h"
#include "engine/file/Files.h"

using namespace engine;
using DB::Category;
using DB::ContestRequirement;

namespace localserver {

namespace {

bool Contains(const std::vector<int>& ids, int id) {
    return std::find(ids.begin(), ids.end(), id) != ids.end();
}
// One condition of a requirement: either id will do, and 0 asks for nothing.
bool Meets(const std::vector<int>& ids, int id, int orId) {
    if (id <= 0 && orId <= 0) return true;
    return (id > 0 && Contains(ids, id)) || (orId > 0 && Contains(ids, orId));
}
bool Meets(const Piece& piece, const ContestRequirement& asked) {
    return Meets({piece.CategoryId}, asked.CatSubId, asked.CatSubOrId) &&
           Meets(piece.ColorIds, asked.ColorId, asked.ColorOrId) &&
           Meets(piece.FeatureIds, asked.FeatureId, asked.FeatureOrId);
}

}  // namespace

Wardrobe::Wardrobe(const std::string& catalogue) {
    if (catalogue.empty()) return;
    SQLite::SQLiteConnection connection(catalogue, SQLITE_OPEN_READONLY, false);
    std::map<int, Color> colors;
    for (auto& color : connection.Query<DB::ColorTag>("select * from color_tag")) {
        colors[color->ColorTagId] = {color->Red, color->Green, color->Blue};
    }
    for (auto& product : connection.Query<DB::Product>(
             "select * from product where is_hidden = 0 and coalesce(usage, '') = '' order by product_id")) {
        Piece& piece = pieces_.emplace_back();
        piece.ProductId = product->ProductId;
        piece.CategoryId = product->CategoryId;
        piece.Name = product->Name;
        piece.ColorIds = ParseMarks(product->ColorTags);
        piece.FeatureIds = ParseMarks(product->FeatureTags);
        for (int color : piece.ColorIds) piece.Colors.push_back(colors[color]);
    }
}

const Piece* Wardrobe::Find(int productId) const {
    auto found =
        std::find_if(pieces_.begin(), pieces_.end(), [&](const Piece& piece) { return piece.ProductId == productId; });
    return found == pieces_.end() ? nullptr : &*found;
}

std::vector<int> Wardrobe::Dress(const Theme& theme, int skin, Dice dice) const {
    std::vector<int> categories{Category::HairStyles};
    if (theme.Type == "Makeup") {
        categories.insert(categories.end(), {Category::TopsId, Category::Lips, Category::Eyeshadow});
        if (dice.OneIn(2)) categories.push_back(Category::Blush);
    } else {
        if (dice.OneIn(2)) {
            categories.push_back(Category::DressesId);
        } else {
            categories.push_back(Category::TopsId);
            categories.push_back(dice.OneIn(2) ? Category::SkirtsId : Category::PantsId);
        }
        categories.push_back(Category::ShoesId);
        if (dice.OneIn(4)) categories.push_back(Category::CoatsId);
        if (dice.OneIn(4)) categories.push_back(Category::BagsId);
        if (dice.OneIn(5)) categories.push_back(Category::Hats);
        if (dice.OneIn(6)) categories.push_back(Category::Glasses);
    }
    if (dice.OneIn(2)) categories.push_back(Category::Earrings);
    if (dice.OneIn(3)) categories.push_back(Category::Necklaces);
    for (auto& asked : theme.Requirements) {
        if (asked.CatSubId > 0 && asked.Quantity > 0 && !Contains(categories, asked.CatSubId)) {
            categories.push_back(asked.CatSubId);
        }
    }

    std::vector<int> worn;
    if (Find(skin)) worn.push_back(skin);
    for (int category : categories) {
        std::vector<int> possible, fitting;
        for (const Piece& piece : pieces_) {
            if (piece.CategoryId != category) continue;
            bool fits = false, forbidden = false;
            for (auto& asked : theme.Requirements) {
                if (Meets(piece, asked)) (asked.Quantity > 0 ? fits : forbidden) = true;
            }
            if (forbidden) continue;
            possible.push_back(piece.ProductId);
            if (fits) fitting.push_back(piece.ProductId);
        }
        bool asTold = !fitting.empty() && dice.OneIn(2);  // not everybody reads the rules
        if (!possible.empty()) worn.push_back(dice.Pick(asTold ? fitting : possible));
    }
    return worn;
}

}  // namespace localserver
