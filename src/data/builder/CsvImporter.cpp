#include "data/builder/CsvImporter.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

namespace Kovrel::CSVImporters {

namespace {
// Already says where it happened.
struct SheetError : engine::FormatError {
    using FormatError::FormatError;
};
}  // namespace

CsvImporter::CsvImporter(BuildContext& build, const std::string& csvFilename) : build_(build), name_(csvFilename) {
    std::string path = engine::Files::Join(build.folder, csvFilename);
    engine::Log::Line("Reading Path " + path);
    if (build.onSheet) build.onSheet(csvFilename);
    reader_.emplace(engine::Files::ReadText(path), csvFilename);
    if (!HasColumn("Import")) throw SheetError(name_ + ": there is no column \"Import\", so no row can be taken");
}

std::string CsvImporter::Problem(const std::exception& failure) const {
    if (dynamic_cast<const SheetError*>(&failure)) return failure.what();
    std::string text = name_ + ":" + std::to_string(reader_->Line()) + ": ";
    if (dynamic_cast<const CellError*>(&failure)) text += "column \"" + column_ + "\": ";
    return text + failure.what();
}

void CsvImporter::Each(const std::function<void()>& row) {
    while (reader_->Next()) {
        const std::string cell = reader_->Cell("Import").value_or("N"), import = engine::ToUpper(cell);
        Expect(import == "Y" || import == "N" || import == "0", "Import", "\"" + cell + "\" is neither Y nor N");
        if (import != "Y") continue;
        try {
            row();
        } catch (const std::exception& failure) {
            throw SheetError(Problem(failure));
        }
    }
    if (!table_) return;
    for (auto& column : table_->Columns) {
        if (read_.contains(column.PropertyName) || !HasColumn(column.PropertyName)) continue;
        engine::Log::Warning(engine::Format("{0}: nobody reads the column \"{1}\"", name_, column.PropertyName));
    }
}

void CsvImporter::Guard(const std::function<std::string()>& about, const std::function<void()>& row) {
    try {
        row();
    } catch (const std::exception& failure) {
        const std::string problem = Problem(failure);  // before another cell is read
        if (std::string text = about(); !text.empty()) engine::Log::Error(text);
        Tell(problem);
    }
}

void CsvImporter::Expect(bool good, std::string_view header, const std::string& otherwise) {
    if (good || !HasColumn(header)) return;
    column_ = header;
    Tell(Problem(CellError(otherwise)));
}

void CsvImporter::Tell(const std::string& problem) {
    build_.problems.push_back(problem);
    engine::Log::Error(problem);
}

const std::optional<std::string>& CsvImporter::Cell(std::string_view header) {
    column_ = header;
    read_.insert(column_);
    auto& headers = reader_->Headers();
    auto column = std::ranges::find(headers, header);
    if (column != headers.end()) return reader_->Cell(size_t(column - headers.begin()));
    // A misspelt header would empty the column in silence.
    if (!header.empty() && build_.missingColumns.insert(name_ + column_).second) {
        const std::string missing = engine::Format("{0}: there is no column \"{1}\"", name_, column_);
        build_.needsEveryColumn ? Tell(missing) : engine::Log::Warning(missing);
    }
    return reader_->Cell(header);
}

const std::string& CsvImporter::Text(std::string_view header) {
    static const std::string none;
    const auto& cell = Cell(header);
    return cell ? *cell : none;
}

bool CsvImporter::IsNull(std::string_view text) {
    for (std::string_view mark : {"#N/A", "#REF!"}) {
        if (text.find(mark) == std::string_view::npos) continue;
        engine::Log::Warning(engine::Format("{0}:{1}: you may want to check there is {2} in the balancing", name_,
                                            reader_->Line(), mark));
        return true;
    }
    return text.empty();
}

int CsvImporter::NumberIn(std::string_view text) {
    if (text.empty()) return 0;
    auto number = engine::ReadInt(text);
    if (!number || !std::in_range<int>(*number)) throw CellError("ParseInt failed: " + std::string(text));
    return int(*number);
}

int CsvImporter::IntIn(std::string_view text) {
    return IsNull(text) ? 0 : NumberIn(text);
}

bool CsvImporter::Flag(std::string_view header) {
    return Int(header) > 0;
}

engine::DateTime CsvImporter::Date(std::string_view header) {
    const std::string& text = Text(header);
    if (IsNull(text)) return {};
    auto date = engine::DateTime::TryParse(text);
    if (!date) throw CellError("no date: " + text);
    return *date;
}

int CsvImporter::PlainInt(std::string_view header) {
    if (Text(header).empty()) throw CellError("the cell is empty");
    return ParseInt(header);
}

namespace {
float FloatIn(std::string_view text) {
    auto number = engine::ReadFloat(text);
    if (!number) throw CellError("ParseFloat failed: " + std::string(text));
    return float(*number);
}
}  // namespace

float CsvImporter::PlainFloat(std::string_view header) {
    return FloatIn(Text(header));
}

engine::Vec3 CsvImporter::ParseVector3(std::string_view text) {
    auto parts = engine::Split(text, ",");
    if (parts.size() < 3) throw CellError("no vector: " + std::string(text));
    return {FloatIn(parts[0]), FloatIn(parts[1]), FloatIn(parts[2])};
}

std::string CsvImporter::ParseBundleName(std::string_view resourcePath) {
    std::string path = engine::Replace(std::string(resourcePath), "Project/AssetBundles/", "");
    size_t first = path.find('/');
    if (first == std::string::npos) throw CellError("no path of a bundle: " + path);
    return path.substr(0, first) + "." + path.substr(path.rfind('/') + 1);
}

void CsvImporter::Fill(const engine::TypeInfo& type, void* row, const char* column) {
    const engine::MemberInfo* member = type.Find(column);
    if (!member) throw engine::ArgumentError(type.name + " has no " + column);
    const std::type_info& memberType = *member->valueType->type;
    void* to = member->address ? member->address(row) : nullptr;
    if (memberType == typeid(int)) {
        *static_cast<int*>(to) = Int(column);
    } else if (memberType == typeid(bool)) {
        *static_cast<bool*>(to) = Flag(column);
    } else if (memberType == typeid(float)) {
        *static_cast<float*>(to) = PlainFloat(column);
    } else if (memberType == typeid(engine::DateTime)) {
        *static_cast<engine::DateTime*>(to) = Date(column);
    } else {
        *static_cast<std::string*>(to) = Text(column);
    }
}

void CsvImporter::Insert(Data::IDataAccessObject& row) {
    table_ = &row.Mapping();
    build_.connection->Insert(*table_, row.Address());
}

}  // namespace Kovrel::CSVImporters
