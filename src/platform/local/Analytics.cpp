// Events as lines of two files in the player's cloud folder.
#include "platform/Analytics.h"

#include "engine/file/Json.h"
#include "platform/local/LocalCloud.h"

// Shared by both services, whose logs differ only in the file given here. The line is the event's
// name, a blank and the parameters as one JSON value.
static void AddEvent(const char* file, const std::string& name, const Analytics::Parameters& parameters) {
    QueueLineForLocalCloud(file, name + " " + engine::WriteJson(engine::Convert<Analytics::Parameters>::To(parameters)));
}

void Analytics::SetUserId(const std::string& userId) {
    QueueLineForLocalCloud("analytics.log", "user " + userId);
}
void Analytics::SetCurrentScreen(const std::string& name) {
    QueueLineForLocalCloud("analytics.log", "screen " + name);
}
void Analytics::LogEvent(const std::string& name, const Parameters& parameters) {
    AddEvent("analytics.log", name, parameters);
}

// The key and the app id stay unnamed because nothing here uses them; the log shows only that a
// start took place.
void Attribution::Start(const std::string&, const std::string&) {
    QueueLineForLocalCloud("attribution.log", "start");
}
void Attribution::LogEvent(const std::string& name, const Analytics::Parameters& parameters) {
    AddEvent("attribution.log", name, parameters);
}
