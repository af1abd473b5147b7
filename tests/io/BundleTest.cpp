#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/run/Threads.h"
#include "io/Archiver.h"
#include "io/BundleInfoDB.h"
#include "io/compression/Gzip.h"
#include "support/Testing.h"

using namespace engine;

TEST(BundleInfoDB, FindsFilesByNameBundleAndTag) {
    TestFolder folder;
    BundleInfoDB& db = BundleInfoDB::Instance();
    EXPECT_THROW(db.GetBundleInfoByFileName("hat.efa"), InvalidOperationError);
    {
        SQLite::SQLiteConnection fill(folder.File("bundles.db"));
        fill.CreateTable<BundleInfo>();
        for (auto [bundle, file, tags] : {std::tuple{"a.bun", "hat.efa", "summer,hat,red"},
                                          {"a.bun", "shoe.efa", "level-1"},
                                          {"b.bun", "o'neil%.efa", "level-10"}}) {
            BundleInfo row{.BundleName = bundle, .FileName = file, .Tags = tags};
            fill.Insert(row);
        }
    }
    db.SetupBundleInfoDb(folder.File("bundles.db"));
    EXPECT_EQ(db.GetBundleInfoByFileName("o'neil%.efa").BundleName, "b.bun");
    EXPECT_EQ(db.GetBundleInfoByFileName("none").BundleInfoId, 0);
    EXPECT_EQ(db.GetBundleInfoByBundleName("a.bun").FileName, "hat.efa");
    EXPECT_EQ(db.GetBundleInfoListByBundleName("a.bun").size(), 2u);
    EXPECT_EQ(db.GetBundleInfosByTags("level-1").size(), 1u);
    EXPECT_EQ(db.GetBundleInfosByTags("hat").size(), 1u);
    EXPECT_EQ(db.GetBundleInfosByTags("%").size(), 0u);
    BundleInfoDB::ByName bundles, files;
    db.GetBundleInfosByNameList({"a.bun", "c.bun", "shoe.efa"}, bundles, files);
    EXPECT_EQ(bundles.size(), 1u);
    EXPECT_EQ(files["shoe.efa"].Tags, "level-1");
    db.CloseConnection();
}

TEST(Archiver, PacksAndUnpacks) {
    TestFolder folder;
    std::string from = folder.File("from"), zip = folder.File("from/all.zip"), to = folder.File("to"), seen;
    Files::Write(from + "/a/b.txt", std::string_view("b"));
    Files::Write(from + "/c.txt", std::string_view("c"));
    Files::CreateFolders(from + "/empty");
    Archiver::Compress(from, zip, false);
    EXPECT_THROW(Archiver::Compress(from, zip, false), IoError);
    EXPECT_THROW(Archiver::Compress(from, folder.File("all.rar"), true), ArgumentError);

    auto unpack = [&](bool overwrite) {
        seen.clear();
        Archiver::Decompress(
            zip, to, overwrite, [&] { seen += "end"; },
            [&](int done, int total) { seen += Format("{0}/{1} ", done, total); });
        EXPECT_EQ(seen, "");
        WaitForPool();
        RunPosted();
        return seen;
    };
    Files::Write(to + "/c.txt", std::string_view("old"));
    EXPECT_EQ(unpack(false), "");  // stops at the old file
    EXPECT_EQ(Files::ReadText(to + "/c.txt"), "old");
    EXPECT_EQ(unpack(true), "1/3 2/3 3/3 end");
    EXPECT_EQ(Files::ReadText(to + "/c.txt"), "c");
    EXPECT_EQ(Files::ReadText(to + "/a/b.txt"), "b");
    EXPECT_TRUE(Files::FolderExists(to + "/empty"));

    Archiver::Compress(from + "/c.txt", folder.File("c.zip"), false);
    EXPECT_EQ(GzipDecompress(Files::ReadBytes(folder.File("c.zip"))), std::vector<uint8_t>{'c'});
}
