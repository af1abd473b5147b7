// The makers give her another body. Her poses and her clothes are made for it: a phone changes all of them, or none.

#include "character/CharacterManager.h"
#include "character/import/CharacterComponent.h"
#include "core/UserPreferenceService.h"
#include "core/database/SQLite.h"
#include "data/GeneralConfig.h"
#include "io/ResourcesManager.h"
#include "play/PlayedGame.h"

using namespace engine;

namespace {

constexpr int Dress = 9;

struct NewBody : PlayedGame {
    // What she was made with lies in this folder of the asset host from now on, and the catalogue says so.
    void Publish(const std::string& wardrobe) {
        const std::string assets = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets/",
                          catalogue = "appdb/1/app.db", changed = folder.File("changed/");
        std::filesystem::remove_all(changed);
        Files::Copy(assets + catalogue, changed + catalogue);
        SQLite::SQLiteConnection(changed + catalogue)
            .Execute("update general_config set value = ? where key = ?", wardrobe, GeneralConfigTag::Wardrobe);
        Files::SetWriteTime(changed + catalogue, DateTime::UtcNow().AddHours(++version_));
        Files::CreateFolders(changed + wardrobe);
        for (const std::string part : {"Avatar", "3DPackages"}) {
            std::filesystem::create_directory_symlink(assets + "wardrobe/newest/" + part, changed + wardrobe + part);
        }
    }
    // The wardrobe that she is dressed from. She wears her dress.
    std::string Start() {
        Begin();
        Play("until HUDView");
        auto& her = *CharacterManager::Instance;
        her.ShowCharacter(true);
        auto ids = her.GetEquippedItemIds();
        EXPECT_TRUE(std::ranges::count(ids, Dress));
        EXPECT_TRUE(her.MainCharacter()->CharacterComponent->Body());
        const std::string wardrobe = ResourcesManager::Instance->Wardrobe();
        End();
        return wardrobe;
    }
    // The folders of all archives on the phone.
    std::set<std::string> Kept() {
        std::set<std::string> folders;
        for (const std::string& file : Files::List(folder.File(phone + "/Files"))) {
            if (file.ends_with(".efa"))
                folders.insert(file.substr(0, std::min(file.find("Avatar/"), file.find("3DP"))));
        }
        return folders;
    }

private:
    int version_ = 0;
};

}  // namespace

TEST_F(NewBody, NoPieceOutlivesTheBodyThatItWasMadeFor) {
    using Folders = std::set<std::string>;
    Begin();
    Play("until HUDView");
    Player().AddToOwnedItem({Dress});
    Player().UpdateEquippedItems({Dress, 3, 7, 8});
    Player().Save();
    // A phone from the time before there were folders for each body.
    ServiceManager::Instance()->UserPreferenceService->DeleteKey(GeneralConfigTag::Wardrobe);
    End();
    Publish("");
    EXPECT_EQ(Start(), "");
    EXPECT_EQ(Kept(), Folders{""});

    // The line breaks at her dress, when she has her new body already.
    Publish("wardrobe/2/");
    Fail("/Projects/kvs/kvs/StreamingAssets/wardrobe/2/3DPackages/Material/texture_c_hd_pvretc2.9.",
         R"("SentBytes": 5000)");
    EXPECT_EQ(Start(), "");
    EXPECT_EQ(Kept(), (Folders{"", "wardrobe/2/"}));
    Recover();
    EXPECT_EQ(Start(), "wardrobe/2/");
    EXPECT_EQ(Kept(), Folders{"wardrobe/2/"});

    // The host is gone when she has just got the news of another one.
    Publish("wardrobe/3/");
    Fail("/Projects/kvs/kvs/StreamingAssets/wardrobe");
    EXPECT_EQ(Start(), "wardrobe/2/");
    // A new phone brings the package's own, which the host doesn't have.
    Recover();
    TakeNewPhone();
    EXPECT_EQ(Start(), "wardrobe/3/");
}
