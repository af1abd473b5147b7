/*
 * Takes a sheet apart in memory, one record at a time. The constructor checks the encoding, finds
 * the separator and reads the headers, in this order, because no line can be split before the
 * separator is known. Each Next moves on through the text and refills the same cells, so a
 * reference from Cell is good until the next call. Fill then looks up a cell by header for each
 * member that can be set.
 */
#include "engine/file/Csv.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

namespace engine {

CsvReader::CsvReader(std::string text, std::string name)
    : text_(WithoutByteOrderMark(std::move(text))), name_(std::move(name)) {
    CheckEncoding();
    FindSeparator();
    if (!ReadLine()) Fail(1, "the sheet is empty");
    for (auto& cell : cells_) headers_.emplace_back(Trim(cell.value_or("")));
    // Until the first Next there is no record, and the header's cells must not pass for one.
    cells_.clear();
}

CsvReader CsvReader::Open(const std::string& path) {
    return {Files::ReadText(path), path};
}

void CsvReader::CheckEncoding() const {
    for (size_t at = 0; at < text_.size();) {
        size_t from = at;
        // The code point FFFD stands for broken bytes, but a text may also contain it properly, as
        // the bytes EF BF BD; that is no error.
        if (NextCodePoint(text_, at) != 0xFFFD || text_.compare(from, 3, "\xEF\xBF\xBD") == 0) continue;
        Fail(1 + int(std::count(text_.begin(), text_.begin() + ptrdiff_t(from), '\n')),
             "the text is no UTF-8; save the sheet as \"CSV UTF-8\"");
    }
}

// Some programs name it in a first line "sep=;"; else the one that stands first in the header counts.
void CsvReader::FindSeparator() {
    if (text_.starts_with("sep=") && text_.size() > 4) {
        separator_ = text_[4];
        at_ = 5;
        return;
    }
    bool quoted = false;
    for (char c : text_) {
        // Separators within quotes don't count: the header "a,b";c gives the semicolon. A doubled
        // quote switches twice and so changes nothing.
        if (c == '"') quoted = !quoted;
        if (quoted) continue;
        if (c == ',' || c == ';' || c == '\t') separator_ = c;
        if (c == ',' || c == ';' || c == '\t' || c == '\n') return;
    }
}

void CsvReader::Fail(int line, const std::string& reason) const {
    throw FormatError(name_ + ":" + std::to_string(line) + ": " + reason);
}

bool CsvReader::Next() {
    return ReadLine();
}

bool CsvReader::ReadLine() {
    cells_.clear();
    while (at_ < text_.size() && (text_[at_] == '\n' || text_[at_] == '\r')) {
        // Just the line feed counts, so a line ending of two characters is one line.
        if (text_[at_++] == '\n') ++nextLine_;
    }
    if (at_ >= text_.size()) return false;
    line_ = nextLine_;
    // In a sheet with tabs a tab ends a cell and can't be skipped as a blank.
    const char* blanks = separator_ == '\t' ? " " : " \t";
    while (true) {
        size_t start = text_.find_first_not_of(blanks, at_);
        if (start != std::string::npos && text_[start] == '"') {
            std::string cell;
            at_ = start + 1;
            while (true) {
                size_t quote = text_.find('"', at_);
                if (quote == std::string::npos) Fail(line_, "a quoted cell has no end");
                cell.append(text_, at_, quote - at_);
                at_ = quote + 1;
                // A doubled quote stands for one: "a ""b""" is read as a "b" in pieces, and the
                // first quote without a twin ends the cell.
                if (at_ >= text_.size() || text_[at_] != '"') break;
                cell += '"';
                ++at_;
            }
            // Line breaks inside the cell belong to this record, but the next one must still
            // report its true line.
            nextLine_ += int(std::count(cell.begin(), cell.end(), '\n'));
            at_ = std::min(text_.find_first_not_of(blanks, at_), text_.size());
            if (at_ < text_.size() && text_[at_] != separator_ && text_[at_] != '\n' && text_[at_] != '\r') {
                Fail(nextLine_, "text follows the closing quote of column " + std::to_string(cells_.size() + 1));
            }
            cells_.emplace_back(std::move(cell));
        } else {
            const char ends[] = {separator_, '\r', '\n'};
            size_t end = std::min(text_.find_first_of(ends, at_, sizeof ends), text_.size());
            std::string_view cell(text_.data() + at_, end - at_);
            at_ = end;
            // A blank cell is absent, but other cells keep their outer blanks: after "a, b" the
            // second is " b".
            if (Trim(cell).empty()) {
                cells_.emplace_back();
            } else {
                cells_.emplace_back(cell);
            }
        }
        if (at_ >= text_.size() || text_[at_] != separator_) break;
        // A separator at the end of a line leads to one more round, which adds an absent cell.
        ++at_;
    }
    return true;
}

// Cell returns a reference, so "none" needs an object that outlives the call.
static const std::optional<std::string> Absent;

const std::optional<std::string>& CsvReader::Cell(size_t column) const {
    return column < cells_.size() ? cells_[column] : Absent;
}

const std::optional<std::string>& CsvReader::Cell(std::string_view header) const {
    // Where two columns share a header, the first one counts.
    auto column = std::find(headers_.begin(), headers_.end(), header);
    return column == headers_.end() ? Absent : Cell(size_t(column - headers_.begin()));
}

void CsvReader::Fill(const TypeInfo& type, void* record) const {
    type.Each(record, [&](const MemberInfo& member, void* owner) {
        if (!member.set) return;
        const std::string& header = member.marks.jsonName.empty() ? member.name : member.marks.jsonName;
        const auto& cell = Cell(header);
        // An absent cell skips the setter, which leaves the member as it was.
        if (cell && !member.set(owner, *cell)) Fail(line_, "column \"" + header + "\" can't take \"" + *cell + "\"");
    });
}

}  // namespace engine
