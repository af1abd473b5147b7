/*
 * Reads numbers and flags out of text; unsuitable text gives the default or false, except in
 * IntParseFast, which checks nothing.
 */
#include "core/util/ScalarExtensions.h"

#include "engine/base/Text.h"

namespace CoreExtensions {

int StringExtensions::IntParseFast(std::string_view value) {
    uint32_t result = 0;  // wraps around
    for (size_t at = 0; at < value.size() && value[at] != '.';) {
        // For "42.7" the result goes 4, then 4 * 10 + 2 = 42, and the point ends it. Empty text
        // gives 0.
        result = result * 10 + uint32_t(engine::NextCodePoint(value, at)) - '0';
    }
    return int(result);
}

bool StringExtensions::ToBool(std::string_view value) {
    std::string small = engine::ToLower(value);
    return small == "true" || small == "1" || small == "t";
}

int ConversionExtensions::ToInt(std::string_view value, int defaultValue) {
    auto number = engine::ReadInt(value);
    // A number too large for int gives the default in place of a cut-off value.
    return number && std::in_range<int>(*number) ? int(*number) : defaultValue;
}

}  // namespace CoreExtensions
