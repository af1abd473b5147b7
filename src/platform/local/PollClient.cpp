#include "platform/PollClient.h"

#include "engine/base/DateTime.h"
#include "engine/device/Device.h"
#include "engine/device/StoredSettings.h"

using namespace engine;

std::string PollClient::DeviceId() {
    return Device::UniqueIdentifier();
}
int PollClient::NewSession() {
    int session = StoredSettings::GetInt("PollSession") + 1;
    StoredSettings::SetInt("PollSession", session);
    return session;
}
int PollClient::DaysSinceInstall() {
    auto first = DateTime::TryParse(StoredSettings::GetText("PollFirstRun"));
    if (first) return std::max(0, (DateTime::UtcNow() - *first).Days());
    StoredSettings::SetText("PollFirstRun", DateTime::UtcNow().ToText());
    return 0;
}
