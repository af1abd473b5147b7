#include "data/Career.h"
#include "data/CareerInfo.h"
#include "data/Category.h"
#include "data/ContestGoal.h"
#include "data/ContestRequirement.h"
#include "data/Deal.h"
#include "data/GeneralConfig.h"
#include "data/Ids.h"
#include "data/Level.h"
#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/file/Json.h"
#include "support/Testing.h"

using namespace Kovrel::KVS;
using engine::DateTime;

class IAPObject {
public:
    int id = 0;
    float price = 0;
};

namespace {
// The services of a running game, over a small catalogue and a player who has just begun.
struct Game : DataServices, IAppDataService, ICareerService, IUserDataService, std::enable_shared_from_this<Game> {
    TestFolder folder;
    SQLite::SQLiteConnection db{":memory:"};
    std::shared_ptr<Localization::LocalizationService> texts;
    std::string language;
    int queries = 0, level = 1, challenges = 0;
    std::map<int, std::shared_ptr<CareerInfo>> careers;
    std::map<int, std::shared_ptr<DB::ContestGoalInfo>> goals;
    std::vector<int> dailyNew{2};

    Game() {
        db.CreateTable<DB::Product>();
        db.CreateTable<DB::Item>();
        db.CreateTable<DB::ColorTag>();
        db.CreateTable<DB::Brand>();
        db.CreateTable<DB::Category>();
        DB::Item item;
        item.ItemId = 1;
        item.AssetType = "efa";
        item.AppLibrary3DAssetId = 120;
        db.Insert(item);
        for (int id : {3, 7, 9}) {
            DB::ColorTag tag;
            tag.ColorTagId = id;
            db.Insert(tag);
        }
        DB::Category bikinis;
        bikinis.CategoryId = DB::Category::Bikinis;
        bikinis.UITabGroup = 2;
        db.Insert(bikinis);

        std::string path = folder.File("language.db");
        SQLite::SQLiteConnection words(path);
        words.Query("pragma synchronous = off");
        words.CreateTable<Localization::GlobalNaming>();
        words.CreateTable<Localization::Product>();
        words.CreateTable<Localization::Popup>();
        words.CreateTable<Localization::ColorTag>();
        words.CreateTable<Localization::Career>();
        words.Execute("insert into global_naming values (1, 'Shop', 'Boutique'), (2, 'shop', 'wrong')");
        words.Execute("insert into popup values (5, 'Hello', 'Welcome in.', 'OK')");
        texts = std::make_shared<Localization::LocalizationService>(path);
    }

    std::shared_ptr<IAppDataService> Catalogue() override { return shared_from_this(); }
    std::shared_ptr<ICareerService> Careers() override { return shared_from_this(); }
    std::shared_ptr<IUserDataService> Player() override { return shared_from_this(); }
    std::shared_ptr<Localization::LocalizationService> Texts() override { return texts; }
    std::string GetPreference(const std::string& key) override { return key == "selected_language" ? language : ""; }
    DateTime CurrentTime() override { return DateTime(2026, 5, 1); }
    bool DebugMode() override { return false; }

    template <class T>
    DB::List<T> In(int T::*key, const std::vector<int>& ids) {
        ++queries;
        return db.Table<T>().Where(SQLite::Col(key).In(ids)).ToList();
    }
    std::shared_ptr<DB::Item> GetItemByItemId(int id) override {
        ++queries;
        return db.Table<DB::Item>().Where(SQLite::Col(&DB::Item::ItemId) == id).First();
    }
    std::shared_ptr<DB::Brand> GetBrandById(int id) override { return ++queries, db.Find<DB::Brand>(id); }
    DB::List<DB::ColorTag> GetColorTagById(const std::vector<int>& ids) override {
        return In(&DB::ColorTag::ColorTagId, ids);
    }
    DB::List<DB::Product> GetProductsByProductId(bool, const std::vector<int>& ids) override {
        return In(&DB::Product::ProductId, ids);
    }
    const std::vector<int>& DailyNewProductIds() override { return dailyNew; }
    std::shared_ptr<DB::Animation> GetAnimation(int) override { return nullptr; }
    std::shared_ptr<DB::Category> GetCategoryById(int) override { return nullptr; }
    std::shared_ptr<DB::FeatureTag> GetFeatureTagById(int) override { return nullptr; }
    DB::List<DB::FeatureTag> GetFeatureTagById(const std::vector<int>&) override { return {}; }
    DB::List<DB::Category> GetCategoryById(const std::vector<int>&) override { return {}; }
    std::shared_ptr<DB::Product> GetProdcutByProdcutId(int) override { return nullptr; }
    DB::List<DB::Product> GetProductsOfLevel(int, bool) override { return ++queries, DB::List<DB::Product>(); }
    std::shared_ptr<DB::Deal> GetDealByProductId(int) override { return nullptr; }
    DB::List<DB::Deal> GetDealListByTheme(int) override { return {}; }
    std::shared_ptr<DB::DealTheme> GetDealTheme(int) override { return nullptr; }
    DB::List<DB::DealContent> GetDealContentIdList(int) override { return {}; }

