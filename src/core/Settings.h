// What differs between one build, machine or account and the next: addresses, ids, versions, accounts. It stands in
// settings.json among the game's content, one section for each part of the game that has something to set:
//
//   auto poll = Settings::Section<PollSettings>("Poll");
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Types.h"

class Settings {
public:
    // Reads another file than the content's own. Throws FormatError or IoError with the file's name.
    static void Open(const std::string& file);

    // A described record, filled from the section of that name; what the file leaves out keeps its default.
    template <class T>
    static T Section(std::string_view name) {
        T record{};
        Fill(name, engine::TypeOf<T>(), &record);
        return record;
    }

private:
    static void Fill(std::string_view section, const engine::TypeInfo& type, void* record);
};
