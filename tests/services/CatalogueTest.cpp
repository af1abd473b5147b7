// Which products the catalogue finds for which terms, and the rules that look at them: levels, careers, contests.

#include "engine/base/Text.h"
#include "support/SmallGame.h"

using namespace Kovrel::KVS;
using enum FilterTag;

namespace {

struct Catalogue : testing::Test, SmallGame {
    AppDataService& catalogue = *ServiceManager::Instance()->AppDataService;

    DB::Product& Product(int id, int category = 1, int level = 1) {
        static DB::Product product;
        product = {};
        product.ProductId = id;
        product.CategoryId = category;
        product.UnlockLevel = level;
        return product;
    }
    std::string Found(const DB::List<DB::Product>& products) {
        std::vector<int> ids;
        for (auto& product : products) ids.push_back(product->ProductId);
        std::sort(ids.begin(), ids.end());
        std::string text;
        for (int id : ids) text += std::to_string(id) + " ";
        return text;
    }
};

}  // namespace

TEST_F(Catalogue, TermsFindTheirProducts) {
    for (int id = 1; id <= 9; ++id) {
        auto& product = Product(id, 10 + id % 3, id > 7 ? 5 : 1);
        product.BrandId = id % 2;
        product.ColorTags = id == 4 ? "<3><12>" : "<1>";
        Add(product);
    }
    EXPECT_EQ(catalogue.GetProductCount(), 9);
    profile->OwenedProducts = {1, 2, 3};
    profile->BookmarkedProducts = {2};
    const struct {
        AppDataService::Terms terms;
        const char* found;
    } cases[] = {{{}, "1 3 4 5 6 7 8 9 "},
                 {{{Category, 10}}, "3 6 "},
                 {{{Category, 10}, {IgnoreLevel, 1}}, "3 6 9 "},
                 {{{Category, 10}, {Category, 11}, {Brand, 1}}, "1 3 7 "},
                 {{{Color, 12}}, "4 "},
                 {{{Color, 2}}, ""},
                 {{{Owned, 0}}, "1 3 "},
                 {{{NotOwned, 0}}, "4 5 6 7 "},
                 {{{Owned, 0}, {NotOwned, 0}}, "1 3 4 5 6 7 "},
                 {{{SpecificItem, 4}, {SpecificItem, 9}, {IgnoreLevel, 1}}, "4 9 "},
                 {{{NotSpecificItem, 4}, {NotSpecificItem, 5}}, "1 3 6 7 "},
                 {{{Level, 5}, {IgnoreLevel, 1}}, "8 9 "}};
    for (auto& one : cases) EXPECT_EQ(Found(catalogue.GetProducts(one.terms)), one.found);
    EXPECT_EQ(engine::Replace(catalogue.GetFilterQuery({{Category, 10}, {Category, 11}}), "  ", " "),
              " where (category_id = 10 OR category_id = 11 ) and unlock_level <= 1 ");
    EXPECT_EQ(Found(catalogue.GetBookmarkedProducts({{Category, 12}})), "2 ");
    EXPECT_EQ(catalogue.GetProducts(0, 3, {}).size(), 3u);
    EXPECT_EQ(catalogue.GetProducts(6, 3, {}).size(), 2u);
    auto shop = catalogue.GetProducts(0, 5, {}), again = catalogue.GetProducts(0, 5, {});
    for (size_t i = 0; i < shop.size(); ++i) EXPECT_EQ(shop[i]->ProductId, again[i]->ProductId);
    EXPECT_EQ(catalogue.GetProductsByProductId(true, {5, 3, 9, 77})[1]->ProductId, 3);
    EXPECT_EQ(catalogue.GetNewDailyProducts(12, false, {{NotSpecificItem, 4}}).size(), 3u);
    EXPECT_THROW(catalogue.GetColorTagById(std::string("3); drop table product")), engine::FormatError);
    EXPECT_THROW(catalogue.GetItemByItemId(1), engine::InvalidOperationError);
    EXPECT_EQ(catalogue.GetPopup("x' or '1'='1"), nullptr);
}

TEST_F(Catalogue, PoseAndExpressionAreFoundWhateverTheLevel) {
    Add(Product(1, DB::Category::PoseId, 9));
    Add(Product(2, DB::Category::Expression));
    profile->BookmarkedProducts = {2};
    catalogue.GetAnimations(
        [](auto expression, auto pose) {
            ASSERT_TRUE(expression && pose);
            EXPECT_EQ(expression->ProductId * 10 + pose->ProductId, 21);
        },
        {1, 2});
}

