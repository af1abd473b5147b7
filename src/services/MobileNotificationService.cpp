#include "services/MobileNotificationService.h"

#include "data/Contest.h"
#include "data/GlobalNamingText.h"
#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "services/ContestService.h"
#include "services/GameScreens.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"

using namespace engine;

static constexpr const char* GameTitle = "Velmora";
static constexpr double MinutesAfterResult = 10;

void MobileNotificationService::ScheduleNotification(const std::string& title, const std::string& body,
                                                     const DateTime& deliveryTime) {
    if (gameNotificationsManager_)
        gameNotificationsManager_->ScheduleNotification({title, body, "small_icon", deliveryTime});
}
void MobileNotificationService::DisableAllNotifications() {
    if (gameNotificationsManager_) gameNotificationsManager_->DismissAllNotifications();
}

void MobileNotificationService::ReScheduleAllNotification() {
    if (!gameNotificationsManager_) return;
    gameNotificationsManager_->CancelAllNotifications();
    auto services = ServiceManager::Instance();
    auto& contestsForVote = GameScreens::Get().ContestsForVote;
    auto* contests = contestsForVote ? contestsForVote() : nullptr;
    if (!services->UserDataService->GetSetting("NOTIFICATION_RESULT_CHALLENGE") || !contests) return;
    auto waiting = services->ContestService->GetContestWaitingResultList();
    TimeSpan toPhone = TimeManager::Instance->LocalTimeDiff();
    DateTime now = TimeManager::Instance->CurrentTime();
    std::string text = services->LocalizationService->GlobalNamingText.NotificationResult();
    for (auto& contest : *contests) {
        // Whether it is still to come, the game clock says; only the delivery goes by the phone's own.
        DateTime ready = contest->ResultDate().AddMinutes(MinutesAfterResult);
        if (ready <= now || std::find(waiting.begin(), waiting.end(), contest->ContestId) == waiting.end()) continue;
        ScheduleNotification(GameTitle, Format(text, contest->Title), ready + toPhone);
    }
}
