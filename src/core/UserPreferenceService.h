// What the game remembers of this player on this device: the user id, the language, what was worn when a screen was
// left, which contests were read. Made once by the service registry; everybody reads it there.
#pragma once

#include "core/PreferencesDB.h"
#include "engine/base/Log.h"
#include "engine/file/Json.h"

struct UserPreferenceTag {
    static constexpr const char* UserId = "UserId";
    static constexpr const char* CanFeatureLock = "FeatureLock";
    static constexpr const char* PrimaryLogInProvider = "PrimaryLogInProvider";
    static constexpr const char* DownloadInitialBundleVersion = "DownloadInitialBundleVersion";
};

class UserPreferenceService {
public:
    using DateTime = engine::DateTime;
    using Hashtable = Kovrel::IO::Hashtable;
    using ArrayList = Kovrel::IO::ArrayList;

    // Opens the player's file. Of a damaged one it takes over what can be saved.
    UserPreferenceService();
    // False when the file could not be opened: then nothing is known of the player, who is not a new one for that.
    bool IsOpen() const { return preference_.IsOpen(); }
    // Opens a file that could not be opened before; false when it still can't.
    bool TryOpen();

    // After Close every read gives its default and every write does nothing.
    bool HasKey(const std::string& key) { return preference_.HasKey(key); }
    int GetInt(const std::string& key, int defaultValue = 0) { return preference_.GetInt(key, defaultValue); }
    bool GetBool(const std::string& key) { return preference_.GetBool(key); }
    float GetFloat(const std::string& key, float defaultValue = 0) { return preference_.GetFloat(key, defaultValue); }
    std::string GetString(const std::string& key) { return preference_.GetString(key, "").value_or(""); }
    std::optional<std::string> GetString(const std::string& key, const std::optional<std::string>& defaultValue) {
        return preference_.GetString(key, defaultValue);
    }
    std::optional<DateTime> GetDateTime(const std::string& key, const std::optional<DateTime>& defaultValue = {}) {
        return preference_.GetDateTime(key, defaultValue);
    }
    std::optional<Hashtable> GetHashtable(const std::string& key, const std::optional<Hashtable>& defaultValue = {}) {
        return preference_.GetHashtable(key, defaultValue);
    }
    std::optional<ArrayList> GetArrayList(const std::string& key, const std::optional<ArrayList>& defaultValue) {
        return preference_.GetArrayList(key, defaultValue);
    }
    // Empty when nothing is stored, or no list of such values.
    template <class T>
    std::vector<T> GetList(const std::string& key) {
        std::vector<T> list;
        if (auto stored = engine::TryParseJson(GetString(key))) engine::Convert<std::vector<T>>::From(list, *stored);
        return list;
    }

    // What finds no room in the file counts for this run, and costs a line in the log: nobody's step ends for it.
    void SetInt(const std::string& key, int value) {
        engine::Guarded([&] { preference_.SetInt(key, value); });
    }
    void SetBool(const std::string& key, bool value) {
        engine::Guarded([&] { preference_.SetBool(key, value); });
    }
    void SetFloat(const std::string& key, float value) {
        engine::Guarded([&] { preference_.SetFloat(key, value); });
    }
    void SetString(const std::string& key, const std::optional<std::string>& value) {
        engine::Guarded([&] { preference_.SetString(key, value); });
    }
    // Writes only what is another text than the stored one.
    void StoreChange(const std::string& key, const std::string& value) {
        if (GetString(key, std::nullopt) != value) SetString(key, value);
    }
    void SetDateTime(const std::string& key, const std::optional<DateTime>& value) {
        engine::Guarded([&] { preference_.SetDateTime(key, value); });
    }
    void SetHashtable(const std::string& key, const std::optional<Hashtable>& value) {
        engine::Guarded([&] { preference_.SetHashtable(key, value); });
    }
    void SetArrayList(const std::string& key, const std::optional<ArrayList>& value) {
        engine::Guarded([&] { preference_.SetArrayList(key, value); });
    }
    template <class T>
    void SetList(const std::string& key, const std::vector<T>& list) {
        SetString(key, engine::ToJson(list));
    }

    void DeleteKey(const std::string& key) {
        engine::Guarded([&] { preference_.DeleteKey(key); });
    }
    void DeleteAll() {
        engine::Guarded([&] { preference_.DeleteAll(); });
    }
    void Save() { preference_.Save(); }
    void Close() { preference_.Close(); }

private:
    Kovrel::IO::PreferencesDB& preference_ = Kovrel::IO::PreferencesDB::Instance();
};
