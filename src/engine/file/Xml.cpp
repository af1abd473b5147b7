/*
 * Turns XML text into a tree of plain elements that own their strings. Parse strips the byte order
 * mark, notes where the lines end, lets XmlCheck scan the raw text and only then hands the buffer
 * to pugixml, which rewrites it in place. XmlWalk copies the result into XmlElement objects, so
 * nothing points into the buffer afterwards. Errors from these steps leave through FailAt as
 * FormatError, with the line worked out from a byte offset.
 */
#include "engine/file/Xml.h"

#include <pugixml.hpp>
#include <unordered_set>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

namespace engine {

// The pointer leads into this element and holds only until its attributes change or it is
// destroyed.
const std::string* XmlElement::Attribute(std::string_view attribute) const {
    for (auto& [key, value] : attributes) {
        if (key == attribute) return &value;
    }
    return nullptr;
}

// An attribute that is there but empty gives the empty string, not the fallback.
std::string XmlElement::Get(std::string_view attribute, std::string_view fallback) const {
    const std::string* value = Attribute(attribute);
    return value ? *value : std::string(fallback);
}

const XmlElement* XmlElement::Child(std::string_view child) const {
    for (const XmlElement& one : children) {
        if (one.name == child) return &one;
    }
    return nullptr;
}

[[noreturn]] static void FailAt(const std::string& name, int line, std::string_view reason) {
    throw FormatError(name + ":" + std::to_string(line) + ": " + std::string(reason));
}

void XmlDocument::Fail(const XmlElement& at, std::string_view reason) const {
    FailAt(name, at.line, reason);
}

namespace {
constexpr int MaxElementDepth = 200;

struct XmlWalk {
    const std::string& name;
    std::vector<ptrdiff_t> lineEnds;

    int LineOf(ptrdiff_t offset) const {
        return int(std::lower_bound(lineEnds.begin(), lineEnds.end(), offset) - lineEnds.begin()) + 1;
    }
    XmlElement Read(const pugi::xml_node& node, int depth) const {
        XmlElement element;
        element.name = node.name();
        element.line = LineOf(node.offset_debug());
        // The root has depth 0. The limit keeps the recursion from using up the stack on a deeply
        // nested file.
        if (depth > MaxElementDepth) FailAt(name, element.line, "elements are nested too deep");
        std::unordered_set<std::string_view> seen;
        for (auto& attribute : node.attributes()) {
            if (!seen.insert(attribute.name()).second) {
                FailAt(name, element.line, std::string("the attribute \"") + attribute.name() + "\" stands twice");
            }
            element.attributes.emplace_back(attribute.name(), attribute.value());
        }
        for (auto& child : node.children()) {
            if (child.type() == pugi::node_element) {
                element.children.push_back(Read(child, depth + 1));
            } else {
                // Pieces of text around child elements are joined, so "a<b/>c" gives "ac".
                // Comments don't arrive here because parse_default drops them.
                element.text += child.value();
            }
        }
        element.text = std::string(Trim(element.text));
        return element;
    }
};
}  // namespace

namespace {
// What the reader below lets pass although no XML file may hold it.
class XmlCheck {
public:
    explicit XmlCheck(std::string_view text) : text_(text) {}
    const char* flaw = nullptr;
    size_t at = 0;

