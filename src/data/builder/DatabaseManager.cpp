#include "data/builder/DatabaseManager.h"

#include "data/ContestRequirement.h"
#include "data/builder/CatalogueSheets.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"

using DB::CatalogueSheets;
using engine::Log;
using Kovrel::CSVImporters::CsvImporter;
namespace Localization = Kovrel::KVS::Localization;

DatabaseManager::DatabaseManager(std::string sheetFolder) {
    build_.folder = sheetFolder.empty() ? engine::Content::File("sheets") : std::move(sheetFolder);
}

bool DatabaseManager::Build(const std::string& path, const std::function<void()>& fill) {
    Log::Line("Path is : " + path);
    build_.problems.clear();
    try {
        engine::Files::CreateFolders(engine::Files::Folder(path));
        using Flags = SQLite::SQLiteOpenFlags;  // one thread builds, so nothing needs a lock
        build_.connection =
            std::make_shared<SQLite::SQLiteConnection>(path, Flags::ReadWrite | Flags::Create | Flags::NoMutex, false);
        build_.connection->RunInTransaction(fill);
    } catch (const std::exception& failure) {
        build_.problems.push_back(failure.what());
        Log::Error(failure.what());
    }
    build_.connection = nullptr;
    return build_.problems.empty();
}

// Players own products, are in the middle of a career and have paid for deals.
static void FindLostRows(Kovrel::CSVImporters::BuildContext& build, const std::string& published) {
    SQLite::SQLiteConnection before(published, SQLite::SQLiteOpenFlags::ReadOnly, false);
    for (const std::string table : {"product", "career", "deal", "deal_theme", "iap"}) {
        const std::string all = "select " + table + "_id from " + table;
        std::set<int64_t> ids;
        for (auto& row : build.connection->Query(all)) ids.insert(row[0].ToInt());
        for (auto& row : before.Query(all)) {
            if (ids.contains(row[0].ToInt())) continue;
            build.problems.push_back(engine::Format("{0} {1} is gone, but players have it", table, row[0]));
        }
    }
}

bool DatabaseManager::CreateAppDb(const std::string& path, const std::string& published) {
    return Build(path, [this, &published] {
        CatalogueSheets sheets(build_);
        sheets.CreateTables();
        sheets.Import();
        generalConfigs_ = std::move(sheets.Keys);
        popups_ = std::move(sheets.PopupList);
        inboxMsgs_ = std::move(sheets.InboxMsgList);
        if (!published.empty()) FindLostRows(build_, published);
    });
}

namespace {
// Where a sheet keeps the texts of each language. Popups have one column whose name has two hyphens.
std::string LanguageColumn(const std::string& sheet, const std::string& text, SystemLanguage language) {
    switch (language) {
        case SystemLanguage::English:
            return text + "-en";
        case SystemLanguage::ChineseTraditional:
            return text + (sheet == "Popup" && text == "ButtonText" ? "--zh-TW" : "-zh-TW");
        case SystemLanguage::Portuguese:
            return text + "-BRPT";
        case SystemLanguage::Other:
            break;
    }
    return "";
}

struct LanguageSheets {
    struct Rules {
        bool marksCount = false;    // a spreadsheet's "#N/A" is an error, not an empty id
        bool skipsBadRows = false;  // in place of ending the build
        std::string about = {};     // what the log says before the failure of a skipped row, followed by its id
    };
    Kovrel::CSVImporters::BuildContext& build;
    const Localization::LanguageInfo& info;

    // Each row has an id and, for every text, one column for each language.
    template <class T>
    void Import(const std::string& name, const Rules& rules,
                const std::function<void(CsvImporter&, T&)>& each = nullptr) {
        CsvImporter sheet(build, "KVS Localization - " + name + ".csv");
        const auto& mapping = SQLite::TableMapping::Of<T>();
        std::string idColumn = name == "InboxMsg" ? "InboxID" : mapping.PK->PropertyName;
        sheet.Each([&] {
            T row;
            auto import = [&] {
                mapping.PK->member->set(&row, rules.marksCount ? sheet.ParseInt(idColumn) : sheet.Int(idColumn));
                for (const auto& column : mapping.Columns) {
                    if (column.IsPK || column.PropertyName == "Tag") continue;  // the same in every language
                    column.member->set(&row,
                                       sheet.Text(LanguageColumn(name, column.PropertyName, info.SystemLanguage)));
                }
                if (each) each(sheet, row);
                sheet.Insert(row);
            };
            if (!rules.skipsBadRows) return import();
            sheet.Guard(
                [&] {
                    if (rules.about.empty()) return std::string();
                    return rules.about +
                           (rules.marksCount ? sheet.Text(idColumn) : mapping.PK->member->get(&row).ToText());
                },
                import);
        });
    }
};
}  // namespace

