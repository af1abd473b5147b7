#include "data/builder/DatabaseManager.h"

#include <fstream>

#include "data/Category.h"
#include "data/GlobalNamingText.h"
#include "data/Ids.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Csv.h"
#include "engine/file/Files.h"
#include "support/Testing.h"

using engine::Format;
using Kovrel::KVS::Localization::LocalizationService;

namespace {
std::string Rows(SQLite::SQLiteConnection& db, const std::string& query) {
    std::string text;
    for (auto& row : db.Query(query)) {
        for (size_t i = 0; i < row.size(); ++i) text += (i ? "," : "") + (row[i].IsNone() ? "-" : row[i].ToText());
        text += ";";
    }
    return text;
}

// A folder with all the sheets that a build asks for, empty but for those of the test. These have few columns: what the
// builder says of it is left out of the warnings.
struct Sheets {
    TestFolder folder;
    std::string errors, warnings;
    engine::Log::Listener listener = [this](const std::string& text, const std::string&, engine::LogType type) {
        if (type == engine::LogType::Error) errors += text + "\n";
        bool column = text.find("there is no column") != std::string::npos;
        if (type == engine::LogType::Warning && !column) warnings += text + "\n";
    };

    Sheets() {
        for (auto& file : engine::Files::List(ProjectFile("content/sheets"))) Write(file, "Import\n");
        engine::Log::AddThreadedListener(listener);
    }
    ~Sheets() { engine::Log::RemoveThreadedListener(listener); }
    void Write(const std::string& file, const std::string& text) { std::ofstream(folder.File(file)) << text; }
    // Below all columns that the game's own sheet has.
    void WriteRows(const std::string& file, const std::string& rows) {
        auto own = engine::CsvReader::Open(ProjectFile("content/sheets/" + file));
        Write(file, engine::Join(own.Headers(), ",") + "\n" + rows);
    }
};
}  // namespace

TEST(ContentBuilder, TakesRowsAsTheSheetsMeanThem) {
    struct Case {
        const char *sheet, *text, *query, *rows, *log;
    } cases[] = {
        {"Brand",
         "Import,BrandId,DisplayName,Order,More\nY,1,Noor,\"1,200\",x,y\ny,2,\"A "
         "\"\"B\"\"\n,C\",\nN,3,No,1\n,4,No,1\n",
         "select * from brand", "Noor,1,1200,0;A \"B\"\n,C,2,0,0;", ""},
        {"Brand", "Import,BrandId\nyes,1\nY ,2\nY,3\n", "select brand_id from brand", "3;",
         "Brand.csv:2: column \"Import\": \"yes\" is neither Y nor N\n"
         "KVS Balancing - Brand.csv:3: column \"Import\": \"Y \" is neither Y nor N\n"},
        {"Brand", "Import,BrandId,DisplayName\nY,#N/A,Lost\n", "select * from brand", "Lost,0,0,0;",
         "KVS Balancing - Brand.csv:2: you may want to check there is #N/A in the balancing"},
        {"Brand", "Import,BrandId,DisplayName\nY,1,Noor\nY,1,Twice\n", "select count(*) from sqlite_master", "0;",
         "KVS Balancing - Brand.csv:3: UNIQUE constraint failed: brand.brand_id"},
        {"Category", "Import,CategoryId,OnlyForYou,MetaCategory\nY,1,1,Fashion\nY,2,-3,Lost\n",
         "select category_id, only_for_you, meta_category_id from category", "1,1,0;2,0,0;", ""},
        {"Category", "Import,CategoryId,CanDressup\nY,1,Y\n", "select count(*) from sqlite_master", "0;",
         "KVS Balancing - Category.csv:2: column \"CanDressup\": ParseInt failed: Y"},
        {"ColorTag", "Import,ColorTagId,DisplayName,RGBCode\nY,1,Orange,FF8000\n",
         "select display_name, red, round(green, 3), blue from color_tag", "Orange,1,0.502,0;", ""},
        {"ColorTag", "Import,ColorTagId,DisplayName,RGBCode\nY,7,Orange,#FF800\n", "select count(*) from sqlite_master",
         "0;", "RGB Code format error: no color ->7"},
        {"FeatureTag", "Import,FeatureTagId,DisplayName\nY,1,Chic\nY,2,Chic\n", "select count(*) from sqlite_master",
         "0;", "the name \"Chic\" is taken already"},
        {"GeneralConfig", "Import,GeneralConfigId,Key,Value\nY,1,DefaultItems,\"[\"\"1\"\",\"\"2\"\"]\"\n",
         "select * from general_config", "1,DefaultItems,[\"1\",\"2\"];", ""},
        {"GeneralConfig", "Import,GeneralConfigId,Key\nY,,Lost\n", "select count(*) from sqlite_master", "0;",
         "column \"GeneralConfigId\": the cell is empty"},
        {"Item", "Import,ItemId,AssetType,JsonType,JsonData\nY,1,json,eye_color,\"{\\r\\:0.5,\\g\\:1}\"\n",
         "select json_data, item_name from item", "{\"r\":0.5,\"g\":1},-;", ""},
        {"Item", "Import,ItemId,AssetType,AppLibrary3dAssetId\nY,1,efa,5\n", "select count(*) from sqlite_master", "0;",
         "Invalid JsonType = "},
        {"Item", "Import,ItemId,AssetType,JsonType\nY,1,efa,none\n", "select count(*) from sqlite_master", "0;",
         "AppLibrary3DAssetId(EfaAssetId) can't be 0 if AssetType = efa"},
        {"Career", "Import,CareerId,ResultTime\nY,1,\nY,2,0.5\nY,3,soon\n", "select career_id, result_time from career",
         "2,0.5;", "career: 1\nKVS Balancing - Career.csv:2: column \"ResultTime\": ParseFloat failed: \ncareer: 3\n"},
        {"Level", "Import,LevelId,TotalXp\nY,1,0\nY,2,much\nY,3,50\n", "select level_id from level", "1;3;",
         "Level: 2\nKVS Balancing - Level.csv:3: column \"TotalXp\": ParseInt failed: much\n"},
        {"Popup", "Import,PopupId,Tag\nY,1,Voted\n", "select * from popup", "1,Popup_Voted;", ""},
        {"DealTheme", "Import,DealThemeId,StartDay,EndDay\nY,1,2026-02-01,03/01/2026 10:30\n",
         "select start_day, end_day, duration from deal_theme", "2026-02-01 00:00:00,2026-03-01 10:30:00,0;", ""},
        {"ContestGoal", "Import,ContestGoalId\nY,1\nY,2\n", "select contest_goal_id from contest_goal", "1;2;",
         "product id: 0 already in deal: 2"},
    };
    for (const Case& one : cases) {
        Sheets sheets;
        sheets.Write(Format("KVS Balancing - {0}.csv", one.sheet), one.text);
        DatabaseManager manager(sheets.folder.Path().string());
        std::string path = sheets.folder.File("app.db");
        bool whole = manager.CreateAppDb(path);
        SQLite::SQLiteConnection db(path);
        EXPECT_EQ(Rows(db, one.query), one.rows) << one.text;
        EXPECT_EQ(whole, sheets.errors.empty()) << one.text;
        EXPECT_EQ(manager.Problems().empty(), whole);
        EXPECT_NE((sheets.errors + sheets.warnings).find(one.log), std::string::npos)
            << one.text << sheets.errors << sheets.warnings;
    }
}

