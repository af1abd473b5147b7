#include "core/PreferencesDB.h"

#include <sqlite3.h>

#include <chrono>

#include "core/KovrelDebugTrace.h"
#include "engine/base/Log.h"
#include "engine/file/Files.h"

using namespace engine;
using SQLite::SQLiteOpenFlags;

namespace Kovrel::IO {

namespace {
constexpr const char* FixFile = "playerPrefs-fix.db";
constexpr const char* CrashFile = "playerPrefs_crash.db";

// Beside the database's file SQLite keeps others that belong to it. They must never meet another file of that name.
constexpr const char* Kinds[] = {"", "-wal", "-shm", "-journal"};

// Needs no room on the disk.
void Rename(const std::string& from, const std::string& to) {
    for (const char* kind : Kinds) {
        Files::Delete(to + kind);
        if (Files::Exists(from + kind)) Files::Move(from + kind, to + kind);
    }
}

bool IsDamage(SQLite::Result result) {
    return result == SQLite::Result::Corrupt || result == SQLite::Result::NonDBFile;
}

std::shared_ptr<SQLite::ISQLiteConnection> OpenFile(const std::string& path) {
    auto connection = std::make_shared<SQLite::SQLiteConnection>(
        path, SQLiteOpenFlags::ReadWrite | SQLiteOpenFlags::Create | SQLiteOpenFlags::FullMutex, false);
    connection->CreateTable<PreferencesDB::PrefsKeyValue>();
    return connection;
}

int64_t Milliseconds(std::chrono::steady_clock::time_point from, std::chrono::steady_clock::time_point to) {
    return std::chrono::duration_cast<std::chrono::milliseconds>(to - from).count();
}
}  // namespace

void PreferencesDB::PrefsKeyValue::Describe(TypeBuilder<PrefsKeyValue>& type) {
    type.Table("prefs_key_value");
    KEY(Key);
    COLUMNS(StringValue);
}

PreferencesDB& PreferencesDB::Instance() {
    static PreferencesDB instance;
    return instance;
}

void PreferencesDB::OpenOrCreate(const std::string& path) {
    pathInfo_ = Data::PathInfo(path);
    Files::CreateFolders(Files::Folder(path));  // the first start on this device
    // Left by a repair that had put the damaged file away and then was cut off.
    std::string fixFile = pathInfo_->Combine(FixFile);
    if (!Files::Exists(path) && Files::Exists(fixFile)) PutInPlace(fixFile);
    try {
        Open();
    } catch (const SQLite::SQLiteException& e) {
        if (!IsDamage(e.Result)) throw;
        Log::Error("The preferences are damaged: " + std::string(e.what()));
        Rescue();
    }
}

void PreferencesDB::Open() {
    Connect();
    for (auto& row : connection_->Query("PRAGMA integrity_check;")) {
        for (const Value& value : row) {
            if (value.ToText() == "ok") return;
        }
    }
    // A check that found no room or no time says nothing about the file.
    auto result = SQLite::Result(sqlite3_errcode(connection_->Handle()) & 0xff);
    if (result == SQLite::Result::OK || IsDamage(result)) Guarded([this] { Repair(); });
}

// Phones end the game at any moment. With its journal in a file the database is whole and complete afterwards, and this
// kind of journal makes no write wait for the disk.
void PreferencesDB::Connect() {
    const std::string& path = pathInfo_->FullPath;
    try {
        connection_ = OpenFile(path);
        connection_->Query("PRAGMA journal_mode = WAL;");
        connection_->Query("PRAGMA synchronous = NORMAL;");
    } catch (const SQLite::SQLiteException& e) {
        if (IsDamage(e.Result) || !Files::Exists(path) || Files::Size(path) == 0) throw;
        // Usually a full disk: the journal's index finds no room. A connection that has the file for itself keeps that
        // index in memory.
        Log::Error("The preferences can only be read: " + std::string(e.what()));
        connection_ = nullptr;
        auto alone = std::make_shared<SQLite::SQLiteConnection>(
            path, SQLiteOpenFlags::ReadWrite | SQLiteOpenFlags::FullMutex, false);
        alone->Query("PRAGMA locking_mode = EXCLUSIVE;");
        connection_ = alone;
    }
    connection_->Query("PRAGMA temp_store = MEMORY;");
}

void PreferencesDB::PutInPlace(const std::string& file) {
    for (const char* kind : {"-wal", "-shm", "-journal"}) Files::Delete(pathInfo_->FullPath + kind);
    Files::Move(file, pathInfo_->FullPath);  // over the old one: at no moment is there none
}

// A damaged page ends a walk over the table. So it is walked from both ends, and what stands between two such pages is
// looked up key by key.
PreferencesDB::Rows PreferencesDB::ReadableRows() {
    Rows rows;
    for (const char* order : {"", " desc"}) {
        for (auto& row :
             connection_->Query<PrefsKeyValue>(std::string("select * from prefs_key_value order by rowid") + order)) {
            rows.Set(row->Key, row);
        }
    }
    for (const char* order : {"", " desc"}) {
        for (auto& row :
             connection_->Query(std::string("select \"key\" from prefs_key_value order by \"key\"") + order)) {
            std::string key = row.at(0).ToText();
            if (rows.Contains(key)) continue;
            if (auto found = Find(key)) rows.Set(key, found);
        }
    }
    return rows;
}

void PreferencesDB::Repair() {
    using Clock = std::chrono::steady_clock;
    std::string path = pathInfo_->FullPath, fixFile = pathInfo_->Combine(FixFile);

    auto start = Clock::now();
    Rows rows = ReadableRows();
    auto read = Clock::now();
    Files::Delete(fixFile);
    auto fixed = OpenFile(fixFile);
    fixed->RunInTransaction([&] {
        for (auto& [key, row] : rows) fixed->Insert(*row, "OR REPLACE");
    });
    fixed->Close();
    Log::Line(Format("Fix time:{0}:{1}", Milliseconds(start, read), Milliseconds(read, Clock::now())));

    Close();
    std::string crashFile = pathInfo_->Combine(CrashFile);
    if (!Files::Exists(crashFile)) Guarded([&] { Files::Copy(path, crashFile); });
    Guarded([&] { PutInPlace(fixFile); });
    Connect();
}

// The file can't even be opened. It is put aside, and comes back when no new one can be made. All files of ours begin
// with the same page: when that one is damaged, the page of a new file opens the others again.
void PreferencesDB::Rescue() {
    constexpr size_t Page = 4096, PageCount = 28;  // where the first page tells how many there are
    Close();
    const std::string path = pathInfo_->FullPath, crashFile = pathInfo_->Combine(CrashFile);
    bool first = !Files::Exists(crashFile);
    std::string aside = first ? crashFile : path + ".damaged";
    Rename(path, aside);
    try {
        Open();
    } catch (...) {
        Close();
        Rename(aside, path);
        throw;
    }
    Guarded([&] {
        std::string content = Files::ReadText(aside);
        if (content.size() <= Page) return;
        Close();
        std::string fresh = Files::ReadText(path);
        content.replace(0, Page, fresh, 0, Page).replace(PageCount, 4, 4, '\0');  // 0: as many as the file has
        Files::Write(path, content);
        if (Guarded([&] { Open(); })) return;
        Close();
        Files::Write(path, fresh);
    });
    if (!first) {
        for (const char* kind : Kinds) Files::Delete(aside + kind);
    }
    if (!connection_) Open();
}

void PreferencesDB::Close() {
    try {
        if (connection_ && !unstored_.empty()) Guarded([this] { WriteUnstored(); });
        unstored_.clear();
        if (connection_) connection_->Close();
    } catch (const std::exception& e) {
        KovrelDebugTrace::TaggedError("PreferencesDB", "When close {0}", e.what());
    }
    connection_ = nullptr;
}

void PreferencesDB::BeginTransaction() {
    if (connection_) connection_->BeginTransaction();
}
void PreferencesDB::EndTransaction() {
    if (connection_) connection_->Commit();
}

std::shared_ptr<PreferencesDB::PrefsKeyValue> PreferencesDB::Find(const std::string& key) {
    if (auto* row = unstored_.Find(key)) return *row;
    return connection_ ? connection_->Find<PrefsKeyValue>(key) : nullptr;
}
bool PreferencesDB::HasKey(const std::string& key) {
    return Find(key) != nullptr;
}
std::optional<std::string> PreferencesDB::GetString(const std::string& key,
                                                    const std::optional<std::string>& defaultValue) {
    auto row = Find(key);
    return row ? row->StringValue : defaultValue;
}
void PreferencesDB::SetString(const std::string& key, const std::optional<std::string>& value) {
    if (!connection_) return;
    auto row = std::make_shared<PrefsKeyValue>();
    row->Key = key;
    row->StringValue = value;
    try {
        WriteUnstored();
        connection_->Insert(*row, "OR REPLACE");
    } catch (...) {
        unstored_.Set(key, row);
        throw;
    }
}
void PreferencesDB::WriteUnstored() {
    while (!unstored_.empty()) {
        auto [key, row] = *unstored_.begin();
        connection_->Insert(*row, "OR REPLACE");
        unstored_.Remove(key);
    }
}

void PreferencesDB::SetInt(const std::string& key, int value) {
    SetString(key, NumberText(int64_t(value)));
}
int PreferencesDB::GetInt(const std::string& key, int defaultValue) {
    auto text = GetString(key, NumberText(int64_t(defaultValue)));
    auto number = ReadInt(text.value_or(""));
    bool fraction = text && text->find(',') != std::string::npos;  // written by a phone with a comma
    return number && !fraction && std::in_range<int>(*number) ? int(*number) : 0;
}
void PreferencesDB::SetFloat(const std::string& key, float value) {
    SetString(key, NumberText(value));
}
float PreferencesDB::GetFloat(const std::string& key, float defaultValue) {
    auto text = GetString(key, NumberText(defaultValue));
    // Earlier versions wrote numbers as the device's region does: "1,5".
    return float(ReadFloat(Replace(text.value_or(""), ",", ".")).value_or(0));
}

void PreferencesDB::DeleteKey(const std::string& key) {
    unstored_.Remove(key);
    if (auto row = Find(key)) connection_->Delete(*row);
}
void PreferencesDB::DeleteAll() {
    unstored_.clear();
    if (!connection_) return;
    connection_->DropTable<PrefsKeyValue>();
    connection_->CreateTable<PrefsKeyValue>();
}

}  // namespace Kovrel::IO
