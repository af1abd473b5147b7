/*
 * Sets the toggle, then tells its group, and calls the listeners by hand only when asked to and
 * the value stayed the same.
 */
#include "core/util/ToggleExtensions.h"

using namespace engine;

namespace CoreExtensions {

void ToggleExtensions::Set(Toggle& toggle, bool isOn, bool sendCallback) {
    Ref<Toggle> held = &toggle;  // a listener may close the screen
    bool before = toggle.IsOn();
    toggle.SetIsOn(isOn);
    if (held && toggle.Group()) toggle.Group()->NotifyOn(toggle);
    if (held && sendCallback && before == toggle.IsOn()) toggle.onValueChanged(before);
}

}  // namespace CoreExtensions
