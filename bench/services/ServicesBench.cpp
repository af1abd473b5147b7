// What the services cost while somebody plays, each beside the least that the same work can cost: a page of the shop, a
// stored profile, the requirements of a contest, an event for the statistics.
#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <filesystem>
#include <nlohmann/json.hpp>

#include "core/ProjectPath.h"
#include "data/Contest.h"
#include "data/Product.h"
#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/run/Threads.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"

using namespace engine;
using namespace Kovrel::KVS;

namespace {

// Measures single service calls against a generated catalogue and generated profiles, and next to
// them hand-written loops that do comparable work with as little as possible. The benchmarks that
// need services call TheShop first, which builds the folder, the database and the services once
// and shares them until the program ends. Preparation stays in front of each timed loop, so that
// only the repeated call is counted.
constexpr int Products = 10'000, PageSize = 48;

std::string Folder() {
    return (std::filesystem::temp_directory_path() / "kovrel-services-bench").string();
}

// Builds a catalogue file named after its size, or returns the one already there, so repeated runs
// of a benchmark don't pay for it again. The folder must exist by then, which is why callers go
// through TheShop first.
std::string CatalogueOf(int products) {
    std::string file = Folder() + "/" + std::to_string(products) + ".db";
    if (std::filesystem::exists(file)) return file;
    SQLite::SQLiteConnection rows(file);
    rows.CreateTable<DB::Product>();
    rows.CreateTable<DB::GeneralConfig>();
    rows.CreateTable<DB::Category>();
    rows.CreateTable<DB::ColorTag>();
    rows.CreateTable<DB::FeatureTag>();
    // One transaction holds all the inserts; otherwise SQLite would commit each row by itself,
    // which is far slower for 50,000 of them.
    rows.BeginTransaction();
    for (int id = 1; id <= products; ++id) {
        DB::Product product;
        product.ProductId = id;
        product.Name = Format("Satin Evening Dress No. {0}", id);
        product.CategoryId = id % 75;
        product.BrandId = id % 12 + 1;
        product.Season = "Spring";
        product.CurrencyTypeString = "Coin";
        product.Amount = id % 900;
        // The remainders spread the values over the rows. Product 80 gets the tags <8> and <12>;
        // the first lies in 0 to 8 and the second in 9 to 15, so a product never has the same one
        // twice.
        product.ColorTags = Format("<{0}><{1}>", id % 9, id % 7 + 9);
        product.FeatureTags = "<3><17><21>";
        product.UnlockLevel = 1;
        rows.Insert(product);
    }
    rows.Commit();
    return file;
}

// A game without screens, with a large catalogue.
struct Shop {
    std::string file;

