/*
 * Checks the SQLite layer against real files: mapping described types to tables, transactions and
 * savepoints, queries built in code, and what happens with locked, full, damaged or unsuitable
 * files. The Describe methods tell the connection which members are columns, and all reading and
 * writing of rows follows them. Most tests share the fixture's connection, and some open a second
 * one on the same file to see what others would see. Errors are compared as texts, which FailureOf
 * makes of the result's name and the message.
 */
#include "core/database/SQLite.h"

#include <sys/stat.h>

#include <fstream>
#include <thread>

#include "data/DatabaseConnection.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "support/Testing.h"

using namespace SQLite;
using engine::DateTime;

namespace {
enum class Mood { Calm = 1, Bold = 2 };

struct Look {
    DESCRIBED(Look)
    int LookId = 0;
    std::string Name;
    std::optional<std::string> Note;
    bool IsNew = false;
    float Price = 0;
    DateTime Made;
    int64_t Seen = 0;
    Mood Feeling = Mood::Calm;
    int Stars = 0;
    // Left out of Describe, so it is neither written nor read and keeps its 7 in a row that was
    // loaded.
    int notStored = 7;
};
void Look::Describe(engine::TypeBuilder<Look>& type) {
    type.Table("look");
    KEY(LookId);
    COLUMNS(Name, Note, IsNew, Price, Made, Seen, Feeling);
    INDEXED_COLUMNS(Stars);
}

// What the table of looks was before it grew.
struct OldLook {
    DESCRIBED(OldLook)
    int LookId = 0;
    std::string Name;
};
void OldLook::Describe(engine::TypeBuilder<OldLook>& type) {
    type.Table("look");
    // Spelled in capitals on purpose: when Look's table is brought up to date, this must count as
    // its look_id and not lead to a second key column.
    COLUMN(LookId, "LOOK_ID", .key = true);
    COLUMNS(Name);
}

struct Visit {
    DESCRIBED(Visit)
    int Id = 0;
    int Place = 0;
};
void Visit::Describe(engine::TypeBuilder<Visit>& type) {
    COLUMN(Id, "Id", .key = true, .autoIncrement = true);
    COLUMNS(Place);
}

// Gives an empty text if nothing is thrown. An SQLite error gets its result's name in front, as in
// "Busy: database is locked", while other exceptions give their message alone.
template <class F>
std::string FailureOf(F&& call) {
    try {
        call();
        return "";
    } catch (const SQLiteException& e) {
        return ResultName(e.Result) + ": " + e.what();
    } catch (const std::exception& e) {
        return e.what();
    }
}

// The order of the members matters: the path needs the folder and the connection needs the path.
// They are destroyed in reverse, so the connection goes before the folder.
struct SQLiteTest : testing::Test {
    TestFolder folder;
    std::string path = folder.File("looks.db");
    SQLiteConnection db{path};
};
}  // namespace

TEST_F(SQLiteTest, RowsComeBackAsTheyWereWritten) {
    db.CreateTable<Look>();
    Look look;
    look.LookId = 3;
    look.Name = "Soirée 晚會";
    // An optional text tells empty from absent: "" must come back as "" and not as nullopt.
    look.Note = "";
    look.IsNew = true;
    look.Price = 4.99f;
    look.Made = DateTime(2026, 5, 1, 10, 30);
    // Needs more than 32 bits, so a column cut down to an int would show.
    look.Seen = 1LL << 40;
    look.Feeling = Mood::Bold;
    EXPECT_EQ(db.Insert(look), 1);
    auto read = db.Find<Look>(3);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Name, look.Name);
    EXPECT_EQ(read->Note, "");
    EXPECT_TRUE(read->IsNew);
    EXPECT_EQ(read->Price, 4.99f);
    EXPECT_EQ(read->Made, look.Made);
    EXPECT_EQ(read->Seen, look.Seen);
    EXPECT_EQ(read->Feeling, Mood::Bold);
    EXPECT_EQ(read->notStored, 7);

    EXPECT_EQ(FailureOf([&] { db.Insert(look); }), "Constraint: UNIQUE constraint failed: look.look_id");
    look.Name = "";
    EXPECT_EQ(db.Insert(look, "OR REPLACE"), 1);
    // A plain text has no absent state, and an empty one is stored as null.
    EXPECT_TRUE(db.ExecuteScalar("select name from look").IsNone());
    look.Note.reset();
    EXPECT_EQ(db.Update(look), 1);
    EXPECT_EQ(db.Find<Look>(3)->Note, std::nullopt);
    EXPECT_EQ(db.Delete(look), 1);
    EXPECT_EQ(db.Find<Look>(3), nullptr);

    db.CreateTable<Visit>();
    Visit visit;
    db.Insert(visit);
    db.Insert(visit);
    // The new key is written back into the row. On the second insert the row already carries 1 and
    // still gets 2, so a key that counts by itself is not taken from the row.
    EXPECT_EQ(visit.Id, 2);
}

