#include "services/MobileNotificationService.h"

#include "data/Career.h"
#include "data/GlobalNamingText.h"
#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "services/CareerService.h"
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
    if (!services->UserDataService->GetSetting("NOTIFICATION_RESULT_CHALLENGE")) return;
    TimeSpan toPhone = TimeManager::Instance->LocalTimeDiff();
    DateTime now = TimeManager::Instance->CurrentTime();
    std::string text = services->LocalizationService->GlobalNamingText.NotificationResult();
    auto remind = [&](const std::string& name, const DateTime& result) {
        // Whether it is still to come, the game clock says; only the delivery goes by the phone's own.
        DateTime ready = result.AddMinutes(MinutesAfterResult);
        if (ready > now) ScheduleNotification(GameTitle, Format(text, name), ready + toPhone);
    };
    auto& profile = *services->UserDataService->UserData;
    for (auto& entry : profile.ContestEntityInfoList) {
        if (entry->submitted_count > 0 && !entry->rewarded) remind(entry->contest_name, entry->vote_ends_date);
    }
    for (auto& info : profile.CareerInfoList) {
        auto career =
            info->Status == CareerStatus::SUBMITED ? services->CareerService->GetCareer(info->CareerId) : nullptr;
        if (career) remind(career->Title(), info->ResultDate);
    }
}