    DB::List<DB::CareerHint> GetCareerHintListByCareerId(int) override { return {}; }
    DB::List<DB::CareerCondition> GetCareerConditionListByCareerId(int) override { return {}; }
    DB::List<DB::CareerRequirement> GetCareerRequirementListByCareerId(int) override { return {}; }
    std::shared_ptr<CareerInfo> CreateCareerInfo(const DB::Career& career, CareerStatus status, bool) override {
        auto& info = careers[career.CareerId] = std::make_shared<CareerInfo>();
        info->Status = status;
        return info;
    }

    std::optional<int> PlayerLevel() override { return level; }
    bool OwnsProduct(int id) override { return id == 1; }
    bool HasBookmarked(int) override { return false; }
    bool ToggleBookmark(int) override { return true; }
    std::shared_ptr<CareerInfo> FindCareerInfo(int id) override { return careers.contains(id) ? careers[id] : nullptr; }
    bool IsUnlockedCareerHint(int, int) override { return false; }
    std::shared_ptr<DB::ContestGoalInfo> FindContestGoalInfo(int id) override {
        return goals.contains(id) ? goals[id] : nullptr;
    }
    void UpdateContestGoalInfo(std::shared_ptr<DB::ContestGoalInfo> info) override {
        goals[info->ContestGoalId] = info;
    }
    int SubmittedChallengeCount() override { return challenges; }
    std::shared_ptr<DealThemeObject> FindDealThemeObject(int) override { return nullptr; }
    std::shared_ptr<IAPObject> GetIAPObject(IAPType, int id, float price, const std::string&) override {
        return std::make_shared<IAPObject>(IAPObject{id, price});
    }
};

struct RowsTest : testing::Test {
    std::shared_ptr<Game> game = std::make_shared<Game>();
    RowsTest() { DataServices::Use(game); }
};
}  // namespace

TEST_F(RowsTest, ProductsFollowTheirLinksOnce) {
    DB::Product product;
    product.ProductId = 42;
    product.ItemId = 1;
    product.ColorTags = "<9><3>";
    EXPECT_EQ(product.Thumbnail(), "Images/2x/3DPackages/Asset/120.etc2.pvr");
    EXPECT_EQ(product.Item()->EfaFileName(), "3DPackages/Material/texture_c_hd_pvretc2.0.efa");
    ASSERT_EQ(product.ColorTagList().size(), 2u);
    EXPECT_EQ(product.ColorTagList()[0]->ColorTagId, 3);
    EXPECT_EQ(game->queries, 2);
    EXPECT_EQ(product.Brand(), nullptr);
    EXPECT_EQ(product.Brand(), nullptr);
    EXPECT_EQ(game->queries, 4);  // what isn't there is asked for again
    EXPECT_TRUE(product.FeatureTagList().empty());

    DB::Product lost;
    lost.ItemId = 5;
    lost.ColorTags = "<3>); drop table product; --";
    EXPECT_THROW(lost.ColorTagList(), engine::FormatError);
    DB::Product pose;
    pose.AssetTypeString = "bodyAnimationType";
    pose.AnimationId = 8;
    EXPECT_EQ(pose.Item(), nullptr);
    EXPECT_EQ(pose.Thumbnail(), "Images/2x/Animation/icon/8.etc2.pvr");
    EXPECT_EQ(game->queries, 4);
    EXPECT_EQ(lost.Item(), nullptr);
    EXPECT_EQ(lost.LocaleName(), "");

    struct {
        const char* words;
        CurrencyType product, pack, tool;
    } currencies[] = {
        {"Gems", CurrencyType::CURRENCY_GEM, CurrencyType::CURRENCY_GEM, CurrencyType::CURRENCY_GEM},
        {"gem", CurrencyType::CURRENCY_COIN, CurrencyType::CURRENCY_GEM, CurrencyType::CURRENCY_GEM},
        {"Cash", CurrencyType::CURRENCY_COIN, CurrencyType::CURRENCY_COIN, CurrencyType::CURRENCY_COIN},
        {"Tickets", CurrencyType::CURRENCY_COIN, CurrencyType::CURRENCY_COIN, CurrencyType::CURRENCY_TICKET},
        {"", CurrencyType::CURRENCY_COIN, CurrencyType::CURRENCY_COIN, CurrencyType::CURRENCY_NONE},
    };
    for (auto& one : currencies) {
        DB::IAP pack;
        pack.Currency = product.CurrencyTypeString = one.words;
        EXPECT_EQ(product.CurrencyType(), one.product) << one.words;
        EXPECT_EQ(pack.CurrencyType(), one.pack) << one.words;
        EXPECT_EQ(CurrencyTool::GetCurrencyType(one.words), one.tool) << one.words;
    }
}

