/*
 * Writes the start and purchases as lines of app-events.log, the start added directly and
 * purchases through the queue.
 */
#include "platform/AppEvents.h"

#include "engine/base/Text.h"
#include "platform/local/LocalCloud.h"

void AppEvents::Init() {
    AddLineToLocalCloud("app-events.log", "started");
}
void AppEvents::LogPurchase(double price, const std::string& currency) {
    QueueLineForLocalCloud("app-events.log", engine::Format("purchase {0} {1}", price, currency));
}
