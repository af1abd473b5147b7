// Small facts that the game remembers on this device, by name: whole numbers, numbers and texts. The player's own
// preferences have a store of their own; this one holds what is needed before that opens.
// Changes are written at the start of the next frame, in one step; Save writes them now. Main thread only.
#pragma once

#include <string>
#include <string_view>

namespace engine {

class StoredSettings {
public:
    // A value of another kind is converted where it can be; else the fallback counts.
    static int GetInt(std::string_view key, int fallback = 0);
    static float GetFloat(std::string_view key, float fallback = 0);
    static std::string GetText(std::string_view key, std::string_view fallback = {});
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetText(std::string_view key, std::string_view value);
    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void DeleteAll();
    static void Save();
};

}  // namespace engine
