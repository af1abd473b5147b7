/*
 * Ends whatever tween runs under the shared id, then either sets the toggle's preferred width to 0
 * at once or eases it from its present value to 80 over the given seconds.
 */
#include "ui/widget/WideToggle.h"

#include "engine/run/Tween.h"
#include "engine/ui/Layout.h"

using namespace engine;

static constexpr float ExtraWidth = 80;
static constexpr std::string_view Motion = "ProfileToggle";

void WideToggle::FinishAll() {
    Tween::CompleteAll(Motion);
}

void WideToggle::Show(Toggle& toggle, bool isOn, float seconds) {
    FinishAll();
    Ref<LayoutElement> room = toggle.GetComponent<LayoutElement>();
    if (!isOn) return room->SetPreferredWidth(0);
    Tween::To([room] { return room->PreferredWidth(); }, [room](float width) { room->SetPreferredWidth(width); },
              ExtraWidth, seconds)
        .Ease(Ease::InOutQuad)
        .Id(std::string(Motion))
        .Target(room.Get());
}
