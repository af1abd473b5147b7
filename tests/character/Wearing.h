// The avatar on her stage, with the whole catalogue and all its files.
#pragma once

#include <set>

#include "character/CharacterManager.h"
#include "data/Product.h"
#include "services/AppDataService.h"
#include "support/GameScene.h"

struct Wearing : GameScene {
    Wearing() { her().ShowCharacter(true); }
    static CharacterManager& her() { return *CharacterManager::Instance; }
    static CharacterManager::Product Of(int id) { return Kovrel::KVS::Ask::Catalogue()->GetProdcutByProdcutId(id); }
    static int First(int category, size_t index = 0) {
        std::vector<int> ids;
        for (auto& product : Kovrel::KVS::Ask::Catalogue()->GetProdcutByCategoryId(category))
            ids.push_back(product->ProductId);
        std::sort(ids.begin(), ids.end());
        return ids.at(index);
    }
    ~Wearing() override { CharacterManager::AnswerWithin = 15; }
    static void Wear(int id) {
        SCOPED_TRACE(id);
        Wear(Of(id));
    }
    // A piece as if she tapped it, or an outfit as a whole.
    template <class T>
    static void Wear(const T& wish) {
        bool done = false;
        her().WearProduct(wish, [&] { done = true; });
        ASSERT_TRUE(Until([&] { return done; }));
    }
    static std::multiset<int> Worn() {
        auto ids = her().GetEquippedItemIds();
        return {ids.begin(), ids.end()};
    }
};
