/*
 * Turns booleans, dates, maps and lists into the numbers and texts that a store can keep, and
 * passes the native store's calls on to the device's settings. The conversions use only the
 * virtual methods of the interface, so stores derived from PreferencesDef share the same forms.
 */
#include "core/Preferences.h"

#include "engine/device/StoredSettings.h"
#include "engine/file/Json.h"

using namespace engine;

namespace Kovrel::IO {

bool PreferencesDef::GetBool(const std::string& key) {
    // A missing key reads as 0 and so as false.
    return GetInt(key, 0) == 1;
}
void PreferencesDef::SetBool(const std::string& key, bool value) {
    SetInt(key, value ? 1 : 0);
}

void PreferencesDef::SetDateTime(const std::string& key, const std::optional<DateTime>& value) {
    if (value) SetString(key, value->ToText());
}
std::optional<DateTime> PreferencesDef::GetDateTime(const std::string& key,
                                                    const std::optional<DateTime>& defaultValue) {
    // A missing key and a text that is no date both end in defaultValue. The map and list readers
    // below differ: they return none for a text of the wrong kind.
    auto text = GetString(key, std::nullopt);
    auto date = text ? DateTime::TryParse(*text) : std::nullopt;
    return date ? date : defaultValue;
}

void PreferencesDef::SetHashtable(const std::string& key, const std::optional<Hashtable>& value) {
    if (value) SetString(key, WriteJson(*value));
}
void PreferencesDef::SetArrayList(const std::string& key, const std::optional<ArrayList>& value) {
    if (value) SetString(key, WriteJson(*value));
}
std::optional<Hashtable> PreferencesDef::GetHashtable(const std::string& key,
                                                      const std::optional<Hashtable>& defaultValue) {
    if (!HasKey(key)) return defaultValue;
    // The key exists from here on, so the default no longer counts: a stored "[1,2]" is a list and
    // gives none. A store may hold a key without a text, which is then parsed as an empty one.
    auto stored = TryParseJson(GetString(key, "").value_or(""));
    return stored && stored->Map() ? std::optional(*stored->Map()) : std::nullopt;
}
std::optional<ArrayList> PreferencesDef::GetArrayList(const std::string& key,
                                                      const std::optional<ArrayList>& defaultValue) {
    if (!HasKey(key)) return defaultValue;
    auto stored = TryParseJson(GetString(key, "").value_or(""));
    // The mirror image of the map: "[1,2]" gives a list of two, and {"a":1} gives none.
    return stored && stored->List() ? std::optional(*stored->List()) : std::nullopt;
}

void PreferencesNative::DeleteAll() {
    StoredSettings::DeleteAll();
}
void PreferencesNative::DeleteKey(const std::string& key) {
    StoredSettings::Delete(key);
}
bool PreferencesNative::HasKey(const std::string& key) {
    return StoredSettings::Has(key);
}
void PreferencesNative::Save() {
    StoredSettings::Save();
}
void PreferencesNative::SetString(const std::string& key, const std::optional<std::string>& value) {
    // An absent value is written as an empty text here, so the key is set all the same, unlike the
    // dates, maps and lists above, which skip the write.
    StoredSettings::SetText(key, value.value_or(""));
}
std::optional<std::string> PreferencesNative::GetString(const std::string& key,
                                                        const std::optional<std::string>& defaultValue) {
    // The settings' own read takes no default for texts, so the key is tested first. The readers
    // for numbers hand their default on.
    return HasKey(key) ? StoredSettings::GetText(key) : defaultValue;
}
void PreferencesNative::SetInt(const std::string& key, int value) {
    StoredSettings::SetInt(key, value);
}
int PreferencesNative::GetInt(const std::string& key, int defaultValue) {
    return StoredSettings::GetInt(key, defaultValue);
}
void PreferencesNative::SetFloat(const std::string& key, float value) {
    StoredSettings::SetFloat(key, value);
}
float PreferencesNative::GetFloat(const std::string& key, float defaultValue) {
    return StoredSettings::GetFloat(key, defaultValue);
}

}  // namespace Kovrel::IO
