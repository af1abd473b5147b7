#include "view-shot/Room.h"

#include <filesystem>

#include "core/BuildInfo.h"
#include "core/ProjectPath.h"
#include "data/FontManager.h"
#include "data/LocalizationService.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Pointers.h"
#include "game/Game.h"
#include "game/GameManager.h"
#include "game/GameScreens.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Kovrel::KVS::Localization::LocalizationService;

// What the asset host serves lies beside the program.
static std::string Database(const std::string& name) {
    auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets/appdb" /
                 BuildManager::Instance->BuildInfo->EditorDatabaseVersion;
    return (built / name).string();
}

void OpenRoom(const std::string& playerFolder, const std::string& language) {
    Files::CreateFolders(playerFolder);
    ProjectPath::SetFolders(playerFolder);
    SetUpGame();
    GameScreens::Get().OpenLoadingScreen = nullptr;
    Scene::LoadFile("scene.xml");
    Scene::SwitchScene();
    ServiceManager::Instance()->AppDataService = std::make_shared<AppDataService>(Database(ProjectPath::APP_DB));
    SpeakInRoom(language);
}

void SpeakInRoom(const std::string& language) {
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
