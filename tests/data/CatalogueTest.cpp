// What the designers' sheets promise to players: each query finds those who would be let down.
#include "core/database/SQLite.h"
#include "data/Career.h"
#include "data/ContestRequirement.h"
#include "data/builder/DatabaseManager.h"
#include "services/RequirementCheck.h"
#include "support/Testing.h"

// Builds the app database from the designers' sheets in a test folder and checks the content
// itself rather than any single function. Here temporary views narrow the tables down, and then a
// list of queries runs in which each row returned is a broken promise, so an empty result is a
// pass. The next test reads the same tables as typed rows and lets RequirementCheck decide which
// pieces suit a wish, so the rules are tried in SQL as well as in the game's code.
TEST(Catalogue, KeepsItsPromises) {
    TestFolder folder;
    DatabaseManager manager(ProjectFile("content/sheets"));
    ASSERT_TRUE(manager.CreateAppDb(folder.File("app.db")));
    SQLite::SQLiteConnection db(folder.File("app.db"));
    // A null in deal_id would make its "not" null and drop the row, so ordinary products must hold
    // 0 or blank text there. Temporary views belong to this connection and leave the file as it
    // was built.
    db.Execute("create temp view shop as select * from product where not is_hidden and not deal_id and amount > 0;");
    db.Execute(
        "create temp view prize as select reward_product_id as id from career union select reward_product from "
        "contest_goal union select product_id from product where usage like '%<contest_award>%'");
    // How many pieces of the default outfit meet each requirement of a career.
    db.Execute(
        "create temp view met as select r.career_id, r.quantity, (select count(*) from product p, json_each((select "
        "value from general_config where key = 'DefaultItems')) d where p.product_id = d.value"
        " and (not r.isaward or p.usage like '%<contest_award>%')"
        " and (not r.brand_id + r.brand_or_id or p.brand_id in (r.brand_id, r.brand_or_id))"
        " and (not r.meta_id + r.meta_or_id or p.meta_category_id in (r.meta_id, r.meta_or_id))"
        " and (not r.cat_sub_id + r.cat_sub_or_id or p.category_id in (r.cat_sub_id, r.cat_sub_or_id))"
        " and (not r.product_id + r.product_or_id or p.product_id in (r.product_id, r.product_or_id))"
        " and (not r.color_id + r.color_or_id or p.color_tags like '%<' || r.color_id || '>%'"
        "  or p.color_tags like '%<' || r.color_or_id || '>%')"
        " and (not r.feature_id + r.feature_or_id or p.feature_tags like '%<' || r.feature_id || '>%'"
        "  or p.feature_tags like '%<' || r.feature_or_id || '>%')) as worn from career_requirement r");
    struct {
        // The first column a query selects must name the offender. In the first query a career is
        // reported when the minimum is 1, that is, when no wish is left open: quantities 1 and -1
        // with worn 2 and 0 give 1 and 1, so it is reported, while worn 0 and 0 give 0 and 1, so
        // it isn't. In the last, the factor 1.0 forces a real division: 10 gems for 1000 coins is
        // 0.01 a coin, where integers would give 0.
        const char *promise, *query;
    } promises[] = {
        {"a career asks for more than the clothes that everybody begins with",
         "select career_id from met group by career_id having min(iif(quantity < 0, worn = 0, worn >= quantity))"},
        {"the first career begins with four open wishes, which the tutorial fulfils one by one",
         "select * from met where career_id = 1 and worn >= quantity"},
        {"a new player finds something in every category",
         "select display_name from category where category_id not in (select category_id from shop where unlock_level "
         "<= 1)"},
        {"a new player finds something of every brand",
         "select display_name from brand where brand_id not in (select brand_id from shop where unlock_level <= 1)"},
        {"every level brings something new",
         "select level_id from level where level_id not in (select unlock_level from shop)"},
        {"prizes can only be won, and then be worn at once",
         "select name from product where product_id in (select id from prize) and (not is_hidden or unlock_level > 1)"},
        {"one tint leaves the others on",
         "select a.item_id, b.item_id from item a join item b using (category_id) where a.json_type < b.json_type and "
         "a.asset_type = 'json' and b.asset_type = 'json'"},
        {"tints are colours, everything else has archives",
         "select name from product join item using (item_id) where (asset_type = 'json') != (asset_type_string = "
         "'jsonType')"},
        {"no gem pack buys the whole shop, coins bought at the best rate",
         "select sku from iap where gain >= (select sum(iif(currency_type_string = 'Gems', amount, amount * (select "
         "min(source_amount * 1.0 / target_amount) from convertion where target_type = 'Coins'))) from shop)"},
    };
    // A failed expectation doesn't end the loop, so one run shows the offenders of every promise.
    for (auto& one : promises) {
        std::string broken;
        for (auto& row : db.Query(one.query)) broken += row[0].ToText() + "; ";
        EXPECT_EQ(broken, "") << one.promise;
    }
}

// Nobody has to wait for a level: what careers and contests ask for is open early on.
TEST(Catalogue, HasAPieceForEveryWishAtLevelTwo) {
    TestFolder folder;
    DatabaseManager manager(ProjectFile("content/sheets"));
    ASSERT_TRUE(manager.CreateAppDb(folder.File("app.db")));
    SQLite::SQLiteConnection db(folder.File("app.db"));
    using namespace DB;
    // The same conditions as the shop view above, with level 2 as the limit.
    auto open = db.Query<Product>(
        "select * from product where not is_hidden and not deal_id and amount > 0 and unlock_level <= 2");
    // The member pointer says which field ties wishes together, so one lambda serves contests and
    // careers alike.
    auto check = [&](auto& wishes, auto task) {
        // Without wishes the loop would pass having checked nothing. The assertion leaves just
        // this lambda, so the other check still runs.
        ASSERT_FALSE(wishes.empty());
        for (auto& wish : wishes) {
            auto serves = [&](auto& piece) {
                // A negative quantity forbids what it describes, but only within its own task; the
                // wishes of other tasks don't matter here.
                auto forbids = [&](auto& other) {
                    return other.*task == wish.*task && other.Quantity < 0 && RequirementCheck::Counts(other, *piece);
                };
                // A forbidding wish is among those searched, so it rules out each piece it counts
                // itself. It ends with 0 pieces, and 0 >= -1 passes.
                return RequirementCheck::Counts(wish, *piece) && std::ranges::none_of(wishes, forbids);
            };
            // Quantity 2 needs two different open rows, since a row is counted once.
            EXPECT_GE(std::ranges::count_if(open, serves), wish.Quantity) << wish.Description;
        }
    };
    auto contests = manager.ReadContestRequirements();
    check(contests, &ContestRequirement::ContestId);
    std::vector<CareerRequirement> careers;
    // The rows come as pointers; copying what they point to gives the lambda plain objects with
    // the fields it reads.
    for (auto& one : db.Query<CareerRequirement>("select * from career_requirement")) careers.push_back(*one);
    check(careers, &CareerRequirement::CareerId);
}
