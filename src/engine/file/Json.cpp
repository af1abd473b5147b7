/*
 * Reads JSON text into a Value and writes a Value back as JSON text. Reading is one recursive pass
 * in which Reader moves a single pointer forward and fills each value in place. On a mistake it
 * throws a FormatError that holds just the reason and leaves the pointer where it stopped, and the
 * entry functions catch that and ask the same Reader for the position. Writing walks the Value
 * recursively and appends to one string. Both directions replace broken characters by U+FFFD
 * instead of failing.
 */
#include "engine/file/Json.h"

#include <charconv>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

namespace engine {

namespace {

// Nothing of ours nests deeper; a hostile text must not exhaust the stack of those who walk the result.
constexpr size_t MaxDepth = 128;

// Stands for what was half a character or no UTF-8: a player's name may have been cut anywhere, and the rest of the
// reply is good.
constexpr char32_t Broken = 0xFFFD;

// One pass over the text, straight into the value. Strict: what other readers refuse is refused here as well.
class Reader {
public:
    // A leading byte order mark is skipped, while begin_ stays at the very start, so positions
    // count from the first byte.
    explicit Reader(std::string_view text) : begin_(text.data()), at_(begin_), end_(begin_ + text.size()) {
        if (text.starts_with("\xEF\xBB\xBF")) at_ += 3;
    }

    Value ReadAll() {
        SkipBlanks();
        // Blank text gives a none value, but anything left after a complete value is an error: "1
        // 2" fails at the 2.
        if (at_ == end_) return {};
        Value value;
        Read(value, 0);
        SkipBlanks();
        if (at_ != end_) Fail("the text should end here");
        return value;
    }
    // Lines are counted when a message needs them, so the pass itself keeps no counter.
    int Line() const { return int(std::count(begin_, at_, '\n')) + 1; }
    int Column() const {
        auto start = std::string_view(begin_, size_t(at_ - begin_)).rfind('\n');
        // Counts bytes, from 1. On the first line rfind gives npos, and npos + 1 wraps to 0, so no
        // special case is needed. With "a\nbc" and the reader at c, at_ is 3 bytes in and start is
        // 1: 3 - 2 + 1 = column 2.
        return int(at_ - begin_ - ptrdiff_t(start + 1)) + 1;
    }

private:
    [[noreturn]] void Fail(const char* reason) const { throw FormatError(reason); }

    void SkipBlanks() {
        while (at_ < end_ && (*at_ == ' ' || *at_ == '\n' || *at_ == '\r' || *at_ == '\t')) ++at_;
    }
    // The next character after blanks; 0 at the end.
    char Next() {
        // Doesn't consume the character. Whoever accepts it must step over it, or the same one is
        // seen again.
        SkipBlanks();
        return at_ < end_ ? *at_ : '\0';
    }

    // Expects an empty value, since "null" leaves it untouched. The depth is the number of lists
    // and maps around this value: 128 nested lists pass, the 129th fails.
    void Read(Value& value, size_t depth) {
        switch (Next()) {
            case '{':
                return ReadMap(value, depth + 1);
            case '[':
                return ReadList(value, depth + 1);
            case '"':
                value = ReadText();
                return;
            case 't':
                value = true;
                return ReadWord("true");
            case 'f':
                value = false;
                return ReadWord("false");
            case 'n':
                return ReadWord("null");
            default:
                // The end of the text lands here too, as a 0 character: no digit is found, so the
                // message is "a value was expected".
                return ReadNumber(value);
        }
    }

    void ReadWord(std::string_view word) {
        // Compares just the beginning. In "truex" the word passes, and the x is refused by the
        // caller, which wants a comma, a bracket or the end.
        if (!std::string_view(at_, size_t(end_ - at_)).starts_with(word)) Fail("a value was expected");
        at_ += word.size();
    }

    void ReadMap(Value& value, size_t depth) {
        if (depth > MaxDepth) Fail("nested too deep");
        value = ValueMap();
        ValueMap& map = *value.Map();
        ++at_;
        // Emptiness is settled before the loop, so after a comma the loop insists on a name and
        // {"a":1,} is refused.
        if (Next() == '}') return void(++at_);
        while (true) {
            if (Next() != '"') Fail("a name in quotes was expected");
            Value& item = map[ReadText()];
            if (Next() != ':') Fail("\":\" was expected");
            ++at_;
            // A repeated name may find its earlier value here. Without the reset {"a":1,"a":null}
            // would keep the 1, because reading null assigns nothing.
            item = {};
            Read(item, depth);
            char after = Next();
            if (after != ',' && after != '}') Fail("\",\" or \"}\" was expected");
            ++at_;
            if (after == '}') return;
        }
    }

