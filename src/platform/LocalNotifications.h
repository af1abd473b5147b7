// The phone's own notifications, which remind players while the game is closed.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/DateTime.h"

struct GameNotificationChannel {
    enum class NotificationStyle { None = 0, Default = 3, Popup = 4 };
    enum class PrivacyMode { Secret = -1, Private = 0, Public = 1 };

    std::string Id, Name, Description;
    NotificationStyle Style = NotificationStyle::Default;
    bool ShowsBadge = true, ShowLights = false, Vibrates = true, HighPriority = false;
    PrivacyMode Privacy = PrivacyMode::Public;
    std::vector<int> VibrationPattern;  // empty: the phone's own
};

struct GameNotification {
    std::string Title, Body, SmallIcon;
    engine::DateTime DeliveryTime;  // by the clock of the phone
};

class GameNotificationsManager {
public:
    static std::shared_ptr<GameNotificationsManager> Default();

    virtual ~GameNotificationsManager() = default;
    virtual void Initialize(const std::vector<GameNotificationChannel>& channels) = 0;
    virtual void ScheduleNotification(const GameNotification& notification) = 0;
    virtual void CancelAllNotifications() = 0;   // the scheduled ones
    virtual void DismissAllNotifications() = 0;  // those that are shown
};
