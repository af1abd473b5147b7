// One product on the avatar, with what it brought along: a shape of its own, or changes of her skin.
#pragma once

#include "assets/efa/archive/MaterialCustomizer.h"
#include "engine/base/Ref.h"

class EfaRootComponent;
namespace Kovrel::KVS::DB {

class Product;

struct Equipment {
    std::shared_ptr<DB::Product> Product;
    engine::Ref<EfaRootComponent> efaRootComponent;  // of a garment, once it could be built
    std::shared_ptr<Efa::MaterialCustomizer> materialCustomizer;
    Efa::DecodedTextures DecompressedTextures;
};

}  // namespace Kovrel::KVS::DB
