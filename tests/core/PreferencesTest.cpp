/*
 * Checks that stored preferences come back after a restart, after damage to the file and after a
 * full disk. Several tests fill userPref.db through a PreferencesDB of their own, spoil, move or
 * copy the file, and then ask a UserPreferenceService, which finds it through the folder given to
 * ProjectPath. The shared PreferencesDB::Instance() can stay open beyond a single service, so it
 * has to be closed before a test may expect the file to be read afresh. The last test covers how
 * paths are split.
 */
#include <fstream>

#include "core/ProjectPath.h"
#include "core/UserPreferenceService.h"
#include "engine/file/Files.h"
#include "support/FullDisk.h"
#include "support/Testing.h"

using namespace engine;
using Kovrel::Data::PathInfo;
using Kovrel::IO::PreferencesDB;

namespace {

struct Preferences : testing::Test {
    TestFolder folder;
    std::string file = folder.File("userPref.db");
    void SetUp() override { ProjectPath::SetFolders(folder.Path()); }
    // The instance and the folders are shared by the whole process, so both are reset here; an
    // instance left open would carry this test's file into the next one.
    void TearDown() override {
        PreferencesDB::Instance().Close();
        ProjectPath::SetFolders("");
    }
    // Goes through a separate store and closes it, so that the value is in the file before any
    // service opens it.
    void Store(const std::string& key, const std::string& value) {
        PreferencesDB store;
        store.OpenOrCreate(file);
        store.SetString(key, value);
        store.Close();
    }
};

TEST_F(Preferences, EveryKindOfValueSurvivesARestart) {
    {
        UserPreferenceService service;
        service.SetString("UserId", "Zoë \"7\"");
        // Keys differ by case: this must not replace the value of "UserId", which is read back
        // below.
        service.SetString("userid", "another key");
        service.SetInt("int", -12);
        service.SetBool("FeatureLock", true);
        service.SetFloat("float", 1.5f);
        // Adds a fraction of a second, which is not stored: the date reads back with 0
        // milliseconds.
        service.SetDateTime("date", DateTime(2026, 12, 22, 9, 30, 5).Add({1234567}));
        service.SetDateTime("date", std::nullopt);  // keeps the earlier one
        service.SetList<int>("DailyNew", {3, 3, 1});
        service.SetHashtable("map", Kovrel::IO::Hashtable{{"a", 1}, {"b", "two"}});
        // Unlike the date above, an empty text is stored as such: the key then exists, and
        // GetString gives nullopt instead of the caller's default.
        service.SetString("none", std::nullopt);
        service.SetInt("gone", 1);
        service.DeleteKey("gone");
        service.Close();
        // After Close the getters answer with empty values and a write is dropped without an
        // error. The 99 set here must not reach the file, where "int" stays -12.
        EXPECT_EQ(service.GetString("UserId"), "");
        EXPECT_TRUE(service.GetList<int>("DailyNew").empty());
        service.SetInt("int", 99);
    }
    UserPreferenceService service;
    EXPECT_EQ(service.GetString("UserId"), "Zoë \"7\"");
    EXPECT_EQ(service.GetInt("int"), -12);
    EXPECT_TRUE(service.GetBool("FeatureLock"));
    EXPECT_EQ(service.GetFloat("float"), 1.5f);
    EXPECT_EQ(service.GetDateTime("date")->ToText(), "2026-12-22 09:30:05");
    EXPECT_EQ(service.GetDateTime("date")->Split().millisecond, 0);
    EXPECT_EQ(service.GetList<int>("DailyNew"), (std::vector{3, 3, 1}));
    // The same stored list can be read with another element type, its numbers turning into texts.
    EXPECT_EQ(service.GetList<std::string>("DailyNew"), (std::vector<std::string>{"3", "3", "1"}));
    EXPECT_EQ(service.GetHashtable("map")->At("b").ToText(), "two");
    EXPECT_TRUE(service.HasKey("none"));
    EXPECT_EQ(service.GetString("none", "default"), std::nullopt);
    EXPECT_FALSE(service.HasKey("gone"));
    service.DeleteAll();
    EXPECT_FALSE(service.HasKey("UserId"));
}

// The default is for missing keys only. A text that is no number reads as 0 and not as the default
// 7, and just "1" counts as true. Dates differ, as an unreadable one gives the default, and an
// unreadable hashtable gives nullopt even though a default was passed.
TEST_F(Preferences, StoredTextsReadAsTheKindThatIsAskedFor) {
    PreferencesDB store;
    store.OpenOrCreate(file);
    struct Row {
        const char* text;
        int asInt;
        bool asFlag;
        float asFloat;
    };
    // 99999999999 is too large for an int and gives 0, yet it still reads as a float; "1,5" is 1.5
    // as a float but 0 as an int.
    for (auto [text, asInt, asFlag, asFloat] :
         {Row{"abc", 0, false, 0}, Row{"1", 1, true, 1}, Row{"2", 2, false, 2}, Row{"true", 0, false, 0},
          Row{"", 0, false, 0}, Row{"1,5", 0, false, 1.5f},  // written by a phone with a comma
          Row{"99999999999", 0, false, 99999999999.f}}) {
        store.SetString("k", text);
        EXPECT_EQ(store.GetInt("k", 7), asInt) << text;
        EXPECT_EQ(store.GetBool("k"), asFlag) << text;
        EXPECT_EQ(store.GetFloat("k", 7), asFloat) << text;
        EXPECT_EQ(store.GetDateTime("k", DateTime(5)), DateTime(5)) << text;
        EXPECT_EQ(store.GetHashtable("k", Kovrel::IO::Hashtable{}), std::nullopt) << text;
    }
    EXPECT_EQ(store.GetInt("missing", 7), 7);
    EXPECT_EQ(store.GetFloat("missing", 0.1f), 0.1f);
}

// Overwrites pages of the file with rubbish, from the given one on.
void Damage(const std::string& file, int page, int count) {
    // Opening for both reading and writing keeps the existing content; opening for writing alone
    // would empty the file first.
    std::fstream bytes(file, std::ios::in | std::ios::out | std::ios::binary);
    // Pages are counted from 0 and taken to be 4096 bytes long, so page 2 begins at byte 8192.
    bytes.seekp(page * 4096);
    bytes << std::string(size_t(count) * 4096, '\x5a');
}

TEST_F(Preferences, ADamagedFileIsRebuiltFromWhatCanBeRead) {
    {
        PreferencesDB store;
        store.OpenOrCreate(file);
        store.BeginTransaction();
        // The letter follows from the number, key27 holding 200 times 'b', so a value that comes
        // back under the wrong key is noticed. One transaction around the loop spares a commit for
        // each row.
        for (int i = 0; i < 400; ++i) store.SetString("key" + std::to_string(i), std::string(200, char('a' + i % 26)));
        store.EndTransaction();
        store.Close();
    }
    // The two spoiled pages lie a third and two thirds into the file, with sound rows before,
    // between and after them.
    int pages = int(Files::Size(file) / 4096);
    Damage(file, pages / 3, 1);
    Damage(file, pages * 2 / 3, 1);
    std::string damaged = Files::ReadText(file);
    UserPreferenceService service;
    int kept = 0;
    for (int i = 0; i < 400; ++i) {
        std::string value = service.GetString("key" + std::to_string(i));
        // A lost key reads as an empty text. It may be missing, but a key that is there must have
        // its whole value.
        if (value.empty()) continue;
        EXPECT_EQ(value, std::string(200, char('a' + i % 26)));
        ++kept;
    }
    // A page has room for at most 20 values of 200 characters, so two pages full of rows cost
    // about 40 of the 400. The limit allows 49 to be lost.
    EXPECT_GT(kept, 350);
    // Keys from the beginning, the middle and the end show that the rebuilding goes on behind a
    // damaged page.
    for (const char* key : {"key0", "key200", "key399"}) EXPECT_TRUE(service.HasKey(key)) << key;
    // The damaged file is kept byte for byte under another name, while the file used for
    // rebuilding is gone once it has taken the old one's place.
    EXPECT_EQ(Files::ReadText(folder.File("playerPrefs_crash.db")), damaged);
    EXPECT_FALSE(Files::Exists(folder.File("playerPrefs-fix.db")));
    service.SetInt("new", 1);
    EXPECT_EQ(service.GetInt("new"), 1);
}

TEST_F(Preferences, AFileThatLostItsBeginningKeepsTheRest) {
    {
        PreferencesDB store;
        store.OpenOrCreate(file);
        for (int i = 0; i < 100; ++i) store.SetString("key" + std::to_string(i), std::string(200, 'x'));
        store.Close();
    }
    // The first page of an SQLite file holds its header and the schema, so the table can't be
    // found the usual way. The rows lie on later pages, and all 100 are expected back.
    Damage(file, 0, 1);
    UserPreferenceService service;
    for (int i = 0; i < 100; ++i) EXPECT_EQ(service.GetString("key" + std::to_string(i)).size(), 200u) << i;
    service.SetString("key0", "new");
    EXPECT_EQ(service.GetString("key0"), "new");
}

TEST_F(Preferences, RowsOfAnInterruptedRepairDontComeBack) {
    PreferencesDB store;
    store.OpenOrCreate(file);
    store.SetString("deleted since", "old");
    // Plays the leftover of an earlier repair, which still has a row that is deleted from the real
    // file afterwards. A repair that added to this leftover instead of starting anew would bring
    // the row back.
    Files::Copy(file, folder.File("playerPrefs-fix.db"));
    store.BeginTransaction();
    store.DeleteKey("deleted since");
    for (int i = 0; i < 400; ++i) store.SetString("key" + std::to_string(i), std::string(200, 'x'));
    store.EndTransaction();
    store.Close();
    Damage(file, int(Files::Size(file) / 4096) / 2, 1);
    UserPreferenceService service;
    EXPECT_TRUE(service.HasKey("key0"));
    EXPECT_FALSE(service.HasKey("deleted since"));
}

TEST_F(Preferences, ARepairThatWasCutOffBeforeItsLastStepIsFinished) {
    Store("kept", "yes");
    // Only the repaired file exists now, as if the program had ended between removing the old file
    // and renaming the new one. The service has to take it up instead of starting empty.
    Files::Move(file, folder.File("playerPrefs-fix.db"));
    EXPECT_EQ(UserPreferenceService().GetString("kept"), "yes");
}

TEST_F(Preferences, AFullDiskTakesNothing) {
    Store("UserId", "Ab3dE");
    std::string sound = Files::ReadText(file);
    {
        FullDisk disk;
        UserPreferenceService service;
        EXPECT_EQ(service.GetString("UserId"), "Ab3dE");
        service.SetString("UserId", "another");
        // The new value can be read while the service is in use, although it never reaches the
        // disk; closing without room drops it and leaves the file's bytes as they were.
        EXPECT_EQ(service.GetString("UserId"), "another");
        service.Close();
    }
    EXPECT_EQ(Files::ReadText(file), sound);
    {
        UserPreferenceService service;
        EXPECT_EQ(service.GetString("UserId"), "Ab3dE");
        {
            FullDisk disk;
            service.SetString("Worn", "dress");
        }
        // This write also brings "Worn" to the file, which had to wait while the disk was full.
        service.SetString("Language", "en");  // there is room again
    }
    // Forces the next service to read from the file, since the open instance could answer from
    // what it holds in memory.
    PreferencesDB::Instance().Close();
    UserPreferenceService service;
    EXPECT_EQ(service.GetString("UserId") + service.GetString("Language") + service.GetString("Worn"), "Ab3dEendress");
}

TEST_F(Preferences, ADamagedFileComesBackWhenThereIsNoRoomForANewOne) {
    std::string damaged(9000, 'x');
    Files::Write(file, damaged);
    {
        FullDisk disk;
        // There is no room for a replacement, so the service stays closed and the damaged file has
        // to be found under its own name again.
        EXPECT_FALSE(UserPreferenceService().IsOpen());
    }
    EXPECT_EQ(Files::ReadText(file), damaged);
}

TEST_F(Preferences, TheGameGoesOnWithoutAReadableFile) {
    Files::Write(file, std::string_view("this is no database at all, and long enough to be looked at as one"));
    UserPreferenceService service;
    EXPECT_EQ(service.GetString("UserId"), "");
    service.SetString("UserId", "new");
    EXPECT_EQ(service.GetString("UserId"), "new");
    // Even a file without a single readable row is set aside before an empty one takes its place.
    EXPECT_TRUE(Files::Exists(folder.File("playerPrefs_crash.db")));
}

TEST(PathInfo, Parts) {
    PathInfo path("/data/files//User.Pref.DB");
    EXPECT_EQ(path.FileNameWithExt, "User.Pref.DB");
    // The name ends at the first dot, while the extension begins after the last one and is put in
    // lower case: "User.Pref.DB" gives "User" and "db".
    EXPECT_EQ(path.FileNameNoExt, "User");
    EXPECT_EQ(path.Extension, "db");
    EXPECT_EQ(path.Directory, "/data/files//");
    EXPECT_EQ(path.Combine("fix.db"), "/data/files//fix.db");
    // The first step drops the file name and the second "files" with both its slashes. More steps
    // than the path has parts throw.
    EXPECT_EQ(path.StepBack(2), "/data");
    EXPECT_THROW(path.StepBack(9), OutOfRangeError);
    PathInfo none("");
    EXPECT_EQ(none.Type, PathInfo::PathType::Directory);
    EXPECT_EQ(none.Directory, std::nullopt);
}

}  // namespace
