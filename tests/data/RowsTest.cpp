/*
 * Checks what database rows answer beyond their own columns: linked rows, the player's progress
 * and translated texts. The fixture fills a small game with a few rows, writes a separate language
 * database and registers the text service that reads it. The tests then set fields on loose row
 * objects and ask them questions, often changing a field or the profile in between, so answers
 * have to follow the present state. Missing rows, malformed text and a missing table each have
 * their own expected outcome.
 */
#include "core/UserPreferenceService.h"
#include "data/Ids.h"
#include "data/LocalizationService.h"
#include "engine/file/Json.h"
#include "support/SmallGame.h"

using namespace Kovrel::KVS;
using engine::DateTime;

namespace {
// The test framework builds a new fixture for each test, so changes to the profile don't carry
// over through it. SmallGame is a base and therefore ready before the constructor below adds rows.
struct RowsTest : testing::Test, SmallGame {
    std::shared_ptr<Localization::LocalizationService> texts;

    RowsTest() {
        DB::Item item;
        item.ItemId = 1;
        item.AssetType = "efa";
        item.AppLibrary3DAssetId = 120;
        Add(item);
        // Tag 7 is in the table but on no product, so a list that ignored the product's own tags
        // would have three entries instead of two.
        for (int id : {3, 7, 9}) {
            DB::ColorTag tag;
            tag.ColorTagId = id;
            Add(tag);
        }
        DB::Category bikinis;
        bikinis.CategoryId = DB::Category::Bikinis;
        bikinis.UITabGroup = 2;
        Add(bikinis);

        std::string path = folder.File("language.db");
        SQLite::SQLiteConnection words(path);
        // Skips waiting for the disk, which is fine for a file that needn't outlive the test.
        words.Query("pragma synchronous = off");
        // There is deliberately no table for deals, as a later test expects asking for one to
        // throw. The product, colour tag and career tables stay empty, so those lookups find no
        // row.
        words.CreateTable<Localization::GlobalNaming>();
        words.CreateTable<Localization::Product>();
        words.CreateTable<Localization::Popup>();
        words.CreateTable<Localization::ColorTag>();
        words.CreateTable<Localization::Career>();
        // The two tags differ in case alone, so a lookup that ignored case could return the wrong
        // text.
        words.Execute("insert into global_naming values (1, 'Shop', 'Boutique'), (2, 'shop', 'wrong')");
        words.Execute("insert into popup values (5, 'Hello', 'Welcome in.', 'OK')");
        // The service opens the file after the tables are filled, and is also registered globally,
        // where rows without a reference to this fixture can reach it.
        texts = std::make_shared<Localization::LocalizationService>(path);
        ServiceManager::Instance()->LocalizationService = texts;
    }
};
}  // namespace