// The catalogue is downloaded, so a column may hold anything.
TEST_F(SQLiteTest, OddColumnsFillWhatTheyCan) {
    // Columns without a member are passed over, and members without a usable column keep their
    // defaults. Names must match exactly, so LOOK_ID leaves LookId at 0, and only 1 counts as
    // true, so an is_new of 2 gives false. Dates may be texts or counts of 100 nanoseconds since
    // the year 1, even when the count is stored as text; negative, too large or unreadable ones
    // give the first day of year 1.
    struct {
        const char *select, *made, *text;
    } cases[] = {
        {"select 5 as look_id, 'x' as name, 2 as is_new", "0001-01-01 00:00:00", "5 x 0"},
        {"select 5 as LOOK_ID, 1 as other, null as name", "0001-01-01 00:00:00", "0  0"},
        {"select '2019-05-01 10:00:00' as made, 1 as is_new", "2019-05-01 10:00:00", "0  1"},
        {"select '636923016000000000' as made", "2019-05-01 10:00:00", "0  0"},
        {"select -5 as made", "0001-01-01 00:00:00", "0  0"},
        {"select 9000000000000000000 as made", "0001-01-01 00:00:00", "0  0"},
        {"select 'soon' as made, 'abc' as look_id", "0001-01-01 00:00:00", "0  0"},
    };
    for (auto& one : cases) {
        auto row = db.QueryFirst<Look>(one.select);
        EXPECT_EQ(row->Made.ToText(), one.made) << one.select;
        // An empty name leaves two spaces in a row, as in "0  0".
        EXPECT_EQ(engine::Format("{0} {1} {2}", row->LookId, row->Name, int(row->IsNew)), one.text) << one.select;
    }
    EXPECT_EQ(db.Query("select 5000000000, 0.5, 'a', null")[0],
              (std::vector<engine::Value>{5000000000, 0.5, "a", nullptr}));
}

TEST_F(SQLiteTest, TablesGainTheColumnsTheyLack) {
    db.CreateTable<OldLook>();
    OldLook old{1, "First"};
    db.Insert(old);
    db.CreateTable<Look>();
    // The second call finds nothing to add and must not fail on columns or indexes that are
    // already there.
    db.CreateTable<Look>();
    auto look = db.Find<Look>(1);
    ASSERT_TRUE(look);
    EXPECT_EQ(look->Name, "First");
    // Look describes nine columns; a tenth would mean that LOOK_ID was not recognised as look_id.
    EXPECT_EQ(db.ExecuteScalar("select count(*) from pragma_table_info('look')"), engine::Value(9));
    EXPECT_EQ(db.ExecuteScalar("select sql from sqlite_master where name = 'look_stars'").ToText(),
              "CREATE INDEX \"look_stars\" on \"look\"(\"stars\")");
    // A statement that is kept compiled follows the table.
    auto all = [&] { return db.QueryFirst<OldLook>("select * from look")->Name; };
    EXPECT_EQ(all(), "First");
    db.Execute("alter table look drop column name");
    // The same text was compiled while the column still existed. Now the column is missing from
    // the result, so Name keeps its empty default.
    EXPECT_EQ(all(), "");
}

