// One data sheet while it becomes a table: its rows that are marked for import, and how their cells are read. Whatever
// fails says the sheet, the line and the column, so that a designer finds the cell.
//
//   CsvImporter sheet(build, "KVS Balancing - Level.csv");
//   sheet.Each([&] { level.LevelId = sheet.Int("LevelId"); ... });
#pragma once

#include <functional>
#include <set>

#include "core/database/DataAccessObject.h"
#include "engine/base/Errors.h"
#include "engine/base/Math.h"
#include "engine/file/Csv.h"

namespace Kovrel::CSVImporters {

// What all sheets of one build share.
struct BuildContext {
    std::string folder;  // of the sheets
    std::shared_ptr<SQLite::ISQLiteConnection> connection;
    std::vector<std::string> problems;     // one line for each bad row
    std::set<std::string> missingColumns;  // with a warning each, or a problem:
    bool needsEveryColumn = false;
    std::function<void(const std::string& sheet)> onSheet;
};

// The cell that was read last can't be used.
struct CellError : engine::FormatError {
    using FormatError::FormatError;
};

class CsvImporter {
public:
    // Throws for a sheet that can't be read or has no column "Import".
    CsvImporter(BuildContext& build, const std::string& csvFilename);

    // Calls `row` for every record whose "Import" cell is Y. A failure ends the build. A cell that says neither Y nor N
    // is a problem: somebody wants that row. Warns of a column that the table has as well, but nobody read: it would
    // stay empty in silence.
    void Each(const std::function<void()>& row);
    // Inside Each: a failure costs this row only. The log says `about` first, unless it is empty, and then the
    // failure.
    void Guard(const std::function<std::string()>& about, const std::function<void()>& row);
    // Inside Each: a cell that can be read, but would cost a player something, is a problem. The row is kept, so that
    // one build finds them all. Says nothing of a column that isn't there: that is told once.
    void Expect(bool good, std::string_view header, const std::string& otherwise);

    // The cell as it is written; "" when it is absent.
    const std::string& Text(std::string_view header);
    bool Has(std::string_view header) { return Cell(header).has_value(); }
    // Empty cells, and with a warning those that hold a spreadsheet's "#N/A" or "#REF!", are 0, false or the smallest
    // date.
    int Int(std::string_view header) { return IntIn(Text(header)); }
    int IntIn(std::string_view text);
    bool Flag(std::string_view header);  // a number above 0
    engine::DateTime Date(std::string_view header);
    // Empty cells are 0, anything but a whole number fails.
    int ParseInt(std::string_view header) { return NumberIn(Text(header)); }
    static int NumberIn(std::string_view text);
    // Empty cells fail.
    int PlainInt(std::string_view header);
    float PlainFloat(std::string_view header);
    // "1,2.5,0"
    static engine::Vec3 ParseVector3(std::string_view text);
    // The bundle of a resource: "Project/AssetBundles/shoes/red/heel" is in "shoes.heel".
    static std::string ParseBundleName(std::string_view resourcePath);

    // Sets the members from the columns of the same names, each read by the member's type.
    template <class T>
    void Fill(T& row, std::initializer_list<const char*> columns) {
        for (const char* column : columns) Fill(engine::TypeOf<T>(), &row, column);
    }
    void Insert(Data::IDataAccessObject& row);

private:
    const std::optional<std::string>& Cell(std::string_view header);
    bool IsNull(std::string_view text);
    void Fill(const engine::TypeInfo& type, void* row, const char* column);
    bool HasColumn(std::string_view header) const { return std::ranges::count(reader_->Headers(), header) > 0; }
    std::string Problem(const std::exception& failure) const;
    void Tell(const std::string& problem);

    BuildContext& build_;
    std::string name_;
    std::optional<engine::CsvReader> reader_;
    std::string column_;  // read last
    std::set<std::string> read_;
    const SQLite::TableMapping* table_ = nullptr;  // that the rows went to
};

}  // namespace Kovrel::CSVImporters