TEST(ContentBuilder, ProductsTakeWhatOtherSheetsSayOfThem) {
    Sheets sheets;
    sheets.Write("KVS Balancing - ColorTag.csv",
                 "Import,ColorTagId,DisplayName,RGBCode\nY,3,Red,FF0000\nY,7,Blue,0000FF\n");
    sheets.Write("KVS Balancing - FeatureTag.csv", "Import,FeatureTagId,DisplayName\nY,4,Chic\n");
    sheets.Write("KVS Balancing - MetaCat.csv", "Import,MetaCategoryId,DisplayName\nY,1,Fashion\n");
    sheets.Write("KVS Balancing - Category.csv", "Import,CategoryId,MetaCategory\nY,1,Fashion\nY,14,\n");
    sheets.Write("KVS Balancing - AppLibrary3dTextureLayer.csv",
                 "Import,AppLibrary3dTextureId,AppLibrary3dLayerId\nY,1,5\nY,1,6\n");
    sheets.Write("KVS Balancing - AppLibrary3dTemplateLayer.csv",
                 "Import,AppLibrary3dTemplateId,AppLibrary3dLayerId\nY,1,8\nY,1,9\n");
    sheets.Write("KVS Balancing - AppLibrary3dLayerList.csv",
                 "Import,AppLibrary3dLayerId,RenderQueue\nY,5,50\nY,8,70\nY,8,80\n");
    sheets.Write(
        "KVS Balancing - Item.csv",
        "Import,ItemId,CategoryId,AssetType,JsonType,AppLibrary3dAssetId,AppLibrary3dTextureId,AppLibrary3dTemplateId\n"
        "Y,1,1,efa,none,1,1,1\nY,2,1,efa,none,1,2,1\nY,3,14,efa,none,1,2,2\n");
    sheets.Write("KVS Balancing - Contest.csv", "Import,ContestId,RewardProductID\nY,1,3\nY,2,\n");
    sheets.Write("KVS Balancing - DealContent.csv", "Import,DealContentId,DealId,ProductId\nY,1,8,1\nY,2,9,1\n");
    sheets.Write("KVS Balancing - ContestGoal.csv", "Import,ContestGoalId,RewardProduct\nY,1,1\n");
    sheets.Write("KVS Balancing - Product.csv",
                 "Import,ProductId,ItemId,CategoryId,CurrencyTypeString,GemCost,CoinCost,Beauty,Color1,Color2,Color3,"
                 "Feature1,Feature7\n"
                 "Y,1,1,1,Gems,5,100,35%,,Red,Blue,Chic,Lost\n"
                 "Y,2,1,1,gem,5,100,,Green,,,,\n"
                 "Y,3,3,14,gem,5,100,,,,,,\n"
                 "Y,4,9,14,,5,100,#N/A,,,,,\n"
                 "Y,4,9,19,,5,100,,,,,,\n");
    DatabaseManager manager(sheets.folder.Path().string());
    EXPECT_FALSE(manager.CreateAppDb(sheets.folder.File("app.db")));
    SQLite::SQLiteConnection db(sheets.folder.File("app.db"));
    EXPECT_EQ(Rows(db,
                   "select product_id, meta_category_id, amount, beauty, color_tags, feature_tags, usage, deal_id, "
                   "asset_type_string from product"),
              "1,1,5,35,<3><7>,<4>,<deal_product><goal_product>,8,efaType;"
              "3,0,100,0,-,-,<contest_award>,0,efaType;"
              "4,0,0,0,-,-,-,0,-;");
    EXPECT_EQ(Rows(db, "select item_id, render_queue, conflict_layer_id_1, conflict_layer_id_2 from item"),
              "1,80,5,6;2,80,8,9;3,0,0,0;");
    EXPECT_EQ(sheets.warnings,
              "Cat: 14 have no render queue. Please check\n"
              "KVS Balancing - Product.csv:5: you may want to check there is #N/A in the balancing\n");
    EXPECT_NE(sheets.errors.find("Product import have exception ProductId:2\nKVS Balancing - Product.csv:3: column "
                                 "\"Color1\": ProductId: 2 - ColorTag does not exist: Green\n"),
              std::string::npos)
        << sheets.errors;
    EXPECT_EQ(manager.Problems().size(),
              3u);  // the contest without a product, the unknown colour, the second product 4
}

