// Owns the phone's notifications. Stands in the first scene, before the services are made.
#pragma once

#include "engine/scene/Component.h"
#include "platform/LocalNotifications.h"

class MobileNotificationManager : public engine::Component {
    DESCRIBED(MobileNotificationManager)
public:
    inline static engine::Ref<MobileNotificationManager> Instance;

    std::shared_ptr<::GameNotificationsManager> GameNotificationsManager;

    void OnCreated() override;
};
