#include "engine/file/Json.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

namespace engine {

namespace {

// Nothing of ours nests deeper; a hostile text must not exhaust the stack of those who walk the result.
constexpr size_t MaxDepth = 128;

// Builds the value while the library reads, without a tree in between.
class Builder : public nlohmann::json_sax<nlohmann::json> {
public:
    Value root;
    std::string error;
    size_t errorLine = 0;

    bool null() override { return Put({}); }
    bool boolean(bool flag) override { return Put(flag); }
    bool number_integer(int64_t number) override { return Put(number); }
    bool number_unsigned(uint64_t number) override {
        return std::in_range<int64_t>(number) ? Put(int64_t(number)) : Put(double(number));
    }
    bool number_float(double number, const std::string&) override { return Put(number); }
    bool string(std::string& text) override { return Put(std::move(text)); }
    bool binary(nlohmann::json::binary_t&) override { return false; }
    bool start_object(size_t) override { return Open(ValueMap()); }
    bool start_array(size_t) override { return Open(ValueList()); }
    bool end_object() override { return open_.pop_back(), true; }
    bool end_array() override { return open_.pop_back(), true; }
    bool key(std::string& name) override {
        slot_ = &(*open_.back()->Map())[name];
        return true;
    }
    bool parse_error(size_t, const std::string&, const nlohmann::json::exception& e) override {
        error = e.what();
        if (size_t end = error.find("] "); end != std::string::npos) error.erase(0, end + 2);
        if (size_t at = error.find("at line "); at != std::string::npos) errorLine = std::stoul(error.substr(at + 8));
        return false;
    }

private:
    Value& Place() {
        if (open_.empty()) return root;
        if (ValueList* list = open_.back()->List()) return list->emplace_back();
        return *slot_;
    }
    bool Put(Value value) {
        Place() = std::move(value);
        return true;
    }
    bool Open(Value container) {
        if (open_.size() == MaxDepth) {
            error = "nested more than " + std::to_string(MaxDepth) + " deep";
            return false;
        }
        Value& place = Place();
        place = std::move(container);
        open_.push_back(&place);
        return true;
    }

    std::vector<Value*> open_;  // stays valid: an outer container doesn't grow while an inner one is open
    Value* slot_ = nullptr;
};

void AppendText(std::string& out, std::string_view text) {
    out += '"';
    for (size_t at = 0; at < text.size();) {
        size_t plain = at;
        while (plain < text.size() && uint8_t(text[plain]) >= 0x20 && uint8_t(text[plain]) < 0x7f &&
               text[plain] != '"' && text[plain] != '\\') {
            ++plain;
        }
        out.append(text, at, plain - at);
        if (plain == text.size()) break;
        at = plain;
        char c = text[at];
        if (uint8_t(c) >= 0x80) {
            AppendCodePoint(out, NextCodePoint(text, at));  // broken bytes become U+FFFD, so the result is always valid
            continue;
        }
        ++at;
        switch (c) {
            case '"':
                out += "\\\"";
                break;
            case '\\':
                out += "\\\\";
                break;
            case '\n':
                out += "\\n";
                break;
            case '\r':
                out += "\\r";
                break;
            case '\t':
                out += "\\t";
                break;
            case 0x7f:
                out += c;
                break;
            default:
                char escaped[8];
                snprintf(escaped, sizeof escaped, "\\u%04x", unsigned(c));
                out += escaped;
        }
    }
    out += '"';
}

void AppendFloat(std::string& out, double number) {
    if (!std::isfinite(number)) {
        out += "null";
        return;
    }
    char digits[40];
    // Members of type float arrive widened; 0.1 shall be written, not 0.10000000149011612.
    bool whole = number == std::trunc(number);
    auto end = !whole && double(float(number)) == number ? std::to_chars(digits, digits + sizeof digits, float(number))
                                                         : std::to_chars(digits, digits + sizeof digits, number);
    std::string_view text(digits, size_t(end.ptr - digits));
    out += text;
    if (text.find_first_of(".e") == std::string_view::npos) out += ".0";  // reads back as a Float
}

void Append(std::string& out, const Value& value, bool indented, int depth) {
    auto newLine = [&](int level) {
        if (indented) out.append(1, '\n').append(size_t(level) * 2, ' ');
    };
    switch (value.GetKind()) {
        case Value::Kind::None:
        case Value::Kind::Object:
            out += "null";
            break;
        case Value::Kind::Flag:
            out += *value.Flag() ? "true" : "false";
            break;
        case Value::Kind::Int: {
            char digits[24];
            out.append(digits, std::to_chars(digits, digits + sizeof digits, *value.Int()).ptr);
            break;
        }
        case Value::Kind::Float:
            AppendFloat(out, *value.Float());
            break;
        case Value::Kind::Text:
            AppendText(out, *value.Text());
            break;
        case Value::Kind::List: {
            out += '[';
            bool first = true;
            for (const Value& item : *value.List()) {
                if (!std::exchange(first, false)) out += ',';
                newLine(depth + 1);
                Append(out, item, indented, depth + 1);
            }
            if (!first) newLine(depth);
            out += ']';
            break;
        }
        case Value::Kind::Map: {
            out += '{';
            bool first = true;
            for (const auto& [name, item] : *value.Map()) {
                if (!std::exchange(first, false)) out += ',';
                newLine(depth + 1);
                AppendText(out, name);
                out += indented ? ": " : ":";
                Append(out, item, indented, depth + 1);
            }
            if (!first) newLine(depth);
            out += '}';
            break;
        }
    }
}

}  // namespace

Value ParseJson(std::string_view text) {
    if (Trim(text).empty()) return {};
    Builder builder;
    if (!nlohmann::json::sax_parse(text.begin(), text.end(), &builder)) {
        throw FormatError("The JSON text can't be read: " + builder.error);
    }
    return std::move(builder.root);
}

Value ReadJsonFile(const std::string& path) {
    std::string text = Files::ReadText(path);
    Builder builder;
    if (Trim(text).empty() || nlohmann::json::sax_parse(text, &builder)) return std::move(builder.root);
    throw FormatError(path + ":" + std::to_string(builder.errorLine) + ": " + builder.error);
}

std::optional<Value> TryParseJson(std::string_view text) {
    try {
        return ParseJson(text);
    } catch (const FormatError&) {
        return std::nullopt;
    }
}

std::string WriteJson(const Value& value, JsonStyle style) {
    std::string out;
    Append(out, value, style == JsonStyle::Indented, 0);
    return out;
}

std::string JsonAsText(const Value& value) {
    return value.List() || value.Map() ? WriteJson(value) : value.ToText();
}

}  // namespace engine
