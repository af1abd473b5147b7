// What a preference costs beside the same work by hand: one prepared statement on the SQLite C interface, on a file
// with the same settings and the same 500 keys.
#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <filesystem>

#include "core/PreferencesDB.h"
#include "engine/base/Log.h"

namespace {

constexpr int Keys = 500;

std::string Key(int64_t i) {
    // 7 and 500 have no common factor, so 500 numbers in a row give each of the 500 keys once, in
    // a scattered order: 1 gives contest_7, 72 gives 504 % 500 = 4. Filling with 0 to 499
    // therefore stores every key that the loops ask for later.
    return "contest_" + std::to_string(i * 7 % Keys) + "_temp_wearing";
}
const std::string Value = "[10452,10877,12001,12002,15230,18999,20110]";

struct Folder {
    // The path is the same for each Folder, and both the constructor and the destructor delete it.
    // Two of them must not live at once.
    std::filesystem::path path = std::filesystem::temp_directory_path() / "kovrel-preferences-bench";
    Folder() {
        engine::Log::SetPrinted(false, false);
        std::filesystem::remove_all(path);
        std::filesystem::create_directories(path);
    }
    ~Folder() { std::filesystem::remove_all(path); }
};

struct Ours {
    // Declared before the store, so the directory exists before the database is opened and is
    // removed after it is closed.
    Folder folder;
    Kovrel::IO::PreferencesDB store;
    Ours() {
        store.OpenOrCreate((folder.path / "userPref.db").string());
        for (int i = 0; i < Keys; ++i) store.SetString(Key(i), Value);
    }
    ~Ours() { store.Close(); }
};

struct ByHand {
    Folder folder;
    sqlite3* file = nullptr;
    sqlite3_stmt *write = nullptr, *read = nullptr;
    ByHand() {
        sqlite3_open((folder.path / "plain.db").c_str(), &file);
        sqlite3_exec(file,
                     "pragma journal_mode = wal; pragma synchronous = normal; pragma temp_store = memory;"
                     "create table prefs_key_value (key varchar primary key not null, string_value varchar)",
                     nullptr, nullptr, nullptr);
        // Prepared after the table is created, since SQLite checks the table's name when it
        // compiles a statement.
        sqlite3_prepare_v2(file, "insert or replace into prefs_key_value values (?, ?)", -1, &write, nullptr);
        sqlite3_prepare_v2(file, "select string_value from prefs_key_value where key = ?", -1, &read, nullptr);
        for (int i = 0; i < Keys; ++i) Write(Key(i), Value);
    }
    // The statements go first: sqlite3_close refuses to close a connection that still has
    // unfinalized ones. The folder is removed after this body, as a member.
    ~ByHand() {
        sqlite3_finalize(write);
        sqlite3_finalize(read);
        sqlite3_close(file);
    }
    void Write(const std::string& key, const std::string& value) {
        // SQLITE_TRANSIENT makes SQLite copy the text, so the binding doesn't depend on how long
        // the caller's string lives.
        sqlite3_bind_text(write, 1, key.data(), int(key.size()), SQLITE_TRANSIENT);
        sqlite3_bind_text(write, 2, value.data(), int(value.size()), SQLITE_TRANSIENT);
        sqlite3_step(write);
        // Ends the run and makes the statement ready for the next one. The bound values stay until
        // they are bound again.
        sqlite3_reset(write);
    }
    // The key must be stored already, as the text is taken without looking at the result of the
    // step. It is copied before the reset, which ends the life of SQLite's pointer.
    std::string Read(const std::string& key) {
        sqlite3_bind_text(read, 1, key.data(), int(key.size()), SQLITE_TRANSIENT);
        sqlite3_step(read);
        std::string value(reinterpret_cast<const char*>(sqlite3_column_text(read, 0)),
                          size_t(sqlite3_column_bytes(read, 0)));
        sqlite3_reset(read);
        return value;
    }
};

void WritePreference(benchmark::State& state) {
    Ours ours;
    int64_t i = 0;
    // The counter runs on through the rounds, but the keys repeat after 500, so each write
    // replaces a row and the table doesn't grow.
    for (auto _ : state) ours.store.SetString(Key(++i), Value);
}
void WriteByHand(benchmark::State& state) {
    ByHand plain;
    int64_t i = 0;
    for (auto _ : state) plain.Write(Key(++i), Value);
}
void ReadPreference(benchmark::State& state) {
    Ours ours;
    int64_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(ours.store.GetString(Key(++i), ""));
}
void ReadByHand(benchmark::State& state) {
    ByHand plain;
    int64_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(plain.Read(Key(++i)));
}
// Wall time is used here and below, because waiting for the disk doesn't show in processor time.
BENCHMARK(WritePreference)->UseRealTime();
BENCHMARK(WriteByHand)->UseRealTime();
BENCHMARK(ReadPreference)->UseRealTime();
BENCHMARK(ReadByHand)->UseRealTime();

}  // namespace
