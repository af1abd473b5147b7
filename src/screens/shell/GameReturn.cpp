#include "screens/shell/GameReturn.h"

#include "data/ContestLists.h"
#include "data/UserData.h"
#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/run/Threads.h"
#include "game/GameManager.h"
#include "screens/contest/ContestView.h"
#include "screens/contest/vote/VoteSelectionView.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/DailyProducts.h"
#include "screens/shell/HUDView.h"
#include "screens/store/PurchaseSheetView.h"
#include "services/DatabaseDownload.h"
#include "services/DealService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/InBoxService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr double HoursUntilNews = 1, SecondsInHand = 5;

// Between two frames, when nothing of the old scene runs any more.
static void StartOver() {
    PostToMain([] {
        if (GameManager::Instance) GameManager::Instance->Restart();
    });
}

// What decides whether she may play, and with which catalogue. The start knows what to do about each.
static std::string Conditions() {
    using Tag = FirebaseRemoteConfigService::Tag;
    auto& config = *ServiceManager::Instance()->FirebaseRemoteConfigService;
    return Format("{0} {1} {2}", DatabaseDownload::RequiredVersion(), config.GetConfigValueByTag(Tag::IS_MAINTENANCE),
                  config.GetConfigValueByTag(Tag::MINIMUM_APP_VERSION_CODE));
}

static void StartOverWhenFree() {
    auto screens = UIViewController::Instance();
    bool busy = screens->GetView<DressupView>() || screens->GetView<VoteSelectionView>() ||
                screens->GetView<IPopupView>() || screens->GetView<PurchaseSheetView>();
    if (!busy) StartOver();
}

static void LookForUpdate() {
    ServiceManager::Instance()->FirebaseRemoteConfigService->Init(
        [before = Conditions()](FirebaseRemoteConfigService::FetchStatus status) {
            bool changed = status == FirebaseRemoteConfigService::FetchStatus::Success && Conditions() != before;
            if (changed && GameManager::Instance) GameManager::Instance->AddOnGameTick(&StartOverWhenFree);
        });
}

static void ShowNews() {
    auto services = ServiceManager::Instance();
    services->InBoxService->GetInBoxList();
    services->DealService->Init();
    auto screens = UIViewController::Instance();
    if (auto hud = screens->GetView<HUDView>()) hud->UpdateChallengeResultIndicatorUI();
    ContestLists::Clear();
    if (auto hub = screens->GetView<ContestView>()) hub->ViewModel()->OnTabChanged(hub->CurrentTab);
    LookForUpdate();
}

// Whose profile was overtaken goes on from the newer one. But only the phone in her hand does: two that lie there with
// the game open would take it from each other for ever.
static void GoOnFromNewer() {
    bool inHand = Input::SinceTouch() < SecondsInHand;
    if (inHand && ServiceManager::Instance()->UserDataService->UserData->PlayedElsewhere) StartOver();
}

void GameReturn::Follow() {
    GameManager::Instance->AddOnGameTick(&GoOnFromNewer);
    auto lastNews = std::make_shared<DateTime>(TimeManager::Instance->CurrentTime());
    auto comeBack = [lastNews](bool newer) {
        if (newer) return StartOver();
        auto player = GameManager::Instance->UserDataService();
        DateTime now = TimeManager::Instance->CurrentTime();
        if (player->LogIn(now)) {
            DrawDailyProducts();
            player->Save();
        }
        if (now < lastNews->AddHours(HoursUntilNews)) return;
        *lastNews = now;
        ShowNews();
    };
    GameManager::Instance->AddOnAppcationReturnAction("Return", [comeBack] {
        auto services = ServiceManager::Instance();
        services->FirebaseDatabaseService->FindNewer(services->UserDataService->UserData, comeBack);
    });
}
