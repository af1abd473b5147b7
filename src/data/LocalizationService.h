// Every text that the player reads, in their language: the names of catalogue rows and the fixed texts of the screens.
// One service lives as long as its language is selected; rows and screens reach it through the service registry.
#pragma once

#include "core/binding/NotifyPropertyBase.h"
#include "data/DatabaseConnection.h"
#include "data/GlobalNamingText.h"
#include "data/LanguageRows.h"
#include "engine/device/Device.h"

using engine::SystemLanguage;

namespace Kovrel::KVS::Localization {

struct LanguageInfo {
    ::SystemLanguage SystemLanguage;
    std::string Tag;          // "zh-TW": names the language's folder, and is sent as "locale"
    std::string DisplayName;  // in the list of the settings screen
};

class LocalizationService : public NotifyPropertyBase {
public:
    static const std::vector<LanguageInfo>& SupportLanguages();
    // English when the language isn't supported.
    static const LanguageInfo& GetLanguageInfo(::SystemLanguage systemLanguage);
    static const LanguageInfo& GetLanguageInfoByTag(std::string_view tag);
    static const LanguageInfo& SystemLanguage();  // of the device
    // What the player chose; English until then, whatever the device speaks.
    static const LanguageInfo& SelectedLanguage();
    static constexpr const char* SelectedLanguageKey = "selected_language";

    // Throws SQLiteException when the file is missing, damaged or empty.
    explicit LocalizationService(const std::string& dbPath);
    void Close() override;

    // "" without a row.
    std::string GetProductName(int productId);
    std::string GetBrandDisplayName(int id);
    std::string GetCategoryDisplayName(int id);
    // Throw InvalidOperationError without a row.
    std::string GetColorTagDisplayName(int id);
    std::string GetFeatureTagDisplayName(int id);
    // A text of the screens; "" and a warning when there is none or when the file can't be read.
    std::string GetGlobalNamingByTag(std::string_view tag);
    // None without a row.
    std::shared_ptr<Career> GetCareerById(int id);
    std::shared_ptr<ContestGoal> GetContestGoalById(int id);
    std::shared_ptr<CareerHint> GetCareerHintById(int id);
    std::shared_ptr<CareerRequirement> GetCareerRequirementById(int id);
    std::shared_ptr<Popup> GetCPopupById(int id);
    std::shared_ptr<InboxMsg> GetInboxMsgById(int id);
    std::shared_ptr<DealTheme> GetDealTheme(int id);
    std::shared_ptr<Deal> GetDeal(int id);
    std::shared_ptr<MetaCategory> GetMetaCategory(int id);
    std::shared_ptr<Level> GetLevelById(int id);

    // "2d 3h", "4m 5s": in the player's language.
    std::string TimeLeft(engine::TimeSpan time) const;

    const ::GlobalNamingText GlobalNamingText;

private:
    template <class T>
    std::shared_ptr<T> Row(int id) {
        return connection_->Find<T>(id);
    }

    DatabaseConnection database_;
    std::shared_ptr<SQLite::ISQLiteConnection> connection_;
};

void WarnOfMissingRow(const std::string& table, int id);

// A text of a catalogue row's language row; "" and a warning when the language lacks the row.
template <class T>
std::string TextOf(const std::shared_ptr<T>& row, std::string T::*text, int id) {
    if (row) return (*row).*text;
    WarnOfMissingRow(SQLite::TableMapping::Of<T>().TableName, id);
    return "";
}

}  // namespace Kovrel::KVS::Localization
