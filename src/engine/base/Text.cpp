#include "engine/base/Text.h"

#include <charconv>
#include <random>

#include "engine/base/Common.h"
#include "engine/base/Math.h"

namespace engine {

static bool IsBlank(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}
static bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}
static char Lower(char c) {
    return c >= 'A' && c <= 'Z' ? char(c | 32) : c;
}

std::string_view Trim(std::string_view text) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    return text;
}
std::string ToLower(std::string_view text) {
    std::string result(text);
    for (char& c : result) c = Lower(c);
    return result;
}
std::string ToUpper(std::string_view text) {
    std::string result(text);
    for (char& c : result) c = c >= 'a' && c <= 'z' ? char(c & ~32) : c;
    return result;
}
bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
    return a.size() == b.size() &&
           std::equal(a.begin(), a.end(), b.begin(), [](char x, char y) { return Lower(x) == Lower(y); });
}
bool ContainsIgnoreCase(std::string_view text, std::string_view part) {
    return std::search(text.begin(), text.end(), part.begin(), part.end(),
                       [](char x, char y) { return Lower(x) == Lower(y); }) != text.end() ||
           part.empty();
}

std::vector<std::string> Split(std::string_view text, std::string_view separator, bool dropEmpty) {
    std::vector<std::string> parts;
    while (true) {
        size_t end = separator.empty() ? std::string_view::npos : text.find(separator);
        std::string_view part = text.substr(0, end);
        if (!dropEmpty || !part.empty()) parts.emplace_back(part);
        if (end == std::string_view::npos) return parts;
        text.remove_prefix(end + separator.size());
    }
}
std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string all;
    for (size_t i = 0; i < parts.size(); ++i) {
        if (i) all += separator;
        all += parts[i];
    }
    return all;
}
std::string Replace(std::string_view text, std::string_view what, std::string_view with) {
    if (what.empty()) return std::string(text);
    return Join(Split(text, what), with);
}

// Blanks and "," between digits go; the rest is left for from_chars.
static bool Plain(std::string_view text, std::string& plain) {
    text = Trim(text);
    if (!text.empty() && text.front() == '+') {
        text.remove_prefix(1);
        if (!text.empty() && (text.front() == '-' || text.front() == '+')) return false;
    }
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == ',') {
            if (i == 0 || !IsDigit(text[i - 1])) return false;
            continue;
        }
        plain += text[i];
    }
    return !plain.empty();
}

std::optional<int64_t> ReadInt(std::string_view text) {
    std::string plain;
    int64_t number = 0;
    if (!Plain(text, plain)) return std::nullopt;
    auto [end, error] = std::from_chars(plain.data(), plain.data() + plain.size(), number);
    if (error != std::errc() || end != plain.data() + plain.size()) return std::nullopt;
    return number;
}

std::optional<double> ReadFloat(std::string_view text) {
    std::string plain;
    double number = 0;
    if (!Plain(text, plain)) return std::nullopt;
    if (!IsDigit(plain[0]) && plain[0] != '-' && plain[0] != '.') return std::nullopt;
    if (plain[0] == '-' && plain.size() > 1 && !IsDigit(plain[1]) && plain[1] != '.') return std::nullopt;
    auto [end, error] = std::from_chars(plain.data(), plain.data() + plain.size(), number);
    if (error != std::errc() || end != plain.data() + plain.size()) return std::nullopt;
    return number;
}

std::string NumberText(int64_t value) {
    return std::to_string(value);
}

// Significant digits as asked for, an exponent ("1E+20", "1E-05") outside 1e-5 to 10^digits.
static std::string General(double value, int digits) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    if (value == 0) return "0";
    char buffer[64];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::scientific, digits - 1).ptr;
    std::string_view text(buffer, size_t(end - buffer));
    size_t e = text.find('e');
    int exponent = 0;
    std::string_view power = text.substr(e + 1);
    if (power.front() == '+') power.remove_prefix(1);
    std::from_chars(power.data(), power.data() + power.size(), exponent);
    std::string mantissa(text.substr(0, e));
    std::string sign;
    if (mantissa[0] == '-') {
        sign = "-";
        mantissa.erase(0, 1);
    }
    std::erase(mantissa, '.');
    while (mantissa.size() > 1 && mantissa.back() == '0') mantissa.pop_back();
    if (exponent < -4 || exponent >= digits) {
        if (mantissa.size() > 1) mantissa.insert(1, ".");
        std::string number = std::to_string(std::abs(exponent));
        return sign + mantissa + "E" + (exponent < 0 ? "-" : "+") + (number.size() < 2 ? "0" : "") + number;
    }
    if (exponent < 0) return sign + "0." + std::string(size_t(-exponent - 1), '0') + mantissa;
    if (int(mantissa.size()) <= exponent + 1)
        return sign + mantissa + std::string(size_t(exponent + 1) - mantissa.size(), '0');
    return sign + mantissa.insert(size_t(exponent + 1), ".");
}
std::string NumberText(float value) {
    return General(value, 7);
}
std::string NumberText(double value) {
    return General(value, 15);
}