bool DatabaseManager::CreateLocalizationDb(const std::string& path, const Localization::LanguageInfo& info) {
    using namespace Localization;
    return Build(path, [&] {
        Log::Line("run transaction start");
        [&]<class... Tables>(std::tuple<Tables...>*) {
            (build_.connection->CreateTable<Tables>(), ...);
        }(static_cast<
            std::tuple<Product, Brand, Category, ColorTag, FeatureTag, GlobalNaming, Career, CareerHint,
                       CareerRequirement, Popup, DealTheme, Deal, InboxMsg, MetaCategory, Level, ContestGoal>*>(
            nullptr));

        LanguageSheets sheets{build_, info};
        globalNamings_.clear();
        sheets.Import<GlobalNaming>("GlobalNaming", {.marksCount = true},
                                    [this](CsvImporter& sheet, GlobalNaming& row) {
                                        if (!sheet.Has("Tag"))
                                            throw Kovrel::CSVImporters::CellError("the cell is empty");
                                        row.Tag = engine::Replace(sheet.Text("Tag"), " ", "");
                                        globalNamings_.push_back(row);
                                    });
        sheets.Import<Product>("Product", {.marksCount = true, .skipsBadRows = true});
        sheets.Import<Brand>("Brand", {.marksCount = true});
        sheets.Import<Category>("Category", {.marksCount = true});
        sheets.Import<ColorTag>("ColorTag", {});
        sheets.Import<FeatureTag>("FeatureTag", {.marksCount = true});
        sheets.Import<Career>("Career", {.marksCount = true});
        sheets.Import<CareerHint>("CareerHint", {.marksCount = true});
        sheets.Import<CareerRequirement>("CareerRequirement",
                                         {.marksCount = true, .skipsBadRows = true, .about = "CareerRequirement id: "});
        sheets.Import<Popup>("Popup", {});
        sheets.Import<DealTheme>("DealTheme", {});
        sheets.Import<Deal>("Deal", {});
        sheets.Import<InboxMsg>("InboxMsg", {});
        sheets.Import<MetaCategory>("MetaCat", {.marksCount = true});
        sheets.Import<Level>("Level", {.skipsBadRows = true, .about = "Level: "});
        sheets.Import<ContestGoal>("ContestGoal", {.skipsBadRows = true, .about = "ContestGoal: "});
    });
}

std::vector<DB::ContestRequirement> DatabaseManager::ReadContestRequirements() {
    std::vector<DB::ContestRequirement> all;
    CsvImporter sheet(build_, "KVS Balancing - ContestRequirement.csv");
    sheet.Each([&] {
        sheet.Guard([&] { return "Contest id: " + sheet.Text("ContestId") + "have Exception"; },
                    [&] {
                        DB::ContestRequirement row;
                        sheet.Fill(row, {"ContestRequirementId", "ContestId", "Description", "NeedUnique", "Quantity",
                                         "Season", "isaward"});
                        struct {
                            int& member;
                            const char* column;
                        } ids[] = {{row.RequireIndex, "requireIndex"}, {row.BrandId, "Brand"},
                                   {row.BrandOrId, "BrandOR"},         {row.MetaId, "Meta"},
                                   {row.MetaOrId, "MetaOR"},           {row.CatSubId, "CatSub"},
                                   {row.CatSubOrId, "CatSubOR"},       {row.ProductId, "Product"},
                                   {row.ProductOrId, "ProductOR"},     {row.ColorId, "Color"},
                                   {row.ColorOrId, "ColorOR"},         {row.FeatureId, "Feature"},
                                   {row.FeatureOrId, "FeatureOR"}};
                        for (auto& id : ids) id.member = sheet.Int(id.column);
                        all.push_back(row);
                    });
    });
    return all;
}

