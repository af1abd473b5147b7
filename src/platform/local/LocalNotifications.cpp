// The scheduled notifications as a list in the player's cloud folder, for whoever wants to see what would come when.
#include "platform/LocalNotifications.h"

#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

namespace {

class LocalNotificationsManager : public GameNotificationsManager {
public:
    void Initialize(const std::vector<GameNotificationChannel>&) override {}
    void ScheduleNotification(const GameNotification& one) override {
        scheduled_.push_back(ValueMap{{"Title", one.Title},
                                      {"Body", one.Body},
                                      {"SmallIcon", one.SmallIcon},
                                      {"DeliveryTime", one.DeliveryTime.ToIso()}});
        Write();
    }
    void CancelAllNotifications() override {
        scheduled_.clear();
        Write();
    }
    void DismissAllNotifications() override {}

private:
    void Write() {
        try {
            Files::Write(LocalCloud("notifications.json"), WriteJson(scheduled_, JsonStyle::Indented));
        } catch (const IoError&) {  // a full disk: nobody is reminded
        }
    }
    ValueList scheduled_;
};

}  // namespace

std::shared_ptr<GameNotificationsManager> GameNotificationsManager::Default() {
    static auto manager = std::make_shared<LocalNotificationsManager>();
    return manager;
}