TEST_F(SQLiteTest, FailedCommitCanBeTriedAgain) {
    db.CreateTable<Look>();
    Look look;
    look.LookId = 1;
    SQLiteConnection reader(path);
    db.BeginTransaction();
    EXPECT_EQ(FailureOf([&] { db.BeginTransaction(); }), "Cannot begin a transaction while already in a transaction.");
    db.Insert(look);
    {
        // An unfinished walk keeps the reader's lock on the file, which the commit can't get past.
        // The block ends the walk and with it the lock.
        auto walk = reader.Start("select name from sqlite_master", {});
        ASSERT_TRUE(walk.Next());
        EXPECT_EQ(FailureOf([&] { db.Commit(); }), "Busy: database is locked");
        // The failed commit leaves the transaction open with its row in it, so calling Commit
        // again is enough.
        EXPECT_EQ(db.TransactionDepth(), 1);
    }
    db.Commit();
    EXPECT_FALSE(db.IsInTransaction());
    EXPECT_EQ(reader.Table<Look>().Count(), 1);

    // Readers see the last committed state while another connection writes.
    look.LookId = 2;
    db.RunInTransaction([&] {
        db.Insert(look);
        // The row is inserted but not committed, so the other connection still counts one.
        EXPECT_EQ(reader.Table<Look>().Count(), 1);
    });
    EXPECT_EQ(reader.Table<Look>().Count(), 2);
}

TEST_F(SQLiteTest, TransactionsAreAllOrNothing) {
    db.CreateTable<Look>();
    Look look;
    look.LookId = 1;
    EXPECT_EQ(FailureOf([&] {
                  db.RunInTransaction([&] {
                      db.Insert(look);
                      // The inner call is part of the outer transaction, so its exception also
                      // undoes the row that the outer one inserted.
                      db.RunInTransaction([&] { throw engine::Error("torn"); });
                  });
              }),
              "torn");
    EXPECT_EQ(db.TransactionDepth(), 0);
    EXPECT_EQ(db.Table<Look>().Count(), 0);

    // A full disk: SQLite may end the transaction by itself, and the next one works again.
    db.Query("pragma max_page_count = 6");
    EXPECT_EQ(FailureOf([&] {
                  db.RunInTransaction([&] {
                      // Has no end of its own: rows of 500 characters are added until the page
                      // limit makes an insert throw.
                      for (look.LookId = 1;; ++look.LookId) {
                          look.Name.assign(500, 'x');
                          db.Insert(look);
                      }
                  });
              }),
              "Full: database or disk is full");
    EXPECT_EQ(db.TransactionDepth(), 0);
    // Uses the id of the row that did not fit. All the earlier rows were rolled back, so there is
    // room again and the count is 1.
    db.RunInTransaction([&] { db.Insert(look); });
    EXPECT_EQ(db.Table<Look>().Count(), 1);
}

TEST_F(SQLiteTest, GoesBackToASavedPoint) {
    db.CreateTable<Look>();
    Look look;
    auto add = [&](int id) {
        look.LookId = id;
        db.Insert(look);
    };
    // The first saved point also begins a transaction; the second one lies within it.
    std::string outer = db.SaveTransactionPoint();
    add(1);
    std::string inner = db.SaveTransactionPoint();
    add(2);
    db.RollbackTo(inner);
    EXPECT_EQ(db.TransactionDepth(), 1);
    // Going back to a point uses it up, so it can't be released afterwards.
    EXPECT_TRUE(FailureOf([&] { db.Release(inner); }).starts_with("savePoint is not valid"));
    add(3);
    db.Release(outer);
    // Releasing the outermost point commits. Row 2 was undone, which leaves rows 1 and 3.
    EXPECT_EQ(db.Table<Look>().Count(), 2);

    // The transaction is over as well, so that the next one can begin.
    outer = db.SaveTransactionPoint();
    add(4);
    db.RollbackTo(outer);
    db.BeginTransaction();
    add(5);
    db.Commit();
    // Row 4 went with the rollback, so rows 1, 3 and 5 remain.
    EXPECT_EQ(db.Table<Look>().Count(), 3);
}