// One empty cell, and she pays for nothing or takes a dress home for free.
TEST(ContentBuilder, WhatPlayersPayForHasAPriceAndGivesThemSomething) {
    Sheets sheets;
    sheets.WriteRows("KVS Balancing - IAP.csv",
                     "Y,1,2,$0.99,20,Gems,,gems.20,\n"
                     "Y,2,2,$4.99,,Gems,,gems.115,\n"
                     "Y,3,2,,240,Gems,,gems.240,\n"
                     "Y,4,2,$9.99,625,,,gems.20,\n"
                     "Y,5,3,$1.99,0,,,deal.1,\nY,6,3,$1.99,0,,,deal.2,\nY,7,3,$1.99,0,,,,\n");
    sheets.WriteRows("KVS Balancing - Conversion.csv", "Y,1,Gems,10,Coins,1000,\nY,2,Gems,,Coins,,\n");
    sheets.WriteRows("KVS Balancing - Deal.csv",
                     "Y,1,1,1,2,$1.99,deal.1,1\nY,2,1,1,2,$-1.99,deal.2,2\nY,3,1,1,2,$1.99,,3\n"
                     "Y,4,1,1,2,$1.99,gems.20,4\nY,5,1,1,2,$1.99,deal.1,5\n");
    sheets.Write("KVS Balancing - Product.csv",
                 "Import,ProductId,CurrencyTypeString,GemCost,CoinCost,DiscountedCost\n"
                 "Y,1,Coins,,500,400\nY,2,Coins,5,,\nY,3,Gems,-5,500,\nY,4,,,,\nY,5,Coins,,500,\nY,6,Coins,,500,501\n");
    DatabaseManager manager(sheets.folder.Path().string());
    EXPECT_FALSE(manager.CreateAppDb(sheets.folder.File("app.db")));
    std::string found;
    for (auto& problem : manager.Problems()) found += problem.substr(0, problem.find("\": ")) + "\n";
    EXPECT_EQ(
        engine::Replace(engine::Replace(found, "KVS Balancing - ", ""), ": column \"", " "),
        "IAP.csv:3 Gain\nIAP.csv:4 Cost\nIAP.csv:5 Currency\nIAP.csv:5 Sku\nIAP.csv:8 Sku\n"
        "Conversion.csv:3 SourceAmount\nConversion.csv:3 TargetAmount\n"
        "Deal.csv:3 Price\nDeal.csv:4 Sku\nDeal.csv:5 Sku\nDeal.csv:6 Sku\n"
        "Product.csv:3 CoinCost\nProduct.csv:4 GemCost\nProduct.csv:6 DiscountedCost\nProduct.csv:7 DiscountedCost\n");
}

TEST(ContentBuilder, CellsWithSeveralParts) {
    using Kovrel::CSVImporters::CsvImporter;
    EXPECT_EQ(CsvImporter::ParseVector3("1, -2.5,3e1"), engine::Vec3(1, -2.5f, 30));
    EXPECT_THROW(CsvImporter::ParseVector3("1,2"), engine::FormatError);
    EXPECT_EQ(CsvImporter::ParseBundleName("Project/AssetBundles/shoes/red/heel"), "shoes.heel");
    EXPECT_THROW(CsvImporter::ParseBundleName("Project/AssetBundles/shoes"), engine::FormatError);
}

