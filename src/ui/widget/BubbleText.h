// A speech bubble that tells a new player what to do next. When it was done, the bubble can go with a tick.
#pragma once

#include "core/binding/NotifyPropertyBehaviour.h"
#include "engine/ui/Text.h"

class BubbleText : public NotifyPropertyBehaviour {
    DESCRIBED(BubbleText)
public:
    engine::Ref<engine::Text> Text;
    engine::Ref<engine::SceneObject> BubbleTick;  // may be none

    void SetText(std::string text) { Text->SetText(std::move(text)); }
    // Hiding with `animate` shows the tick, whose own motion takes the bubble away.
    void SetActive(bool active, bool animate);
    bool IsActive() const { return Owner().ActiveSelf(); }
};
