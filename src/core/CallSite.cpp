#include "core/CallSite.h"

#include <string_view>

#include "engine/base/Text.h"

std::string CallSite::Text() const {
    // The compiler writes "void HomeView::ShowCoins(int, float)"; template arguments may hold blanks and colons.
    std::string_view whole = at_.function_name();
    size_t open = whole.size(), nameAt = 0;
    int depth = 0;
    for (size_t i = 0; i < whole.size(); ++i) {
        if (whole[i] == '<') ++depth;
        if (whole[i] == '>') --depth;
        if (depth > 0) continue;
        if (whole[i] == ' ') nameAt = i + 1;
        if (whole[i] == '(') {
            open = i;
            break;
        }
    }
    size_t close = whole.find(')', open);
    std::string_view name = whole.substr(nameAt, open - nameAt), parameters;
    if (close != whole.npos) parameters = whole.substr(open + 1, close - open - 1);
    size_t colons = name.rfind("::");
    std::string_view type = colons == name.npos ? "" : name.substr(0, colons);
    std::string_view method = colons == name.npos ? name : name.substr(colons + 2);
    if (size_t outer = type.rfind("::"); outer != type.npos && type.find('<') == type.npos)
        type.remove_prefix(outer + 2);
    return engine::Format("Generated from: {0}::{1}({2}) at line {3}\r\n", type, method,
                          engine::Replace(parameters, ", ", ","), int(at_.line()));
}