TEST(ContentBuilder, LanguagesTakeTheirOwnColumns) {
    Sheets sheets;
    sheets.Write("KVS Localization - GlobalNaming.csv",
                 "Import,GlobalNamingId,Tag,Text-en,Text-zh-TW\nY,1,Daily Reward,Reward,獎勵\n");
    sheets.Write("KVS Localization - Popup.csv",
                 "Import,PopupId,Title-en,Title-zh-TW,ButtonText-en,ButtonText--zh-TW\nY,1,Hi,你好,OK,好\n");
    sheets.Write("KVS Localization - InboxMsg.csv",
                 "Import,InboxID,Title-en,Title-zh-TW,ButtonText-zh-TW\nY,3,Hi,你好,好\n");
    sheets.Write("KVS Localization - Level.csv", "Import,LevelId,LevelUpMessage-en\nY,#N/A,a\nY,#N/A,b\nY,2,c\n");
    sheets.Write("KVS Localization - Product.csv", "Import,ProductId,Name-en\nY,one,a\nY,2,b\n");
    sheets.Write("KVS Localization - CareerRequirement.csv", "Import,CareerRequirementId\nY,first\n");
    struct {
        int language;
        const char *texts, *popups, *inbox;
    } cases[] = {
        {10, "1,DailyReward,Reward;", "1,Hi,-,OK;", "3,Hi,-,-;"},
        {41, "1,DailyReward,獎勵;", "1,你好,-,好;", "3,你好,-,好;"},
        {99, "1,DailyReward,-;", "1,-,-,-;", "3,-,-,-;"},
    };
    DatabaseManager manager(sheets.folder.Path().string());
    for (auto& one : cases) {
        std::string path = sheets.folder.File(Format("{0}/language.db", one.language));
        EXPECT_FALSE(manager.CreateLocalizationDb(path, {SystemLanguage(one.language), "", ""}));
        SQLite::SQLiteConnection db(path);
        EXPECT_EQ(Rows(db, "select * from global_naming"), one.texts);
        EXPECT_EQ(Rows(db, "select * from popup"), one.popups);
        EXPECT_EQ(Rows(db, "select * from inbox_msg"), one.inbox);
        EXPECT_EQ(Rows(db, "select level_id from level"), "0;2;");
        EXPECT_EQ(Rows(db, "select product_id from product"), "2;");
    }
    EXPECT_NE(sheets.errors.find("Level: 0\n"), std::string::npos);
    EXPECT_NE(sheets.errors.find("CareerRequirement id: first\n"), std::string::npos);

    sheets.Write("KVS Localization - Brand.csv", "Import,BrandId,DisplayName-en\nY,one,a\n");
    EXPECT_FALSE(manager.CreateLocalizationDb(sheets.folder.File("en.db"), LocalizationService::SupportLanguages()[0]));
    SQLite::SQLiteConnection db(sheets.folder.File("en.db"));
    EXPECT_EQ(Rows(db, "select count(*) from sqlite_master"), "0;");
}

TEST(ContentBuilder, ATableCanBeWrittenOutAndReadBack) {
    using DB::Brand;
    TestFolder folder;
    auto from = DatabaseManager::CreateConnection(folder.File("from.db")),
         to = DatabaseManager::CreateConnection(folder.File("to.db"));
    DatabaseManager manager(folder.Path().string());
    from->CreateTable<Brand>();
    to->CreateTable<Brand>();
    EXPECT_TRUE(manager.ExportQuery(SQLite::TableMapping::Of<Brand>(), *from).empty());
    from->RunInTransaction([&] {
        Brand brand;
        for (brand.BrandId = 1; brand.BrandId <= 1001; ++brand.BrandId) {
            brand.Order = brand.BrandId % 7;
            brand.DisplayName = Format("Pip's No. {0}, \"{1}\"", brand.BrandId, brand.Order);
            from->Insert(brand);
        }
    });
    auto& statements = manager.ExportQuery(SQLite::TableMapping::Of<Brand>(), *from);
    std::vector<int> rows;
    for (auto& statement : statements) rows.push_back(to->Execute(statement));
    EXPECT_EQ(rows, (std::vector{500, 500, 1}));
    EXPECT_EQ(Rows(*to, "select * from brand"), Rows(*from, "select * from brand"));
}

