// An afternoon with the avatar: she tries on what the asset host sends, a piece at a time and in whole outfits, and has
// her photo taken. KEEP_PICTURES=FOLDER keeps a picture of each step: look at them after a change of her files or her
// shaders.

#include "character/CharacterManager.h"
#include "character/EquipmentController.h"
#include "character/OrthographicCameraSetup.h"
#include "data/Product.h"
#include "play/PlayedGame.h"
#include "services/AppDataService.h"
#include "support/Pictures.h"

using namespace engine;
using Kovrel::KVS::Ask::Catalogue;

namespace {

struct Dressing : PlayedGame {
    using Products = CharacterManager::Products;

    Dressing() {
        if (pictures) Graphics::Resize(540, 960);
        Begin();
        Play("until HUDView");
        her().ShowCharacter(true);
        for (Camera* camera : Camera::All()) camera->SetEnabled(camera == Stage().Camera.Get());
        for (auto& product : Catalogue()->GetProducts(0, 1000, {})) named[product->Name] = product;
    }
    ~Dressing() override { CharacterManager::AnswerWithin = 15; }

    static CharacterManager& her() { return *CharacterManager::Instance; }
    static OrthographicCameraSetup& Stage() { return *her().OrthographicCameraSetup; }

    Products Of(const std::string& names) {
        Products products;
        for (auto& name : Split(names, " + ", true)) {
            EXPECT_TRUE(named.contains(name)) << name;
            products.push_back(named[name]);
        }
        return products;
    }
    void Wear(const std::string& names) {
        for (auto& product : Of(names)) {
            Await([&](auto done) { her().WearProduct(product, done); });
        }
    }
    // Two outfits in a hurry.
    void Load(const std::string& first, const std::string& second) {
        Await([&](auto done) {
            her().WearProduct(Of(first), [] { ADD_FAILURE() << "The first one isn't wanted any more."; });
            her().WearProduct(Of(second), done);
        });
        EXPECT_TRUE(ScriptPlayer::FindAll("NetworkUnstableView").empty());  // it is back
    }
    void WearWhileTheHostIsDown(const std::string& names) {
        CharacterManager::AnswerWithin = 1;
        Fail("/Projects", R"("Status": 500)");
        Wear(names);
        EXPECT_FALSE(ScriptPlayer::FindAll("NetworkUnstableView").empty());
        Recover();
    }
    void Photograph() {
        std::shared_ptr<Texture2D> photo;
        Stage().SetupDressupSnapshotCamera();
        Await([&](auto done) {
            Stage().TakeSnapShotWith2Textures(
                576, 1024, [&, done](auto white, auto) { photo = white, done(); }, done);
        });
        Stage().RevertDressupSnapshotCamera();
        ASSERT_TRUE(photo);
        if (pictures) Files::Write(std::string(pictures) + "/photo.png", photo->EncodeToPng());
        EXPECT_TRUE(LooksLike(*Small(*photo), "tests/play/pictures/photo.png", 8));
    }

    static std::set<std::string> Worn() {
        std::set<std::string> names;
        for (auto& product : her().GetEquippedItems()) names.insert(product->Name);
        return names;
    }
    // What has changed since the last time: "- White Tee + Blue Dress".
    std::string Changes() {
        const auto before = std::exchange(worn, Worn());
        std::string changes;
        for (auto& name : before) changes += worn.contains(name) ? "" : " - " + name;
        for (auto& name : worn) changes += before.contains(name) ? "" : " + " + name;
        return changes.substr(std::min<size_t>(changes.size(), 1));
    }

    const char* pictures = getenv("KEEP_PICTURES");
    std::map<std::string, CharacterManager::Product> named;
    std::set<std::string> worn;
};

}  // namespace

