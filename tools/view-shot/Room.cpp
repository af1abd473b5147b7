#include "view-shot/Room.h"

#include <filesystem>

#include "Game.h"
#include "character/AssetEfaManager.h"
#include "core/BuildInfo.h"
#include "core/ProjectPath.h"
#include "core/UserPreferenceService.h"
#include "data/LocalizationService.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Pointers.h"
#include "game/GameManager.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/GameScreens.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"
#include "ui/FontManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Kovrel::KVS::Localization::LocalizationService;

// What the asset host serves lies beside the program.
static std::string Database(const std::string& name) {
    auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets/appdb" /
                 BuildManager::Instance->BuildInfo->EditorDatabaseVersion;
    return (built / name).string();
}

// What the host would send is in its place already, and shared by all rooms.
static void BringAssets() {
    const auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets";
    Files::CreateFolders(ProjectPath::SAVE_PATH());
    for (const std::string folder : {"wardrobe/newest/Avatar", "wardrobe/newest/3DPackages", "Images"}) {
        std::error_code there;
        std::filesystem::create_directory_symlink(built / folder, ProjectPath::SAVE_PATH() + Files::Name(folder),
                                                  there);
    }
}

// A player who has been here for some weeks.
static std::shared_ptr<UserData> SampleProfile() {
    auto profile = std::make_shared<UserData>("roomMilaForSamples");
    profile->DisplayName = "Mila";
    profile->UserLevel = 7;
    profile->Coin = 12480, profile->Gem = 96, profile->Ticket = 8;
    profile->Session = 23;
    profile->EquippedProducts = profile->OwenedProducts = WornLook::DefaultIds();
    return profile;
}

void OpenRoom(const std::string& playerFolder, const std::string& language) {
    Files::CreateFolders(playerFolder);
    ProjectPath::SetFolders(playerFolder);
    BringAssets();
    SetUpGame();
    GameScreens::Get().OpenLoadingScreen = nullptr;
    Scene::LoadFile("scene.xml");
    Scene::SwitchScene();
    AssetEfaManager::Instance->Init(AssetEfaManager::Folders);
    auto services = ServiceManager::Instance();
    services->AppDataService = std::make_shared<AppDataService>(Database(ProjectPath::APP_DB));
    SpeakInRoom(language);
    services->UserDataService = std::make_shared<UserDataService>(SampleProfile());
    services->LevelService->UserDataService = services->UserDataService;
    services->CareerService = std::make_shared<CareerService>();
    services->ContestService = std::make_shared<ContestService>();
}

void SpeakInRoom(const std::string& language) {
    ServiceManager::Instance()->UserPreferenceService->SetString(LocalizationService::SelectedLanguageKey, language);
    FontManager::SetLanguage(LocalizationService::GetLanguageInfoByTag(language).SystemLanguage);
    ServiceManager::Instance()->LocalizationService =
        std::make_shared<LocalizationService>(Database(language + "/" + ProjectPath::LANGUAGE_DB));
}

void CloseRoom() {
    Loop::Reset();
    Pointers::Reset();
    UIViewController::Instance()->Clear();
    ServiceManager::Clear();
    ProjectPath::SetFolders("");
}
