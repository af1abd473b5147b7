#include <malloc.h>

#include <set>

#include "character/AssetEfaManager.h"
#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "character/import/CharacterComponent.h"
#include "character/import/EfaLoader.h"
#include "data/Category.h"
#include "data/Product.h"
#include "engine/gpu/RenderPipeline.h"
#include "io/imaging/TextureDecoder.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"
#include "support/GameScene.h"
#include "support/Pictures.h"

using namespace engine;
using DB::Category;
using Kovrel::KVS::Ask::Catalogue;
using Ids = std::multiset<int>;

// The avatar on her stage, with the whole catalogue and all its files.
struct Wearing : GameScene {
    Wearing() { her().ShowCharacter(true); }
    static CharacterManager& her() { return *CharacterManager::Instance; }
    static CharacterManager::Product Of(int id) { return Catalogue()->GetProdcutByProdcutId(id); }
    static int First(int category, size_t index = 0) {
        std::vector<int> ids;
        for (auto& product : Catalogue()->GetProdcutByCategoryId(category)) ids.push_back(product->ProductId);
        std::sort(ids.begin(), ids.end());
        return ids.at(index);
    }
    static void Wear(int id) {
        bool done = false;
        her().WearProduct(Of(id), [&] { done = true; });
        for (int frame = 0; !done && frame < 1000; ++frame) Frames(1);
        ASSERT_TRUE(done) << id;
    }
    static Ids Worn() {
        auto ids = her().GetEquippedItemIds();
        return {ids.begin(), ids.end()};
    }
};

// A program made while she is looked at would be felt as a jerk.
TEST_F(Wearing, TheStartMakesAllThatDrawsHer) {
    Kovrel::Efa::EfaLoader::PrewarmShaders();
    const int made = Shader::ProgramsMade();
    Rendering::DrawFrame();
    for (int category : {Category::DressesId, Category::HairStyles, Category::Eyeshadow, Category::Glasses}) {
        Wear(First(category, 2));
        Rendering::DrawFrame();
    }
    EXPECT_EQ(Shader::ProgramsMade(), made);
}

TEST_F(Wearing, DressesAndTakesStepsBack) {
    const Ids start = Worn();
    ASSERT_GT(start.size(), 4u);
    EXPECT_FALSE(her().HasPreviousHistory());
    const int dress = First(Category::DressesId), shoes = First(Category::ShoesId, 2);
    Wear(dress);
    const Ids dressed = Worn();
    EXPECT_TRUE(dressed.count(dress));
    for (int id : dressed) {
        EXPECT_FALSE(std::set({Category::TopsId, Category::ShortsId}).count(Of(id)->CategoryId)) << id;
    }
    Wear(shoes);
    EXPECT_TRUE(Worn().count(shoes));
    her().Undo();
    EXPECT_EQ(Worn(), dressed);
    her().Redo();
    EXPECT_TRUE(Worn().count(shoes));
    her().UndoAll();
    EXPECT_EQ(Worn(), start);
    her().Redo();
    EXPECT_EQ(Worn(), dressed);
    Wear(dress);  // off again: what everybody begins with comes back
    EXPECT_EQ(Worn(), start);
    EXPECT_FALSE(her().HasNextHistory());
}

TEST_F(Wearing, KeepsHerOutfitWhenAFileCannotBeHad) {
    const Ids start = Worn();
    CharacterManager::AnswerWithin = 1;
    auto lost = Of(First(Category::DressesId, 1));
    lost->Item()->SetEfaFileName("3DPackages/Material/gone.efa");
    int answers = 0;
    her().WearProduct(lost, [&] { ++answers; });
    for (int frame = 0; !answers && frame < 1000; ++frame) Frames(1);
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(Worn(), start);
    EXPECT_FALSE(her().HasPreviousHistory());
}

