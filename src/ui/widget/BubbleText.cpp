#include "ui/widget/BubbleText.h"

#include "engine/scene/SceneObject.h"

using namespace engine;

void BubbleText::Describe(TypeBuilder<BubbleText>& type) {
    type.Base<NotifyPropertyBehaviour>();
    FIELDS(Text, BubbleTick);
}

void BubbleText::SetActive(bool active, bool animate) {
    if (!active && animate && BubbleTick && IsActive()) return BubbleTick->SetActive(true);
    if (active && BubbleTick && BubbleTick->ActiveSelf()) {
        // Asked for again while the last tick takes it away: it comes in anew.
        BubbleTick->SetActive(false);
        Owner().SetActive(false);
    }
    Owner().SetActive(active);
}