TEST(ContentBuilder, TheSheetSaysWhatTheAppBringsAlong) {
    TestFolder folder;
    DatabaseManager manager(ProjectFile("content/sheets"));
    ASSERT_TRUE(manager.CreateAppDb(folder.File("app.db")));
    Sheets sheets;
    sheets.Write(
        "KVS Balancing - InitialBundle.csv",
        "Import,InitialBundleId,Table,PrimaryKey,Tag\nY,1,Product,1,\"thumbnail, efa\"\nY,2,product,7,thumbnail\n"
        "Y,3,product,5,\"efa,thumbnail\"\nN,4,product,9,efa\nY,5,category,1,thumbnail\nY,6,brand,2,thumbnail\n"
        "Y,7,feature,3,thumbnail\nY,8,file,,\"Avatar,Images/2x/Others\"\nY,9,brand,2,efa\n");
    std::string files;
    for (auto& entry : DatabaseManager(sheets.folder.Path().string()).GetInitialBundleList(folder.File("app.db"))) {
        files += engine::Join(entry.FilePath, " ") + "\n";
    }
    EXPECT_EQ(files,
              "Images/2x/3DPackages/Asset/1.etc2.pvr 3DPackages/Material/texture_c_hd_pvretc2.1.efa\n"
              "Images/2x/3DPackages/Json/7.etc2.pvr\n"
              "3DPackages/Animation/animation.1.efa Images/2x/Animation/icon/1.etc2.pvr\n"
              "Images/2x/Category/dresses.etc2.pvr\nImages/2x/Brand/2.etc2.pvr\n"
              "Images/2x/FeatureTag/icon/3.etc2.pvr\nAvatar Images/2x/Others\n\n");
    EXPECT_EQ(sheets.warnings, "Path not defined: table:brand, tag:efa, id:2\n");
    sheets.Write("KVS Balancing - InitialBundle.csv", "Import,Table,PrimaryKey,Tag\nY,product,9999,efa\n");
    EXPECT_THROW(DatabaseManager(sheets.folder.Path().string()).GetInitialBundleList(folder.File("app.db")),
                 engine::FormatError);
}

// Publishers take what the program leaves behind.
TEST(ContentBuilder, BadSheetsReplaceNothing) {
    Sheets sheets;
    std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "build-content";
    std::string out = sheets.folder.File("out"), said = sheets.folder.File("said.txt"), app = out + "/appdb/7/app.db";
    auto build = [&] {
        std::string command =
            Format("'{0}' '{1}' '{2}' --version 7 >'{3}' 2>&1", program, sheets.folder.Path().string(), out, said);
        return std::system(command.c_str());
    };
    auto brands = [&] {
        SQLite::SQLiteConnection db(app);
        return Rows(db, "select display_name from brand");
    };
    const std::string catalogue = "KVS Balancing - Brand.csv", texts = "KVS Localization - Brand.csv";
    sheets.WriteRows(catalogue, "Y,Noor,1\n");
    EXPECT_EQ(build(), 0) << engine::Files::ReadText(said);
    EXPECT_EQ(brands(), "Noor;");
    sheets.WriteRows(catalogue, "Y,Vela,1\nY,Lost,x\n");
    EXPECT_NE(build(), 0);
    EXPECT_TRUE(engine::Files::ReadText(said).starts_with(
        "KVS Balancing - Brand.csv:3: column \"BrandId\": ParseInt failed: x\nNo database was replaced.\n"))
        << engine::Files::ReadText(said);
    EXPECT_EQ(brands(), "Noor;");

    // A misspelt name would empty a column. That is said once, not for each row.
    sheets.Write(catalogue, "Import,Displayname,BrandId,Order,ItemContentType\nY,Vela,1\nY,Ora,2\n");
    EXPECT_NE(build(), 0);
    EXPECT_EQ(engine::Files::ReadText(said),
              "KVS Balancing - Brand.csv: there is no column \"DisplayName\"\nNo database was replaced.\n");
    EXPECT_EQ(brands(), "Noor;");

    // The catalogue alone would be fine.
    sheets.WriteRows(catalogue, "Y,Ora,1\n");
    sheets.Write(texts, "import,BrandId,DisplayName-en\nY,1,Ora\n");
    EXPECT_NE(build(), 0);
    EXPECT_NE(engine::Files::ReadText(said).find("Brand.csv: there is no column \"Import\""), std::string::npos);
    EXPECT_EQ(brands(), "Noor;");
    sheets.WriteRows(texts, "Y,1,Ora,歐拉\n");
    EXPECT_EQ(build(), 0) << engine::Files::ReadText(said);
    EXPECT_EQ(brands(), "Ora;");
}

TEST(ContentBuilder, WhatPlayersHaveStaysInTheCatalogue) {
    Sheets sheets;
    std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "build-content";
    std::string out = sheets.folder.File("out"), said = sheets.folder.File("said.txt");
    auto build = [&](int version, std::set<int> products, int career, int deal) {
        std::string rows;
        for (int id : products) rows += Format("Y,{0},Piece {0}\n", id);
        sheets.WriteRows("KVS Balancing - Product.csv", rows);
        sheets.WriteRows("KVS Balancing - Career.csv", Format("Y,{0},,,,,,,1\n", career));
        sheets.WriteRows("KVS Balancing - IAP.csv", "Y,1,3,$1.99,,,,deal\n");
        sheets.WriteRows("KVS Balancing - Deal.csv", Format("Y,{0},,,,$1.99,deal\n", deal));
        std::string command = Format("'{0}' '{1}' '{2}' --version {3} >'{4}' 2>&1", program,
                                     sheets.folder.Path().string(), out, version, said);
        return std::system(command.c_str()) == 0;
    };
    EXPECT_TRUE(build(9, {1, 2, 3}, 5, 7)) << engine::Files::ReadText(said);
    EXPECT_TRUE(build(9, {1, 2}, 5, 7)) << "nobody has seen this version yet";
    EXPECT_FALSE(build(10, {2, 3}, 6, 8));
    for (const char* lost : {"product 1 is gone", "career 5 is gone", "deal 7 is gone"}) {
        EXPECT_NE(engine::Files::ReadText(said).find(lost), std::string::npos) << lost;
    }
    EXPECT_FALSE(engine::Files::Exists(out + "/appdb/10/app.db"));
    EXPECT_TRUE(build(10, {1, 2, 3}, 5, 7)) << engine::Files::ReadText(said);
}

