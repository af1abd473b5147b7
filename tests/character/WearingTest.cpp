#include "Wearing.h"

#include "character/AssetEfaManager.h"
#include "character/OrthographicCameraSetup.h"
#include "character/binding/MorphComponent.h"
#include "character/import/CharacterComponent.h"
#include "character/import/EfaLoader.h"
#include "character/material/MaterialComponent.h"
#include "data/Category.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/scene/Scene.h"
#include "io/imaging/TextureDecoder.h"
#include "render/GroundShadow.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"
#include "support/Allocations.h"
#include "support/Pictures.h"

using namespace engine;
using DB::Category;
using Kovrel::KVS::Ask::Catalogue;
using Ids = std::multiset<int>;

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

// Big hair and hats don't go together.
TEST_F(Wearing, WhatGaveWayComesBackOnceTheOtherPieceIsOff) {
    const int curls = 222, bob = 204, hat = 165, otherHat = 166;
    Wear(curls);
    const Ids curly = Worn();
    Wear(hat);
    EXPECT_FALSE(Worn().count(curls));
    Wear(otherHat);
    Wear(otherHat);
    EXPECT_EQ(Worn(), curly);

    Wear(hat);
    const Ids hatted = Worn();
    Wear(curls);
    EXPECT_EQ(Worn(), curly);
    Wear(curls);
    EXPECT_EQ(Worn(), hatted);

    Wear(hat);  // the curls were taken off by hand
    EXPECT_FALSE(Worn().count(curls) || Worn().count(hat));

    // Another hairstyle was chosen meanwhile.
    Wear(curls);
    Wear(hat);
    Wear(bob);
    Wear(hat);
    EXPECT_TRUE(Worn().count(bob) && !Worn().count(curls));

    her().UndoAll();
    Wear(curls);
    Kovrel::KVS::Ask::Player()->UserData->OwenedProducts.push_back(curls);
    for (int triedOn : {hat, bob}) {
        Wear(triedOn);
        her().RemoveNotOwnedItems();
        EXPECT_EQ(Worn(), curly) << triedOn;
    }
}

// Each piece that she tries on would keep her own one from coming back.
TEST_F(Wearing, HerOwnClothesOutlastAllThatSheTriesOn) {
    const int dungarees = 126, skirt = 102, jacket = 87;
    Kovrel::KVS::Ask::Player()->UserData->OwenedProducts.push_back(dungarees);
    Wear(dungarees);
    const Ids own = Worn();
    Wear(skirt), Wear(jacket);
    her().RemoveNotOwnedItems();
    EXPECT_EQ(Worn(), own);
}

TEST_F(Wearing, StarterShortsGoOverASwimsuit) {
    const int swimsuit = 132, shorts = 2, starterTee = 1;
    Wear(swimsuit);
    Wear(shorts);
    EXPECT_TRUE(Worn().count(swimsuit) && Worn().count(shorts) && !Worn().count(starterTee));
}

TEST_F(Wearing, StepsBackGiveHerTheFaceOfBefore) {
    auto face = [] {
        std::vector<float> all{float(her().MainCharacter()->ExpressionId)};
        for (auto& part : her().MainCharacter()->CharacterComponent->Head()->MorphComponents) {
            for (auto& [name, channel] : part->MorphChannels) all.push_back(channel->ParameterValue);
        }
        return all;
    };
    std::vector<std::vector<float>> faces{face()};
    for (int id : {First(Category::FaceShape, 1), First(Category::Expression, 1), First(Category::FaceShape, 2)}) {
        Wear(id);
        EXPECT_NE(face(), faces.back()) << Of(id)->Name;
        faces.push_back(face());
    }
    for (; !faces.empty(); faces.pop_back(), her().Undo()) EXPECT_EQ(face(), faces.back()) << faces.size();
}

TEST_F(Wearing, KeepsHerOutfitWhenAFileCannotBeHad) {
    const Ids start = Worn();
    CharacterManager::AnswerWithin = 1;
    auto lost = Of(First(Category::DressesId, 1));
    lost->Item()->SetEfaFileName("3DPackages/Material/gone.efa");
    int answers = 0;
    her().WearProduct(lost, [&] { ++answers; });
    Until([&] { return answers > 0; });
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(Worn(), start);
    EXPECT_FALSE(her().HasPreviousHistory());
}

