// Which products the catalogue finds for which terms, and the rules that look at them: levels, careers, contests.

#include "engine/base/Text.h"
#include "engine/file/Json.h"
#include "support/SmallGame.h"

using namespace Kovrel::KVS;
using enum FilterTag;

namespace {

// SmallGame is a base and the reference a member, so the game is set up before the service is
// looked up. Turning the base into a later member would break that order.
struct Catalogue : testing::Test, SmallGame {
    AppDataService& catalogue = *ServiceManager::Instance()->AppDataService;

    // Hands out one static row that is wiped at the start of each call. Add or copy it before
    // asking for the next one, since an older reference then shows the newer product.
    DB::Product& Product(int id, int category = 1, int level = 1) {
        static DB::Product product;
        product = {};
        product.ProductId = id;
        product.CategoryId = category;
        product.UnlockLevel = level;
        return product;
    }
    // The ids are sorted first, so a comparison says which products were found but not in what
    // order. Each id is followed by a space, the last one too.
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
    // The remainders spread the ids: category 10 holds 3, 6 and 9, category 11 holds 1, 4 and 7,
    // category 12 holds 2, 5 and 8. Odd ids have brand 1. Products 8 and 9 unlock at level 5,
    // above the player's level 1.
    for (int id = 1; id <= 9; ++id) {
        auto& product = Product(id, 10 + id % 3, id > 7 ? 5 : 1);
        product.BrandId = id % 2;
        product.ColorTags = id == 4 ? "<3><12>" : "<1>";
        product.FeatureTags = id == 5 ? "<7><21>" : "<2>";
        product.MetaCategoryId = id % 4;
        product.DealId = id == 6 ? 3 : 0;
        Add(product);
    }
    EXPECT_EQ(catalogue.GetProductCount(), 9);
    profile->OwenedProducts = {1, 2, 3};
    profile->BookmarkedProducts = {2};
    // Product 2 is bookmarked and so missing from each row. With no terms at all 8 and 9 are
    // found, but once there is a term the level limit hides them unless IgnoreLevel is 1. Values
    // of one kind widen the search and different kinds narrow it: categories 10 and 11 give 1, 3,
    // 4, 6, 7 and 9, brand 1 leaves 1, 3, 7 and 9, and the level takes 9 away. Color 2 must not
    // match the tag <12>, hence the brackets around each number.
    const struct {
        AppDataService::Terms terms;
        const char* found;
    } cases[] = {{{}, "1 3 4 5 6 7 8 9 "},
                 {{{Category, 10}}, "3 6 "},
                 {{{Category, 10}, {IgnoreLevel, 1}}, "3 6 9 "},
                 {{{Category, 10}, {Category, 11}, {Brand, 1}}, "1 3 7 "},
                 {{{Color, 12}}, "4 "},
                 {{{Color, 2}}, ""},
                 {{{Feature, 7}, {Feature, 12}}, "5 "},
                 {{{Feature, 2}, {Color, 12}}, "4 "},
                 {{{MetaCategory, 1}, {MetaCategory, 3}}, "1 3 5 7 "},
                 {{{Deal, 3}, {None, 9}, {NotBookmarked, 9}}, "6 "},
                 {{{IgnoreLevel, 0}}, "1 3 4 5 6 7 "},
                 {{{Owned, 0}}, "1 3 "},
                 {{{NotOwned, 0}}, "4 5 6 7 "},
                 {{{Owned, 0}, {NotOwned, 0}}, "1 3 4 5 6 7 "},
                 {{{SpecificItem, 4}, {SpecificItem, 9}, {IgnoreLevel, 1}}, "4 9 "},
                 {{{NotSpecificItem, 4}, {NotSpecificItem, 5}}, "1 3 6 7 "},
                 {{{Level, 5}, {IgnoreLevel, 1}}, "8 9 "}};
    for (auto& one : cases) EXPECT_EQ(Found(catalogue.GetProducts(one.terms)), one.found);
    // The terms are given out of order on purpose: the query puts its clauses in an order of its
    // own and gathers values of one kind into one clause. Owned products pass the level limit
    // through the "or product_id in" part.
    AppDataService::Terms all{{Deal, 3},         {Level, 2},     {MetaCategory, 4},    {MetaCategory, 5},
                              {NotOwned, 0},     {Color, 1},     {Feature, 2},         {Brand, 3},
                              {Category, 10},    {Category, 11}, {NotSpecificItem, 8}, {SpecificItem, 9},
                              {SpecificItem, 12}};
    // Double spaces are folded first, so the spacing between clauses may change without failing
    // this.
    EXPECT_EQ(engine::Replace(catalogue.GetFilterQuery(all), "  ", " "),
              " where product_id in (9,12) and product_id != 8 and (category_id = 10 OR category_id = 11 ) and "
              "(brand_id = 3 ) and (feature_tags LIKE '%<2>%' ) and (color_tags LIKE '%<1>%' ) and product_id not in "
              "(1,2,3) and meta_category_id in (4,5) and unlock_level = 2 and (unlock_level <= 1 "
              "or product_id in (1,2,3)) and deal_id = 3 ");
    EXPECT_EQ(Found(catalogue.GetBookmarkedProducts({{Category, 12}})), "2 ");
    EXPECT_EQ(catalogue.GetProducts(0, 3, {}).size(), 3u);
    // The first number counts products, not pages: 8 of the 9 are visible without the bookmarked
    // one, and skipping 6 leaves 2.
    EXPECT_EQ(catalogue.GetProducts(6, 3, {}).size(), 2u);
    // The same page asked for twice must come in the same order, or a player paging through the
    // shop would meet some products twice and miss others.
    auto shop = catalogue.GetProducts(0, 5, {}), again = catalogue.GetProducts(0, 5, {});
    for (size_t i = 0; i < shop.size(); ++i) EXPECT_EQ(shop[i]->ProductId, again[i]->ProductId);
    // The result follows the order of the ids asked for. Sorted by id, place 1 would hold 5
    // instead of 3.
    EXPECT_EQ(catalogue.GetProductsByProductId(true, {5, 3, 9, 77})[1]->ProductId, 3);
    EXPECT_EQ(catalogue.GetNewDailyProducts(12, false, {{NotSpecificItem, 4}}).size(), 3u);
    // An id given as text has to be a number as a whole; one that merely begins with a digit ends
    // in FormatError.
    EXPECT_THROW(catalogue.GetColorTagById(std::string("3); drop table product")), engine::FormatError);
    EXPECT_THROW(catalogue.GetItemByItemId(1), engine::InvalidOperationError);
    EXPECT_EQ(catalogue.GetPopup("x' or '1'='1"), nullptr);
}

TEST_F(Catalogue, PoseAndExpressionAreFoundWhateverTheLevel) {
    // Level 9 is out of the player's reach and product 2 is bookmarked, so an ordinary search
    // would hide both.
    Add(Product(1, DB::Category::PoseId, 9));
    Add(Product(2, DB::Category::Expression));
    profile->BookmarkedProducts = {2};
    catalogue.GetAnimations(
        [](auto expression, auto pose) {
            ASSERT_TRUE(expression && pose);
            // 2 * 10 + 1 = 21 holds only if the expression is product 2 and the pose product 1, so
            // swapped arguments would show.
            EXPECT_EQ(expression->ProductId * 10 + pose->ProductId, 21);
        },
        {1, 2});
}

TEST_F(Catalogue, OneLevelAtATimeAndNoneAfterTheLast) {
    for (int id = 1; id <= 3; ++id) {
        DB::Level level;
        level.LevelId = id;
        // The levels start at 0, 50 and 100 experience.
        level.TotalXp = (id - 1) * 50;
        level.RequireXp = 50;
        Add(level);
    }
    Configure("XPperCashSpent", "0.5");
    Configure("XPperGemSpent", "3");
    using enum CurrencyType;
    // The cases run on one player and add up. 15 coins at 0.5 make 7.5, counted as 7; 14 gems at 3
    // add 42 and give 49. One coin is then worth 0, and two coins make the 50 that opens level 2.
    // The dropped halves are not saved up, or the single coin would have reached 50. Tickets and
    // keys earn nothing.
    const struct {
        CurrencyType spent;
        int amount, experience, level;
    } cases[] = {{CURRENCY_COIN, 15, 7, 1}, {CURRENCY_TICKET, 1000, 7, 1}, {CURRENCY_GEM, 14, 49, 1},
                 {CURRENCY_COIN, 1, 49, 1}, {CURRENCY_COIN, 2, 50, 2},     {CURRENCY_GEM, 100, 350, 3},
                 {CURRENCY_GEM, 0, 350, 3}, {CURRENCY_KEY, 9, 350, 3}};
    auto& levels = *ServiceManager::Instance()->LevelService;
    for (auto& one : cases) {
        levels.AddXP(one.spent, one.amount);
        EXPECT_EQ(levels.UserXP(), one.experience);
        EXPECT_EQ(levels.UserLevel(), one.level) << one.experience;
    }
    EXPECT_TRUE(levels.IsLastLevel());
    for (int id = 1; id <= 3; ++id) Add(Product(id, 1, id));
    EXPECT_EQ(Found(levels.GetLevel(1)->NextLevelProducts()), "2 ");
    // Only the level goes back; the experience stays at 350, past the start of level 3.
    profile->UserLevel = 1;
    LevelService anew;
    anew.Init(levels.UserDataService);
    // One call climbs one level at most, even when it adds nothing itself.
    anew.AddXP(0);  // enough for two
    EXPECT_EQ(profile->UserLevel, 2);
    profile->UserXP = 20;  // of an older table
    // Level 2 starts at 50, so 20 is lifted to 50 and the level isn't taken away.
    anew.KeepLevel();
    EXPECT_EQ(profile->UserXP, 50);
    profile->UserLevel = 1, profile->UserXP = 350;
    LevelService late;
    late.Init(levels.UserDataService);
    // Unlike AddXP, this climbs from 1 to 3 in a single call.
    late.CatchUp();
    EXPECT_EQ(profile->UserLevel, 3);
}

// Contests and careers ask alike.
TEST_F(Catalogue, RequirementsAreMetByWhatSheWears) {
    for (int id : {3, 5}) {
        DB::ColorTag color;
        color.ColorTagId = id;
        Add(color);
        DB::FeatureTag feature;
        feature.FeatureTagId = id;
        Add(feature);
    }
    DB::List<DB::Product> look;
    auto wear = [&](int id, int category, int meta, int brand, const char* colors, const char* features,
                    const char* usage) {
        // The row is copied because Product() reuses its one static row; without the copy the
        // whole look would show the last product.
        auto product = std::make_shared<DB::Product>(Product(id, category));
        product->MetaCategoryId = meta;
        product->BrandId = brand;
        product->ColorTags = colors;
        product->FeatureTags = features;
        product->Usage = usage;
        look.push_back(product);
    };
    wear(1, 5, 31, 7, "<3>", "<5>", "<deal_product>");
    wear(2, 12, 32, 8, "<5>", "<3><5>", "<contest_award>");
    // The same product is worn twice, which is what sets count apart from different in the cases.
    wear(2, 12, 32, 8, "<5>", "<3><5>", "<contest_award>");
    // A requirement counts the worn products that match. A positive Quantity needs at least that
    // many, 0 is not met even by three, and -1 is met only when none match. An "Or" field is a
    // second choice for its own field: brand 9 or 8 matches both copies of product 2, so count is
    // 2 and different is 1. Separate fields must hold for one product together: MetaId 31 is
    // product 1 and CatSubId 12 is product 2, so that pair finds nothing.
    const struct {
        const char* asks;
        bool met;
        int count, different;
    } cases[] = {{R"("Quantity": 3)", true, 3, 2},
                 {R"("Quantity": 4)", false, 3, 2},
                 {R"("Quantity": 0)", false, 3, 2},
                 {R"("Quantity": -2, "BrandId": 9)", false, 0, 0},
                 {R"("Quantity": -1, "BrandId": 9)", true, 0, 0},
                 {R"("Quantity": -1, "BrandId": 7)", false, 1, 1},
                 {R"("Quantity": 1, "BrandId": 9, "BrandOrId": 8)", true, 2, 1},
                 {R"("Quantity": 1, "CatSubId": 5)", true, 1, 1},
                 {R"("Quantity": 1, "CatSubOrId": 12)", true, 2, 1},
                 {R"("Quantity": 3, "CatSubId": 5, "CatSubOrId": 12)", true, 3, 2},
                 {R"("Quantity": 1, "CatSubId": 6)", false, 0, 0},
                 {R"("Quantity": 1, "MetaId": 31, "CatSubId": 12)", false, 0, 0},
                 {R"("Quantity": 1, "MetaId": 30, "MetaOrId": 31)", true, 1, 1},
                 {R"("Quantity": 2, "ProductId": 2)", true, 2, 1},
                 {R"("Quantity": 1, "ProductId": 4, "ProductOrId": 1)", true, 1, 1},
                 {R"("Quantity": 1, "ColorId": 3)", true, 1, 1},
                 {R"("Quantity": 2, "ColorId": 4, "ColorOrId": 5)", true, 2, 1},
                 {R"("Quantity": 1, "FeatureId": 3, "BrandId": 7)", false, 0, 0},
                 {R"("Quantity": 3, "FeatureId": 3, "FeatureOrId": 5)", true, 3, 2},
                 {R"("Quantity": 1, "isaward": 1)", true, 2, 1}};
    auto services = ServiceManager::Instance();
    for (auto& one : cases) {
        SCOPED_TRACE(one.asks);
        DB::CareerRequirement career;
        DB::ContestRequirement contest;
        std::string text = "{" + std::string(one.asks) + "}";
        ASSERT_TRUE(engine::FromJson(text, career) && engine::FromJson(text, contest));
        EXPECT_EQ(services->CareerService->IsAssetMeetRequirement(career, look), one.met);
        EXPECT_EQ(services->ContestService->IsAssetMeetRequirement(contest, look), one.met);
        EXPECT_EQ(career.FullfillCount, one.count);
        EXPECT_EQ(contest.FullfillCount, one.count);
        // With NeedUnique each product counts once. The count is written afresh by each call, so 3
        // becomes 2 here and not 5.
        contest.NeedUnique = true;
        services->ContestService->IsAssetMeetRequirement(contest, look);
        EXPECT_EQ(contest.FullfillCount, one.different);
    }
}

TEST_F(Catalogue, ACareerIsScoredPaidOnceAndOpensTheNext) {
    auto& careers = *ServiceManager::Instance()->CareerService;
    auto add = [&](int id) {
        DB::Career career;
        career.CareerId = id;
        Add(career);
    };
    add(3), add(5);  // the one between them was taken out
    Add(Product(1)), Add(Product(2));
    // The update has to follow the two adds, as it changes only rows already there: beauty becomes
    // 40 and 60.
    rows.Execute("update product set beauty = product_id * 20 + 20");
    auto career = careers.GetCareer(3);
    // The info is shared with the service, not a copy: what CompleteCareer works out is read back
    // through this pointer.
    auto info = career->CareerInfo();
    info->Status = CareerStatus::SUBMITED;
    info->SetWearIdList({1, 2});
    profile->WaitingResultChallengeCount = 1;
    EXPECT_EQ(careers.CompleteCareer(*career), 4);
    EXPECT_EQ(info->Score, 75);
    EXPECT_FLOAT_EQ(info->Star, 3.8f);
    EXPECT_EQ(info->GetRank(), 1100);
    // A career already completed gives 0, so asking again pays nothing more.
    EXPECT_EQ(careers.CompleteCareer(*career), 0);
    // The next career is the next one that exists, not id + 1, which would stop at the gap.
    EXPECT_EQ(careers.GetCareer(5)->CareerInfo()->Status, CareerStatus::STARTED);
    careers.RedoCareer(*career);
    info->Status = CareerStatus::SUBMITED;
    profile->WaitingResultChallengeCount = 1;  // of another one
    careers.CompleteCareer(*career);
    EXPECT_EQ(profile->CompletedCareer + profile->WaitingResultChallengeCount, 2);
    // She has finished all there were when a new one comes out.
    careers.CompleteCareer(*careers.GetCareer(5));
    add(6), add(7);
    // Completing 5 had no later career to open, so this call makes up for it. It opens only the
    // first in line and leaves 7 locked.
    careers.OpenNextCareers();
    EXPECT_EQ(careers.GetCareer(6)->CareerInfo()->Status, CareerStatus::STARTED);
    EXPECT_EQ(careers.GetCareer(7)->CareerInfo()->Status, CareerStatus::LOCK);
    EXPECT_FLOAT_EQ(CareerService::GetStar(99), 4.9f);
    EXPECT_FLOAT_EQ(CareerService::GetStar(85), 4.3f);
    // With 10 users each rank costs 10 points: rank 1 gets 100, rank 2 gets 90. At that pace rank
    // 10 would end at 10, but the 50 passed as last argument is the least it gets. Having no users
    // gives the same 50 instead of a division by zero.
    const int scores[][3] = {{1, 10, 100}, {2, 10, 90}, {10, 10, 50}, {0, 10, 99}, {5, 0, 50}};
    for (auto [rank, users, score] : scores) EXPECT_EQ(ContestService::GetScore(rank, users, 50), score);
}