    Shop() {
        Log::SetPrinted(false, false);
        // Leftovers of a stopped run go first, since CatalogueOf would otherwise take an old file
        // as it is.
        std::filesystem::remove_all(Folder());
        std::filesystem::create_directories(Folder());
        ProjectPath::SetFolders(Folder() + "/save", PROJECT_FOLDER "/content");
        Device::SetPlayerFolder(Folder() + "/save");
        file = CatalogueOf(Products);
        auto services = ServiceManager::Instance();
        services->AppDataService = std::make_shared<AppDataService>(file);
        services->ContestService = std::make_shared<ContestService>();
        services->UserDataService = std::make_shared<UserDataService>(std::make_shared<UserData>("benchbenchbench"));
        // The level service is handed the new user data too, so that both work on the same
        // profile.
        services->LevelService->UserDataService = services->UserDataService;
    }
    ~Shop() {
        // Work still in the pool may use the services or the folder, so it is waited for before
        // either goes away.
        WaitForPool();
        ServiceManager::Clear();
        std::filesystem::remove_all(Folder());
    }
};
Shop& TheShop() {
    // Built at the first call and destroyed at the program's end, whichever benchmark comes first.
    static Shop shop;
    return shop;
}

// --- A page of the shop, from the middle of the catalogue

void ShopPage(benchmark::State& state) {
    TheShop();
    int products = int(state.range(0));
    AppDataService catalogue(products == Products ? TheShop().file : CatalogueOf(products));
    // Starting at the middle still leaves a full page in the smallest catalogue: 50 + 48 is within
    // 100.
    for (auto _ : state) benchmark::DoNotOptimize(catalogue.GetProducts(products / 2, PageSize, {}));
}
// The same statement, its texts and numbers read into plain fields.
void ShopPage_ByHand(benchmark::State& state) {
    TheShop();
    std::string statement;
    sqlite3* db = nullptr;
    sqlite3_open_v2(TheShop().file.c_str(), &db, SQLITE_OPEN_READONLY, nullptr);
    // The service's own statement is overheard while it fetches one page, so that the loop below
    // runs the same SQL. The callback can't capture anything, being a plain C function pointer;
    // the string travels as the context argument instead.
    sqlite3_trace_v2(
        Ask::Catalogue()->Connection().Handle(), SQLITE_TRACE_STMT,
        [](unsigned, void* text, void* prepared, void*) {
            // The expanded text has the bound values written into it, so it can be prepared again
            // without binding. SQLite allocates it, hence sqlite3_free. If several statements
            // mention the word, the last one stays.
            char* expanded = sqlite3_expanded_sql(static_cast<sqlite3_stmt*>(prepared));
            if (std::string_view(expanded).find("product") != std::string_view::npos)
                *static_cast<std::string*>(text) = expanded;
            sqlite3_free(expanded);
            return 0;
        },
        &statement);
    Ask::Catalogue()->GetProducts(Products / 2, PageSize, {});
    // Tracing ends here, before the timed loop, and with it the connection's pointer to the local
    // string.
    sqlite3_trace_v2(Ask::Catalogue()->Connection().Handle(), 0, nullptr, nullptr);
    struct Row {
        std::vector<std::string> texts;
        std::vector<int> numbers;
    };
    for (auto _ : state) {
        std::vector<Row> page;
        sqlite3_stmt* found = nullptr;
        // Preparing and finalizing belong to the measured work, as does building the rows.
        sqlite3_prepare_v2(db, statement.c_str(), -1, &found, nullptr);
        while (sqlite3_step(found) == SQLITE_ROW) {
            Row& row = page.emplace_back();
            for (int column = 0; column < sqlite3_column_count(found); ++column) {
                if (sqlite3_column_type(found, column) == SQLITE_INTEGER) {
                    row.numbers.push_back(sqlite3_column_int(found, column));
                } else if (auto* text = reinterpret_cast<const char*>(sqlite3_column_text(found, column))) {
                    row.texts.emplace_back(text);
                }
            }
        }
        sqlite3_finalize(found);
        if (page.size() != PageSize) state.SkipWithError("not the same page");
        benchmark::DoNotOptimize(page);
    }
    sqlite3_close(db);
}

// --- A stored profile of so many kilobytes

std::shared_ptr<UserData> ProfileOf(int64_t kilobytes) {
    auto profile = std::make_shared<UserData>("benchbenchbench");
    // The size is checked after each batch of twenty entries, so the profile ends up at the wanted
    // size or over it by less than one batch. A kilobyte is 1000 bytes here.
    for (int id = 1; profile->ToJson().size() < size_t(kilobytes) * 1000; id += 20) {
        for (int i = id; i < id + 20; ++i) {
            auto entry = std::make_shared<ContestEntityInfo>();
            entry->contest_id = i;
            entry->contest_name = "One Night at the Opera";
            entry->image_path = "kvs/abc/abcdefgh/contest/" + std::to_string(i) + ".jpg";
            entry->equipment_meta.EquippedProducts = {i, i + 1, i + 2, i + 3, i + 4};
            profile->ContestEntityInfoList.push_back(entry);
            profile->OwenedProducts.push_back(i);
        }
    }
    return profile;
}
void SaveProfile(benchmark::State& state) {
    auto profile = ProfileOf(state.range(0));
    auto known = profile->ToParts();
    // The profile stays as it was, so both sides come from the same contents. Taking it apart anew
    // is part of the time, the first taking apart is not.
    for (auto _ : state) benchmark::DoNotOptimize(UserData::Changes(known, profile->ToParts()));
}
void SaveProfile_JsonAlone(benchmark::State& state) {
    // Parsing happens once, beforehand; only the writing of the text is timed.
    auto document = nlohmann::ordered_json::parse(ProfileOf(state.range(0))->ToJson());
    for (auto _ : state) benchmark::DoNotOptimize(document.dump());
}
// What a change costs where it is made: the writing comes once for all changes of a frame.
void SaveProfile_MainThread(benchmark::State& state) {
    TheShop();
    auto profile = ProfileOf(state.range(0));
    for (auto _ : state) profile->Save();
    // After the loop, so that it doesn't count towards the time of Save.
    ServiceManager::Instance()->FirebaseDatabaseService->Flush();
}

// --- The requirements of a contest against twenty worn pieces

struct Worn {
    DB::List<DB::Product> products;
    DB::ContestRequirement requirement;
    Worn() {
        for (int id = 1; id <= 20; ++id) {
            auto product = std::make_shared<DB::Product>();
            product->ProductId = id;
            product->CategoryId = id % 7;
            product->BrandId = id % 5;
            product->ColorTags = "<3><7>";
            product->FeatureTags = "<3><17>";
            products.push_back(product);
        }
        requirement.CatSubId = 3;
        requirement.BrandId = 2;
        requirement.Quantity = 1;
    }
};
void CheckRequirement(benchmark::State& state) {
    TheShop();
    Worn worn;
    // The cast is unchecked; it holds because Shop has put a ContestService there.
    auto contests = std::static_pointer_cast<ContestService>(ServiceManager::Instance()->ContestService);
    for (auto _ : state) benchmark::DoNotOptimize(contests->IsAssetMeetRequirement(worn.requirement, worn.products));
}
void CheckRequirement_PlainLoop(benchmark::State& state) {
    struct Piece {
        int category, brand;
    };
    std::vector<Piece> pieces;
    // The loop's reference to the member keeps the whole temporary Worn alive until the loop ends.
    for (auto& product : Worn().products) pieces.push_back({product->CategoryId, product->BrandId});
    int category = 3, brand = 2;
    for (auto _ : state) {
        // The compiler has to assume that both values may have changed, so it can't work out the
        // count once and reuse it.
        benchmark::DoNotOptimize(category), benchmark::DoNotOptimize(brand);
        int count = 0;
        // Only piece 17 counts: 17 % 7 is 3 and 17 % 5 is 2. Pieces 3 and 10 share the category,
        // 2, 7 and 12 the brand.
        for (auto& piece : pieces) count += piece.category == category && piece.brand == brand;
        benchmark::DoNotOptimize(count >= 1);
    }
}

// --- An event for the statistics

void Event(benchmark::State& state) {
    TheShop();
    auto statistics = ServiceManager::Instance()->StatisticsService;
    statistics->SetUserParameters(ServiceManager::Instance()->UserDataService);
    for (auto _ : state) statistics->LogEvent("submitChallenge", {{"challengeID", 7}, {"challengeName", "Opera"}});
}
void Event_OneLineOfText(benchmark::State& state) {
    for (auto _ : state) {
        std::string line = "submitChallenge {";
        // Eighteen pairs are appended to a string that starts anew each time, so its growth is
        // measured too.
        for (int i = 0; i < 18; ++i) line += "\"parameterName\":\"" + std::to_string(i) + "\",";
        benchmark::DoNotOptimize(line);
    }
}

BENCHMARK(ShopPage)->Arg(100)->Arg(Products)->Arg(50'000)->Unit(benchmark::kMillisecond);
// No sizes here: the statement and the file belong to the shop's catalogue, so this compares with
// ShopPage at 10,000.
BENCHMARK(ShopPage_ByHand)->Unit(benchmark::kMillisecond);
BENCHMARK(SaveProfile)->Arg(10)->Arg(100)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(SaveProfile_JsonAlone)->Arg(10)->Arg(100)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(SaveProfile_MainThread)->Arg(10)->Arg(100)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(CheckRequirement)->Unit(benchmark::kNanosecond);
BENCHMARK(CheckRequirement_PlainLoop)->Unit(benchmark::kNanosecond);
BENCHMARK(Event)->Unit(benchmark::kMicrosecond);
BENCHMARK(Event_OneLineOfText)->Unit(benchmark::kMicrosecond);

}  // namespace
