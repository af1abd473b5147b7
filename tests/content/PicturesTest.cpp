/*
 * Builds the app database from the sheets in a temporary folder, reads the rows back table by
 * table, and looks for the drawing behind each picture path that a row gives. So a row added to a
 * sheet without its drawing fails here, with the path in the message.
 */
#include "core/database/TableQuery.h"
#include "data/Career.h"
#include "data/Category.h"
#include "data/ContestGoal.h"
#include "data/Deal.h"
#include "data/Item.h"
#include "data/Level.h"
#include "data/builder/DatabaseManager.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "support/Testing.h"

using namespace Kovrel::KVS::DB;

TEST(Pictures, EveryRowOfTheCatalogueHasItsOwn) {
    TestFolder folder;
    ASSERT_TRUE(DatabaseManager(ProjectFile("content/sheets")).CreateAppDb(folder.File("app.db")));
    SQLite::SQLiteConnection db(folder.File("app.db"));
    auto expect = [](const std::string& path) {
        // For example, Images/2x/a/b.etc2.pvr is looked for as content/pictures/a/b.svg in the
        // project.
        std::string drawing = engine::Replace(path, "Images/2x/", "content/pictures/");
        drawing = ProjectFile(engine::Replace(drawing, ".etc2.pvr", ".svg"));
        EXPECT_TRUE(engine::Files::Exists(drawing)) << path;
    };
    // The first argument only tells the row type; its value isn't used. The others are member
    // functions, each called on every row. An empty table fails, since it would otherwise pass
    // unchecked.
    auto check = [&]<class T>(T, auto... paths) {
        auto rows = SQLite::TableQuery<T>(db).ToList();
        EXPECT_FALSE(rows.empty());
        for (auto& row : rows) (expect(((*row).*paths)()), ...);
    };
    check(Category(), &Category::CategoryImagePath);
    check(MetaCategory(), &MetaCategory::ImagePath);
    check(Brand(), &Brand::BrandImagePath, &Brand::BrandSmallImagePath);
    check(FeatureTag(), &FeatureTag::FeatureTagThumbnail);
    check(Career(), &Career::MoodboardPath, &Career::MoodboardIconPath, &Career::FashionPath);
    check(ContestGoal(), &ContestGoal::ImagePath, &ContestGoal::WellDoneImagePath);
    check(Level(), &Level::ImagePath);
    check(InboxMsg(), &InboxMsg::ImagePath);
    for (auto& pack : SQLite::TableQuery<IAP>(db).ToList()) {
        if (pack->Sku.find("gems") != std::string::npos) expect(pack->ImagePath());  // deals have pictures of their own
    }
    check(Convertion(), &Convertion::ImagePath);
    check(DealTheme(), &DealTheme::ImagePath, &DealTheme::BannerImagePath);
    for (auto& item : SQLite::TableQuery<Item>(db).ToList()) {
        // These items are left out of the check; all others need a drawing for their thumbnail.
        bool photographed = item->IsEfaAsset() || item->JsonType == "lip_color" || item->JsonType == "eye_color";
        if (!photographed) expect(item->Thumbnail());
    }
}
