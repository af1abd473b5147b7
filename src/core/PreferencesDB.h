// The preferences in a small database file of their own. Each write is in the file when the call returns. A damaged
// file is rebuilt from what can still be read of it when it is opened. A sound one is never touched: on a full disk it
// is read as it stands, and writes fail until there is room again. What they were to write is known until then, and
// goes into the file with the next write that succeeds.
#pragma once

#include <memory>

#include "core/PathInfo.h"
#include "core/Preferences.h"
#include "core/UnitOfWork.h"

namespace Kovrel::IO {

class PreferencesDB : public PreferencesDef {
public:
    class PrefsKeyValue : public Row<PrefsKeyValue> {
        DESCRIBED(PrefsKeyValue)
    public:
        std::string Key;
        std::optional<std::string> StringValue = "";
    };

    static PreferencesDB& Instance();

    void OpenOrCreate(const std::string& path) override;
    void Close() override;  // from here on reads give their defaults and writes do nothing
    bool IsOpen() const { return connection_ != nullptr; }

    // Many writes at once go faster between the two.
    void BeginTransaction();
    void EndTransaction();

    void DeleteAll() override;
    void DeleteKey(const std::string& key) override;
    bool HasKey(const std::string& key) override;
    void SetString(const std::string& key, const std::optional<std::string>& value) override;
    std::optional<std::string> GetString(const std::string& key,
                                         const std::optional<std::string>& defaultValue) override;
    void SetInt(const std::string& key, int value) override;
    int GetInt(const std::string& key, int defaultValue) override;
    void SetFloat(const std::string& key, float value) override;
    float GetFloat(const std::string& key, float defaultValue) override;

private:
    using Rows = engine::OrderedMap<std::string, std::shared_ptr<PrefsKeyValue>>;
    void Open();
    void Connect();
    void Repair();
    void Rescue();
    Rows ReadableRows();
    void PutInPlace(const std::string& file);
    std::shared_ptr<PrefsKeyValue> Find(const std::string& key);
    void WriteUnstored();

    Rows unstored_;
    std::shared_ptr<SQLite::ISQLiteConnection> connection_;
    std::optional<Data::PathInfo> pathInfo_;
};

}  // namespace Kovrel::IO
