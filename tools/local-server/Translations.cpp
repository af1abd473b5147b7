/*
 * Looks English texts up in a table and puts the Chinese ones in their place, for single texts or
 * whole trees of values.
 */
#include "local-server/Translations.h"

#include "engine/file/Files.h"
#include "engine/file/Json.h"

using namespace engine;

namespace localserver {

Translations::Translations(const std::string& content) {
    Value chinese = ReadJsonFile(Files::Join(content, "server/zh-TW.json"));
    if (chinese.Map()) chinese_ = std::move(*chinese.Map());
}

// The result refers either to the table or to `text` itself, so it must not outlive the argument.
const std::string& Translations::Of(const std::string& text, std::string_view locale) const {
    const Value* chinese = locale == "zh-TW" ? chinese_.Find(text) : nullptr;
    return chinese && chinese->Text() ? *chinese->Text() : text;
}

// Goes down through lists and maps and changes the texts in place. The names in a map stay as they
// are, since code looks values up by them.
void Translations::Translate(Value& value, std::string_view locale) const {
    if (value.Text()) value = Of(*value.Text(), locale);
    if (ValueList* list = value.List()) {
        for (Value& one : *list) Translate(one, locale);
    }
    if (ValueMap* map = value.Map()) {
        for (auto& [name, one] : *map) Translate(one, locale);
    }
}

}  // namespace localserver