TEST_F(Catalogue, OneLevelAtATimeAndNoneAfterTheLast) {
    for (int id = 1; id <= 3; ++id) {
        DB::Level level;
        level.LevelId = id;
        level.TotalXp = (id - 1) * 50;
        level.RequireXp = 50;
        Add(level);
    }
    Configure("XPperCashSpent", "0.5");
    auto& levels = *ServiceManager::Instance()->LevelService;
    levels.AddXP(CurrencyType::CURRENCY_COIN, 15);
    EXPECT_EQ(profile->UserXP, 7);
    levels.AddXP(CurrencyType::CURRENCY_TICKET, 1000);
    levels.AddXP(42);
    EXPECT_EQ(profile->UserLevel, 1);
    levels.AddXP(200);
    EXPECT_EQ(profile->UserLevel, 2);
    levels.AddXP(0);
    levels.AddXP(0);
    EXPECT_EQ(profile->UserLevel, 3);
    EXPECT_TRUE(levels.IsLastLevel());
}

// Contests and careers ask alike.
TEST_F(Catalogue, RequirementsAreMetByWhatSheWears) {
    DB::List<DB::Product> look;
    auto wear = [&](int id, int category, int brand, const char* colors, const char* usage = "") {
        auto product = std::make_shared<DB::Product>(Product(id, category));
        product->BrandId = brand;
        product->ColorTags = colors;
        product->Usage = usage;
        look.push_back(product);
    };
    for (int id : {3, 5}) {
        DB::ColorTag tag;
        tag.ColorTagId = id;
        Add(tag);
    }
    wear(1, 5, 7, "<3>");
    wear(2, 12, 8, "<5>", "<contest_award>");
    wear(2, 12, 8, "<5>");
    const struct {
        int quantity, category, categoryOr, brand, color, colorOr, award;
        bool met;
        int count;
    } cases[] = {{1, 5, 0, 0, 0, 0, 0, true, 1},  {1, 0, 12, 0, 0, 0, 0, true, 2},  {3, 5, 12, 0, 0, 0, 0, true, 3},
                 {1, 6, 0, 0, 0, 0, 0, false, 0}, {-1, 0, 0, 7, 0, 0, 0, false, 1}, {-1, 0, 0, 9, 0, 0, 0, true, 0},
                 {0, 0, 0, 0, 0, 0, 0, false, 3}, {1, 0, 0, 0, 3, 0, 0, true, 1},   {2, 0, 0, 0, 4, 5, 0, true, 2},
                 {1, 0, 0, 0, 0, 0, 1, true, 1},  {4, 0, 0, 0, 0, 0, 0, false, 3}};
    for (auto& one : cases) {
        auto fill = [&](auto requirement) {
            requirement.Quantity = one.quantity;
            requirement.CatSubId = one.category, requirement.CatSubOrId = one.categoryOr;
            requirement.BrandId = one.brand;
            requirement.ColorId = one.color, requirement.ColorOrId = one.colorOr;
            requirement.isaward = one.award;
            return requirement;
        };
        auto career = fill(DB::CareerRequirement());
        auto contest = fill(DB::ContestRequirement());
        auto services = ServiceManager::Instance();
        EXPECT_EQ(services->CareerService->IsAssetMeetRequirement(career, look), one.met);
        EXPECT_EQ(services->ContestService->IsAssetMeetRequirement(contest, look), one.met);
        EXPECT_EQ(career.FullfillCount + contest.FullfillCount, 2 * one.count);
        contest.NeedUnique = true;
        services->ContestService->IsAssetMeetRequirement(contest, look);
        EXPECT_LE(contest.FullfillCount, 2);
    }
}

TEST_F(Catalogue, ACareerIsScoredPaidOnceAndOpensTheNext) {
    auto& careers = *ServiceManager::Instance()->CareerService;
    for (int id : {3, 4}) {
        DB::Career career;
        career.CareerId = id;
        Add(career);
    }
    Add(Product(1)), Add(Product(2));
    rows.Execute("update product set beauty = product_id * 20 + 20");
    auto career = careers.GetCareer(3);
    auto info = career->CareerInfo();
    info->Status = CareerStatus::SUBMITED;
    info->SetWearIdList({1, 2});
    profile->WaitingResultChallengeCount = 1;
    EXPECT_EQ(careers.CompleteCareer(*career), 4);
    EXPECT_EQ(info->Score, 75);
    EXPECT_FLOAT_EQ(info->Star, 3.8f);
    EXPECT_EQ(info->GetRank(), 1100);
    EXPECT_EQ(careers.CompleteCareer(*career), 0);
    EXPECT_EQ(careers.GetCareer(4)->CareerInfo()->Status, CareerStatus::STARTED);
    careers.RedoCareer(*career);
    info->Status = CareerStatus::SUBMITED;
    profile->WaitingResultChallengeCount = 1;  // of another one
    careers.CompleteCareer(*career);
    EXPECT_EQ(profile->CompletedCareer + profile->WaitingResultChallengeCount, 2);
    EXPECT_FLOAT_EQ(CareerService::GetStar(99), 4.9f);
    EXPECT_FLOAT_EQ(CareerService::GetStar(85), 4.3f);
    const int scores[][3] = {{1, 10, 100}, {2, 10, 90}, {10, 10, 50}, {0, 10, 99}, {5, 0, 50}};
    for (auto [rank, users, score] : scores) EXPECT_EQ(ContestService::GetScore(rank, users, 50), score);
}
