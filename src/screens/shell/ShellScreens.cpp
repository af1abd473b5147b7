#include "screens/shell/ShellScreens.h"

#include "screens/shell/StartView.h"

void RegisterShellScreens() {
    engine::RegisterTypes<StartView>();
}