    // Follows the nesting depth while `at` moves through the text: "<a><b/></a>" gives 1, 1, 0.
    // Whether the names of opening and closing tags match is left to pugixml.
    bool Run() {
        int depth = 0, roots = 0;
        while (at < text_.size() && !flaw) {
            if (text_[at] != '<') {
                if (depth == 0 && !IsBlank(text_[at])) return Fail("text outside the topmost element");
                Character();
            } else if (Skip("<!--", "-->") || Skip("<?", "?>") || (depth > 0 && Skip("<![CDATA[", "]]>"))) {
            } else if (text_.substr(at, 2) == "<!") {
                Doctype();
            } else {
                const bool closes = text_.substr(at, 2) == "</";
                if (!closes && depth == 0 && ++roots > 1) return Fail("a second topmost element");
                const bool empty = Tag();
                depth += closes ? -1 : empty ? 0 : 1;
            }
        }
        return !flaw;
    }

private:
    static bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }
    bool Fail(const char* reason) { return flaw = reason, false; }
    bool Skip(std::string_view begin, std::string_view end) {
        if (!text_.substr(at).starts_with(begin)) return false;
        // A section without an end moves `at` to the end of the text and sets no flaw; pugixml
        // still judges it afterwards.
        const size_t found = text_.find(end, at + begin.size());
        at = found == std::string_view::npos ? text_.size() : found + end.size();
        return true;
    }
    void Character() {
        const char c = text_[at];
        if (uint8_t(c) < 0x20 && !IsBlank(c)) Fail("a control character");
        if (c == '&') {
            const std::string_view name = text_.substr(at + 1, text_.substr(at + 1, 12).find(';'));
            const bool known = name == "lt" || name == "gt" || name == "amp" || name == "quot" || name == "apos" ||
                               IsNumber(name) ||
                               doctype_.find("<!ENTITY " + std::string(name) + " ") != std::string_view::npos;
            if (!known) Fail("an unknown entity");
        }
        // Steps on even after a flaw. The flawed character is never a line end, so `at` still
        // gives the right line.
        ++at;
    }
    // "#65" or "#x41"
    static bool IsNumber(std::string_view name) {
        const bool hex = name.starts_with("#x");
        // The min keeps substr within an empty name. "#x41" leaves "41", and a bare "#" leaves
        // nothing and is refused.
        const std::string_view digits = name.substr(std::min<size_t>(name.size(), hex ? 2 : 1));
        return name.starts_with('#') && !digits.empty() &&
               digits.find_first_not_of(hex ? "0123456789abcdefABCDEF" : "0123456789") == std::string_view::npos;
    }
    bool Tag() {  // whether it has no content
        char quote = 0;
        // Character is the loop's step, so attribute values are checked for entities and control
        // characters as well.
        for (++at; at < text_.size() && !flaw; Character()) {
            const char c = text_[at];
            // Only the mark that opened a value closes it, so ">" and the other mark may stand
            // inside.
            if (quote ? c == quote : c == '"' || c == '\'') {
                quote = quote ? 0 : c;
            } else if (c == '<') {
                Fail("\"<\" in a tag");
            } else if (c == '>' && !quote) {
                return text_[at++ - 1] == '/';
            }
        }
        return false;
    }
    void Doctype() {
        const size_t begin = at;
        // A ">" between "[" and "]" ends a declaration, not the doctype. The whole text is kept
        // because Character looks up declared entities in it.
        for (int open = 0; at < text_.size() && (open > 0 || text_[at] != '>'); ++at) {
            open += text_[at] == '[' ? 1 : text_[at] == ']' ? -1 : 0;
        }
        doctype_ = text_.substr(begin, ++at - begin);
    }

    std::string_view text_, doctype_;
};
}  // namespace

XmlDocument XmlDocument::Open(const std::string& path) {
    return Parse(Files::ReadText(path), path);
}

XmlDocument XmlDocument::Parse(std::string text, std::string name) {
    text = WithoutByteOrderMark(std::move(text));
    XmlWalk reader{name, {}};
    for (size_t at = text.find('\n'); at != std::string::npos; at = text.find('\n', at + 1)) {
        reader.lineEnds.push_back(ptrdiff_t(at));
    }
    // Has to come before load_buffer_inplace, which changes the text that the check and the line
    // ends refer to.
    if (XmlCheck check(text); !check.Run()) FailAt(name, reader.LineOf(ptrdiff_t(check.at)), check.flaw);
    pugi::xml_document tree;
    auto result = tree.load_buffer_inplace(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    if (!result) FailAt(name, reader.LineOf(result.offset), result.description());
    // The walk holds a reference to `name`, so the name may be moved away only after it.
    XmlElement root = reader.Read(tree.document_element(), 0);
    return {std::move(name), std::move(root)};
}

}  // namespace engine
