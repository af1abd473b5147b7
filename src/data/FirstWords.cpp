/*
 * Reads the packaged texts once, on the first call, and keeps them until the game ends. The
 * language is looked up on every call, so a change of language shows at the next text.
 */
#include "data/FirstWords.h"

#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/file/Content.h"
#include "engine/file/Json.h"

using namespace engine;
using Kovrel::KVS::Localization::LocalizationService;

std::string FirstWords(const std::string& english) {
    static const Value all = [] {
        Value read;
        Guarded([&] { read = ReadJsonFile(Content::File("first-words.json")); });
        return read;
    }();
    const Value* language = all.Map() ? all.Map()->Find(LocalizationService::SelectedLanguage().Tag) : nullptr;
    // Without a map for the language, or without this text in it, the English key itself is
    // returned.
    const Value* text = language && language->Map() ? language->Map()->Find(english) : nullptr;
    return text ? text->ToText() : english;
}
