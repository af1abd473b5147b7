#include "services/MobileNotificationManager.h"

#include "engine/scene/SceneObject.h"

void MobileNotificationManager::Describe(engine::TypeBuilder<MobileNotificationManager>& type) {
    type.Base<Component>();
}
void MobileNotificationManager::OnCreated() {
    if (Instance) return engine::Destroy(&Owner());
    GameNotificationsManager = ::GameNotificationsManager::Default();
    Instance = this;
}