namespace {
// Published files are read by games that are already out: a table or column may be added, never renamed.
// t text, f float, d date, all others whole numbers; * the key, ^ indexed.
const char* const CatalogueTables =
    "brand: display_name:t, brand_id*, order, item_content_type\n"
    "category: category_id*, parent_category_id^, sprite_name:t, display_name:t, order, unlock_level, "
    "only_for_you, can_dressup, meta_category_id, dressup_unlock_level, ui_tab_group\n"
    "item: item_id*, item_name:t, category_id^, asset_type:t^, json_data:t, json_type:t^, "
    "app_library_json_asset_id, app_library_3d_asset_id, app_library_3d_texture_id, "
    "app_library_3d_template_id, meta_category_id^, color_tag_id_1, color_tag_id_2, color_tag_id_3, "
    "feature_tag_id_1, feature_tag_id_2, feature_tag_id_3, feature_tag_id_4, feature_tag_id_5, "
    "feature_tag_id_6, render_queue, conflict_layer_id_1, conflict_layer_id_2, conflict_layer_id_3, "
    "conflict_layer_id_4, is_award_item, is_limited_brand_item, brand_id^, collection_id^, deal_id^, "
    "parent_category_id^, item_type:t\n"
    "product: name:t, product_id*, is_hidden, item_id, animation_id, deal_id, category_id, "
    "meta_category_id, category_name:t, expiry:d, release_date:d, season:t, currency_type_string:t, "
    "brand_name:t, brand_id, amount, tattoo_u_i_label:t, color_tags:t, feature_tags:t, asset_type_string:t, "
    "sorting_order, discounted_cost, discount_percent:t, usage:t, beauty, unlock_level\n"
    "general_config: general_config_id*, key:t, value:t\n"
    "meta_category: meta_category_id*, display_name:t, sprite_name:t\n"
    "color_tag: color_tag_id*, display_name:t, red:f, green:f, blue:f\n"
    "feature_tag: feature_tag_id*, display_name:t\n"
    "app_library3d_layer_conflicts: app_library3d_layer_conflict_id*, app_library3d_layer1_id, "
    "app_library3d_layer2_id\n"
    "animation: animation_id*, asset_library_animation_id, animation_name:t\n"
    "iap: iap_id*, type, cost:t, gain, currency:t, description:t, sku:t, highlight:t\n"
    "convertion: convertion_id*, source_type:t, source_amount, target_type:t, target_amount, u_s_d:t\n"
    "career: career_id*, reward_product_id, optional_zoom_level, optional_rotate_angle, req_ticket, "
    "preset_category:t, preset_product:t, result_time:f\n"
    "career_hint: career_hint_id*, career_id, order, currency_type:t, cost\n"
    "popup: popup_id*, tag:t\n"
    "career_requirement: career_requirement_id*, career_id, require_index, description:t, quantity, "
    "season:t, isaward, season_id, brand_id, brand_or_id, meta_id, meta_or_id, cat_sub_id, cat_sub_or_id, "
    "product_id, product_or_id, color_id, color_or_id, feature_id, feature_or_id\n"
    "career_condition: career_condition_id*, career_id, category_id, tag_id, color_id, score\n"
    "deal_theme: deal_theme_id*, start_day:d, end_day:d, duration, gem, cash, ticket, hours_since_install\n"
    "deal: deal_id*, deal_theme_id, preview_product_id, item_count, price:t, sku:t, order\n"
    "deal_content: deal_content_id*, deal_id, product_id\n"
    "inbox_msg: inbox_msg_id*, tag:t, coin, gem, ticket, has_image, auto_show, keep_in_inbox\n"
    "level: level_id*, total_xp, require_xp, reward_ticket, reward_gem, reward_coin\n"
    "contest_goal: contest_goal_id*, reward_coin, reward_gem, reward_ticket, reward_product, "
    "challenge_to_complete, unlock_level\n";
const char* const LanguageTables =
    "product: product_id*, name:t\n"
    "brand: brand_id*, display_name:t\n"
    "category: category_id*, display_name:t\n"
    "color_tag: color_tag_id*, display_name:t\n"
    "feature_tag: feature_tag_id*, display_name:t\n"
    "global_naming: global_naming_id*, tag:t, text:t\n"
    "career: career_id*, title:t, description:t, short_description:t\n"
    "career_hint: career_hint_id*, hint_message:t\n"
    "career_requirement: career_requirement_id*, description:t\n"
    "popup: popup_id*, title:t, text:t, button_text:t\n"
    "deal_theme: deal_theme_id*, title:t\n"
    "deal: deal_id*, title:t\n"
    "inbox_msg: inbox_id*, title:t, text:t, button_text:t\n"
    "meta_category: meta_category_id*, display_name:t\n"
    "level: level_id*, level_up_message:t\n"
    "contest_goal: contest_goal_id*, title:t, reward_text:t, description:t\n";

std::string TablesOf(const std::string& path) {
    SQLite::SQLiteConnection db(path);
    std::string text;
    for (auto& table : db.Query("select name from sqlite_master where type = 'table'")) {
        std::string name = table[0].ToText(), columns;
        for (auto& column : db.Query("select name, type, pk from pragma_table_info(?)", {name})) {
            std::string columnName = column[0].ToText(), type = column[1].ToText();
            columns += (columns.empty() ? "" : ", ") + columnName;
            if (type != "INTEGER")
                columns += type == "varchar(140)" ? ":t" : type == "float" ? ":f" : type == "datetime" ? ":d" : type;
            if (column[2].ToInt()) columns += "*";
            if (!db.Query("select 1 from sqlite_master where type = 'index' and name = ?", {name + "_" + columnName})
                     .empty())
                columns += "^";
        }
        text += name + ": " + columns + "\n";
    }
    return text;
}
}  // namespace

