/*
 * Turns an untyped value into text, numbers and flags, compares two of them, and matches texts
 * without regard to case. The number conversions leave the reading to the detail functions of
 * ValueTypes.h and only add the fallback; those to text and flag switch on the kind themselves.
 * Only the one to a flag throws.
 */
#include "engine/base/Value.h"

#include <charconv>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/base/Types.h"

namespace engine {

// Setting bit 32 turns "A" (65) into "a" (97). Texts that IgnoreCaseEqual takes as equal must hash
// alike, so both have to fold the same letters.
size_t IgnoreCaseHash::operator()(std::string_view text) const {
    uint64_t hash = 1469598103934665603ull;
    for (char c : text) hash = (hash ^ uint8_t(c >= 'A' && c <= 'Z' ? c | 32 : c)) * 1099511628211ull;
    return size_t(hash);
}
bool IgnoreCaseEqual::operator()(std::string_view a, std::string_view b) const {
    return EqualsIgnoreCase(a, b);
}

// Writes the shortest digits that read back as this float, then reads them as a double. If the
// result doesn't narrow to the same float, as with NaN, the plain widened number is kept.
double Value::Meant(float number) {
    char digits[24];
    double meant = number;
    std::from_chars(digits, std::to_chars(digits, digits + sizeof digits, number).ptr, meant);
    return float(meant) == number ? meant : number;
}

std::string Value::ToText() const {
    switch (GetKind()) {
        case Kind::Flag:
            return *Flag() ? "True" : "False";
        case Kind::Int:
            return NumberText(*Int());
        case Kind::Float:
            return NumberText(*Float());
        case Kind::Text:
            return *Text();
        default:
            return {};
    }
}

double Value::ToNumber(double fallback) const {
    return detail::ValueAsFloat(*this).value_or(fallback);
}

// Whole numbers are tried first, because a double is exact only up to 2^53. The bound stays below
// 2^63, about 9.22e18, where the cast would be undefined; NaN fails the comparison too and gives
// the fallback.
int64_t Value::ToInt(int64_t fallback) const {
    if (auto whole = detail::ValueAsInt(*this)) return *whole;
    auto number = detail::ValueAsFloat(*this);
    return number && std::abs(*number) < 9e18 ? int64_t(*number) : fallback;
}

bool Value::ToFlag() const {
    switch (GetKind()) {
        case Kind::None:
            return false;
        case Kind::Flag:
            return *Flag();
        case Kind::Int:
            return *Int() != 0;
        case Kind::Float:
            return *Float() != 0;
        case Kind::Text:
            if (EqualsIgnoreCase(Trim(*Text()), "true")) return true;
            if (EqualsIgnoreCase(Trim(*Text()), "false")) return false;
            throw FormatError("String was not recognized as a valid Boolean.");
        default:
            throw FormatError("The value is no Boolean.");
    }
}

// Kinds are never mixed, so the int 1 differs from the float 1.0. std::any can't be compared, so
// an object equals only the very same Value, not even its copy.
bool operator==(const Value& a, const Value& b) {
    if (a.data_.index() != b.data_.index()) return false;
    if (a.data_.index() == size_t(Value::Kind::Object)) return &a == &b;
    return std::visit(
        [&](const auto& left) {
            using T = std::decay_t<decltype(left)>;
            if constexpr (std::is_same_v<T, std::any>) {
                return false;
            } else {
                return left == std::get<T>(b.data_);
            }
        },
        a.data_);
}

}  // namespace engine
