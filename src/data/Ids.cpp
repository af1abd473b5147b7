/*
 * Turns the catalogue's two spellings of id lists into numbers, keeping their order and any
 * duplicates. Text in neither form raises a FormatError that quotes it.
 */
#include "data/Ids.h"

#include <charconv>

#include "engine/base/Errors.h"
#include "engine/file/Json.h"

std::vector<int> ParseIdArray(std::string_view text) {
    std::vector<int> ids;
    if (!text.empty() && !engine::FromJson(text, ids))
        throw engine::FormatError("No list of ids: " + std::string(text));
    return ids;
}

std::vector<int> ParseMarks(std::string_view text) {
    std::vector<int> ids;
    const char *at = text.data(), *end = at + text.size();
    while (at != end) {
        int id = 0;
        const char* after = *at == '<' ? std::from_chars(at + 1, end, id).ptr : at;
        // Catches a missing "<", a mark without digits and a missing ">". The test against `end`
        // must come before `*after` is read.
        if (after <= at + 1 || after == end || *after != '>') {
            throw engine::FormatError("No run of marks: " + std::string(text));
        }
        ids.push_back(id);
        at = after + 1;
    }
    return ids;
}

std::string AddMarks(std::string_view tag) {
    return "<" + std::string(tag) + ">";
}