// Two whole looks asked for in a hurry.
TEST_F(Wearing, TheLastOutfitAskedForIsTheOneSheWears) {
    auto look = [](std::vector<int> ids) { return Catalogue()->GetProductsByProductId(ids); };
    const std::vector<int> first{First(Category::DressesId, 2), First(Category::ShoesId, 3)},
        second{First(Category::DressesId, 4), First(Category::HairStyles, 1), First(Category::PoseId, 3)};
    std::string calls;
    her().WearProduct(look(first), [&] { calls += "first "; });
    her().WearProduct(look(second), [&] { calls += "second "; });
    Until([&] { return calls.find("second") != std::string::npos; });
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

// Under the shader of a tinted iris a lens would be white.
TEST_F(Wearing, ALensIsSeenHoweverItIsPutOn) {
    auto lenses = Catalogue()->GetProdcutByCategoryId(Category::LensColorId);
    auto lens = std::find_if(lenses.begin(), lenses.end(),
                             [](auto& one) { return one->ProductType() == DB::ProductType::Efa; });
    ASSERT_NE(lens, lenses.end());
    auto shader = [] {
        for (auto& part : her().MainCharacter()->CharacterComponent->Head()->MaterialComponents) {
            if (part->Material->name.find("eye_color") != std::string::npos) return part->Material->GetShader()->name;
        }
        return std::string();
    };
    const std::string hers = shader();
    Wear((*lens)->ProductId);
    const std::string worn = shader();
    EXPECT_NE(worn, hers);
    Wear((*lens)->ProductId);
    EXPECT_EQ(shader(), hers);
    Wear(CharacterManager::Products{*lens});
    EXPECT_EQ(shader(), worn);
}

TEST_F(Wearing, ATintColoursItsOwnPartOfHerFace) {
    auto colors = [] {
        std::map<std::string, Color> all;
        for (auto& part : her().MainCharacter()->CharacterComponent->Head()->MaterialComponents) {
            for (const char* property : {"_Color", "_LipsColor", "_EyebrowColor"}) {
                if (part->Material->HasProperty(property))
                    all[part->MaterialName + property] = part->Material->GetColor(property);
            }
        }
        return all;
    };
    const struct {
        int tint;
        const char* changed;
    } cases[] = {{250, "head_Material_LipsColor "}, {254, "head_Material_EyebrowColor "}, {256, "eye_lash_Color "}};
    for (auto& one : cases) {
        const auto before = colors();
        Wear(one.tint);
        std::string changed;
        for (auto& [part, color] : colors()) changed += color == before.at(part) ? "" : part + " ";
        EXPECT_EQ(changed, one.changed) << Of(one.tint)->Name;
    }
}

// The soft ends of the strands are mixed with what was drawn before them.
TEST_F(Wearing, HairIsDrawnOverClothes) {
    std::map<int, int> queues;
    for (int category : {Category::HairStyles, Category::TopsId, Category::CoatsId}) {
        Wear(First(category, 2));
        queues[category] =
            her().MainCharacter()->EquipmentController->CharacterComponent->Assets.back()->Materials[0]->RenderQueue();
    }
    EXPECT_GT(queues[Category::HairStyles], queues[Category::TopsId]);
    EXPECT_GT(queues[Category::HairStyles], queues[Category::CoatsId]);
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

// Her whole figure and her face, at the beginning of her pose.
static std::vector<uint8_t> Photo() {
    auto& stage = *Wearing::her().OrthographicCameraSetup;
    auto& her = *Wearing::her().MainCharacter();
    her.PlayIdleAnimation();
    for (Camera* camera : Camera::All()) camera->SetEnabled(camera == stage.Camera.Get());
    std::vector<uint8_t> pixels;
    for (int zoom : {0, 2}) {
        stage.SetZoom(zoom);
        Wearing::Frames(15);
        for (auto& state : her.EquipmentController->Player().States()) state->time = 0;
        her.EquipmentController->Player().Sample();
        Rendering::DrawFrame();
        const auto screen = ReadScreen()->GetPixels32();
        pixels.insert(pixels.end(), screen.begin(), screen.end());
    }
    return pixels;
}
static int Differing(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b) {
    int count = 0;
    for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) count += std::abs(a[i] - b[i]) > 2;
    return count;
}

// Tapped piece by piece, put on as a whole, or worn since the start.
TEST_F(Wearing, OneLookHasOnePicture) {
    Graphics::Resize(270, 480);
    const auto start = Photo();
    EXPECT_EQ(Differing(start, Photo()), 0);
    std::vector<int> look{First(Category::DressesId, 2), First(Category::ShoesId, 6), 4, 229, 247, 253, 257, 273};
    for (int id : look) Wear(id);
    look.push_back(346);  // her own face, with which everybody begins
    ASSERT_EQ(Worn(), Ids(look.begin(), look.end()));
    const auto tapped = Photo();
    EXPECT_GT(Differing(start, tapped), 9999);
    her().Undo(), her().Undo(), her().Redo(), her().Redo();
    EXPECT_EQ(Differing(tapped, Photo()), 0) << "after steps back and forward";

    her().WearDefaultItems();
    Wear(Catalogue()->GetProductsByProductId(look));
    EXPECT_EQ(Differing(tapped, Photo()), 0) << "as a whole";

    CloseRoom();
    OpenRoom(folder.File("another day"));
    Kovrel::KVS::Ask::Player()->UserData->EquippedProducts = look;
    Frames(2);
    her().ShowCharacter(true);
    EXPECT_EQ(Differing(tapped, Photo()), 0) << "at the start";
}

// Colours, make-up and heels that she only tried on leave no trace.
TEST_F(Wearing, WhatIsNotHersGoesWithoutATrace) {
    Graphics::Resize(270, 480);
    const auto start = Photo();
    const std::vector<int> tries[] = {
        {246, 247, 247},
        {250, 257, 257},
        {222, 165},  // the hat takes the place of the curls
        {First(Category::ShoesId, 6), First(Category::Expression, 2), 231, 254, 256, 262, 273}};
    for (auto& tried : tries) {
        for (int id : tried) Wear(id);
        her().RemoveNotOwnedItems();
        EXPECT_EQ(Differing(start, Photo()), 0) << Of(tried[0])->Name;
    }
}

// Also from near, and a raised foot throws none.
TEST_F(Wearing, HerShadowLiesBelowHerFeet) {
    Graphics::Resize(27, 48);
    auto& shadow = Scene::FindComponent<GroundShadow>()->GetTransform();
    auto& body = *her().MainCharacter()->CharacterComponent;
    her().OrthographicCameraSetup->SetZoom(1);
    Frames(12);
    EXPECT_EQ(shadow.Position(), body.GetTransform().Position());
    Transform* foot = shadow.Child(1);
    EXPECT_GT(foot->LocalScale().y, 0.5f);
    body.LeftToe->SetPosition(body.LeftToe->Position() + Vec3(0, 1, 0));
    shadow.GetComponent<GroundShadow>()->OnLateUpdate();
    EXPECT_EQ(foot->LocalScale().y, 0);
}

TEST_F(Wearing, HeelsLiftHerOnlyWhileSheWearsThem) {
    Graphics::Resize(108, 192);  // nobody looks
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

// What was tried on lately stays read, so that it can be worn again at once. Its pictures take most of the memory, and
// neither the files nor the textures may keep copies. What the driver takes for itself is its own affair.
TEST_F(Wearing, KeepsThePicturesOfWhatSheTriedOnOnlyOnce) {
    Graphics::Resize(27, 48);
    Graphics::DrawOnDemand(true);
    struct {
        double heap = 0, pictures = 0;
    } first, last;
    const auto tops = Catalogue()->GetProdcutByCategoryId(Category::TopsId);
    for (size_t i = 0; i < 30; ++i) {
        Wear(tops.at(i)->ProductId);
        auto archive = AssetEfaManager::Instance->GetTextureEfa(CharacterManager::FileOf(tops[i]));
        for (auto& [name, picture] : archive->DecompressedTextures) {
            last.pictures += double(picture->GetTextureData(0, 0)->size());
        }
        if (i != 9 && i != 29) continue;
        Frames(3);  // what was taken off is gone
        last.heap = double(heldBytes);
        if (i == 9) first = last;
    }
    Graphics::DrawOnDemand(false);
    EXPECT_LT((last.heap - first.heap) / (last.pictures - first.pictures), 1.5);
}

// Or a phone ends the game of whoever tries on the whole wardrobe.
TEST_F(Wearing, ForgetsWhatSheTriedOnLongAgoUntilSheWantsItAgain) {
    Graphics::Resize(270, 480);
    const auto tops = Catalogue()->GetProdcutByCategoryId(Category::TopsId);
    ASSERT_GT(tops.size(), 40u);
    const int shoes = First(Category::ShoesId, 6);
    Wear(shoes);
    Wear(tops[0]->ProductId);
    const auto before = Photo();
    Graphics::DrawOnDemand(true);
    for (size_t i = 1; i < tops.size(); ++i) Wear(tops[i]->ProductId);
    Graphics::DrawOnDemand(false);
    auto isRead = [](const CharacterManager::Product& product) {
        return AssetEfaManager::Instance->AssetEfasCache().at(CharacterManager::FileOf(product))->Loaded;
    };
    EXPECT_FALSE(isRead(tops[0]));
    EXPECT_TRUE(isRead(Of(shoes))) << "she wears them";
    Wear(tops[0]->ProductId);
    EXPECT_EQ(Differing(before, Photo()), 0);
}