TEST_F(Dressing, SheWearsWhatWasAskedForAfterEachStep) {
    auto wear = [this](const char* names) { return [this, names] { Wear(names); }; };
    auto zoom = [](int level) { return [level] { Await([&](auto done) { Stage().SetZoom(level, done); }); }; };
    const struct {
        const char* name;
        std::function<void()> act;
        const char* changes;
    } steps[] = {
        {"start", [] {},
         "+ Daybreak Canvas Shoes + Everyday White Tee + First Summer Denim Shorts + Golden Sand Skin + Hazel Eyes + "
         "Her "
         "Own Face + Long and Loose, Chestnut"},
        {"dress", wear("Sugared Almond Dress"),
         "- Everyday White Tee - First Summer Denim Shorts + Sugared Almond Dress"},
        {"coat", wear("Snow Globe Coat"), "+ Snow Globe Coat"},
        {"heels",
         [this] {
             Wear("Exit Line Heels, Black");
             // Her heels lift her by themselves: a thick sole as well, and she would float.
             EXPECT_LT(her().MainCharacter()->EquipmentController->GetMaxShoeHeight(), 0.01f);
         },
         "- Daybreak Canvas Shoes + Exit Line Heels, Black"},
        {"hat", wear("Tilted Fedora, Sand"), "+ Tilted Fedora, Sand"},
        {"glasses", wear("Tortoise Club Sunglasses"), "+ Tortoise Club Sunglasses"},
        {"bag", wear("Curtain Call Clutch"), "+ Curtain Call Clutch"},
        {"necklace", wear("Keepsake Locket"), "+ Keepsake Locket"},
        {"hair", wear("Inkwell Bob"), "- Long and Loose, Chestnut + Inkwell Bob"},
        {"trousers", wear("Second Skin Leggings"),
         "- Sugared Almond Dress + Everyday White Tee + Second Skin Leggings"},
        {"bikini", wear("Gold Coastline Bikini"), "- Everyday White Tee + Gold Coastline Bikini"},
        {"undo", [] { her().Undo(), her().Undo(); },
         "- Gold Coastline Bikini - Second Skin Leggings + Sugared Almond Dress"},
        {"redo", [] { her().Redo(); }, "- Sugared Almond Dress + Everyday White Tee + Second Skin Leggings"},
        {"off", wear("Second Skin Leggings + Tilted Fedora, Sand + Tortoise Club Sunglasses + Snow Globe Coat"),
         "- Everyday White Tee - Second Skin Leggings - Snow Globe Coat - Tilted Fedora, Sand - Tortoise Club "
         "Sunglasses + Sugared Almond Dress"},
        {"lost", [this] { WearWhileTheHostIsDown("Detective Fedora"); }, ""},
        {"outfits",
         [this] {
             Load("Paint Day Dungarees + Side Braid, Raven",
                  "Gold Coastline Bikini + Exit Line Heels, Black + Side Braid, Raven + Golden Sand Skin + Hazel Eyes");
         },
         "- Curtain Call Clutch - Her Own Face - Inkwell Bob - Keepsake Locket - Sugared Almond Dress + Gold Coastline "
         "Bikini + Side Braid, Raven"},
        {"tattoo", wear("Paper Boat + Fern Study"), "+ Fern Study + Her Own Face + Paper Boat"},
        {"pale skin", wear("Shell Skin"), "- Golden Sand Skin + Shell Skin"},
        {"brown skin", wear("Amber Skin"), "- Shell Skin + Amber Skin"},
        {"dark skin", wear("Earth Skin"), "- Amber Skin + Earth Skin"},
        {"make-up", wear("Smoke Signal Shadow + Garden Walk Blush + Raspberry Lip Tint + Summer Freckles"),
         "+ Garden Walk Blush + Raspberry Lip Tint + Smoke Signal Shadow + Summer Freckles"},
        {"hips", zoom(1), ""},
        {"face", zoom(2), ""},
        {"pale face", wear("Shell Skin"), "- Earth Skin + Shell Skin"},
        {"brown face", wear("Amber Skin"), "- Shell Skin + Amber Skin"},
        {"whole", zoom(0), ""},
        {"photo", [this] { Photograph(); }, ""},
        {"undo all", [] { her().UndoAll(); },
         "- Amber Skin - Exit Line Heels, Black - Fern Study - Garden Walk Blush - Gold Coastline Bikini - Paper "
         "Boat - Raspberry Lip Tint - Side Braid, Raven - Smoke Signal Shadow - Summer Freckles + Daybreak Canvas "
         "Shoes + "
         "Everyday White Tee + First Summer Denim Shorts + Golden Sand Skin + Long and Loose, Chestnut"},
    };
    int number = 0;
    for (auto& step : steps) {
        step.act();
        EXPECT_EQ(Changes(), step.changes) << step.name;
        if (pictures) Play(Format("wait 0.5\nshot {0}/{1} {2}.png", pictures, 100 + ++number, step.name));
    }
    WearWhileTheHostIsDown("Detective Fedora");
    PlayUntilGone("NetworkUnstableView");  // though nothing else is fetched
}
