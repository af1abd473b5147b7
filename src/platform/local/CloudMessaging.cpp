// The pushed messages as a file: what messages.json in the player's cloud folder lists arrives once the game has
// subscribed, and the file is gone.
#include "platform/CloudMessaging.h"

#include "engine/device/Device.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

namespace {

class LocalCloudMessaging : public CloudMessaging {
public:
    void RegisterOnStart() override {
        PostToMain([this] { TokenReceived(Device::UniqueIdentifier()); });
    }
    Task<> RequestPermission() override {
        return Run([] {});
    }
    Task<> Subscribe(const std::string& topic) override {
        QueueLineForLocalCloud("messaging.log", "subscribe " + topic);
        auto reading = Run([file = LocalCloud("messages.json")] {
            std::vector<Data> messages;
            if (!Files::Exists(file)) return messages;
            Convert<std::vector<Data>>::From(messages, TryParseJson(Files::ReadText(file)).value_or(Value()));
            Files::Delete(file);
            return messages;
        });
        reading.ThenOnMain([this](const Task<std::vector<Data>>& done) {
            for (auto& message : done.Result()) MessageReceived(message);
        });
        return Run([] {});
    }
};

}  // namespace

std::shared_ptr<CloudMessaging> CloudMessaging::Default() {
    static auto messaging = std::make_shared<LocalCloudMessaging>();
    return messaging;
}
