// Opens the catalogue and the language files that the game has fetched. Both are only ever read while the game runs.
#pragma once

#include "core/database/SQLite.h"

class DatabaseConnection {
public:
    ~DatabaseConnection();

    // Throws SQLiteException when the file is missing, damaged or has no tables: such a file has to be fetched again.
    std::shared_ptr<SQLite::ISQLiteConnection> Open(const std::string& path);
    void Close();

    void BeginTransaction();
    void EndTransaction();

    // Groups reads into one transaction, which shows one state of the file and makes each look-up five times as fast.
    // Any thread may open a scope while others are open; the transaction ends with the last of them, whatever happened
    // inside.
    class Scope {
    public:
        explicit Scope(DatabaseConnection& connection);
        ~Scope();
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        DatabaseConnection& owner_;
    };

private:
    std::shared_ptr<SQLite::ISQLiteConnection> Connection_;
    std::mutex scopeLock_;
    int scopes_ = 0;
};
