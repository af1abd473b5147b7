/*
 * Switches a tab between its two looks: colour and narrow width are set at once, while the wide
 * one is reached by a tween from the present width.
 */
#include "screens/store/TabMotion.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Layout.h"

using namespace engine;

static constexpr const char* Motion = "ProductStoreViewMainToggle";
static constexpr Color Off{229 / 255.f, 229 / 255.f, 229 / 255.f, 1};
static constexpr float Width = 80, WidensIn = 0.5f;

void TabMotion::Show(Toggle& toggle, bool isOn, Ease ease) {
    // All tabs share this id, so a widening still under way, whichever tab's, jumps to its end
    // here.
    Tween::CompleteAll(Motion);
    toggle.SetNormalColor(isOn ? Color::White : Off);
    auto* element = toggle.Owner().GetComponent<LayoutElement>();
    if (!element) return;
    if (!isOn) return element->SetPreferredWidth(0);
    Tween::To([element] { return std::max(0.f, element->PreferredWidth()); },
              [element](float width) { element->SetPreferredWidth(width); }, Width, WidensIn)
        .Ease(ease)
        .Id(Motion)
        .Target(element);
}