static std::string Grouped(std::string digits) {
    for (int i = int(digits.size()) - 3; i > 0; i -= 3) digits.insert(size_t(i), ",");
    return digits;
}

std::string Format7(float value) {
    return FormatNumber(ReadFloat(NumberText(value)).value_or(value), "0.#######");
}

std::string FormatNumber(double value, std::string_view pattern) {
    if (pattern.empty() || !std::isfinite(value)) return NumberText(value);
    int least = 0, most = 0, whole = 1;  // digits behind the point, and before it
    bool groups = false;
    char letter = char(pattern[0] & ~32);
    if (letter == 'N' || letter == 'F' || letter == 'D') {
        int count = letter == 'D' ? 1 : 2;
        std::from_chars(pattern.data() + 1, pattern.data() + pattern.size(), count);
        count = std::clamp(count, 0, 20);
        if (letter == 'D') {
            whole = count;
        } else {
            least = most = count;
        }
        groups = letter == 'N';
    } else {
        size_t point = pattern.find('.');
        std::string_view before = pattern.substr(0, point);
        if (pattern.find_first_not_of("0#.,") != std::string_view::npos) return NumberText(value);
        whole = int(std::count(before.begin(), before.end(), '0'));
        groups = before.find(',') != std::string_view::npos;
        if (point != std::string_view::npos) {
            std::string_view after = pattern.substr(point + 1);
            most = std::min<int>(int(after.size()), 20);
            least = std::min<int>(int(after.rfind('0') + 1), most);
        }
    }
    // Halves go away from zero in the decimal text that a reader sees, so the rounding works on digits.
    std::string exact = std::abs(value) < 1e15 ? General(std::abs(value), 15) : std::string();
    if (exact.empty() || exact.find('E') != std::string::npos) {
        char buffer[400];
        auto end = std::to_chars(buffer, buffer + sizeof buffer, std::abs(value), std::chars_format::fixed, 20).ptr;
        exact.assign(buffer, end);
    }
    size_t point = exact.find('.');
    std::string digits = exact.substr(0, point), rest = point == std::string::npos ? "" : exact.substr(point + 1);
    bool up = int(rest.size()) > most && rest[size_t(most)] >= '5';
    rest.resize(size_t(most), '0');
    std::string all = digits + rest;
    for (size_t i = all.size(); up && i-- > 0;) {
        up = all[i] == '9';
        all[i] = up ? '0' : char(all[i] + 1);
    }
    if (up) all.insert(0, "1");
    digits = all.substr(0, all.size() - size_t(most));
    rest = all.substr(digits.size());
    while (int(rest.size()) > least && rest.back() == '0') rest.pop_back();
    digits.erase(0, std::min(digits.find_first_not_of('0'), digits.size()));
    if (int(digits.size()) < whole) digits.insert(0, size_t(whole) - digits.size(), '0');
    bool zero = all.find_first_not_of('0') == std::string::npos;
    return (value < 0 && !zero ? "-" : "") + (groups ? Grouped(digits) : digits) + (rest.empty() ? "" : "." + rest);
}

std::string FormatValues(std::string_view pattern, const std::vector<Value>& args) {
    std::string text;
    for (size_t i = 0; i < pattern.size(); ++i) {
        char c = pattern[i];
        if ((c == '{' || c == '}') && i + 1 < pattern.size() && pattern[i + 1] == c) {
            text += c;
            ++i;
            continue;
        }
        size_t end = c == '{' ? pattern.find('}', i) : std::string_view::npos;
        if (end == std::string_view::npos) {
            text += c;
            continue;
        }
        std::string_view place = pattern.substr(i + 1, end - i - 1);
        size_t colon = place.find(':');
        auto index = ReadInt(place.substr(0, std::min(colon, place.find(','))));
        if (!index || *index < 0 || size_t(*index) >= args.size()) {
            text += pattern.substr(i, end - i + 1);
        } else {
            const Value& value = args[size_t(*index)];
            bool number = value.Int() || value.Float();
            text += number && colon != std::string_view::npos ? FormatNumber(value.ToNumber(), place.substr(colon + 1))
                                                              : value.ToText();
        }
        i = end;
    }
    return text;
}

