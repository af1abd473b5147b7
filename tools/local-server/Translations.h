// What players read in their own language: content/server/zh-TW.json, by the English texts.
#pragma once

#include <string>

#include "engine/base/Value.h"

namespace localserver {

class Translations {
public:
    explicit Translations(const std::string& content);  // the game's content folder

    // The text itself where there is no other in the language of `locale` ("zh-TW").
    const std::string& Of(const std::string& text, std::string_view locale) const;
    // Every text in it.
    void Translate(engine::Value& value, std::string_view locale) const;

private:
    engine::ValueMap chinese_;
};

}  // namespace localserver
