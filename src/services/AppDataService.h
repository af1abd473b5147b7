// The catalogue. For now its file, and how much is in it.
#pragma once

#include "data/DatabaseConnection.h"

class AppDataService {
public:
    // Throws SQLiteException when the file is missing, damaged or empty.
    explicit AppDataService(const std::string& dbPath) : connection_(database_.Open(dbPath)) {}
    void Close() { database_.Close(); }

    int GetProductCount() const;

private:
    DatabaseConnection database_;
    std::shared_ptr<SQLite::ISQLiteConnection> connection_;
};
