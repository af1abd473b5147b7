/*
 * Brings the player into the game: it queues the start of the outside services and loads the HUD.
 * Once the HUD has finished its setup, a player in the first session is led through the tutorial
 * into the first career. The services start one by one, and after them come the recurring jobs on
 * the game tick that use them.
 */
#include "screens/shell/GameEntrance.h"

#include "character/CharacterManager.h"
#include "core/BuildInfo.h"
#include "core/UIThreadDispatcher.h"
#include "game/GameManager.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/GameReturn.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/TutorialPopupView.h"
#include "services/CareerService.h"
#include "services/DealService.h"
#include "services/IAPManager.h"
#include "services/InBoxService.h"
#include "services/MobileNotificationManager.h"
#include "services/MobileNotificationService.h"
#include "services/PolljoyService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void GameEntrance::Open() {
    UIThreadDispatcher::EnqueueOnMainThread(StartOutsideServices);
    // The handler is attached while the HUD loads, so the tutorial does not open before the HUD is
    // set up.
    UIViewController::Instance()->LoadView<HUDView, HUDViewModel>(
        [](HUDView& hud, HUDViewModel&) { hud.OnFinishInit += [] { LeadNewPlayer(); }; });
}

static void TellReminders() {
    GameNotificationChannel channel;
    channel.Id = "1";
    channel.Name = "Default Game Channel";
    channel.Description = "Generic notifications";
    MobileNotificationManager::Instance->GameNotificationsManager->Initialize({channel});
    GameManager::Instance->AddOnAppcationPauseAction("Notification", [] {
        auto reminders = ServiceManager::Instance()->MobileNotificationService;
        // The old reminders go first, so that rescheduling starts from nothing and does not add to
        // them.
        reminders->DisableAllNotifications();
        reminders->ReScheduleAllNotification();
    });
}

// How far new players come, minute by minute.
static void FollowFirstMinutes() {
    auto firstLogIn = GameManager::Instance->UserDataService()->UserData->FirstLogInDate;
    auto minutes = [firstLogIn] { return (TimeManager::Instance->CurrentTime() - firstLogIn).TotalMinutes(); };
    // Looked at once, at the start: someone who first logged in more than ten minutes ago gets no
    // tick at all.
    if (minutes() > 10) return;
    GameManager::Instance->AddOnGameTick([minutes] {
        // The cast drops the fraction, so 3.7 minutes gives "TenMinsFunnel_3".
        GameManager::Instance->UserDataService()->LogFirstStat("TenMinsFunnel_" + std::to_string(int(minutes())));
    });
}

// One that fails leaves the others alone.
void GameEntrance::StartOutsideServices() {
    auto services = ServiceManager::Instance();
    Guarded([&] { services->DealService->Init(); });
    Guarded([&] { services->InBoxService->Init(); });
    Guarded([&] { services->PolljoyService->Init(*BuildManager::Instance->BuildInfo, *services->UserDataService); });
    Guarded([&] { IAPManager::Instance->Init(); });
    Guarded(TellReminders);
    GameReturn::Follow();
    // Registered after the Init calls above, so no tick reaches these two services before their
    // start was tried.
    GameManager::Instance->AddOnGameTick([] {
        ServiceManager::Instance()->InBoxService->TellDueResults();
        ServiceManager::Instance()->DealService->CloseOutdated();
    });
    FollowFirstMinutes();
}

// Does nothing after the first session. The leading colons on Open below are needed because
// GameEntrance has an Open of its own, which would hide the free function.
void GameEntrance::LeadNewPlayer() {
    if (!GameManager::Instance->UserDataService()->IsFirstSession()) return;
    auto dressForFirstCareer = [] {
        ::Open<DressupView>([](DressupViewModel& dressup) {
            dressup.InitCareer(ServiceManager::Instance()->CareerService->GetCareer(1));
        });
    };
    ::Open<TutorialPopupView>([dressForFirstCareer](TutorialPopupViewModel& tutorial) {
        tutorial.OnClosed +=
            [dressForFirstCareer] { UIEffectManager::Instance->Transition(false, false, dressForFirstCareer); };
    });
}
