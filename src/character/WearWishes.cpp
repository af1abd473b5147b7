#include "character/WearWishes.h"

#include "character/IEquipmentControllerExtensions.h"
#include "data/Category.h"
#include "data/Product.h"

using DB::ProductType;
using Rules = IEquipmentControllerExtensions;

int CharacterLook::IdOf(const Product& product) {
    return product ? product->ProductId : 0;
}

CharacterLook CharacterLook::Of(const Products& products) {
    CharacterLook look;
    for (auto& product : products) {
        if (!product) continue;
        const auto type = product->ProductType();
        auto* place = type == ProductType::BodyAnimation   ? &look.Pose
                      : type == ProductType::FaceAnimation ? &look.Expression
                                                           : nullptr;
        if (!place) {
            look.ProductList.push_back(product);
        } else if (!*place) {
            *place = product;
        }
    }
    return look;
}

bool CharacterLook::IsSame(const CharacterLook& other) const {
    auto ids = [](const CharacterLook& look) {
        std::multiset<int> all;
        for (auto& product : look.ProductList) all.insert(product->ProductId);
        return all;
    };
    return IdOf(Pose) == IdOf(other.Pose) && IdOf(Expression) == IdOf(other.Expression) && ids(*this) == ids(other);
}

static bool Has(const CharacterLook::Products& products, int id) {
    return std::ranges::any_of(products, [id](auto& one) { return one->ProductId == id; });
}

void CharacterLook::PutOn(const Product& product, const Products& defaultItems) {
    std::erase_if(Waiting,
                  [id = product->ProductId](auto& one) { return one.Piece->ProductId == id || one.For == id; });
    const Products before = std::exchange(ProductList, Rules::With(ProductList, product, defaultItems));
    for (auto& piece : before) {
        if (Has(ProductList, piece->ProductId) || Has(defaultItems, piece->ProductId)) continue;
        const bool onlyTriesOn = piece->IsOwned() && !product->IsOwned();
        if (piece->CategoryId != product->CategoryId || onlyTriesOn) {
            Waiting.push_back({piece, product->ProductId});
        } else {
            for (auto& one : Waiting) {  // another hat: the curls go on waiting
                if (one.For == piece->ProductId) one.For = product->ProductId;
            }
        }
    }
}

void CharacterLook::TakeOff(const Product& product, const Products& defaultItems) {
    ProductList = Rules::Without(ProductList, product, defaultItems);
    for (auto& [piece, displacer] : std::exchange(Waiting, {})) {
        if (displacer != product->ProductId) {
            Waiting.push_back({piece, displacer});
            continue;
        }
        auto inTheWay = std::ranges::find_if(ProductList, [&](auto& worn) {
            return !Has(defaultItems, worn->ProductId) && (Rules::IsItemConflictedFull(piece, worn, defaultItems) ||
                                                           Rules::IsItemConflictedFull(worn, piece, defaultItems));
        });
        if (inTheWay == ProductList.end()) {
            ProductList = Rules::With(ProductList, piece, defaultItems);
        } else if (piece->IsOwned() && !(*inTheWay)->IsOwned()) {
            Waiting.push_back({piece, (*inTheWay)->ProductId});  // that one is only tried on, too
        }
    }
}

int WearWishes::Add(Wish wish) {
    wish.Number = ++last_;
    wishes_.push_back(std::move(wish));
    return last_;
}
std::vector<WearWishes::Wish>::iterator WearWishes::Find(int wish) {
    return std::ranges::find(wishes_, wish, &Wish::Number);
}

int WearWishes::Ask(const CharacterLook& now, const Product& product, const Products& defaultItems) {
    defaultItems_ = defaultItems;
    if (wishes_.empty()) from_ = now;
    CharacterLook hoped = from_;
    for (auto& wish : wishes_) Apply(wish, hoped);
    const bool worn = std::ranges::any_of(
        hoped.ProductList, [&](auto& one) { return CharacterLook::IdOf(one) == CharacterLook::IdOf(product); });
    return Add({0, product, {}, !worn});
}
int WearWishes::Ask(const CharacterLook& now, const CharacterLook& outfit) {
    from_ = now;
    wishes_.clear();
    return Add({0, nullptr, outfit});
}
bool WearWishes::TakesOff(int wish) const {
    return std::ranges::any_of(wishes_, [&](auto& one) { return one.Number == wish && !one.On; });
}

void WearWishes::Apply(const Wish& wish, CharacterLook& look) const {
    if (!wish.Product) {
        look = wish.Outfit;
    } else if (wish.Product->ProductType() == ProductType::BodyAnimation) {
        look.Pose = wish.Product;
    } else if (wish.Product->ProductType() == ProductType::FaceAnimation) {
        look.Expression = wish.Product;
    } else {
        wish.On ? look.PutOn(wish.Product, defaultItems_) : look.TakeOff(wish.Product, defaultItems_);
    }
}

std::optional<CharacterLook> WearWishes::Grant(int wish, const CharacterLook& now) {
    auto found = Find(wish);
    if (found == wishes_.end()) return {};
    const bool inHurry = wishes_.size() > 1;
    found->Here = true;
    CharacterLook look = from_;
    for (auto& one : wishes_) {
        if (one.Here) Apply(one, look);
    }
    Settle();
    if (inHurry && look.IsSame(now)) return {};
    return look;
}

void WearWishes::Drop(int wish) {
    if (auto found = Find(wish); found != wishes_.end()) wishes_.erase(found);
    Settle();
}

// What nothing older can change any more.
void WearWishes::Settle() {
    if (std::ranges::all_of(wishes_, &Wish::Here)) return wishes_.clear();  // the next one begins with what she wears
    while (!wishes_.empty() && wishes_.front().Here) {
        Apply(wishes_.front(), from_);
        wishes_.erase(wishes_.begin());
    }
}

void WearWishes::StartFrom(const CharacterLook& now) {
    from_ = now;
    std::erase_if(wishes_, [](auto& wish) { return wish.Here; });
}
