// What the player sees, buys, owns, bookmarks and wears: a garment, a make-up, a colour, a face shape, a pose or an
// expression. Nearly every screen shows products; the catalogue service finds them.
#pragma once

#include "data/Currency.h"
#include "data/DataServices.h"
#include "data/Item.h"

namespace Kovrel::KVS::DB {

enum class ProductType { Efa = 0, Json = 1, FaceAnimation = 2, BodyAnimation = 3 };

class Product : public Data::Row<Product>, public IDressupObject {
    DESCRIBED(Product)
public:
    // Marks in Usage.
    static constexpr std::string_view UsageContestAward = "<contest_award>", UsageCareerAward = "<career_award>",
                                      UsageDealProduct = "<deal_product>", UsageGoalProduct = "<goal_product>";

    std::string Name;  // of the data sheet; players read LocaleName
    int ProductId = 0;
    bool IsHidden = false;
    int ItemId = 0, AnimationId = 0;  // what wearing it does: poses and expressions have an animation, the rest an item
    int DealId = 0, CategoryId = 0, MetaCategoryId = 0;
    std::string CategoryName;
    engine::DateTime Expiry, ReleaseDate;  // only written
    std::string Season, CurrencyTypeString, BrandName;
    int BrandId = 0;
    int Amount = 0;  // the full price
    std::string TattooUILabel;
    std::string ColorTags, FeatureTags;  // <3><7>
    std::string AssetTypeString;         // "efaType", "jsonType", "bodyAnimationType" or "faceAnimationType"
    int SortingOrder = 0, DiscountedCost = 0;
    std::string DiscountPercent, Usage;
    int Beauty = 0, UnlockLevel = 0;

    // Set: this row asks it in place of the running game's catalogue.
    std::shared_ptr<::AppDataService> AppDataService;

    DB::ProductType ProductType() const;
    std::shared_ptr<DB::Item> Item() const override;  // none for poses and expressions
    std::shared_ptr<DB::Animation> Animation() const;
    std::shared_ptr<DB::Brand> Brand() const;
    std::shared_ptr<DB::Deal> Deal() const;            // none unless it is sold in a deal
    std::shared_ptr<DB::DealTheme> DealTheme() const;  // of that deal
    const List<FeatureTag>& FeatureTagList() const;
    const List<ColorTag>& ColorTagList() const;
    std::string LocaleName() const;
    std::string LocaleSeason() const;
    std::string Thumbnail() const;
    ::CurrencyType CurrencyType() const;
    std::string CurrencySpriteName() const { return CurrencyTool::GetCurrencyIcon(CurrencyType()); }

    bool HasDiscount() const;
    int Price() const { return HasDiscount() ? DiscountedCost : Amount; }  // for her, wherever she buys it
    // What stands beside it in a list: its price, or that it comes with a deal.
    std::string PriceText() const;

    bool IsOwned() const;
    bool HasBookmark() const;
    bool ToggleBookmark();  // true when it is bookmarked now
    bool IsNew() const;     // among today's new products
    bool IsLockedByLevel() const;
    bool IsUsageContestAward() const { return Usage.find(UsageContestAward) != std::string::npos; }
    bool IsUsageCareerAward() const { return Usage.find(UsageCareerAward) != std::string::npos; }
    bool IsUsageDealProduct() const { return Usage.find(UsageDealProduct) != std::string::npos; }
    bool IsUsageGoalProduct() const { return Usage.find(UsageGoalProduct) != std::string::npos; }

private:
    std::shared_ptr<::AppDataService> Catalogue() const { return AppDataService ? AppDataService : Ask::Catalogue(); }

    mutable std::shared_ptr<DB::Item> item_;
    mutable std::shared_ptr<DB::Animation> animation_;
    mutable std::shared_ptr<DB::Brand> brand_;
    mutable std::shared_ptr<DB::Deal> deal_;
    mutable std::optional<List<FeatureTag>> featureTags_;
    mutable std::optional<List<ColorTag>> colorTags_;
};

}  // namespace Kovrel::KVS::DB
