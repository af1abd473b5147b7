#include "screens/shell/DailyProducts.h"

#include "data/Product.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"

void DrawDailyProducts() {
    auto today = TimeManager::Instance->CurrentTime().Split();
    DrawDailyProducts(int(*engine::ReadInt(engine::Format("{0}{1}{2}", today.year, today.month, today.day))));
}

void DrawDailyProducts(int day) {
    constexpr int ADay = 12, Days = 14;
    auto catalogue = ServiceManager::Instance()->AppDataService;
    auto list = catalogue->DailyNewProductIds();
    std::vector<FilterTerm> known;
    for (int id : list) known.push_back({FilterTag::NotSpecificItem, id});
    std::vector<int> drawn;
    for (auto& product : catalogue->GetNewDailyProducts(ADay, false, known)) drawn.push_back(product->ProductId);
    auto at = list.begin() + std::min<ptrdiff_t>(day % Days * ADay, std::ssize(list));
    at = list.erase(at, at + std::min<ptrdiff_t>(ADay, list.end() - at));
    list.insert(at, drawn.begin(), drawn.end());
    catalogue->SetDailyNewProductIds(list);
}
