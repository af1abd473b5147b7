// Makes the catalogue database and the language databases from the designers' data sheets. A tool for the makers: the
// game only downloads what it has built.
#pragma once

#include <chrono>
#include <map>

#include "data/ContestRequirement.h"
#include "data/DataServices.h"
#include "data/Deal.h"
#include "data/Level.h"
#include "data/LocalizationService.h"
#include "data/builder/CsvImporter.h"

class DatabaseManager {
public:
    // Without a folder the sheets are taken from the game's content.
    explicit DatabaseManager(std::string sheetFolder);

    // Each build is one transaction: a failure is logged and leaves the file as it was. Rows that could not be taken
    // are logged and left out. False when there was either; Problems() has a line for each.
    // With the catalogue that players have, `published`, it is also a problem when one of its products, careers or
    // deals is gone.
    bool CreateAppDb(const std::string& path, const std::string& published = "");
    bool CreateLocalizationDb(const std::string& path, const Kovrel::KVS::Localization::LanguageInfo& info);
    const std::vector<std::string>& Problems() const { return build_.problems; }
    // A sheet may lack columns, which leaves their members empty, unless this is called before.
    void NeedEveryColumn() { build_.needsEveryColumn = true; }

    // From the last build.
    const std::vector<std::string>& GetGeneralConfigList() const { return generalConfigs_; }
    const std::vector<Kovrel::KVS::Localization::GlobalNaming>& GetGlobalNamingList() const { return globalNamings_; }
    const std::vector<DB::Popup>& GetPopupList() const { return popups_; }
    const std::vector<DB::InboxMsg>& GetInboxMsgList() const { return inboxMsgs_; }

    // The requirements of contests, which are no part of the catalogue: the contest server deals them out.
    std::vector<DB::ContestRequirement> ReadContestRequirements();
    // The files that the app package brings along, named as on the asset host. The rows are those of this catalogue.
    std::vector<DB::InitialBundle> GetInitialBundleList(const std::string& dbPath);

    // A connection for tools that look into a finished database or change it.
    static std::shared_ptr<SQLite::ISQLiteConnection> CreateConnection(const std::string& path);
    // A whole table as SQL, at most 500 rows in a statement. The statements of several tables gather in one list.
    const std::vector<std::string>& ExportQuery(const SQLite::TableMapping& mapping,
                                                SQLite::ISQLiteConnection& connection);

    // How long parts of a build take, in the log: a stopwatch for each tag. Starting it again begins at 0.
    void StartProfile(const std::string& tag);
    void LogProfile(const std::string& tag, const std::string& checkPointName);
    void EndProfile(const std::string& tag);

    // Called when a sheet is begun, for a line of progress.
    void OnSheet(std::function<void(const std::string& sheet)> call) { build_.onSheet = std::move(call); }

private:
    using Clock = std::chrono::steady_clock;
    struct Stopwatch {
        Clock::time_point begin;
        std::optional<Clock::time_point> end;
        std::string Milliseconds() const;
    };

    bool Build(const std::string& path, const std::function<void()>& fill);

    Kovrel::CSVImporters::BuildContext build_;
    std::vector<std::string> generalConfigs_;
    std::vector<Kovrel::KVS::Localization::GlobalNaming> globalNamings_;
    std::vector<DB::Popup> popups_;
    std::vector<DB::InboxMsg> inboxMsgs_;
    std::vector<std::string> exported_;
    std::map<std::string, Stopwatch> stopwatches_;
};
