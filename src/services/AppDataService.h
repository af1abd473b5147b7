// The catalogue. For now only its file, open or closed.
#pragma once

#include "data/DatabaseConnection.h"

class AppDataService {
public:
    explicit AppDataService(const std::string& dbPath) { database_.Open(dbPath); }
    void Close() { database_.Close(); }

private:
    DatabaseConnection database_;
};
