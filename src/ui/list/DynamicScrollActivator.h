// Makes an area as high as its content, between two limits, and lets it scroll only when the content is higher: short
// texts leave no hole, long ones don't push the buttons off the screen.
#pragma once

#include "engine/ui/ScrollRect.h"

class DynamicScrollActivator : public engine::Component {
    DESCRIBED(DynamicScrollActivator)
public:
    float MaxHeight = 0, MinHeight = 0;
    engine::Ref<engine::RectTransform> Content;  // grows with what it shows

    void OnStart() override;
    void OnUpdate() override;

private:
    engine::Ref<engine::RectTransform> myRectTransform_;
    engine::Ref<engine::ScrollRect> myScrollRect_;
    float cachedHeight_ = 0;
};
