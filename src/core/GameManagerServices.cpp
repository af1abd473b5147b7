// The part of the application object that reaches into services, sounds and files.

#include "core/GameManager.h"
#include "core/GameScreens.h"
#include "core/ProjectPath.h"
#include "core/SoundManager.h"
#include "core/UserPreferenceService.h"
#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/file/Files.h"
#include "services/AppDataService.h"
#include "services/DatabaseDownload.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"

using namespace engine;
using Kovrel::KVS::Localization::LanguageInfo;
using Kovrel::KVS::Localization::LocalizationService;

// Checks the balance first and spends only when the player can pay and checkOnly is false. The
// callback receives the result of that check, so with checkOnly a true means "could pay" and
// nothing has been taken. With canShowNotEnough a failed check opens the screen, even when only
// checking was asked for.
void GameManager::SpendCurrency(CurrencyType type, int amount, std::function<void(bool)> callBack,
                                TransactionPlace transactionPlace, bool checkOnly, bool canShowNotEnough,
                                const std::string& meta) {
    auto services = ServiceManager::Instance();
    bool canPay = services->UserDataService->CanSpendCurrency(type, amount);
    if (canPay && !checkOnly) {
        // Only spending in these two places earns experience, and it is reckoned from the same
        // currency and amount as the price.
        bool earnsExperience = transactionPlace == TransactionPlace::ProductPreview ||
                               transactionPlace == TransactionPlace::ChallangeDressup;
        if (earnsExperience) services->LevelService->AddXP(type, amount);
        services->UserDataService->SpendCurrency(type, amount, transactionPlace, meta);
        if (type == CurrencyType::CURRENCY_COIN) SoundManager::Instance()->Play(SoundTag::BuyWithCash);
        if (type == CurrencyType::CURRENCY_GEM) SoundManager::Instance()->Play(SoundTag::BuyWithGem);
    }
    if (!canPay && canShowNotEnough) GameScreens::Call(GameScreens::Get().OpenNotEnoughCurrency, type, amount);
    if (callBack) callBack(canPay);
}

// Uses the stored file if it can be set up, and otherwise downloads it. The result is null when
// the stored file served or when the name gives no usable place. onCompleted runs only after a
// successful setup, which for a stored file is before this method returns.
std::shared_ptr<HttpRequest> GameManager::SetLanguageDB(const LanguageInfo& languageInfo,
                                                        std::function<void(const DownloadState&)> downloadState,
                                                        std::function<void()> onCompleted) {
    // The required version is part of the name, so a new version leads to a new file: version "12"
    // and tag "en" give "appdb/12/en/" and the file's name.
    std::string name =
        "appdb/" + DatabaseDownload::RequiredVersion() + "/" + languageInfo.Tag + "/" + ProjectPath::LANGUAGE_DB;
    auto place = Files::Below(ProjectPath::SAVE_PATH(), name);
    // Shared by the stored file and the fresh download. A download can end after this object is
    // gone, so the object is held as a Ref and tested. The place is dereferenced only when this is
    // called, which must not happen before the test for an empty place below.
    auto use = [self = Ref(this), languageInfo, place, onCompleted] {
        if (!self || !Guarded([&] { self->SetupLanguageDB(languageInfo, *place); })) return false;
        if (onCompleted) onCompleted();
        return true;
    };
    if (!place) {
        ShowServerDown();
        return nullptr;
    }
    if (Files::Exists(*place)) {
        if (use()) return nullptr;
        Files::Delete(*place);  // damaged: fetch it again
    }
    auto request = DatabaseDownload::Start(
        name,
        [downloadState](const DownloadState& state) {
            if (downloadState) downloadState(state);
        },
        [self = Ref(this), use](bool success) {
            // A failed download and a file that can't be set up end in the same popup. The file
            // isn't touched unless the download succeeded.
            if (!(success && use()) && self) self->ShowServerDown();
        });
    if (request) engine::Log::Line("qrv/aws download lang.db");
    return request;
}

void GameManager::ShowServerDown() {
    // The button looks up Instance when it is pressed, not when the popup is made, and tests it
    // because the object may be gone by then. Closing and opening the loading screen starts that
    // screen anew.
    GameScreens::Button okay{"Okay", [] {
                                 if (Instance && Instance->IsShowingUnstableNetworkIcon)
                                     Instance->HideUnstableNetworkIcon();
                                 GameScreens::Call(GameScreens::Get().CloseLoadingScreen);
                                 GameScreens::Call(GameScreens::Get().OpenLoadingScreen);
                             }};
    GameScreens::Call(GameScreens::Get().OpenPopup, "Server Down",
                      "The game is under Maintenance.\n Please try again later.", okay);
}

// The file is opened first: a damaged one changes nothing.
void GameManager::SetupLanguageDB(const LanguageInfo& languageInfo, const std::string& dbPath) {
    auto texts = std::make_shared<LocalizationService>(dbPath);
    auto services = ServiceManager::Instance();
    // The name under which the choice is kept comes from the remote configuration, so that service
    // has to exist before a language can be set up.
    std::string key =
        services->FirebaseRemoteConfigService->GetMapperValueByTag(FirebaseRemoteConfigService::Tag::SELECTED_LANGUAGE);
    services->UserPreferenceService->SetString(key, languageInfo.Tag);
    services->LocalizationService = texts;
}

// The first scene is loaded last, after the views, services and contest lists have been cleared,
// so that it doesn't start on top of the earlier ones.
void GameManager::Restart() {
    GameScreens& screens = GameScreens::Get();
    GameScreens::Call(screens.ClearViews);
    ServiceManager::Clear();
    GameScreens::Call(screens.ClearContestLists);
    GameScreens::Call(screens.LoadFirstScene);
}

void GameManager::OnQuit() {
    // Tested before Instance() is called, so that quitting without services has nothing to close.
    if (!ServiceManager::Exists()) return;
    auto services = ServiceManager::Instance();
    // Each service is closed under its own guard: one that fails doesn't keep the next from being
    // closed.
    auto close = [](const auto& service) {
        if (service) Guarded([&] { service->Close(); });
    };
    close(services->UserPreferenceService);
    close(services->AppDataService);
    close(services->LocalizationService);
}
