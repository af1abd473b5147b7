/*
 * Opens a database file, checks it before handing it out, and lets several threads share one read
 * transaction. Open() stores the connection that the transactions and Close() then work on. The
 * scopes share a count under a lock: the first begins the transaction and the last ends it.
 */
#include "data/DatabaseConnection.h"

#include "engine/base/Log.h"

using SQLite::SQLiteOpenFlags;

DatabaseConnection::~DatabaseConnection() {
    Close();
}

std::shared_ptr<SQLite::ISQLiteConnection> DatabaseConnection::Open(const std::string& path) {
    // The flags lack Create, so a missing file fails here instead of becoming a new, empty
    // database.
    auto connection = std::make_shared<SQLite::SQLiteConnection>(
        path, SQLiteOpenFlags::ReadWrite | SQLiteOpenFlags::FullMutex, false);
    // SQLite opens a file of zero bytes without complaint; having no row in sqlite_master gives it
    // away.
    if (connection->Query("select 1 from sqlite_master limit 1").empty()) {
        throw SQLite::SQLiteException(SQLite::Result::Empty, "Could not open database file: " + path + " (Empty)");
    }
    for (auto text : {"PRAGMA journal_mode;", "PRAGMA journal_mode = MEMORY;", "PRAGMA temp_store = MEMORY;"}) {
        connection->Query(text);
    }
    // A damaged file is fetched again; half a catalogue would be worse than none.
    auto report = connection->Query("PRAGMA integrity_check;");
    if (report.size() != 1 || report[0].empty() || report[0][0].ToText() != "ok") {
        throw SQLite::SQLiteException(SQLite::Result::Corrupt, "The database is damaged: " + path);
    }
    // Stored only after the checks, so a file that fails them never becomes the current
    // connection.
    Connection_ = connection;
    return connection;
}

void DatabaseConnection::Close() {
    // The member is emptied first, which makes a second Close(), such as the destructor's, do
    // nothing.
    if (auto connection = std::exchange(Connection_, nullptr)) {
        try {
            connection->Close();
        } catch (const std::exception& e) {
            engine::Log::Error(e.what());
        }
    }
}

void DatabaseConnection::BeginTransaction() {
    if (Connection_) Connection_->BeginTransaction();
}

void DatabaseConnection::EndTransaction() {
    if (Connection_) Connection_->Commit();
}

DatabaseConnection::Scope::Scope(DatabaseConnection& connection) : owner_(connection) {
    std::lock_guard hold(owner_.scopeLock_);
    if (owner_.scopes_ == 0) owner_.BeginTransaction();
    ++owner_.scopes_;
}

DatabaseConnection::Scope::~Scope() {
    std::lock_guard hold(owner_.scopeLock_);
    // With two scopes open the count goes 2, 1, 0, and only the step to 0 commits. After a Close()
    // there is nothing left to commit.
    if (--owner_.scopes_ > 0 || !owner_.Connection_) return;
    if (!engine::Guarded([this] { owner_.EndTransaction(); })) {
        engine::Guarded([this] { owner_.Connection_->Rollback(); });
    }
}