TEST(ContentBuilder, FilesHaveTheAgreedTables) {
    Sheets sheets;
    DatabaseManager manager(sheets.folder.Path().string());
    EXPECT_TRUE(manager.CreateAppDb(sheets.folder.File("app.db")));
    EXPECT_EQ(TablesOf(sheets.folder.File("app.db")), CatalogueTables);
    EXPECT_TRUE(manager.CreateLocalizationDb(sheets.folder.File("en.db"), LocalizationService::SupportLanguages()[0]));
    EXPECT_EQ(TablesOf(sheets.folder.File("en.db")), LanguageTables);
}

namespace {
// Everything that one column says is the id of a row elsewhere. "marks" and "json" are lists of ids in one text.
struct Link {
    const char *table, *column, *target, *form = "id";
};
const Link Links[] = {
    {"category", "meta_category_id", "meta_category"},
    {"category", "parent_category_id", "category"},
    {"item", "category_id", "category"},
    {"product", "item_id", "item"},
    {"product", "animation_id", "animation"},
    {"product", "deal_id", "deal"},
    {"product", "category_id", "category"},
    {"product", "meta_category_id", "meta_category"},
    {"product", "brand_id", "brand"},
    {"product", "color_tags", "color_tag", "marks"},
    {"product", "feature_tags", "feature_tag", "marks"},
    {"career", "reward_product_id", "product"},
    {"career", "preset_category", "category", "json"},
    {"career", "preset_product", "product", "json"},
    {"career_hint", "career_id", "career"},
    {"career_condition", "career_id", "career"},
    {"career_condition", "category_id", "category"},
    {"career_condition", "tag_id", "feature_tag"},
    {"career_condition", "color_id", "color_tag"},
    {"career_requirement", "career_id", "career"},
    {"career_requirement", "brand_id", "brand"},
    {"career_requirement", "brand_or_id", "brand"},
    {"career_requirement", "meta_id", "meta_category"},
    {"career_requirement", "meta_or_id", "meta_category"},
    {"career_requirement", "cat_sub_id", "category"},
    {"career_requirement", "cat_sub_or_id", "category"},
    {"career_requirement", "product_id", "product"},
    {"career_requirement", "product_or_id", "product"},
    {"career_requirement", "color_id", "color_tag"},
    {"career_requirement", "color_or_id", "color_tag"},
    {"career_requirement", "feature_id", "feature_tag"},
    {"career_requirement", "feature_or_id", "feature_tag"},
    {"deal", "deal_theme_id", "deal_theme"},
    {"deal", "preview_product_id", "product"},
    {"deal_content", "deal_id", "deal"},
    {"deal_content", "product_id", "product"},
    {"contest_goal", "reward_product", "product"},
    {"general_config where key in ('DefaultItems', 'PresetItems')", "value", "product", "json"},
};

// What the databases don't hold: the contest server, the packer and the asset maker read these sheets themselves.
struct SheetLink {
    const char *sheet, *column, *targetSheet, *targetColumn;
};
const SheetLink SheetLinks[] = {
    {"Contest", "RewardProductID", "Product", "ProductId"},
    {"ContestRequirement", "ContestId", "Contest", "ContestId"},
    {"ContestRequirement", "Brand", "Brand", "BrandId"},
    {"ContestRequirement", "BrandOR", "Brand", "BrandId"},
    {"ContestRequirement", "Meta", "MetaCat", "MetaCategoryId"},
    {"ContestRequirement", "MetaOR", "MetaCat", "MetaCategoryId"},
    {"ContestRequirement", "CatSub", "Category", "CategoryId"},
    {"ContestRequirement", "CatSubOR", "Category", "CategoryId"},
    {"ContestRequirement", "Product", "Product", "ProductId"},
    {"ContestRequirement", "ProductOR", "Product", "ProductId"},
    {"ContestRequirement", "Color", "ColorTag", "ColorTagId"},
    {"ContestRequirement", "ColorOR", "ColorTag", "ColorTagId"},
    {"ContestRequirement", "Feature", "FeatureTag", "FeatureTagId"},
    {"ContestRequirement", "FeatureOR", "FeatureTag", "FeatureTagId"},
    {"AppLibrary3dTextureLayer", "AppLibrary3dLayerId", "AppLibrary3dLayerList", "AppLibrary3dLayerId"},
    {"AppLibrary3dTemplateLayer", "AppLibrary3dLayerId", "AppLibrary3dLayerList", "AppLibrary3dLayerId"},
    {"AppLibrary3dLayerConflicts", "AppLibrary3dLayer1Id", "AppLibrary3dLayerList", "AppLibrary3dLayerId"},
    {"AppLibrary3dLayerConflicts", "AppLibrary3dLayer2Id", "AppLibrary3dLayerList", "AppLibrary3dLayerId"},
    {"Item", "AppLibrary3dTemplateId", "AppLibrary3dTemplateLayer", "AppLibrary3dTemplateId"},
};
std::set<std::string> Column(const std::string& sheet, const std::string& column) {
    auto reader = engine::CsvReader::Open(ProjectFile("content/sheets/KVS Balancing - " + sheet + ".csv"));
    EXPECT_TRUE(std::ranges::count(reader.Headers(), column)) << sheet << "." << column;
    std::set<std::string> found;
    while (reader.Next()) {
        if (reader.Cell("Import") == "Y") found.insert(reader.Cell(column).value_or("0"));
    }
    return found;
}
}  // namespace

