/*
 * Chooses the player's language and serves its texts from that language's database. The static
 * functions work on a fixed list of languages and need no open database; an instance reads rows by
 * id, or the fixed texts by tag. Missing data is treated in different ways: names of products,
 * brands and categories come back empty, colours and features throw, and a missing fixed text
 * gives a warning and an empty string. The methods of GlobalNamingText lead back into the service
 * through Get.
 */
#include "data/LocalizationService.h"

#include "data/DataServices.h"
#include "engine/base/Text.h"

namespace Kovrel::KVS::Localization {

const std::vector<LanguageInfo>& LocalizationService::SupportLanguages() {
    // The first entry is the fallback of both searches below, so the list mustn't be empty and
    // English should stay in front.
    static const std::vector<LanguageInfo> languages = {
        {SystemLanguage::English, "en", "English"},
        {SystemLanguage::ChineseTraditional, "zh-TW", "中文(繁體)"},
    };
    return languages;
}

const LanguageInfo& LocalizationService::GetLanguageInfo(::SystemLanguage systemLanguage) {
    for (auto& info : SupportLanguages()) {
        if (info.SystemLanguage == systemLanguage) return info;
    }
    return SupportLanguages().front();
}

const LanguageInfo& LocalizationService::GetLanguageInfoByTag(std::string_view tag) {
    for (auto& info : SupportLanguages()) {
        // The comparison is exact: "zh-TW" finds Chinese, while "zh-tw" or an empty tag ends at
        // English.
        if (info.Tag == tag) return info;
    }
    return SupportLanguages().front();
}

const LanguageInfo& LocalizationService::SystemLanguage() {
    return GetLanguageInfo(engine::Device::Language());
}

const LanguageInfo& LocalizationService::SelectedLanguage() {
    return GetLanguageInfoByTag(Ask::Preference(SelectedLanguageKey));
}

// The naming object gets `*this` before the service is complete, which works because it only keeps
// the reference. Members are initialised in the order of their declaration, so `database_` has to
// be declared before `connection_`.
LocalizationService::LocalizationService(const std::string& dbPath)
    : GlobalNamingText(*this), connection_(database_.Open(dbPath)) {}

void LocalizationService::Close() {
    // The base closes first, while the connection is still open.
    NotifyPropertyBase::Close();
    connection_->Close();
}

std::string LocalizationService::GetProductName(int productId) {
    auto row = Row<Product>(productId);
    return row ? row->Name : "";
}
std::string LocalizationService::GetBrandDisplayName(int id) {
    auto row = Row<Brand>(id);
    return row ? row->DisplayName : "";
}
std::string LocalizationService::GetCategoryDisplayName(int id) {
    auto row = Row<Category>(id);
    return row ? row->DisplayName : "";
}

namespace {
// For rows whose name must exist. The error names the table and the id, so that the gap in the
// language can be found.
template <class T>
std::string NameOf(const std::shared_ptr<T>& row, int id) {
    if (!row) {
        throw engine::InvalidOperationError(
            engine::Format("The language has no {0} {1}", SQLite::TableMapping::Of<T>().TableName, id));
    }
    return row->DisplayName;
}
}  // namespace

std::string LocalizationService::GetColorTagDisplayName(int id) {
    return NameOf(Row<ColorTag>(id), id);
}
std::string LocalizationService::GetFeatureTagDisplayName(int id) {
    return NameOf(Row<FeatureTag>(id), id);
}

std::string LocalizationService::GetGlobalNamingByTag(std::string_view tag) {
    // A failed query and a missing row end alike, in the warning below, so one absent text doesn't
    // stop a screen.
    try {
        auto row = connection_->QueryFirst<GlobalNaming>("Select * from global_naming where tag = ?", tag);
        if (row) return row->Text;
    } catch (const std::exception&) {
    }
    Ask::WarnDevelopers(engine::Format("tag \"{0}\" not found.", tag));
    return "";
}

std::shared_ptr<Career> LocalizationService::GetCareerById(int id) {
    return Row<Career>(id);
}
std::shared_ptr<ContestGoal> LocalizationService::GetContestGoalById(int id) {
    return Row<ContestGoal>(id);
}
std::shared_ptr<CareerHint> LocalizationService::GetCareerHintById(int id) {
    return Row<CareerHint>(id);
}
std::shared_ptr<CareerRequirement> LocalizationService::GetCareerRequirementById(int id) {
    return Row<CareerRequirement>(id);
}
std::shared_ptr<Popup> LocalizationService::GetCPopupById(int id) {
    return Row<Popup>(id);
}
std::shared_ptr<InboxMsg> LocalizationService::GetInboxMsgById(int id) {
    return Row<InboxMsg>(id);
}
std::shared_ptr<DealTheme> LocalizationService::GetDealTheme(int id) {
    return Row<DealTheme>(id);
}
std::shared_ptr<Deal> LocalizationService::GetDeal(int id) {
    return Row<Deal>(id);
}
std::shared_ptr<MetaCategory> LocalizationService::GetMetaCategory(int id) {
    return Row<MetaCategory>(id);
}
std::shared_ptr<Level> LocalizationService::GetLevelById(int id) {
    return Row<Level>(id);
}

// Shows at most two units, the largest that apply. With d, h, m and s as unit texts, 1 day 3 hours
// 20 minutes gives 1d 3h, 2 hours 5 minutes 9 seconds gives 2h 5m, and 45 seconds gives 45s.
std::string LocalizationService::TimeLeft(engine::TimeSpan time) const {
    // Here the name means the member, not the class.
    auto& texts = GlobalNamingText;
    if (time.ticks <= 0) return texts.ExpiringSoon();
    // Without this, half a second would have 0 in every unit and give an empty text.
    time.ticks = std::max(time.ticks, engine::TimeSpan::PerSecond);  // the last moment has a text as well
    int days = time.Days(), hours = time.Hours(), minutes = time.Minutes(), seconds = time.Seconds();
    auto part = [](int count, const std::string& unit) { return engine::NumberText(int64_t(count)) + unit; };
    std::string text;
    if (days >= 1) text += part(days, texts.DayShort()) + " ";
    if (hours >= 1) text += part(hours, texts.HourShort()) + " ";
    // Minutes are dropped once there is a full day, even if the hours are 0: 1 day 20 minutes
    // shows the day alone.
    if (days == 0 && minutes >= 1) text += part(minutes, texts.MinuteShort()) + " ";
    if (days == 0 && hours == 0 && seconds >= 1) text += part(seconds, texts.SecondShort());
    return text;
}

// Only warns, where NameOf throws, and leaves it to the caller to go on without the row.
void WarnOfMissingRow(const std::string& table, int id) {
    Ask::WarnDevelopers(engine::Format("The language has no {0} {1}", table, id));
}

}  // namespace Kovrel::KVS::Localization

std::string GlobalNamingText::Get(std::string_view tag) const {
    return service_.GetGlobalNamingByTag(tag);
}

const std::vector<std::string_view>& GlobalNamingText::Tags() {
// The comma belongs to the macro, so the list can be followed directly by "and". The header
// undefines its own macro of this name, which leaves it free here.
#define GLOBAL_NAMING_TAG(Name) #Name,
    // The views point to string literals, which last as long as the program.
    static const std::vector<std::string_view> tags = {GLOBAL_NAMING_TEXTS(GLOBAL_NAMING_TAG) "and"};
#undef GLOBAL_NAMING_TAG
    return tags;
}
