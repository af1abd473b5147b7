// What is seen of her clothes where nobody can change them any more: in the photo that is sent in, and on another
// phone.

#include "assets/efa/archive/EfaBundle.h"
#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "character/import/CharacterComponent.h"
#include "data/Career.h"
#include "data/Category.h"
#include "data/Product.h"
#include "engine/scene/Template.h"
#include "io/ResourcesManager.h"
#include "play/KnownPlayer.h"
#include "screens/contest/submit/AskForSubmitPopupView.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/ProfileResultElementView.h"
#include "screens/steps/CareerPicture.h"
#include "services/AppDataService.h"
#include "services/WornLook.h"
#include "support/FullDisk.h"
#include "support/Pictures.h"

using namespace engine;
using DB::Category;
using Kovrel::KVS::Ask::Catalogue;

namespace {

struct Photos : KnownPlayer {
    using Product = CharacterManager::Product;

    static CharacterManager& her() { return *CharacterManager::Instance; }
    // Some that the player doesn't own.
    static Product New(int category) {
        for (auto& product : Catalogue()->GetProdcutByCategoryId(category)) {
            if (!product->IsOwned()) return product;
        }
        throw Error("The player has them all.");
    }
    void Wear(const Product& product) {
        Await([&](auto done) { her().WearProduct(product, done); });
    }
    // Of the shutter; the player thinks better of it.
    std::vector<uint8_t> Photo() {
        Play("tap SnapShotContainer/Shutter\nuntil AskForSubmitPopupView");
        auto popup = UIViewController::Instance()->GetView<AskForSubmitPopupView>();
        auto pixels = popup->ViewModel()->Tex->GetPixels32();
        Play("wait 1\ntap AskForSubmitPopupView/NoBtn\nwait 1");
        return pixels;
    }
    static std::string PictureOf(const std::shared_ptr<CareerInfo>& info) {
        std::string path = "none";
        Await([&](auto done) {
            CareerPicture::Find(info, [&path, done](const std::string& found) {
                path = found;
                done();
            });
        });
        return path;
    }
    static DressupViewModel& Screen() { return *UIViewController::Instance()->GetView<DressupView>()->ViewModel(); }
    static double Difference(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b) {
        EXPECT_EQ(a.size(), b.size());
        int count = 0;
        for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) count += std::abs(a[i] - b[i]) > 24;
        return double(count) / double(a.size());
    }
};

}  // namespace

// She wears a dress again that isn't paid, and goes to the camera.
TEST_F(Photos, ShowNothingThatTheShutterHasTakenOff) {
    Know(5);
    OpenContest();
    auto dress = New(Category::DressesId);
    Wear(dress);
    Wear(dress);
    Screen().UndoBtnClicked();
    ASSERT_TRUE(her().IsEquipped(dress));
    Screen().GotoContestSnapShot();
    Play("wait 1");
    const auto first = Photo();
    EXPECT_FALSE(her().IsEquipped(dress));
    EXPECT_LT(Difference(first, Photo()), 0.001);
    Play("tap HUDView/BackBtn\nwait 1");
    EXPECT_EQ(Screen().UnownedProductCount, 0);
}

// Beginners may be judged in what they can't pay yet, and then they are.
TEST_F(Photos, ShowWhatABeginnerHasChosen) {
    Know(1);
    auto career = ServiceManager::Instance()->CareerService->GetCareer(2);
    Open<DressupView>([career](DressupViewModel& dressup) { dressup.InitCareer(career); });
    Play("until DressupView\nwait 3");
    Listen();
    for (int category : {Category::DressesId, Category::ShoesId}) Wear(New(category));
    const auto chosen = WornLook::Ids(false);
    her().WearProduct(New(Category::BagsId));  // comes when she stands before the camera
    Screen().GotoContestSnapShot();
    Play("wait 1");
    const auto first = Photo();
    EXPECT_EQ(WornLook::Ids(false), chosen);
    EXPECT_LT(Difference(first, Photo()), 0.001);
}

// The shutter is tapped while she still comes nearer.
TEST_F(Photos, ShowHerAsNearAsTheCareerWantsHer) {
    Know(7);
    auto& body = her().MainCharacter()->CharacterComponent->GetTransform();
    body.SetLocalEuler({0, 0, 0});  // as the player has left her
    auto career = ServiceManager::Instance()->CareerService->GetCareer(8);
    ASSERT_EQ(career->OptionalZoomLevel, 1);
    Open<DressupView>([career](DressupViewModel& dressup) { dressup.InitCareer(career); });
    Play("until DressupView\nwait 3");
    Listen();
    Screen().GotoContestSnapShot();
    const auto first = Photo();
    EXPECT_GT(body.LocalScale().x, 2);
    EXPECT_NEAR(body.LocalEuler().y, 180, 1);
    EXPECT_LT(Difference(first, Photo()), 0.001);
}