char32_t NextCodePoint(std::string_view text, size_t& at) {
    uint8_t first = uint8_t(text[at++]);
    if (first < 0x80) return first;
    int more = first >= 0xF0 && first < 0xF5   ? 3
               : first >= 0xE0 && first < 0xF0 ? 2
               : first >= 0xC2 && first < 0xE0 ? 1
                                               : 0;
    if (!more) return 0xFFFD;
    char32_t code = first & (0x3F >> more);
    size_t next = at;
    for (int i = 0; i < more; ++i, ++next) {
        if (next >= text.size() || (uint8_t(text[next]) & 0xC0) != 0x80) return 0xFFFD;
        code = code << 6 | (uint8_t(text[next]) & 0x3F);
    }
    bool wrong = (more == 2 && code < 0x800) || (more == 3 && (code < 0x10000 || code > 0x10FFFF)) ||
                 (code >= 0xD800 && code < 0xE000);
    if (wrong) return 0xFFFD;
    at = next;
    return code;
}
void AppendCodePoint(std::string& text, char32_t c) {
    if (c < 0x80) {
        text += char(c);
    } else if (c < 0x800) {
        text += {char(0xC0 | c >> 6), char(0x80 | (c & 63))};
    } else if (c < 0x10000) {
        text += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 63)), char(0x80 | (c & 63))};
    } else {
        text += {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 63)), char(0x80 | (c >> 6 & 63)), char(0x80 | (c & 63))};
    }
}
std::string WithoutByteOrderMark(std::string bytes) {
    if (bytes.starts_with("\xEF\xBB\xBF")) return bytes.substr(3);
    bool little = bytes.starts_with("\xFF\xFE");
    if (!little && !bytes.starts_with("\xFE\xFF")) return bytes;
    auto unit = [&](size_t at) { return char32_t(uint8_t(bytes[at + !little]) | uint8_t(bytes[at + little]) << 8); };
    std::string text;
    for (size_t at = 2; at + 1 < bytes.size(); at += 2) {
        char32_t c = unit(at);
        if (c >= 0xD800 && c < 0xDC00 && at + 3 < bytes.size() && unit(at + 2) >= 0xDC00 && unit(at + 2) < 0xE000) {
            c = 0x10000 + ((c - 0xD800) << 10) + (unit(at + 2) - 0xDC00);
            at += 2;
        }
        AppendCodePoint(text, c >= 0xD800 && c < 0xE000 ? 0xFFFD : c);
    }
    return text;
}
size_t CodePointCount(std::string_view text) {
    size_t count = 0;
    for (size_t at = 0; at < text.size(); ++count) NextCodePoint(text, at);
    return count;
}

static constexpr char32_t FirstChinese = 0x2E80;

std::string JoinWords(std::initializer_list<std::string_view> words) {
    std::string phrase;
    char32_t last = 0;
    for (std::string_view word : words) {
        size_t at = 0;
        char32_t first = word.empty() ? 0 : NextCodePoint(word, at);
        if (!phrase.empty() && (last < FirstChinese || first < FirstChinese)) phrase += ' ';
        phrase += word;
        for (last = first; at < word.size();) last = NextCodePoint(word, at);
    }
    return phrase;
}
std::string KeepTogether(std::string_view word) {
    std::string whole;
    for (size_t at = 0, from = 0; at < word.size(); from = at) {
        if (NextCodePoint(word, at) >= FirstChinese && from > 0) AppendCodePoint(whole, WordJoiner);
        whole += word.substr(from, at - from);
    }
    return whole;
}

static constexpr std::string_view Digits64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string ToBase64(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        size_t left = std::min<size_t>(3, bytes.size() - i);
        uint32_t bits = uint32_t(uint8_t(bytes[i])) << 16;
        if (left > 1) bits |= uint32_t(uint8_t(bytes[i + 1])) << 8;
        if (left > 2) bits |= uint8_t(bytes[i + 2]);
        text += Digits64[bits >> 18];
        text += Digits64[bits >> 12 & 63];
        text += left > 1 ? Digits64[bits >> 6 & 63] : '=';
        text += left > 2 ? Digits64[bits & 63] : '=';
    }
    return text;
}
std::optional<std::string> FromBase64(std::string_view text) {
    static const auto values = [] {
        std::array<int8_t, 256> table;
        table.fill(-1);
        for (size_t i = 0; i < 64; ++i) table[uint8_t(Digits64[i])] = int8_t(i);
        return table;
    }();
    if (text.size() % 4) return std::nullopt;
    size_t padding = text.ends_with("==") ? 2 : text.ends_with("=") ? 1 : 0;
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    uint32_t bits = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        int digit = i >= text.size() - padding ? 0 : values[uint8_t(text[i])];
        if (digit < 0) return std::nullopt;
        bits = bits << 6 | uint32_t(digit);
        if (i % 4 == 3) bytes += {char(bits >> 16), char(bits >> 8), char(bits)};
    }
    bytes.resize(bytes.size() - padding);
    return bytes;
}
std::string EscapeUri(std::string_view text) {
    std::string escaped;
    for (char c : text) {
        if (IsDigit(c) || (Lower(c) >= 'a' && Lower(c) <= 'z') ||
            std::string_view("-_.~").find(c) != std::string_view::npos) {
            escaped += c;
        } else {
            escaped += {'%', "0123456789ABCDEF"[uint8_t(c) >> 4], "0123456789ABCDEF"[uint8_t(c) & 15]};
        }
    }
    return escaped;
}
std::string NewGuid() {
    static thread_local std::mt19937_64 random{std::random_device()() ^ uint64_t(std::random_device()()) << 32};
    uint64_t high = (random() & ~0xF000ull) | 0x4000, low = (random() & ~(3ull << 62)) | 1ull << 63;
    char text[37];
    snprintf(text, sizeof text, "%08x-%04x-%04x-%04x-%012llx", unsigned(high >> 32), unsigned(high >> 16 & 0xFFFF),
             unsigned(high & 0xFFFF), unsigned(low >> 48), static_cast<unsigned long long>(low & 0xFFFFFFFFFFFFull));
    return text;
}

}  // namespace engine
