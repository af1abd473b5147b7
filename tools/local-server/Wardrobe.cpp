/*
 * Dresses players from the product catalogue and scores what they wear. The constructor joins
 * products with the layers they take and displace; Dress then fills one category after another,
 * where a piece must go with those already on, so the order of the categories decides what wins a
 * conflict. Judge scores a list of product numbers by the theme's requirements and the beauty of
 * the pieces. Both pass over numbers that the catalogue doesn't have.
 */
#include "local-server/Wardrobe.h"

#include <numeric>

#include "core/database/SQLite.h"
#include "data/Category.h"
#include "data/GeneralConfig.h"
#include "data/Ids.h"
#include "services/RequirementCheck.h"

using namespace engine;
using namespace DB;

namespace localserver {

namespace {

bool Contains(const std::vector<int>& ids, int id) {
    return std::find(ids.begin(), ids.end(), id) != ids.end();
}
bool Share(const std::vector<int>& ids, const std::vector<int>& others) {
    return std::any_of(ids.begin(), ids.end(), [&](int id) { return Contains(others, id); });
}

// What this player looks for. Who is asked for a hat finds one first and the hair to go with it.
std::vector<int> ChooseCategories(const Theme& theme, Dice& dice) {
    std::vector<int> chosen;
    // Skips what is already chosen and what the theme rules out, so the lines below can add
    // freely.
    auto add = [&](int category) {
        if (!Contains(chosen, category) && !Contains(theme.Without, category)) chosen.push_back(category);
    };
    for (auto& asked : theme.Requirements) {
        if (asked.CatSubId > 0 && asked.Quantity > 0) add(asked.CatSubId);
    }
    add(Category::HairStyles);
    if (theme.Type == "Makeup") {
        for (int category : {Category::TopsId, Category::Lips, Category::Eyeshadow}) add(category);
        if (dice.OneIn(2)) add(Category::Blush);
    } else {
        if (dice.OneIn(2) && !Contains(theme.Without, Category::DressesId)) {
            add(Category::DressesId);
        } else {
            add(Category::TopsId);
            // If the coin says skirt, it's a skirt unless the theme forbids skirts; otherwise it's
            // trousers unless the theme forbids those. Where both are forbidden, add drops the
            // choice.
            bool skirt = dice.OneIn(2) ? !Contains(theme.Without, Category::SkirtsId)
                                       : Contains(theme.Without, Category::PantsId);
            add(skirt ? Category::SkirtsId : Category::PantsId);
        }
        add(Category::ShoesId);
        if (dice.OneIn(4)) add(Category::CoatsId);
        if (dice.OneIn(4)) add(Category::BagsId);
        if (dice.OneIn(5)) add(Category::Hats);
        if (dice.OneIn(6)) add(Category::Glasses);
        // A bag follows the hand, up to the face too.
        if (!Contains(chosen, Category::BagsId) && dice.OneIn(2)) add(Category::PoseId);
    }
    if (dice.OneIn(2)) add(Category::Earrings);
    if (dice.OneIn(3)) add(Category::Necklaces);
    return chosen;
}

// Hair, make-up and poses go with everything.
bool Suits(const Theme& theme, const Product& product) {
    if (product.MetaCategoryId == MetaCategory::BeautyId || product.MetaCategoryId == MetaCategory::PosesId)
        return true;
    // One shared mark is enough for the style and one for the colour, but both are needed. A theme
    // that leaves one of them empty doesn't ask for it.
    return (theme.Style.empty() || Share(ParseMarks(product.FeatureTags), theme.Style)) &&
           (theme.Colours.empty() || Share(ParseMarks(product.ColorTags), theme.Colours));
}

}  // namespace

// What has no layers, as a pose or a colour of the eyes, is alone in its category.
bool Piece::GoesWith(const Piece& other) const {
    if (Layers.empty() || other.Layers.empty()) return Product->CategoryId != other.Product->CategoryId;
    // Asked both ways, because the conflicts are loaded in one direction only: layer 3 may
    // displace 7 without a row for 7 and 3. Two pieces on the same layer go together unless the
    // table sets that layer against itself.
    return !Share(Displaced, other.Layers) && !Share(other.Displaced, Layers);
}

Wardrobe::Wardrobe(const std::string& catalogue) {
    if (catalogue.empty()) return;
    SQLite::SQLiteConnection connection(catalogue, SQLite::SQLiteOpenFlags::ReadOnly, false);
    // Both maps must be full before the products are read, since each piece copies its layers from
    // them.
    std::map<int, std::vector<int>> layers, displaced;
    for (auto& item : connection.Query<Item>("select * from item")) layers[item->ItemId] = item->GetConflictLayerIds();
    for (auto& pair : connection.Query<AppLibrary3dLayerConflicts>("select * from app_library3d_layer_conflicts")) {
        displaced[pair->AppLibrary3dLayer1Id].push_back(pair->AppLibrary3dLayer2Id);
    }
    for (auto& product : connection.Query<Product>("select * from product order by product_id")) {
        Piece& piece = pieces_.emplace_back();
        // A product without an item keeps no layers, and GoesWith then compares categories alone.
        if (product->ItemId > 0) piece.Layers = layers[product->ItemId];
        for (int layer : piece.Layers) {
            piece.Displaced.insert(piece.Displaced.end(), displaced[layer].begin(), displaced[layer].end());
        }
        // Moved last, as the lines above still read the product.
        piece.Product = std::move(product);
    }
    auto starters = connection.Query<GeneralConfig>("select * from general_config where key = 'DefaultItems'");
    if (!starters.empty()) starters_ = ParseIdArray(starters[0]->Value);
}

// Null for an unknown number. The pointer leads into pieces_, which doesn't change after the
// constructor.
const Piece* Wardrobe::Find(int productId) const {
    auto found = std::find_if(pieces_.begin(), pieces_.end(),
                              [&](const Piece& piece) { return piece.Product->ProductId == productId; });
    return found == pieces_.end() ? nullptr : &*found;
}

std::vector<int> Wardrobe::Dress(const Theme& theme, const std::vector<int>& born, Dice dice) const {
    std::vector<const Piece*> worn;
    auto goes = [&](const Piece& piece) {
        return std::all_of(worn.begin(), worn.end(), [&](const Piece* other) { return piece.GoesWith(*other); });
    };
    auto putOn = [&](int productId) {
        const Piece* piece = Find(productId);
        if (piece && goes(*piece)) worn.push_back(piece);
    };
    // What she was born with goes on first, so that nothing chosen later can push it out.
    for (int productId : born) putOn(productId);
    for (int category : ChooseCategories(theme, dice)) {
        std::vector<const Piece*> possible, suiting, fitting, both;
        for (const Piece& piece : pieces_) {
            const Product& product = *piece.Product;
            // Prizes and the pieces of deals are rare.
            if (product.CategoryId != category || product.IsHidden || !product.Usage.empty() || !goes(piece)) continue;
            bool fits = false, forbidden = false;
            for (auto& asked : theme.Requirements) {
                // A requirement with a quantity of zero or less is a ban: what counts for it is
                // left out altogether.
                if (RequirementCheck::Counts(asked, product)) (asked.Quantity > 0 ? fits : forbidden) = true;
            }
            if (forbidden) continue;
            possible.push_back(&piece);
            if (fits) fitting.push_back(&piece);
            if (!Suits(theme, product)) continue;
            suiting.push_back(&piece);
            if (fits) both.push_back(&piece);
        }
        // Only the two lists that follow the rules are emptied. A piece that fits may still come
        // up by chance from the others.
        if (dice.OneIn(5)) fitting.clear(), both.clear();  // not everybody reads the rules
        // The first list with something in it wins. Style and colour therefore come before a
        // requirement when no piece offers both, and a category without any possible piece stays
        // bare.
        for (auto* pieces : {&both, &suiting, &fitting, &possible}) {
            if (pieces->empty()) continue;
            worn.push_back(dice.Pick(*pieces));
            break;
        }
    }
    // Starters come last and fill only the gaps: one that conflicts with the outfit is left off.
    for (int productId : starters_) putOn(productId);
    std::vector<int> ids;
    for (const Piece* piece : worn) ids.push_back(piece->Product->ProductId);
    return ids;
}

int Wardrobe::Judge(const Theme& theme, const std::vector<int>& worn) const {
    constexpr size_t Noticed = 5;  // the most beautiful pieces
    constexpr int Plain = 25;      // the beauty of what everybody has, and of nothing
    // A set, so that a piece named twice counts once. Starters are taken out and earn nothing,
    // neither for requirements nor for beauty.
    std::set<int> own(worn.begin(), worn.end());
    for (int starter : starters_) own.erase(starter);
    List<Product> look;
    // Five plain values stand in for missing pieces, and also push out pieces below 25. Beauties
    // of 60 and 40 give (60 + 40 + 3 * 25) / 5 = 35.
    std::vector<int> beauty(Noticed, Plain);
    for (int id : own) {
        const Piece* piece = Find(id);
        if (!piece) continue;
        look.push_back(piece->Product);
        beauty.push_back(piece->Product->Beauty);
    }
    std::sort(beauty.rbegin(), beauty.rend());

    int met = 0, asked = int(theme.Requirements.size());
    for (ContestRequirement requirement : theme.Requirements) {
        met += RequirementCheck::IsMet(requirement, look, requirement.NeedUnique);
    }
    auto fits = std::count_if(look.begin(), look.end(), [&](auto& product) {
        return std::any_of(theme.Requirements.begin(), theme.Requirements.end(), [&](auto& requirement) {
            return requirement.Quantity > 0 && RequirementCheck::Counts(requirement, *product);
        });
    });
    int average = std::accumulate(beauty.begin(), beauty.begin() + Noticed, 0) / int(Noticed);
    // 20 for taking part, up to 24 for requirements met, 3 for each of up to four fitting pieces,
    // and up to 25 for beauty. With 2 of 3 requirements met, 3 fitting pieces and an average of 35
    // that is 20 + 16 + 9 + 5 = 50. A theme without requirements gives the full 24, but nothing
    // for fitting pieces. Full marks for beauty need an average of 55.
    return 20 + (asked ? 24 * met / asked : 24) + 3 * int(std::min<int64_t>(fits, 4)) + std::clamp(average - 30, 0, 25);
}

}  // namespace localserver
