#include "platform/AppEvents.h"

#include "platform/local/LocalCloud.h"

void AppEvents::Init() {
    AddLineToLocalCloud("app-events.log", "started");
}
