// Small things that are remembered under a name: the player's settings and lists. Every value is stored as a text, in
// one fixed form whatever the device's region.
#pragma once

#include <optional>
#include <string>

#include "engine/base/DateTime.h"
#include "engine/base/Value.h"

namespace Kovrel::IO {

using Hashtable = engine::ValueMap;
using ArrayList = engine::ValueList;

class IPreferences {
public:
    virtual ~IPreferences() = default;
    virtual void OpenOrCreate(const std::string& path) = 0;
    virtual void Close() = 0;
    virtual void DeleteAll() = 0;
    virtual void DeleteKey(const std::string& key) = 0;
    virtual bool HasKey(const std::string& key) = 0;
    virtual void Save() {}

    virtual void SetString(const std::string& key, const std::optional<std::string>& value) = 0;
    virtual std::optional<std::string> GetString(const std::string& key,
                                                 const std::optional<std::string>& defaultValue) = 0;
    virtual void SetInt(const std::string& key, int value) = 0;
    virtual int GetInt(const std::string& key, int defaultValue) = 0;  // 0 for a text that is no number
    virtual void SetFloat(const std::string& key, float value) = 0;
    virtual float GetFloat(const std::string& key, float defaultValue) = 0;
};

// The kinds of values that every store keeps in the same way. An absent value is not written: the earlier one stays.
class PreferencesDef : public IPreferences {
public:
    bool GetBool(const std::string& key);  // only a stored 1 is true
    void SetBool(const std::string& key, bool value);
    void SetDateTime(const std::string& key, const std::optional<engine::DateTime>& value);  // whole seconds
    std::optional<engine::DateTime> GetDateTime(const std::string& key,
                                                const std::optional<engine::DateTime>& defaultValue);
    void SetHashtable(const std::string& key, const std::optional<Hashtable>& value);
    void SetArrayList(const std::string& key, const std::optional<ArrayList>& value);
    // The default without a stored value, none when something else is stored.
    std::optional<Hashtable> GetHashtable(const std::string& key, const std::optional<Hashtable>& defaultValue);
    std::optional<ArrayList> GetArrayList(const std::string& key, const std::optional<ArrayList>& defaultValue);
};

// In the settings that the device keeps for each program.
class PreferencesNative : public PreferencesDef {
public:
    void OpenOrCreate(const std::string&) override {}
    void Close() override {}
    void DeleteAll() override;
    void DeleteKey(const std::string& key) override;
    bool HasKey(const std::string& key) override;
    void Save() override;
    void SetString(const std::string& key, const std::optional<std::string>& value) override;
    std::optional<std::string> GetString(const std::string& key,
                                         const std::optional<std::string>& defaultValue) override;
    void SetInt(const std::string& key, int value) override;
    int GetInt(const std::string& key, int defaultValue) override;
    void SetFloat(const std::string& key, float value) override;
    float GetFloat(const std::string& key, float defaultValue) override;
};

}  // namespace Kovrel::IO