    void ReadList(Value& value, size_t depth) {
        if (depth > MaxDepth) Fail("nested too deep");
        value = ValueList();
        ValueList& list = *value.List();
        ++at_;
        if (Next() == ']') return void(++at_);
        while (true) {
            // The reference to the new item holds because its whole content is read before the
            // next emplace_back can move the items.
            Read(list.emplace_back(), depth);
            char after = Next();
            if (after != ',' && after != ']') Fail("\",\" or \"]\" was expected");
            ++at_;
            if (after == ']') return;
        }
    }

    // Checks the grammar by hand first, because from_chars is looser than JSON: "01", "1." and a
    // lone "-" must fail. Only then is the checked stretch from "from" to at_ converted.
    void ReadNumber(Value& value) {
        const char* from = at_;
        auto digits = [this] {
            const char* first = at_;
            while (at_ < end_ && *at_ >= '0' && *at_ <= '9') ++at_;
            return at_ - first;
        };
        if (at_ < end_ && *at_ == '-') ++at_;
        bool leadingZero = at_ < end_ && *at_ == '0';
        ptrdiff_t count = digits();
        if (count == 0 || (leadingZero && count > 1)) Fail("a value was expected");
        bool whole = true;
        if (at_ < end_ && *at_ == '.') {
            whole = false;
            ++at_;
            if (digits() == 0) Fail("a digit was expected");
        }
        // Setting bit 32 turns "E" into "e", so one comparison covers both.
        if (at_ < end_ && (*at_ | 32) == 'e') {
            whole = false;
            ++at_;
            if (at_ < end_ && (*at_ == '+' || *at_ == '-')) ++at_;
            if (digits() == 0) Fail("a digit was expected");
        }
        int64_t integer = 0;
        // A whole number beyond 64 bits isn't an error: 9223372036854775808 is one too many for
        // int64_t, the conversion fails and the number goes on as a double.
        if (whole && std::from_chars(from, at_, integer).ec == std::errc()) {
            value = integer;
            return;
        }
        double number = 0;
        // from_chars reports numbers too large and too close to zero with the same error, so the
        // spelling has to tell them apart. 1e-999 has a negative exponent and becomes 0, as does a
        // long "0.000…1" without exponent; 1e999 is refused.
        if (std::from_chars(from, at_, number).ec != std::errc()) {
            std::string_view text(from, size_t(at_ - from));
            size_t exponent = text.find_first_of("eE");
            bool small =
                exponent == text.npos ? text.substr(*from == '-').starts_with("0.") : text[exponent + 1] == '-';
            if (!small) Fail("the number is too large");
            number = 0;
        }
        value = number;
    }

    // Starts on the opening quote and ends behind the closing one. "from" marks the start of the
    // stretch not yet copied, so plain characters and good UTF-8 are appended in runs, and the run
    // is broken just for escapes and replacements.
    std::string ReadText() {
        std::string text;
        const char* from = ++at_;
        while (true) {
            while (at_ < end_ && uint8_t(*at_) >= 0x20 && uint8_t(*at_) < 0x80 && *at_ != '"' && *at_ != '\\') ++at_;
            // A raw control character, such as a line break, ends the search as well: JSON wants
            // those escaped.
            if (at_ == end_ || uint8_t(*at_) < 0x20) Fail("a text has no end");
            if (uint8_t(*at_) >= 0x80) {
                size_t length = 0;
                // Four bytes are the longest UTF-8 character, so the view needs no more, and near
                // the end it is cut to what is left.
                char32_t letter = NextCodePoint({at_, size_t(std::min<ptrdiff_t>(end_ - at_, 4))}, length);
                if (letter == Broken) AppendCodePoint(text.append(from, at_), Broken);
                at_ += length;
                // The broken bytes are already replaced, so the next run must start behind them. A
                // good character stays part of the current run.
                if (letter == Broken) from = at_;
                continue;
            }
            text.append(from, at_);
            if (*at_++ == '"') return text;
            AppendEscaped(text);
            from = at_;
        }
    }