TEST(ContentBuilder, DemoSheetsFitTogether) {
    for (const SheetLink& link : SheetLinks) {
        std::set<std::string> known = Column(link.targetSheet, link.targetColumn);
        for (auto& id : Column(link.sheet, link.column)) {
            EXPECT_TRUE(id == "0" || known.contains(id)) << link.sheet << "." << link.column << " names " << id;
        }
    }
}

// The catalogue that players see first: nothing in it may point to nothing, in any language.
TEST(ContentBuilder, DemoCatalogueIsWhole) {
    TestFolder folder;
    DatabaseManager manager(ProjectFile("content/sheets"));
    EXPECT_TRUE(manager.CreateAppDb(folder.File("app.db")));
    SQLite::SQLiteConnection db(folder.File("app.db"));
    auto ids = [&](const std::string& table) {
        std::set<int64_t> found;
        for (auto& row : db.Query("select rowid from " + table)) found.insert(row[0].ToInt());
        return found;
    };
    for (const Link& link : Links) {
        std::set<int64_t> known = ids(link.target);
        for (auto& row : db.Query(Format("select {0} from {1}", link.column, link.table))) {
            std::vector<int> named = {int(row[0].ToInt())};
            if (std::string_view(link.form) == "marks") named = ParseMarks(row[0].ToText());
            if (std::string_view(link.form) == "json") named = ParseIdArray(row[0].ToText());
            for (int id : named) {
                EXPECT_TRUE(id == 0 || known.contains(id)) << link.table << "." << link.column << " names " << id;
            }
        }
    }
    // Wearing a product needs an item, or an animation for poses and expressions.
    EXPECT_EQ(Rows(db,
                   "select product_id from product where case when category_id in (19, 74) then animation_id else "
                   "item_id end = 0"),
              "");
    // The random order of product lists draws ids up to the number of rows.
    EXPECT_EQ(Rows(db, "select max(product_id) = count(*), count(*) >= 200 from product"), "1,1;");

    std::map<std::string_view, std::multiset<char>> places;  // the numbers of {0}, {1} in a text, by its tag
    for (auto& language : LocalizationService::SupportLanguages()) {
        std::string path = folder.File(language.Tag + "/language.db");
        EXPECT_TRUE(manager.CreateLocalizationDb(path, language));
        LocalizationService texts(path);
        for (auto tag : GlobalNamingText::Tags()) {
            std::string text = texts.GetGlobalNamingByTag(tag);
            EXPECT_NE(text, "") << tag;
            std::multiset<char> numbers;
            for (size_t at = 0; (at = text.find('{', at)) != std::string::npos;) numbers.insert(text[++at]);
            EXPECT_EQ(places.emplace(tag, numbers).first->second, numbers) << language.Tag << " " << tag;
        }
        db.Execute("attach ? as texts", path);
        for (auto& table :
             db.Query("select name from texts.sqlite_master where type = 'table' and name != 'global_naming'")) {
            std::string name = table[0].ToText();
            for (auto& column : db.Query(Format("pragma texts.table_info({0})", name))) {
                EXPECT_EQ(
                    Rows(db, Format("select rowid from main.{0} where not exists (select 1 from texts.{0} as t where "
                                    "t.rowid = main.{0}.rowid and t.{1} is not null)",
                                    name, column[1].ToText())),
                    "")
                    << language.Tag << " " << name << "." << column[1].ToText();
            }
        }
        db.Execute("detach texts");
    }
}