TEST_F(SQLiteTest, DevelopersCanWatchTheStatements) {
    db.CreateTable<Look>();
    std::string said;
    engine::Log::Listener listener = [&](const std::string& text, const std::string&, engine::LogType) {
        // Drops everything up to the first comma and space, which the expected text leaves out.
        said += text.substr(text.find(", ") + 2) + "\n";
    };
    db.SetTrace(true);
    engine::Log::AddThreadedListener(listener);
    // Logged with depth 1, so the depth is raised before the statement is reported.
    db.BeginTransaction();
    db.Execute("update look set stars = ? where name = ?", 2, "a");
    db.Find<Look>(7);
    db.Query("select ?", {1.5});
    db.ExecuteScalar("select 1");
    // Switched off before the commit, which therefore doesn't appear in the expected text.
    db.SetTrace(false);
    db.Commit();
    engine::Log::RemoveThreadedListener(listener);
    EXPECT_EQ(said,
              "Depth:1, ExecuteNonQuery:begin transaction\n"
              "Depth:1, ExecuteNonQuery:update look set stars = ? where name = ?\n  0: 2\n  1: a\n"
              "Depth:1, ExecuteDeferredQuery:select * from \"look\" where \"look_id\" = ?\n  0: 7\n"
              "Depth:1, ExecuteQuery:select ?\n  0: 1.5\nDepth:1, ExecuteScalar:select 1\n");
}

TEST_F(SQLiteTest, QueriesMadeInCode) {
    auto looks = db.Table<Look>();
    auto named = looks.Where(Col(&Look::Name) == "a");
    // Where returns a new query and leaves the one it was called on as it was, so a query can
    // serve as the start of several others.
    EXPECT_EQ(looks.Text(), "select * from \"look\"");
    struct {
        TableQuery<Look> query;
        const char* rest;
    } cases[] = {
        {named.Where(Col(&Look::Stars) >= 2), "where ((\"name\" = ?) and (\"stars\" >= ?))"},
        {looks.Where(Col(&Look::Note) == nullptr), "where (\"note\" is ?)"},
        {looks.Where(Col(&Look::LookId).In(std::vector{3, 5, 8})), "where (\"look_id\" in (?,?,?))"},
        {looks.Where(!Col(&Look::Name).Contains("a") || Col(&Look::Name).EndsWith("b")),
         "where ((not((\"name\" like ('%' || ? || '%')))) or (\"name\" like ('%' || ?)))"},
        {looks.Where(Condition::Call("Max", {Col(&Look::Stars), 1}) > 1), "where (max(\"stars\",?) > ?)"},
        {looks.OrderBy(&Look::Stars).OrderByDescending(&Look::LookId).Take(2),
         "order by \"stars\", \"look_id\" desc limit 2"},
        {looks.Skip(10), "limit -1  offset 10"},
    };
    db.CreateTable<Look>();
    Look look;
    for (look.LookId = 1; look.LookId <= 9; ++look.LookId) db.Insert(look);
    for (auto& one : cases) {
        EXPECT_EQ(one.query.Text(), std::string("select * from \"look\" ") + one.rest);
        // Runs each query as well, so that SQLite itself confirms that the text is valid.
        one.query.ToList();
    }
    EXPECT_EQ(cases[2].query.Count(), 3);
    // Positions count from 0, so the fifth row has position 4.
    EXPECT_EQ(looks.ElementAt(4)->LookId, 5);
    EXPECT_EQ(named.FirstOrDefault(), nullptr);
    EXPECT_EQ(FailureOf([&] { named.First(); }), "Sequence contains no elements");
    auto all = looks.ToList();
    EXPECT_EQ(db.Delete<Look>(1), 1);
    // Row 1 is missing and goes in, then row 2 fails. InsertAll undoes row 1 as well, which is why
    // Get doesn't find it and DeleteAll removes 8 rows.
    EXPECT_EQ(FailureOf([&] { db.InsertAll(all); }), "Constraint: UNIQUE constraint failed: look.look_id");
    EXPECT_EQ(FailureOf([&] { db.Get<Look>(1); }), "Sequence contains no elements");
    EXPECT_EQ(db.DeleteAll<Look>(), 8);
    EXPECT_EQ(db.InsertAll(all), 9);
    int walked = 0;
    for (auto& row : looks.Deferred()) walked += row->LookId;
    // The sum of the ids 1 to 9, each row visited once.
    EXPECT_EQ(walked, 45);
}

TEST_F(SQLiteTest, ClosingDuringAWalk) {
    db.CreateTable<Look>();
    auto walk = db.DeferredQuery<Look>("select 1 as look_id union select 2");
    EXPECT_EQ(walk.Next()->LookId, 1);
    // The open walk makes the first Close throw, and the second passes quietly. New statements are
    // refused afterwards, but the walk can still be read to its end.
    EXPECT_TRUE(FailureOf([&] { db.Close(); }).starts_with("Busy"));
    db.Close();
    EXPECT_EQ(FailureOf([&] { db.Query("select 1"); }), "Error: Cannot create commands from unopened database");
    EXPECT_EQ(walk.Next()->LookId, 2);
}