namespace {
std::string FilePathOf(SQLite::SQLiteConnection& catalogue, const std::string& tableName, const std::string& tagName,
                       int id) {
    std::string table = engine::ToLower(engine::Trim(tableName)), tag = engine::ToLower(engine::Trim(tagName));
    auto find = [&]<class T>(int key) {
        if (auto row = catalogue.Find<T>(key)) return row;
        throw engine::ArgumentError(engine::Format("The catalogue has no {0} {1}", table, key));
    };
    if (table == "file") return std::string(engine::Trim(tagName));
    if (table == "product" && (tag == "thumbnail" || tag == "efa")) {
        auto product = find.operator()<DB::Product>(id);
        auto kind = product->ProductType();
        if (kind == DB::ProductType::BodyAnimation || kind == DB::ProductType::FaceAnimation) {
            if (tag == "thumbnail") return product->Thumbnail();
            return engine::Format("3DPackages/Animation/animation.{0}.efa",
                                  find.operator()<DB::Animation>(product->AnimationId)->AssetLibraryAnimationId);
        }
        auto item = find.operator()<DB::Item>(product->ItemId);
        if (tag == "thumbnail") return item->Thumbnail();
        if (kind == DB::ProductType::Efa) return item->EfaFileName();
    } else if (tag == "thumbnail") {
        if (table == "category") return find.operator()<DB::Category>(id)->CategoryImagePath();
        if (table == "brand") return find.operator()<DB::Brand>(id)->BrandImagePath();
        if (table == "feature") return find.operator()<DB::FeatureTag>(id)->FeatureTagThumbnail();
    }
    Log::Warning(engine::Format("Path not defined: table:{0}, tag:{1}, id:{2}", table, tag, id));
    return "";
}
}  // namespace

std::vector<DB::InitialBundle> DatabaseManager::GetInitialBundleList(const std::string& dbPath) {
    std::vector<DB::InitialBundle> all;
    SQLite::SQLiteConnection catalogue(dbPath, SQLite::SQLiteOpenFlags::ReadOnly, false);
    CsvImporter sheet(build_, "KVS Balancing - InitialBundle.csv");
    sheet.Each([&] {
        DB::InitialBundle entry;
        sheet.Fill(entry, {"InitialBundleId", "Table", "Tag"});
        entry.ItemId = sheet.Int("PrimaryKey");
        for (auto& tag : engine::Split(entry.Tag, ",")) {
            std::string path = FilePathOf(catalogue, entry.Table, tag, entry.ItemId);
            if (!path.empty()) entry.FilePath.push_back(path);
        }
        all.push_back(std::move(entry));
    });
    return all;
}

std::shared_ptr<SQLite::ISQLiteConnection> DatabaseManager::CreateConnection(const std::string& path) {
    using Flags = SQLite::SQLiteOpenFlags;
    auto connection =
        std::make_shared<SQLite::SQLiteConnection>(path, Flags::ReadWrite | Flags::Create | Flags::FullMutex, true);
    for (auto text : {"PRAGMA journal_mode;", "PRAGMA journal_mode = MEMORY;", "PRAGMA temp_store = MEMORY;"}) {
        connection->Query(text);
    }
    return connection;
}

const std::vector<std::string>& DatabaseManager::ExportQuery(const SQLite::TableMapping& mapping,
                                                             SQLite::ISQLiteConnection& connection) {
    constexpr int RowsPerStatement = 500;
    std::string columns;  // one of them is called "order"
    for (auto& column : mapping.Columns) columns += (columns.empty() ? "\"" : ",\"") + column.Name + "\"";
    std::string statement;
    int rows = 0;
    SQLite::Statement all = connection.Start("SELECT " + columns + " from \"" + mapping.TableName + "\"", {});
    while (all.Next()) {
        statement += rows == 0 ? "INSERT INTO \"" + mapping.TableName + "\" (" + columns + ") VALUES (" : ",(";
        std::string values;
        for (auto& value : all.Values()) {
            values += (values.empty() ? "'" : ",'") + engine::Replace(value.ToText(), "'", "''") + "'";
        }
        statement += values + ")";
        if (++rows < RowsPerStatement) continue;
        exported_.push_back(std::exchange(statement, "") + ";");
        rows = 0;
    }
    if (rows > 0) exported_.push_back(statement + ";");
    return exported_;
}

std::string DatabaseManager::Stopwatch::Milliseconds() const {
    std::chrono::duration<double, std::milli> time = end.value_or(Clock::now()) - begin;
    return engine::NumberText(time.count());
}

void DatabaseManager::StartProfile(const std::string& tag) {
    stopwatches_[tag] = {Clock::now(), {}};
}
void DatabaseManager::LogProfile(const std::string& tag, const std::string& checkPointName) {
    auto watch = stopwatches_.find(tag);
    if (watch == stopwatches_.end()) return;
    Log::Line(tag + " Time: " + watch->second.Milliseconds() + "ms at checkPoint: " + checkPointName);
}
void DatabaseManager::EndProfile(const std::string& tag) {
    auto watch = stopwatches_.find(tag);
    if (watch == stopwatches_.end()) return;
    if (!watch->second.end) watch->second.end = Clock::now();
    Log::Line(tag + " Time: " + watch->second.Milliseconds() + "ms");
}