    void AppendEscaped(std::string& text) {
        // The two texts run in parallel: "n" is at index 5 of Names, and index 5 of Meant is the
        // line break. Both must change together.
        constexpr std::string_view Names = "\"\\/bfnrt", Meant = "\"\\/\b\f\n\r\t";
        char name = at_ < end_ ? *at_ : '\0';
        if (name == 'u') {
            ++at_;
            char32_t letter = ReadHex();
            if (letter >= 0xD800 && letter < 0xDC00 && end_ - at_ > 6 && at_[0] == '\\' && at_[1] == 'u') {
                const char* second = at_;
                at_ += 2;
                char32_t low = ReadHex();
                if (low >= 0xDC00 && low < 0xE000) {
                    letter = 0x10000 + ((letter - 0xD800) << 10) + (low - 0xDC00);
                } else {
                    at_ = second;
                }
            }
            AppendCodePoint(text, letter >= 0xD800 && letter < 0xE000 ? Broken : letter);
            return;
        }
        size_t at = Names.find(name);
        if (at == std::string_view::npos) Fail("an unknown character follows \"\\\"");
        text += Meant[at];
        ++at_;
    }
    char32_t ReadHex() {
        uint32_t number = 0;
        // The conversion stops at the first character that is no hex digit. Comparing where it
        // stopped with the full four refuses "12G4", which would otherwise pass as 0x12.
        if (end_ - at_ < 4 || std::from_chars(at_, at_ + 4, number, 16).ptr != at_ + 4)
            Fail("four digits were expected");
        at_ += 4;
        return number;
    }

    // Pointers into the caller's text, which must outlive the Reader. at_ never passes end_, and
    // each read through it is preceded by a check against end_ or by a character already seen
    // there.
    const char *begin_, *at_, *end_;
};

void AppendText(std::string& out, std::string_view text) {
    out += '"';
    for (size_t at = 0; at < text.size();) {
        size_t plain = at;
        // Copies the longest stretch that needs no escape in one go, then deals with the single
        // character that stopped it.
        while (plain < text.size() && uint8_t(text[plain]) >= 0x20 && uint8_t(text[plain]) < 0x7f &&
               text[plain] != '"' && text[plain] != '\\') {
            ++plain;
        }
        out.append(text, at, plain - at);
        if (plain == text.size()) break;
        at = plain;
        char c = text[at];
        if (uint8_t(c) >= 0x80) {
            // NextCodePoint moves "at" itself, so this branch skips the step below.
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

// JSON has no form for infinity or NaN, so they are written as null and come back as none.
void AppendFloat(std::string& out, double number) {
    if (!std::isfinite(number)) {
        out += "null";
        return;
    }
    char digits[40];
    // Without a precision to_chars gives the shortest digits that read back as the same double, at
    // most 24 characters.
    std::string_view text(digits, size_t(std::to_chars(digits, digits + sizeof digits, number).ptr - digits));
    out += text;
    if (text.find_first_of(".e") == std::string_view::npos) out += ".0";  // reads back as a Float
}

// The depth serves the indentation alone. An item stands one level deeper than its bracket, and
// the closing bracket returns to the level of the opening one.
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
            // An empty list has had no line break, so it stays "[]" in the indented style too.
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
    // Stands outside the try block so that the handler can still ask it where it stopped.
    Reader reader(text);
    try {
        return reader.ReadAll();
    } catch (const FormatError& e) {
        throw FormatError("The JSON text can't be read: line " + std::to_string(reader.Line()) + ", column " +
                          std::to_string(reader.Column()) + ": " + e.what());
    }
}

Value ReadJsonFile(const std::string& path) {
    // The text must stay in a variable as long as the Reader points into it. An error in reading
    // the file itself passes through unchanged.
    std::string text = Files::ReadText(path);
    Reader reader(text);
    try {
        return reader.ReadAll();
    } catch (const FormatError& e) {
        throw FormatError(path + ":" + std::to_string(reader.Line()) + ": " + e.what());
    }
}

std::optional<Value> TryParseJson(std::string_view text) {
    try {
        // An empty text is no failure: the result then holds a none value, which differs from
        // nullopt.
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
