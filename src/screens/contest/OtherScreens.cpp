#include "screens/contest/OtherScreens.h"

#include "data/Product.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"

void ShowEarned(CurrencyType, int, engine::Action<>) {}

bool GiveProduct(const std::shared_ptr<Kovrel::KVS::DB::Product>& product) {
    if (!product || product->IsOwned()) return false;
    ServiceManager::Instance()->UserDataService->AddToOwnedItem({product->ProductId});
    return true;
}

void PreviewLook(int, const std::string&, const Kovrel::KVS::DB::List<Kovrel::KVS::DB::Product>&, engine::Action<>) {}
void CheckInboxTutorial() {}
bool IsDealShown() {
    return false;
}
void StartDeals() {}
