/*
 * Reads a style sheet from XML and answers lookups by name. Load walks through the elements in
 * file order; texts, numbers and sounds go into one sheet shared by the whole program, while
 * colours, fonts and atlases are handed to their own registries. Lookups that fail return a
 * fallback and are logged once for each kind and name, so a missing style doesn't stop the game.
 * Errors in the file itself end the loading.
 */
#include "engine/ui/Style.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/file/Xml.h"
#include "engine/gpu/Sprite.h"
#include "engine/ui/Font.h"

namespace engine {

namespace {
struct Sheet {
    OrderedMap<std::string, TextStyle> texts;
    OrderedMap<std::string, float> numbers;
    OrderedMap<std::string, std::string> sounds;
    // Kind and name together, so a number and a sound of the same name are reported separately.
    std::set<std::string, std::less<>> missed;
};
Sheet sheet;

void Miss(std::string_view kind, std::string_view name) {
    // The insertion tells whether the entry is new; code that asks every frame logs one line.
    if (sheet.missed.emplace(Format("{0} {1}", kind, name)).second) {
        Log::Error(Format("The style sheet has no {0} '{1}'.", kind, name));
    }
}
}  // namespace

void Style::Load(const std::string& path) {
    XmlDocument document = XmlDocument::Open(path);
    std::string folder = Files::Folder(path);
    Font::AddFolder(Files::Join(folder, "fonts"));
    // Comes after the document was opened, and also forgets which names were reported. Pointers
    // from FindText lead into the old sheet, so they must not be kept across a Load.
    sheet = {};
    for (const XmlElement& one : document.root.children) {
        std::string name = one.Get("name"), value = one.Get("value");
        // A missing attribute gives the fallback, one that can't be read as a number is an error.
        // The text is only dereferenced in that second case, where it exists.
        auto number = [&](std::string_view attribute, float fallback) {
            const std::string* text = one.Attribute(attribute);
            auto read = text ? ReadFloat(*text) : fallback;
            if (!read) document.Fail(one, Format("\"{0}\" is no number", *text));
            return float(*read);
        };
        if (one.name == "color") {
            Color color;
            if (!Convert<Color>::From(color, value)) document.Fail(one, "\"" + value + "\" is no colour");
            // Overrules the alpha that the colour's value brought; without the attribute that one
            // stays.
            if (one.Attribute("alpha")) color.a = number("alpha", 1);
            NameColor(name, color);
        } else if (one.name == "number") {
            sheet.numbers.Set(name, number("value", 0));
        } else if (one.name == "font") {
            Font::Add(std::make_shared<Font>(name, Split(one.Get("files"), ", ", true), one.Get("bold")));
        } else if (one.name == "text") {
            TextStyle style{
                one.Get("font"), number("size", 32), number("lineSpacing", 1), number("letterSpacing", 0), {}};
            // Looked up at once, so a font has to stand above the texts that use it.
            if (!Font::ByName(style.font)) document.Fail(one, "there is no font '" + style.font + "'");
            if (!Convert<Color>::From(style.color, one.Get("color", "#FFFFFF"))) document.Fail(one, "unknown colour");
            sheet.texts.Set(name, style);
        } else if (one.name == "sound") {
            sheet.sounds.Set(name, one.Get("file"));
        } else if (one.name == "atlas") {
            SpriteAtlas::Share(SpriteAtlas::Load(Content::File(one.Get("file"))));
        } else {
            // An unknown element is an error, so a mistyped name shows up while loading and not as
            // a missing style later.
            document.Fail(one, "a style sheet has no <" + one.name + ">");
        }
    }
}

Color Style::GetColor(std::string_view name) {
    // Colours are not in the sheet: Load gave them to NameColor.
    if (const Color* color = FindColor(name)) return *color;
    Miss("colour", name);
    return {1, 0, 0.6f, 1};
}
// Returns null for an unknown name, so callers have to test it.
const TextStyle* Style::FindText(std::string_view name) {
    const TextStyle* style = sheet.texts.Find(name);
    if (!style) Miss("text style", name);
    return style;
}
float Style::Number(std::string_view name) {
    const float* number = sheet.numbers.Find(name);
    if (!number) Miss("number", name);
    return number ? *number : 0;
}
std::string Style::Sound(std::string_view name) {
    const std::string* file = sheet.sounds.Find(name);
    if (!file) Miss("sound", name);
    return file ? *file : "";
}

}  // namespace engine
