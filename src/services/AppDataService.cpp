#include "services/AppDataService.h"

#include "data/Product.h"

int AppDataService::GetProductCount() const {
    return connection_->Table<Kovrel::KVS::DB::Product>().Count();
}
