/*
 * Takes a function's printed signature apart in one pass and writes the pieces out as a line for a
 * dump.
 */
#include "core/CallSite.h"

#include <string_view>

#include "engine/base/Text.h"

CallSite::Parts CallSite::Split() const {
    // The compiler writes "void shop::Basket::Add(int, float)"; template arguments may hold blanks and colons.
    std::string_view whole = at_.function_name();
    size_t open = whole.size(), from = 0, typeAt = 0, methodAt = 0;
    int depth = 0;
    for (size_t i = 0; i < whole.size(); ++i) {
        if (whole[i] == '<') ++depth;
        if (whole[i] == '>') --depth;
        // Nothing inside angle brackets may move the marks.
        if (depth > 0) continue;
        // The last blank before the bracket ends the return type, so all marks start anew behind
        // it.
        if (whole[i] == ' ') from = typeAt = methodAt = i + 1;
        if (whole.substr(i, 2) == "::") {
            // In the example the marks end at 5, 11 and 19: shop, Basket, Add.
            typeAt = methodAt;
            methodAt = i + 2;
        }
        if (whole[i] == '(') {
            open = i;
            break;
        }
    }
    auto part = [&](size_t begin, size_t end) {
        // Drops the closing "::". Equal marks mean that the part is missing and give an empty
        // string.
        return std::string(begin + 2 <= end ? whole.substr(begin, end - 2 - begin) : std::string_view());
    };
    Parts parts{part(from, typeAt), part(typeAt, methodAt), std::string(whole.substr(methodAt, open - methodAt)), {}};
    size_t close = whole.find(')', open);
    if (close != whole.npos) parts.Parameters = whole.substr(open + 1, close - open - 1);
    return parts;
}

std::string CallSite::Text() const {
    Parts parts = Split();
    return engine::Format("Generated from: {0}::{1}({2}) at line {3}\r\n", parts.Type, parts.Method,
                          engine::Replace(parts.Parameters, ", ", ","), int(at_.line()));
}