// A new phone has none of her files.
TEST_F(Photos, SheIsDressedOnAnotherPhone) {
    Know(3);
    auto dress = New(Category::DressesId), hair = New(Category::HairStyles), pose = New(Category::PoseId);
    Player().AddToOwnedItem({dress->ProductId, hair->ProductId, pose->ProductId});
    Player().UpdateEquippedItems({dress->ProductId, hair->ProductId, pose->ProductId, 3, 7, 8});
    ServiceManager::Instance()->FirebaseDatabaseService->Flush();
    End();
    TakeNewPhone();
    Begin();
    Play("until HUDView");
    auto& body = *her().MainCharacter()->CharacterComponent;
    for (auto& piece : {dress, hair}) {
        const std::string name = Kovrel::Efa::EfaBundle::GetAssetIdFromPath(CharacterManager::FileOf(piece));
        EXPECT_TRUE(std::ranges::any_of(body.Assets, [&](auto& one) { return one && one->Owner().name == name; }))
            << piece->Name;
    }
    her().ShowCharacter(true);
    EXPECT_EQ(her().MainCharacter()->PoseId, pose->ProductId);
    Play("wait 30");  // longer than any pose
    EXPECT_TRUE(her().MainCharacter()->EquipmentController->Player().IsPlaying());
}

// Her career's picture is made anew on this phone. Where a part of it can't be had, the screen hears so.
TEST_F(Photos, ACareersPictureSaysThatItCantBeHad) {
    Know(3);
    auto career = ServiceManager::Instance()->CareerService->GetCareer(1);
    auto info = career->CareerInfo();
    info->ImagePath = "users/career.jpg";
    info->SetWearIdList(WornLook::Ids(false));
    ResourcesManager::Instance->Delete(career->FashionPath());
    Fail("/Projects");
    EXPECT_EQ(PictureOf(info), "");
    Recover();
    EXPECT_EQ(PictureOf(info), "users/career.jpg");
}

// She puts the look on once more, unseen. Nobody notices that afterwards.
TEST_F(Photos, ACareersPictureIsTakenAnewOnAnotherPhone) {
    Know(7);
    auto info = ServiceManager::Instance()->CareerService->GetCareer(8)->CareerInfo();
    info->ImagePath = "users/career.jpg";
    info->SetWearIdList({New(Category::DressesId)->ProductId, New(Category::PoseId)->ProductId, 4, 7, 8});
    auto& camera = *her().OrthographicCameraSetup->Camera;
    auto seen = [&] {
        auto others = Camera::All();
        std::erase(others, &camera);
        her().ShowCharacter(true);
        for (Camera* other : others) other->SetEnabled(false);
        Play("wait 1");
        auto pixels = ReadScreen()->GetPixels32();
        for (Camera* other : others) other->SetEnabled(true);
        her().ShowCharacter(false);
        return pixels;
    };
    const auto before = seen();
    auto& body = her().MainCharacter()->CharacterComponent->GetTransform();
    body.SetLocalEuler({0, 0, 0});  // as the player has left her
    EXPECT_EQ(PictureOf(info), "users/career.jpg");
    ASSERT_TRUE(camera.Enabled());
    auto picture =
        Texture2D::FromEncoded(Files::ReadBytes(ResourcesManager::Instance->GetLocalPath("users/career.jpg")));
    EXPECT_TRUE(LooksLike(*Small(*picture), "tests/play/pictures/career.png", 8));
    EXPECT_LT(Difference(before, seen()), 0.001);
}

// The phone was full when she sent it in.
TEST_F(Photos, ACareersPictureIsMadeOnceThereIsRoom) {
    Know(3);
    auto career = ServiceManager::Instance()->CareerService->GetCareer(4);
    {
        FullDisk full;
        SendIn(career);
    }
    // Her page asks for it, too. By then its row shows another look.
    auto& row = *Template::Open("views/ProfileResultElementView.xml")
                     .Create(&UIViewController::Instance()->UICamera().GetTransform())
                     ->GetComponent<ProfileResultElementView>();
    auto entry = std::make_shared<ProfileResultElementViewModel>(),
         other = std::make_shared<ProfileResultElementViewModel>();
    entry->CareerInfo = career->CareerInfo();
    other->ContestInfo = std::make_shared<ContestEntityInfo>();
    other->ContestInfo->image_path = New(Category::DressesId)->Thumbnail();
    Wear(New(Category::DressesId));
    const auto worn = her().GetEquippedItemIds();
    row.SetItemData(entry, 0);
    row.SetItemData(other, 0);
    const std::string path = PictureOf(career->CareerInfo());
    EXPECT_FALSE(path.empty());
    EXPECT_EQ(her().GetEquippedItemIds(), worn);
    Play("wait 1");
    ASSERT_TRUE(row.Image->GetSprite());
    EXPECT_EQ(row.Image->GetSprite()->name, other->ContestInfo->image_path);
    EXPECT_TRUE(ResourcesManager::Instance->Exists(path));
}
