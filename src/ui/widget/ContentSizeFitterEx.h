// Lets a text grow with its words, but no wider than the place it stands in; from there on it wraps.
#pragma once

#include "engine/ui/LayoutGroups.h"
#include "engine/ui/Text.h"

class ContentSizeFitterEx : public engine::ContentSizeFitter {
    DESCRIBED(ContentSizeFitterEx)
public:
    engine::Ref<engine::RectTransform> RT;  // the place
    float WidthOffset = 0;                  // what stays free of its width
    engine::Ref<engine::Text> Text;         // the one on the same object unless set

    void OnStart() override;
    void OnUpdate() override { FitText(); }

private:
    void FitText();
    float cacheWidthOffset_ = 0, cacheRTWidth_ = 0;
};
