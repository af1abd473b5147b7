// Reminds players of their contests' results while the game is closed.
#pragma once

#include "platform/LocalNotifications.h"

class MobileNotificationService {
public:
    explicit MobileNotificationService(std::shared_ptr<GameNotificationsManager> manager)
        : gameNotificationsManager_(std::move(manager)) {}

    void ScheduleNotification(const std::string& title, const std::string& body, const engine::DateTime& deliveryTime);
    void DisableAllNotifications();  // takes away those that are shown
    // Cancels what was scheduled; then one for each of her entries, in contests and careers, whose result she waits for
    // and wants to hear of.
    void ReScheduleAllNotification();

private:
    std::shared_ptr<GameNotificationsManager> gameNotificationsManager_;  // none in a game without a scene
};