TEST_F(RowsTest, ProductsFollowTheirLinksOnce) {
    DB::Product product;
    product.ProductId = 42;
    product.ItemId = 1;
    // Written with 9 first, yet 3 is expected first below: the list doesn't keep the order of the
    // string.
    product.ColorTags = "<9><3>";
    // The 120 comes from the linked item, not from the product.
    EXPECT_EQ(product.Thumbnail(), "Images/2x/3DPackages/Asset/120.etc2.pvr");
    EXPECT_EQ(product.Item()->EfaFileName(), "3DPackages/Material/texture_c_hd_pvretc2.0.efa");
    ASSERT_EQ(product.ColorTagList().size(), 2u);
    EXPECT_EQ(product.ColorTagList()[0]->ColorTagId, 3);
    // Compares pointers, not contents: the second call has to hand back the same row object.
    EXPECT_EQ(product.Item(), product.Item());
    product.BrandId = 6;
    EXPECT_EQ(product.Brand(), nullptr);
    DB::Brand brand;
    brand.BrandId = 6;
    Add(brand);
    EXPECT_TRUE(product.Brand());  // what isn't there is asked for again
    EXPECT_TRUE(product.FeatureTagList().empty());

    DB::Product lost;
    lost.ItemId = 5;
    // The text begins with a valid tag, so a reader that stopped after <3> would accept it. The
    // whole string has to be well formed.
    lost.ColorTags = "<3>); drop table product; --";
    EXPECT_THROW(lost.ColorTagList(), engine::FormatError);
    // A pose has no item; its picture is found through the animation id, 8, instead.
    DB::Product pose;
    pose.AssetTypeString = "bodyAnimationType";
    pose.AnimationId = 8;
    EXPECT_EQ(pose.Item(), nullptr);
    EXPECT_EQ(pose.Thumbnail(), "Images/2x/Animation/icon/8.etc2.pvr");
    // Item 5 was never added. A broken link gives null, and a product without a translation gives
    // an empty name; neither throws.
    EXPECT_EQ(lost.Item(), nullptr);
    EXPECT_EQ(lost.LocaleName(), "");

    struct {
        // Three readers of the same word that disagree on purpose: "gem" is coins for a product
        // but gems for a pack, and "Tickets" is known to the tool alone.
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
        // One product object serves the whole loop, so its currency has to be worked out from the
        // current text at each call.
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
    ASSERT_EQ(profile->CareerInfoList.size(), 1u);  // the first look makes a locked record
    auto& info = *profile->CareerInfoList[0];
    EXPECT_EQ(info.Status, CareerStatus::LOCK);
    info.Status = CareerStatus::SUBMITED;
    // By the time it is compared, this moment is no longer in the future, so the wait is over.
    // Moving it an hour ahead turns the answer round with the status unchanged.
    info.ResultDate = DateTime::UtcNow();
    EXPECT_FALSE(career.IsWaitingForResult());
    info.ResultDate = DateTime::UtcNow().AddHours(1);
    EXPECT_TRUE(career.IsWaitingForResult());
    // The array is never closed, and a broken preset has to throw rather than yield the part that
    // could be read.
    career.PresetProductString = "[3, 1";
    EXPECT_THROW(career.PresetProduct(), engine::FormatError);

    DB::ContestGoal first, second;
    first.ContestGoalId = 1;
    first.UnlockLevel = 50;
    second.ContestGoalId = 2;
    second.UnlockLevel = 5;
    second.ChallengeToComplete = 3;
    // A daily challenge alone opens neither goal, although level 5 is exactly what the second asks
    // for.
    profile->JoinedDailyChallengeCount = 1;
    profile->UserLevel = 5;
    EXPECT_FALSE(first.IsUnlocked() || second.IsUnlocked());
    profile->UserLevel = 1;
    // One fashion challenge opens the first goal even at level 1, whatever its UnlockLevel of 50
    // says. The second still waits for its level.
    profile->JoinedFashionChallengeCount = 1;
    EXPECT_TRUE(first.IsUnlocked());
    EXPECT_FALSE(second.IsCurrentGoal());
    profile->UserLevel = 5;
    EXPECT_TRUE(second.IsCurrentGoal());
    // Written through the returned record and read back by the next calls, so ContestGoalInfo must
    // return the stored record, not a copy. A count of 3 meets the 3 required, yet the goal stays
    // current until its reward is taken.
    second.ContestGoalInfo()->ContestCount = 3;
    EXPECT_TRUE(second.IsFulfilled() && second.IsCurrentGoal());
    second.ContestGoalInfo()->IsRewarded = true;
    EXPECT_FALSE(second.IsCurrentGoal());

    DB::Deal deal;
    deal.DealId = 4;
    deal.Price = "$4.99";
    EXPECT_FLOAT_EQ(deal.IAPObject()->Price, 4.99f);
    EXPECT_EQ(deal.IAPObject()->IdString(), "DEAL_4");
    // The price was already read once as 4.99; the new text has to be parsed again, so the earlier
    // result can't be reused.
    deal.Price = "soon";
    EXPECT_THROW(deal.IAPObject(), engine::FormatError);

    auto bikinis = rows.Find<DB::Category>(DB::Category::Bikinis);
    EXPECT_EQ(bikinis->UITabGroupEnum(), DB::CategoryUITabGroupEnum::FASHION);

    // The JSON differs from the fields in letter case and type: needUnique fills NeedUnique, and
    // the text "4" becomes a number. Below, true counts as 1, ColorOrId as 4 and the absent
    // Quantity as 0, which makes 5.
    auto requirements = engine::FromJson<std::vector<DB::ContestRequirement>>(
        R"([{"ContestId": 7, "needUnique": 1, "isaward": true, "ColorOrId": "4"}])");
    ASSERT_TRUE(requirements);
    EXPECT_TRUE(requirements->at(0).NeedUnique);
    EXPECT_EQ(requirements->at(0).isaward + requirements->at(0).ColorOrId + requirements->at(0).Quantity, 5);
}

TEST_F(RowsTest, TextsInThePlayersLanguage) {
    // The local name hides the member, hence the explicit this.
    auto& texts = *this->texts;
    EXPECT_EQ(texts.GlobalNamingText.Shop(), "Boutique");
    EXPECT_EQ(texts.GlobalNamingText.And(), "");
    // The tag is compared as plain text and matches nothing. Pasted into the SQL, its "or" would
    // be true for each row and return a text.
    EXPECT_EQ(texts.GetGlobalNamingByTag("x' or '1'='1"), "");
    EXPECT_EQ(texts.GetProductName(9), "");
    // Callers must handle a missing row differently by kind: a product name comes back empty, a
    // colour tag throws and a career is null.
    EXPECT_THROW(texts.GetColorTagDisplayName(9), engine::InvalidOperationError);
    EXPECT_THROW(texts.GetDeal(1), SQLite::SQLiteException);  // the file lacks the table
    EXPECT_EQ(texts.GetCareerById(1), nullptr);
    DB::Popup popup;
    // The popup isn't given the service; the texts of row 5 reach it through the one registered
    // globally.
    popup.PopupId = 5;
    EXPECT_EQ(popup.Title() + popup.ButtonText(), "HelloOK");
    popup = {};
    EXPECT_EQ(popup.Text(), "");

    using Localization::LocalizationService;
    struct {
        // Stored tags match by exact case: zh-TW is kept, while zh-tw falls back to en just as the
        // unsupported fr does.
        const char *stored, *tag;
    } cases[] = {{"", "en"}, {"zh-TW", "zh-TW"}, {"zh-tw", "en"}, {"fr", "en"}};
    for (auto& one : cases) {
        // The language is looked up again after each change of the preference, so it can't be
        // remembered from the first call.
        ServiceManager::Instance()->UserPreferenceService->SetString("selected_language", one.stored);
        EXPECT_EQ(LocalizationService::SelectedLanguage().Tag, one.tag) << one.stored;
    }
    EXPECT_EQ(LocalizationService::GetLanguageInfo(SystemLanguage::Portuguese).Tag, "en");
    // Comes last because the lookups above need the open file. The same call gave "Boutique"
    // before; afterwards it gives an empty text instead of throwing.
    texts.Close();
    EXPECT_EQ(texts.GlobalNamingText.Shop(), "");
}
