// Lists of ids as the catalogue writes them into one text.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// A JSON array of numbers or texts: ["101","102"]. Nothing for an empty text; throws FormatError for anything else.
std::vector<int> ParseIdArray(std::string_view text);
// A run of marks, as products carry their tags: <3><7>. Throws FormatError for anything else.
std::vector<int> ParseMarks(std::string_view text);
std::string AddMarks(std::string_view tag);  // "<" + tag + ">"
