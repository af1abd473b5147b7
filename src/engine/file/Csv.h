// Reads the designers' data sheets: the first line names the columns, each further line is one record.
//
//   ReadCsv<ProductRecord>(path, [&](ProductRecord& product) { ... });
//
// Columns are matched to the record's members by their header (the member's name, or its `jsonName` mark where the
// sheet spells it apart); other columns and surplus fields are ignored. An empty or blank cell is absent, so the member
// keeps its default; a quoted empty cell is an empty text. Errors name the file, the line and the column. Sheets may be
// UTF-8 or marked UTF-16, with "," or ";" or tabs between the cells.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Types.h"

namespace engine {

class CsvReader {
public:
    // `name` stands in error messages. Reads the header line.
    CsvReader(std::string text, std::string name);
    static CsvReader Open(const std::string& path);  // throws IoError when the file can't be read

    const std::vector<std::string>& Headers() const { return headers_; }
    // Goes to the next record; false at the end. Lines without any character are skipped.
    bool Next();
    int Line() const { return line_; }  // where the current record begins
    // By column number or header; an absent cell and an unknown column are none.
    const std::optional<std::string>& Cell(size_t column) const;
    const std::optional<std::string>& Cell(std::string_view header) const;
    // Fills the record from the current line; throws FormatError at a cell that its member can't take.
    void Fill(const TypeInfo& type, void* record) const;

private:
    bool ReadLine();
    void CheckEncoding() const;
    void FindSeparator();
    [[noreturn]] void Fail(int line, const std::string& reason) const;

    std::string text_, name_;
    char separator_ = ',';
    size_t at_ = 0;
    int line_ = 0, nextLine_ = 1;
    std::vector<std::string> headers_;
    std::vector<std::optional<std::string>> cells_;
};

template <class Record>
void ReadCsv(const std::string& path, const std::function<void(Record&)>& each) {
    CsvReader reader = CsvReader::Open(path);
    while (reader.Next()) {
        Record record{};
        reader.Fill(TypeOf<Record>(), &record);
        each(record);
    }
}
template <class Record>
std::vector<Record> ReadCsv(const std::string& path) {
    std::vector<Record> all;
    ReadCsv<Record>(path, [&](Record& record) { all.push_back(std::move(record)); });
    return all;
}

}  // namespace engine
