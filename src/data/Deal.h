// What the store sells: gem packs, exchanges of one currency for another, and deals, bundles of products that belong to
// a theme with a time of its own.
#pragma once

#include "core/database/DataAccessObject.h"
#include "data/Currency.h"
#include "data/DataServices.h"

namespace Kovrel::KVS {
namespace Localization {
struct Deal;
struct DealTheme;
}  // namespace Localization
namespace DB {

class IAP : public Data::Row<IAP> {
    DESCRIBED(IAP)
public:
    int IAPId = 0, Type = 0;
    std::string Cost;  // "$4.99", shown when the app store has no price of its own
    int Gain = 0;
    std::string Currency, Description;
    std::string Sku;        // gem packs have "gems" in it
    std::string Highlight;  // "great" or "pop" in it chooses a badge

    // Unlike CurrencyTool: gems, or coins for everything else.
    ::CurrencyType CurrencyType() const;
    std::string CurrencyIcon() const { return CurrencyTool::GetCurrencyIcon(CurrencyType()); }
    std::string CurrencyDetailIcon() const { return CurrencyTool::GetCurrencyIconDetail(CurrencyType()); }
    std::string ImagePath() const;
    // The player's purchase record of this pack, or a new one that isn't kept.
    std::shared_ptr<::IAPObject> IAPObject() const;
};

class Convertion : public Data::Row<Convertion> {
    DESCRIBED(Convertion)
public:
    int ConvertionId = 0;
    std::string SourceType;
    int SourceAmount = 0;
    std::string TargetType;
    int TargetAmount = 0;
    std::string USD;

    ::CurrencyType SourceTypeEnum() const { return CurrencyTool::GetCurrencyType(SourceType); }
    ::CurrencyType TargetTypeEnum() const { return CurrencyTool::GetCurrencyType(TargetType); }
    std::string SourceTypeEnumCurrencyIcon() const { return CurrencyTool::GetCurrencyIcon(SourceTypeEnum()); }
    std::string SourceTypeEnumCurrencyIconDetail() const {
        return CurrencyTool::GetCurrencyIconDetail(SourceTypeEnum());
    }
    std::string TargetCurrencyIcon() const { return CurrencyTool::GetCurrencyIcon(TargetTypeEnum()); }
    std::string TargetCurrencyIconDetail() const { return CurrencyTool::GetCurrencyIconDetail(TargetTypeEnum()); }
    std::string ImagePath() const;
};

class DealTheme : public Data::Row<DealTheme> {
    DESCRIBED(DealTheme)
public:
    int DealThemeId = 0;
    engine::DateTime StartDay, EndDay;
    int Duration = 0;                   // hours; below 1 EndDay counts
    int Gem = 0, Cash = 0, Ticket = 0;  // given with each deal that is bought
    int HoursSinceInstall = 0;          // how long a new player waits for it

    std::shared_ptr<Localization::DealTheme> DealThemeLang() const;
    std::string Title() const;
    std::string ImagePath() const;
    std::string BannerImagePath() const;
    const List<Deal>& DealList() const;
    std::shared_ptr<::DealThemeObject> DealThemeObject() const;  // the player's state of it, or none

private:
    mutable std::shared_ptr<Localization::DealTheme> lang_;
    mutable std::optional<List<Deal>> deals_;
};

class Deal : public Data::Row<Deal> {
    DESCRIBED(Deal)
public:
    int DealId = 0, DealThemeId = 0, PreviewProductId = 0, ItemCount = 0;
    std::string Price;  // "$4.99"
    std::string Sku;
    int Order = 0;

    std::shared_ptr<Localization::Deal> DealLang() const;
    std::string DealName() const;
    std::shared_ptr<Product> PreviewProduct() const;
    std::shared_ptr<DB::DealTheme> DealTheme() const;
    const std::vector<int>& DealProductIds() const;
    const List<Product>& DealProducts() const;  // in the order of the ids
    int OwnedCount() const;                     // of them
    bool IsOwned() const;                       // all of them: it isn't sold again
    // The player's purchase record with this deal's price and id, or a new one that isn't kept.
    std::shared_ptr<::IAPObject> IAPObject() const;

private:
    mutable std::shared_ptr<Localization::Deal> lang_;
    mutable std::shared_ptr<Product> preview_;
    mutable std::shared_ptr<DB::DealTheme> theme_;
    mutable std::optional<std::vector<int>> productIds_;
    mutable std::optional<List<Product>> products_;
};

class DealContent : public Data::Row<DealContent> {
    DESCRIBED(DealContent)
public:
    int DealContentId = 0, DealId = 0, ProductId = 0;
};

// Files that are shipped inside the app. Only the content builder lists them.
class InitialBundle : public Data::Row<InitialBundle> {
    DESCRIBED(InitialBundle)
public:
    int InitialBundleId = 0;
    std::string Table;  // "product", "category", "brand" or "feature"; "file" for any other
    int ItemId = 0;     // id of the row there
    std::string Tag;    // "thumbnail,efa"; the paths of files and folders
    std::vector<std::string> FilePath;
};

}  // namespace DB
}  // namespace Kovrel::KVS

enum class IAPType { NONE = 0, COIN, GEM, DEAL };
