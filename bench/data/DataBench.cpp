// The catalogue's speed, side by side with the least that the same work can cost: a loop written by hand on the SQLite
// C interface, one statement kept ready for a look-up, and the sqlite3 program's own CSV import.
#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <filesystem>
#include <fstream>

#include "data/Category.h"
#include "data/LocalizationService.h"
#include "data/Product.h"
#include "data/builder/DatabaseManager.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

using namespace Kovrel::KVS;

namespace {
constexpr int Products = 5000;

struct Files {
    // Declared first, because the two paths below are built from it in the order of declaration.
    std::filesystem::path folder = std::filesystem::temp_directory_path() / "kovrel-data-bench";
    std::string sheets = (folder / "sheets").string(), app = (folder / "app.db").string();

    Files() {
        engine::Log::SetPrinted(false, false);
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(sheets);
        for (auto& name : engine::Files::List(PROJECT_FOLDER "/content/sheets")) {
            std::ofstream(sheets + "/" + name) << "Import\n";
        }
        // Opened after the loop above, so it replaces the stub if the project has a sheet of this
        // name.
        std::ofstream products(sheets + "/KVS Balancing - Product.csv");
        products << "Import,ProductId,Name,ItemId,CategoryId,BrandId,Season,CurrencyTypeString,CoinCost,Beauty,"
                    "UnlockLevel,IsHidden,AnimationId,Expiry,ReleaseDate,TattooUILabel,DiscountPercent,DiscountedCost,"
                    "SortingOrder,Color1,Color2,Color3,Feature1,Feature2,Feature3,Feature4,Feature5,Feature6\n";
        for (int i = 1; i <= Products; ++i) {
            // Row 76 reads "Y,76,Satin Evening Dress No. 76,76,1,5,Spring,Coin,76,35,16": category
            // 76 % 75, brand 76 % 12 + 1, cost 76 % 900, level 76 % 30. Its eleven fields end at
            // UnlockLevel, and the headings after that have no value.
            products << engine::Format("Y,{0},Satin Evening Dress No. {0},{0},{1},{2},Spring,Coin,{3},35,{4}\n", i,
                                       i % 75, i % 12 + 1, i % 900, i % 30);
        }
        // Closed by hand, because the build on the next line reads this file, and the last rows
        // could still be in the stream's buffer.
        products.close();
        DatabaseManager(sheets).CreateAppDb(app);
    }
    ~Files() { std::filesystem::remove_all(folder); }
};
Files& TheFiles() {
    // Built at the first call and shared by the benchmarks, then deleted at the program's exit.
    static Files files;
    return files;
}

void Text(sqlite3_stmt* statement, int column, std::string& text) {
    auto* found = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
    // For NULL, SQLite returns a null pointer and a length of 0, which becomes an empty string
    // here.
    text.assign(found ? found : "", size_t(sqlite3_column_bytes(statement, column)));
}

// All columns of "select * from product", by their places.
std::shared_ptr<DB::Product> FilledByHand(sqlite3_stmt* s) {
    // The numbers are places in the table, so they must follow its column order: a column put in
    // the middle would shift the later fields without an error. Places 9 and 10 are not read.
    auto p = std::make_shared<DB::Product>();
    Text(s, 0, p->Name);
    p->ProductId = sqlite3_column_int(s, 1);
    p->IsHidden = sqlite3_column_int(s, 2) == 1;
    p->ItemId = sqlite3_column_int(s, 3);
    p->AnimationId = sqlite3_column_int(s, 4);
    p->DealId = sqlite3_column_int(s, 5);
    p->CategoryId = sqlite3_column_int(s, 6);
    p->MetaCategoryId = sqlite3_column_int(s, 7);
    Text(s, 8, p->CategoryName);
    Text(s, 11, p->Season);
    Text(s, 12, p->CurrencyTypeString);
    Text(s, 13, p->BrandName);
    p->BrandId = sqlite3_column_int(s, 14);
    p->Amount = sqlite3_column_int(s, 15);
    Text(s, 16, p->TattooUILabel);
    Text(s, 17, p->ColorTags);
    Text(s, 18, p->FeatureTags);
    Text(s, 19, p->AssetTypeString);
    p->SortingOrder = sqlite3_column_int(s, 20);
    p->DiscountedCost = sqlite3_column_int(s, 21);
    Text(s, 22, p->DiscountPercent);
    Text(s, 23, p->Usage);
    p->Beauty = sqlite3_column_int(s, 24);
    p->UnlockLevel = sqlite3_column_int(s, 25);
    return p;
}

struct Opened {
    DatabaseConnection connection;
    // Opened through the member above, which must therefore be declared first. The handle is also
    // released before the connection object is destroyed.
    std::shared_ptr<SQLite::ISQLiteConnection> db = connection.Open(TheFiles().app);
};

void FillProducts(benchmark::State& state) {
    Opened opened;
    for (auto _ : state) benchmark::DoNotOptimize(opened.db->Query<DB::Product>("select * from product"));
}
void FillProducts_ByHand(benchmark::State& state) {
    Opened opened;
    for (auto _ : state) {
        std::vector<std::shared_ptr<DB::Product>> products;
        sqlite3_stmt* statement = nullptr;
        // Compiled and finalized in each round, so the cost of preparing the statement is part of
        // this figure, unlike in the look-ups by hand below.
        sqlite3_prepare_v2(opened.db->Handle(), "select * from product", -1, &statement, nullptr);
        while (sqlite3_step(statement) == SQLITE_ROW) products.push_back(FilledByHand(statement));
        sqlite3_finalize(statement);
        benchmark::DoNotOptimize(products);
    }
}

void ThousandLookUps(benchmark::State& state, bool inScope) {
    Opened opened;
    for (auto _ : state) {
        // An optional, so that the scope can begin inside the condition and still last for the
        // whole round of 1,000 look-ups. Without inScope it stays empty.
        std::optional<DatabaseConnection::Scope> scope;
        if (inScope) scope.emplace(opened.connection);
        for (int id = 1; id <= 1000; ++id) {
            benchmark::DoNotOptimize(
                opened.db->QueryFirst<DB::Product>("select * from product where product_id = ?", id));
        }
    }
}
void ThousandLookUps_ByHand(benchmark::State& state) {
    Opened opened;
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(opened.db->Handle(), "select * from product where product_id = ?", -1, &statement, nullptr);
    for (auto _ : state) {
        for (int id = 1; id <= 1000; ++id) {
            // SQLite refuses to bind to a statement that has been stepped and not reset, so this
            // comes first. Before the first step it has no effect.
            sqlite3_reset(statement);
            sqlite3_bind_int(statement, 1, id);
            if (sqlite3_step(statement) == SQLITE_ROW) benchmark::DoNotOptimize(FilledByHand(statement));
        }
    }
    sqlite3_finalize(statement);
}

void BuildCatalogue(benchmark::State& state) {
    // A name of its own beside the shared database, which the other benchmarks read and which must
    // stay as it is.
    std::string path = TheFiles().app + ".new";
    for (auto _ : state) {
        std::filesystem::remove(path);
        DatabaseManager(TheFiles().sheets).CreateAppDb(path);
    }
}
void BuildCatalogue_SqliteProgram(benchmark::State& state) {
    std::string path = TheFiles().app + ".imported", sheet = TheFiles().sheets + "/KVS Balancing - Product.csv";
    // The sheet's name has spaces, hence the double quotes within the argument that the shell gets
    // in single quotes. The import creates the table from the heading line, as the file is new.
    std::string command = engine::Format("sqlite3 '{0}' '.mode csv' '.import \"{1}\" product'", path, sheet);
    for (auto _ : state) {
        // If the file stayed, the next import would append to the existing table and take the
        // heading line for a row.
        std::filesystem::remove(path);
        if (std::system(command.c_str()) != 0) state.SkipWithError("the sqlite3 program is missing");
    }
}
}  // namespace

BENCHMARK(FillProducts)->Unit(benchmark::kMillisecond);
BENCHMARK(FillProducts_ByHand)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ThousandLookUps, alone, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ThousandLookUps, in_one_scope, true)->Unit(benchmark::kMillisecond);
BENCHMARK(ThousandLookUps_ByHand)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildCatalogue)->Unit(benchmark::kMillisecond)->UseRealTime();
// The work is done in a child process, whose processor time isn't counted for this one, so only
// wall time shows it.
BENCHMARK(BuildCatalogue_SqliteProgram)->Unit(benchmark::kMillisecond)->UseRealTime();
