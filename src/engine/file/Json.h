// JSON for everything that travels or is stored as text: server replies, the player's profile, preferences, settings.
// Records are mapped through their descriptions (Types.h): names match without regard to case, unknown keys are
// ignored, missing ones keep what is there, numbers in texts and 0/1 flags are accepted.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Types.h"

namespace engine {

enum class JsonStyle { Compact, Indented };

// Objects keep the order of their keys. A number with a fraction or an exponent becomes a Float, any other an Int.
// An empty text gives none, as "null" does; a malformed one throws FormatError with line and column.
Value ParseJson(std::string_view text);
// Texts from outside: none instead of an exception.
std::optional<Value> TryParseJson(std::string_view text);
// A file of the game or the player; a mistake in it reads "file:line: reason".
Value ReadJsonFile(const std::string& path);

std::string WriteJson(const Value& value, JsonStyle style = JsonStyle::Compact);
// A value as readers of loose replies want it: a text as it stands, numbers and flags in words, the rest as JSON.
std::string JsonAsText(const Value& value);

// Any described record, and lists, maps and optionals of them.
template <class T>
std::string ToJson(const T& record, JsonStyle style = JsonStyle::Compact) {
    return WriteJson(Convert<T>::To(record), style);
}
// False, and nothing changed, when the text holds no value or one that doesn't fit; throws as ParseJson does.
template <class T>
bool FromJson(std::string_view text, T& record) {
    Value value = ParseJson(text);
    return !value.IsNone() && Convert<T>::From(record, value);
}
template <class T>
std::optional<T> FromJson(std::string_view text) {
    T record{};
    if (!FromJson(text, record)) return std::nullopt;
    return record;
}

}  // namespace engine
