// Texts are UTF-8. Numbers are read and written in one fixed form, whatever the device's region.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Value.h"

namespace engine {

// Fills "{0}", "{1:0.0}", "{2:N0}" with the arguments; "{{" and "}}" are braces. Patterns come from databases and may
// be anything: a place without an argument stays as it is written, and nothing ever throws.
std::string FormatValues(std::string_view pattern, const std::vector<Value>& args);
template <class... Args>
std::string Format(std::string_view pattern, const Args&... args) {
    return FormatValues(pattern, {Value(args)...});
}
// "0.#####", "0.0", "N0", "00", "F2"...
std::string FormatNumber(double value, std::string_view pattern);

// The shortest form that a float (7 digits) or a double (15 digits) is written in: 0.5, 1E+20, -3.
std::string NumberText(float value);
std::string NumberText(double value);
std::string NumberText(int64_t value);
// At most seven digits, and at most seven behind the point, never with an exponent: 1234.568. Character files use it.
std::string Format7(float value);

// Blanks around, a sign and "," between thousands are accepted; anything else gives none.
std::optional<int64_t> ReadInt(std::string_view text);
// Also a point and an exponent.
std::optional<double> ReadFloat(std::string_view text);

std::string_view Trim(std::string_view text);
std::string ToLower(std::string_view text);  // ASCII letters only
std::string ToUpper(std::string_view text);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
bool ContainsIgnoreCase(std::string_view text, std::string_view part);
std::vector<std::string> Split(std::string_view text, std::string_view separator, bool dropEmpty = false);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replace(std::string_view text, std::string_view what, std::string_view with);

// Code points; broken bytes read as U+FFFD and never stop the walk.
// What a file holds, as its byte-order mark says: UTF-16 of either order becomes UTF-8. The mark itself goes.
std::string WithoutByteOrderMark(std::string bytes);
char32_t NextCodePoint(std::string_view text, size_t& at);
void AppendCodePoint(std::string& text, char32_t codePoint);
size_t CodePointCount(std::string_view text);
constexpr char32_t WordJoiner = 0x2060;  // no line ends here
// A phrase of several words or parts; none is empty. A blank stands between them, but not inside Chinese.
std::string JoinWords(std::initializer_list<std::string_view> words);
// Chinese lines may end behind any letter. This word stays whole.
std::string KeepTogether(std::string_view word);

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);
std::string EscapeUri(std::string_view text);  // all but letters, digits and "-_.~"
std::string NewGuid();                         // 36 characters

}  // namespace engine