// Two whole looks asked for in a hurry, and a single tap before them whose answer comes late.
TEST_F(Wearing, TheLastOutfitAskedForIsTheOneSheWears) {
    auto look = [](std::vector<int> ids) { return Catalogue()->GetProductsByProductId(ids); };
    const std::vector<int> first{First(Category::DressesId, 2), First(Category::ShoesId, 3)},
        second{First(Category::DressesId, 4), First(Category::HairStyles, 1), First(Category::PoseId, 3)};
    std::string calls;
    her().WearProduct(look(first), [&] { calls += "first "; });
    her().WearProduct(look(second), [&] { calls += "second "; });
    for (int frame = 0; calls.find("second") == std::string::npos && frame < 1000; ++frame) Frames(1);
    Frames(3);
    EXPECT_EQ(calls, "second ");
    EXPECT_EQ(Worn(), Ids({second[0], second[1]}));
    EXPECT_EQ(her().MainCharacter()->PoseId, second[2]);
    auto outfit = WornLook::Outfit();
    EXPECT_EQ(outfit->Products.size(), 2u);
    EXPECT_EQ(outfit->Pose->ProductId, second[2]);

    her().WearProduct(CharacterManager::Products(), [&] { calls += "nothing"; });
    EXPECT_EQ(calls, "second nothing");
    EXPECT_TRUE(Worn().empty());
}

// What she tries on without owning it goes when she leaves; a pose as well.
TEST_F(Wearing, LeavesWithWhatSheOwns) {
    const Ids start = Worn();
    const auto saved = Kovrel::KVS::Ask::Player()->UserData->EquippedProducts;
    for (int category : {Category::DressesId, Category::HairStyles, Category::PoseId, Category::Lips}) {
        Wear(First(category, 2));
    }
    EXPECT_EQ(her().GetEquippedAndNotOwnedItem(CharacterManager::ProductPart::All).size(), 4u);
    her().RemoveNotOwnedItems();
    EXPECT_EQ(Worn(), start);
    EXPECT_TRUE(her().GetEquippedAndNotOwnedItem(CharacterManager::ProductPart::All).empty());
    EXPECT_TRUE(UserDataService::UnorderedEqual(saved, Kovrel::KVS::Ask::Player()->UserData->EquippedProducts));
}

TEST_F(Wearing, HeelsLiftHerOnlyWhileSheWearsThem) {
    auto& body = *her().MainCharacter()->CharacterComponent;
    const float flat = body.HeelHeight() + body.ShoeHeight();
    auto mouthWhenNear = [] {
        auto& stage = *her().OrthographicCameraSetup;
        stage.SetZoom(2);
        Frames(12);
        const float height = stage.CharacterTongue->Position().y;
        stage.SetZoom(0);
        Frames(12);
        return height;
    };
    const float near = mouthWhenNear();
    int high = 0;
    for (auto& shoe : Catalogue()->GetProdcutByCategoryId(Category::ShoesId)) {
        Wear(shoe->ProductId);
        if (body.HeelHeight() > 0.05f) {
            high = shoe->ProductId;
            break;
        }
    }
    ASSERT_NE(high, 0);
    EXPECT_NEAR(mouthWhenNear(), near, 0.05f) << "her face stays in the picture";
    Wear(high);
    EXPECT_NEAR(body.HeelHeight() + body.ShoeHeight(), flat, 1e-4);
}

// What was tried on stays read, so that it can be worn again at once. Its pictures take most of the memory, and neither
// the files nor the textures may keep copies.
TEST_F(Wearing, KeepsThePicturesOfWhatSheTriedOnOnlyOnce) {
    Graphics::Resize(27, 48);
    Graphics::DrawOnDemand(true);
    struct {
        double heap = 0, pictures = 0;
    } first, last;
    const auto tops = Catalogue()->GetProdcutByCategoryId(Category::TopsId);
    for (size_t i = 0; i < 40; ++i) {
        Wear(tops.at(i)->ProductId);
        auto archive = AssetEfaManager::Instance->GetTextureEfa(CharacterManager::FileOf(tops[i]));
        for (auto& [name, picture] : archive->DecompressedTextures) {
            last.pictures += double(picture->GetTextureData(0, 0)->size());
        }
        if (i != 9 && i != 39) continue;
        for (int k = 0; k < 3; ++k) Frames(1), ReadScreen();  // the driver lets go of what was taken off
        const auto heap = mallinfo2();
        last.heap = double(heap.uordblks + heap.hblkhd);
        if (i == 9) first = last;
    }
    Graphics::DrawOnDemand(false);
    EXPECT_LT((last.heap - first.heap) / (last.pictures - first.pictures), 1.5);
}
