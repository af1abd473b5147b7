// What a frame costs while the player scrolls through the shop, pages being fetched on the way, with few products in
// the catalogue and with very many, from the middle of it on. `page` is the longest reading of a page, in milliseconds.
#include <benchmark/benchmark.h>
#include <time.h>

#include <filesystem>
#include <mutex>

#include "core/database/SQLite.h"
#include "engine/base/Text.h"
#include "engine/run/Loop.h"
#include "screens/store/ProductStoreView.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Room.h"

using namespace engine;

namespace {

constexpr float RowHeight = 510, Speed = 60;  // units in a frame, a quick finger

struct Shop {
    std::string folder = (std::filesystem::temp_directory_path() / "kovrel-shop-bench").string();
    Ref<ProductStoreView> view;

    explicit Shop(int products) {
        std::filesystem::remove_all(folder);  // of a run that was stopped
        OpenRoom(folder);
        std::string file = folder + "/large.db";
        auto services = ServiceManager::Instance();
        services->AppDataService->Connection().Execute("vacuum into ?", file);
        FillUp(file, products);
        services->AppDataService = std::make_shared<AppDataService>(file);
        Open<ProductStoreView>([](ProductStoreViewModel& store) { store.Init(); });
        Loop::Step(1 / 60.0);
        view = UIViewController::Instance()->GetView<ProductStoreView>();
        view->ViewModel()->CurrentTabInfo.cur = products / 2;
    }
    ~Shop() {
        CloseRoom();
        std::filesystem::remove_all(folder);
    }
    // The same clothes again and again, under numbers of their own.
    static void FillUp(const std::string& file, int products) {
        SQLite::SQLiteConnection rows(file);
        rows.Execute("delete from product where product_id > ?", products);
        rows.Execute("create temp table stock as select * from product");
        int stock = int(rows.ExecuteScalar("select max(product_id) from stock").ToInt());
        rows.BeginTransaction();
        for (int made = stock; made < products; made += stock) {
            rows.Execute("update stock set product_id = product_id + ?", stock);
            rows.Execute("insert into product select * from stock where product_id <= ?", products);
        }
        rows.Commit();
    }
};

double WorkedFor() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

void ScrolledShop(benchmark::State& state) {
    Shop shop(int(state.range(0)));
    auto& grid = *shop.view->ProductStoreProductListAdapter;
    float at = 0, step = Speed;
    auto frame = [&] {
        float end = float(grid.Data().Count() / 3) * RowHeight - 1300;
        if (at + step < 0 || at + step > end) step = -step;
        at += step;
        grid.ScrollTo(int(at / RowHeight) * 3, 0, 0, std::fmod(at, RowHeight));
        Loop::Step(1 / 60.0);
    };
    double page = 0;
    grid.FetchMore = [&, fetch = grid.FetchMore] {
        double start = WorkedFor();
        auto cells = fetch();
        page = std::max(page, WorkedFor() - start);
        return cells;
    };
    for (int i = 0; i < 300; ++i) frame();
    for (auto _ : state) frame();
    state.counters["page"] = page;
    state.counters["loaded"] = grid.Data().Count();
}
BENCHMARK(ScrolledShop)->ArgName("products")->Arg(100)->Arg(50'000)->Iterations(600)->Unit(benchmark::kMillisecond);

}  // namespace