TEST_F(SQLiteTest, DamageCostsOnlyTheRowsBehindIt) {
    db.CreateTable<Look>();
    db.RunInTransaction([&] {
        Look look;
        look.Name.assign(500, 'x');
        for (look.LookId = 1; look.LookId <= 100; ++look.LookId) db.Insert(look);
    });
    // Closed first, so that everything is in the file and no open connection works on pages that
    // are about to be overwritten.
    db.Close();
    auto size = std::streamoff(std::filesystem::file_size(path));
    std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
    file.seekp(size / 2);
    file << std::string(size_t(size / 2), 'h');
    // Brings the buffered bytes to the disk before the file is opened again.
    file.close();

    std::string said;
    engine::Log::Listener listener = [&](const std::string& text, const std::string&, engine::LogType) {
        said += text;
    };
    engine::Log::AddThreadedListener(listener);
    auto looks = SQLiteConnection(path).Query<Look>("select * from look");
    engine::Log::RemoveThreadedListener(listener);
    // Rows before the damage are returned and those behind it are lost. Reading ends with a log
    // entry instead of an exception, so callers get a shorter list.
    EXPECT_GT(looks.size(), 10u);
    EXPECT_LT(looks.size(), 100u);
    EXPECT_TRUE(
        said.ends_with("Reading rows ended early: Corrupt, database disk image is malformed (select * from look)"))
        << said;
}

TEST_F(SQLiteTest, OnlyWholeFilesAreOpened) {
    db.CreateTable<Look>();
    std::ofstream(folder.File("empty.db"));
    std::ofstream(folder.File("page.db")) << std::string(5000, 'h');
    DatabaseConnection connection;
    // The result's name appears twice: FailureOf puts it in front, and the message itself ends
    // with it in brackets.
    auto message = [&](const std::string& name, const char* why) {
        return std::string(why) + ": Could not open database file: " + folder.File(name) + " (" + why + ")";
    };
    EXPECT_EQ(FailureOf([&] { connection.Open(folder.File("none.db")); }), message("none.db", "CannotOpen"));
    // A failed attempt must not leave a new, empty file behind.
    EXPECT_FALSE(std::filesystem::exists(folder.File("none.db")));
    EXPECT_EQ(FailureOf([&] { connection.Open(folder.File("empty.db")); }), message("empty.db", "Empty"));
    EXPECT_EQ(FailureOf([&] { connection.Open(folder.File("page.db")); }), "NonDBFile: file is not a database");

    auto open = connection.Open(path);
    try {
        DatabaseConnection::Scope outer(connection);
        // Scopes may be nested on one thread. The exception leaves both of them, and the
        // transaction must be over afterwards.
        DatabaseConnection::Scope inner(connection);
        EXPECT_TRUE(open->IsInTransaction());
        throw std::runtime_error("a failed list query");
    } catch (const std::runtime_error&) {
    }
    EXPECT_FALSE(open->IsInTransaction());

    // Lists are read on the main thread and on workers, all on this connection.
    std::atomic<int> read = 0;
    std::vector<std::thread> workers;
    for (int i = 0; i < 4; ++i) {
        workers.emplace_back([&] {
            for (int k = 0; k < 50; ++k) {
                // A connection has a single transaction, so the scopes of different threads have
                // to take turns on it.
                DatabaseConnection::Scope scope(connection);
                read += int(open->Query<Look>("select 1 as look_id union select 2").size());
            }
        });
    }
    for (auto& worker : workers) worker.join();
    // Four threads with 50 queries of two rows each make 400.
    EXPECT_EQ(read, 400);
    EXPECT_FALSE(open->IsInTransaction());
    connection.Close();

    SQLiteConnection readOnly(path, SQLiteOpenFlags::ReadOnly, false);
    Look look;
    EXPECT_EQ(FailureOf([&] { readOnly.Insert(look); }), "ReadOnly: attempt to write a readonly database");
    // Reading still works on a connection that refuses to write, and the table is empty because
    // the insert failed.
    EXPECT_EQ(readOnly.Table<Look>().Count(), 0);
}
