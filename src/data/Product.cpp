#include "data/Product.h"

#include "data/Deal.h"
#include "data/Ids.h"
#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"

namespace Kovrel::KVS::DB {

void Product::Describe(engine::TypeBuilder<Product>& type) {
    type.Table("product");
    COLUMNS(Name);
    KEY(ProductId);
    COLUMNS(IsHidden, ItemId, AnimationId, DealId, CategoryId, MetaCategoryId, CategoryName);
    COLUMN(Expiry, "expiry", .writtenOnly = true);
    COLUMN(ReleaseDate, "release_date", .writtenOnly = true);
    COLUMNS(Season, CurrencyTypeString, BrandName, BrandId, Amount, TattooUILabel, ColorTags, FeatureTags,
            AssetTypeString, SortingOrder, DiscountedCost, DiscountPercent, Usage, Beauty, UnlockLevel);
}

DB::ProductType Product::ProductType() const {
    auto has = [this](std::string_view kind) { return AssetTypeString.find(kind) != std::string::npos; };
    return has("faceAnimationType")   ? DB::ProductType::FaceAnimation
           : has("bodyAnimationType") ? DB::ProductType::BodyAnimation
           : has("jsonType")          ? DB::ProductType::Json
                                      : DB::ProductType::Efa;
}

std::shared_ptr<DB::Item> Product::Item() const {
    DB::ProductType kind = ProductType();
    if (kind == DB::ProductType::BodyAnimation || kind == DB::ProductType::FaceAnimation) return nullptr;
    try {
        return Kept(item_, [&] { return Catalogue()->GetItemByItemId(ItemId); });
    } catch (const std::exception&) {
        const char* name = kind == DB::ProductType::Json ? "Json" : "Efa";
        engine::Log::Error(engine::Format("{0}::Cannot get item from product Id: {1}", name, ProductId));
        return nullptr;
    }
}

std::shared_ptr<DB::Animation> Product::Animation() const {
    if (!animation_ && AnimationId >= 1) animation_ = Catalogue()->GetAnimation(AnimationId);
    if (!animation_) {
        engine::Log::Warning(
            engine::Format("Not suppose to get animation while product {0} is {1}", ProductId, AssetTypeString));
    }
    return animation_;
}

std::shared_ptr<DB::Brand> Product::Brand() const {
    return Kept(brand_, [&] { return Catalogue()->GetBrandById(BrandId); });
}

std::shared_ptr<DB::Deal> Product::Deal() const {
    if (!IsUsageDealProduct()) return nullptr;
    return Kept(deal_, [&] { return Catalogue()->GetDealByProductId(ProductId); });
}

std::shared_ptr<DB::DealTheme> Product::DealTheme() const {
    auto deal = Deal();
    return deal ? deal->DealTheme() : nullptr;
}

const List<FeatureTag>& Product::FeatureTagList() const {
    return *Kept(featureTags_, [&] {
        auto ids = ParseMarks(FeatureTags);
        return ids.empty() ? List<FeatureTag>() : Catalogue()->GetFeatureTagById(ids);
    });
}

const List<ColorTag>& Product::ColorTagList() const {
    return *Kept(colorTags_, [&] {
        auto ids = ParseMarks(ColorTags);
        return ids.empty() ? List<ColorTag>() : Catalogue()->GetColorTagById(ids);
    });
}

std::string Product::LocaleName() const {
    return Ask::Texts()->GetProductName(ProductId);
}

// A season that the language doesn't know is shown as the data sheet has it.
std::string Product::LocaleSeason() const {
    if (Season.empty()) return "";
    std::string text = Ask::Texts()->GetGlobalNamingByTag("Season" + engine::Replace(Season, " ", ""));
    return text.empty() ? Season : text;
}

std::string Product::Thumbnail() const {
    if (auto item = Item()) return item->Thumbnail();
    return engine::Format("Images/2x/Animation/icon/{0}.etc2.pvr", AnimationId);
}

::CurrencyType Product::CurrencyType() const {
    return CurrencyTypeString.find("Gem") != std::string::npos ? ::CurrencyType::CURRENCY_GEM
                                                               : ::CurrencyType::CURRENCY_COIN;
}

std::string Product::PriceText() const {
    return IsUsageDealProduct() ? Ask::Texts()->GlobalNamingText.Deal() : std::to_string(Price());
}
bool Product::HasDiscount() const {
    return Ask::KnowsPlayer() && Ask::Player()->HasDiscount(ProductId);
}

bool Product::IsOwned() const {
    return Ask::KnowsPlayer() && Ask::Player()->Owns(ProductId);
}
bool Product::HasBookmark() const {
    return Ask::Player()->HasBookmarked(ProductId);
}
bool Product::ToggleBookmark() {
    return Ask::Player()->ToggleBookmark(ProductId);
}
bool Product::IsNew() const {
    auto& ids = Catalogue()->DailyNewProductIds();
    return std::find(ids.begin(), ids.end(), ProductId) != ids.end();
}
bool Product::IsLockedByLevel() const {
    return Ask::PlayerLevel() < UnlockLevel;
}

}  // namespace Kovrel::KVS::DB