TEST_F(RowsTest, WhatRowsKnowOfThePlayer) {
    DB::Career career;
    career.CareerId = 3;
    EXPECT_FALSE(career.IsWaitingForResult());
    ASSERT_TRUE(game->careers[3]);  // the first look makes a locked record
    EXPECT_EQ(game->careers[3]->Status, CareerStatus::LOCK);
    game->careers[3]->Status = CareerStatus::SUBMITED;
    game->careers[3]->ResultDate = game->CurrentTime();
    EXPECT_FALSE(career.IsWaitingForResult());
    game->careers[3]->ResultDate = DateTime(game->CurrentTime().Ticks() + 1);
    EXPECT_TRUE(career.IsWaitingForResult());
    career.PresetProductString = "[3, 1";
    EXPECT_THROW(career.PresetProduct(), engine::FormatError);

    DB::ContestGoal first, second;
    first.ContestGoalId = 1;
    first.UnlockLevel = 50;
    second.ContestGoalId = 2;
    second.UnlockLevel = 5;
    second.ChallengeToComplete = 3;
    game->challenges = 1;
    EXPECT_FALSE(first.IsUnlocked());
    game->challenges = 2;
    EXPECT_TRUE(first.IsUnlocked());
    EXPECT_FALSE(second.IsCurrentGoal());
    game->level = 5;
    EXPECT_TRUE(second.IsCurrentGoal());
    game->goals[2]->ContestCount = 3;
    EXPECT_TRUE(second.IsFulfilled() && second.IsCurrentGoal());
    game->goals[2]->IsRewarded = true;
    EXPECT_FALSE(second.IsCurrentGoal());

    DB::Deal deal;
    deal.DealId = 4;
    deal.Price = "$4.99";
    EXPECT_FLOAT_EQ(deal.IAPObject()->price, 4.99f);
    deal.Price = "soon";
    EXPECT_THROW(deal.IAPObject(), engine::FormatError);

    auto bikinis = game->db.Find<DB::Category>(DB::Category::Bikinis);
    EXPECT_EQ(bikinis->UITabGroupEnum(), DB::CategoryUITabGroupEnum::FASHION);

    auto requirements = engine::FromJson<std::vector<DB::ContestRequirement>>(
        R"([{"ContestId": 7, "needUnique": 1, "isaward": true, "ColorOrId": "4"}])");
    ASSERT_TRUE(requirements);
    EXPECT_TRUE(requirements->at(0).NeedUnique);
    EXPECT_EQ(requirements->at(0).isaward + requirements->at(0).ColorOrId + requirements->at(0).Quantity, 5);
}

TEST_F(RowsTest, TextsInThePlayersLanguage) {
    auto& texts = *game->texts;
    EXPECT_EQ(texts.GlobalNamingText.Shop(), "Boutique");
    EXPECT_EQ(texts.GlobalNamingText.And(), "");
    EXPECT_EQ(texts.GetGlobalNamingByTag("x' or '1'='1"), "");
    EXPECT_EQ(texts.GetProductName(9), "");
    EXPECT_THROW(texts.GetColorTagDisplayName(9), engine::InvalidOperationError);
    EXPECT_THROW(texts.GetDeal(1), SQLite::SQLiteException);  // the file lacks the table
    EXPECT_EQ(texts.GetCareerById(1), nullptr);
    DB::Popup popup;
    popup.PopupId = 5;
    EXPECT_EQ(popup.Title() + popup.ButtonText(), "HelloOK");
    popup = {};
    EXPECT_EQ(popup.Text(), "");

    using Localization::LocalizationService;
    struct {
        const char *stored, *tag;
    } cases[] = {{"", "en"}, {"zh-TW", "zh-TW"}, {"zh-tw", "en"}, {"fr", "en"}};
    for (auto& one : cases) {
        game->language = one.stored;
        EXPECT_EQ(LocalizationService::SelectedLanguage().Tag, one.tag) << one.stored;
    }
    EXPECT_EQ(LocalizationService::GetLanguageInfo(SystemLanguage::Portuguese).Tag, "en");
    texts.Close();
    EXPECT_EQ(texts.GlobalNamingText.Shop(), "");
}
